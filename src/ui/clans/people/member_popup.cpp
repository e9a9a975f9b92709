/*
 * Shows one clan member with rank, level and points, and below that the actions the player's own
 * rank allows. BuildClanMember works out the offers first, because their number sets the height of
 * the popup, and then adds a button for each offer that holds. Promote, demote and kick go through
 * Give to the coordinator, some of them after a question; writing closes this popup and opens
 * BuildLetter, which sends a ClanMessage itself. The member's rank is read from the payload at
 * building and does not follow later changes.
 */
#include "ui/clans/people/member_popup.h"

#include "app/parts/info_popup_ui.h"
#include "app/player_model_coordinator.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "ui/clans/people/member_row.h"
#include "ui/clans/say_to_clan.h"
#include "ui/kit/emblems.h"
#include "ui/kit/inputs.h"
#include "ui/kit/notices.h"
#include "ui/kit/values.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

struct Offered {
  bool kick = false, promote = false, demote = false, write = false;
};

// A lower value is a higher rank, so `other > own` means the member stands below the player. A
// leader gets everything, except demoting a plain member. A moderator gets kick and promote for a
// member, kick and demote for a veteran, and just writing for another moderator or the leader.
Offered OfferedTo(ClanRank own, ClanRank other) {
  if (!IsOfficer(own)) return {};
  if (own == ClanRank::Leader) return {true, true, other != ClanRank::Member, true};
  return {other > own, other == ClanRank::Member, other == ClanRank::Veteran, true};
}

using Order = bool (PlayerModelCoordinator::*)(const std::string&);

// What he tells his clan closes the sheet; if the clan cannot hear him, all stays as it is.
void Give(const Ref<Popup>& sheet, Order order, const std::string& member) {
  if (!(PlayerModelCoordinator::Now()->*order)(member)) return Say(sheet->engine, Localised("ClanChatNotConnected"));
  sheet->Close();
}

void GiveAfterAsking(const Ref<Popup>& sheet, Order order, const std::string& member, const std::string& title,
                     const std::string& text) {
  InfoPopupUI::Now()->ShowInfo({.info = text,
                                .title = title,
                                .primary = {Localised("Yes"),
                                            [=] {
                                              // The sheet may have closed while the question stood
                                              // open; then nothing is sent.
                                              if (sheet) Give(sheet, order, member);
                                            }},
                                .secondary = {Localised("No")}});
}

}  // namespace

Ref<Popup> BuildClanMember(Site at, const ClanInfoPayload& info, const PlayerProfile& member) {
  const Session& session = *Session::Now();
  const std::string id = member.PlayerProfileID, &own = session.player->PublicProfileID;
  const ClanRank rank = RankIn(info.clan, id);
  // No buttons on the player's own entry or in someone else's clan.
  const Offered offered =
      info.clan.id == session.player->ClanID && id != own ? OfferedTo(RankIn(info.clan, own), rank) : Offered{};
  // Two buttons to a row, rounded up: three offers give (3 + 1) / 2 = 2 rows and a height of 470 +
  // 216 = 686.
  const int lines = (int(offered.kick) + int(offered.promote) + int(offered.demote) + int(offered.write) + 1) / 2;
  auto popup = AddPopup(at, {.title = Localised("ClanMember"), .size = {640, 470 + 108 * float(lines)}});
  const Ref<Popup> sheet = popup;
  AddFace(popup, FromTop({-206, 146}, {150, 150}), "Swordsman");
  AddName(popup, FromTop({92, 104}, {400, 44}), NameToShow(member.DisplayName), Left(Title(32)));
  AddText(popup, FromTop({92, 148}, {400, 32}), RankName(rank), Left(Words(23, tint::Gold)));
  AddText(popup, FromTop({92, 184}, {400, 30}),
          Localised("LevelDisplay", member.DisplayLevel()) + " · " + UIStringUtils::TierName(member.Tier),
          Left(Words(21, tint::Muted)));
  // Once the reset time has passed, the donations belong to an earlier week and count as 0.
  const bool sameWeek = session.ClientTimeUTC() <= member.NextWeeklyStatReset;
  float down = 272;
  for (const auto& [token, name, number] : {std::tuple{"Cup", "VictoryPoints", member.VictoryPoints},
                                            {"Cards", "CardsGivenThisWeek", sameWeek ? member.WeeklyDonations : 0}}) {
    AddStat(popup, FromTop({0, down}, {560, 72}), {.token = token, .name = Localised(name), .number = number});
    down += 82;
  }
  int place = 0;
  // `place` counts the buttons actually added, so a missing offer leaves no gap. Even places go
  // left, odd ones right: the third button has place 2 and stands left at 452 + 108 = 560.
  const auto add = [&](bool wanted, const char* text, Press press, std::function<void()> does) {
    if (!wanted) return;
    AddButton(popup, FromTop({place % 2 ? 144.0f : -144, 452 + 108 * float(place / 2)}, {276, 92}), Localised(text),
              press)
        ->Does(std::move(does));
    ++place;
  };
  // The id is captured by value, as the buttons may outlive the `member` reference passed in.
  add(offered.write, "WriteLetter", Press::Offer, [sheet, id] {
    sheet->Close();
    OpenPopup(sheet->engine, BuildLetter, id);
  });
  add(offered.promote, "Promote", Press::Offer, [=, name = NameToShow(member.DisplayName)] {
    // Raising a moderator hands over the clan, so that one step asks first.
    if (rank != ClanRank::Moderator) return Give(sheet, &PlayerModelCoordinator::SendPromoteMessage, id);
    GiveAfterAsking(sheet, &PlayerModelCoordinator::SendPromoteMessage, id, Localised("Promote"),
                    Localised("LeaderPromotionWarning", name));
  });
  add(offered.demote, "Demote", Press::Quiet, [=] { Give(sheet, &PlayerModelCoordinator::SendDemoteMessage, id); });
  add(offered.kick, "Kick", Press::Refuse, [=] {
    GiveAfterAsking(sheet, &PlayerModelCoordinator::SendKickMessage, id, Localised("Kick"), Localised("KickConfirm"));
  });
  return popup;
}

Ref<Popup> BuildLetter(Site at, const std::string& to) {
  constexpr float Raised = 180;  // above the keyboard
  auto popup = AddPopup(at, {.title = Localised("WriteLetter"), .size = {660, 470}, .place = {0, Raised}});
  auto field = AddField(popup, FromTop({0, 190}, {580, 220}), Localised("LetterHint"));
  field->text->wraps = true, field->text->size = 26;
  field->input->Focus();
  AddButton(popup, FromBottom({0, 86}, {400, 100}), Localised("Send"), Press::Call)
      ->Does([to, input = field->input, paper = Ref<kit::Field>(*field), sheet = Ref<Popup>(*popup)] {
        const std::string& text = input->Text();
        if (text.find_first_not_of(" \t\n") == text.npos) return paper->Refuse(Localised("MessageEmptyContents"));
        const Session& session = *Session::Now();
        ClanMessage letter;
        letter.messageType = ClanMessageType::SendClanMessage;
        letter.MessageText = text;
        letter.MessageHeader =
            Localised("MessageTitle", RankName(RankIn(*session.playerClan, session.player->PublicProfileID)),
                      session.player->DisplayName);
        letter.TargetPlayerId = to;
        // A failed send leaves the popup open with its text, so that the player can try again.
        if (SayToClan(sheet->engine, letter)) Say(sheet->engine, Localised("MessageSent")), sheet->Close();
      });
  return popup;
}
