// What a profile lets one player do with another.
#include "ui/clans/people/profile.h"

#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "tests/app/offline_client.h"

namespace {

TEST(Profile, OffersWhatTheRanksAllow) {
  using enum ClanRank;
  OfflineClient client;
  // The buttons expected stand in the order in which the loop below asks for them, since the lists
  // are compared in order. The offer depends on both ranks: a moderator may promote a member but
  // not a veteran, and may do nothing to another moderator but write.
  const struct {
    const char* what;
    ClanRank own;
    std::optional<ClanRank> other;  // empty: not in the clan
    std::vector<std::string> offered;
  } cases[] = {{"a leader to a moderator", Leader, Moderator, {"Write a letter", "Promote", "Demote", "Remove"}},
               {"a leader to a member", Leader, Member, {"Write a letter", "Promote", "Remove"}},
               {"a moderator to a veteran", Moderator, Veteran, {"Write a letter", "Demote", "Remove"}},
               {"a moderator to a member", Moderator, Member, {"Write a letter", "Promote", "Remove"}},
               {"a moderator to another moderator", Moderator, Moderator, {"Write a letter"}},
               {"a veteran to a member", Veteran, Member, {}},
               {"a veteran to a stranger", Veteran, std::nullopt, {"Invite"}},
               {"a member to a stranger", Member, std::nullopt, {}}};
  for (const auto& c : cases) {
    auto clan = std::make_shared<Clan>();
    clan->id = std::string("clan");
    clan->Members[client.Player().PublicProfileID] = c.own;
    PlayerProfile other;
    other.PlayerProfileID = std::string("other"), other.Level = 5;
    // Both assignments hang on the condition, so a stranger gets neither a clan nor a place among
    // its members.
    if (c.other) other.ClanID = std::string("clan"), clan->Members["other"] = *c.other;
    // Has to be in the session before the profile opens, as the player's own rank is found there.
    client.Session().playerClan = clan;
    const Ref<kit::Popup> sheet = kit::OpenPopup(client.engine, BuildProfile, other);
    std::vector<std::string> offered;
    for (const char* button : {"Write a letter", "Invite", "Promote", "Demote", "Remove"})
      if (sheet->object.FindObject(button)) offered.emplace_back(button);
    EXPECT_EQ(offered, c.offered) << c.what;
    // Leaves time for the sheet to go before the next case opens its own.
    sheet->Close(), client.Run(0.3);
  }
}

}  // namespace
