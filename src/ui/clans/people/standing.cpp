/*
 * Tests the session's current copy of the clan and turns the result into a text key, or null when
 * nothing stands in the way. The popup's closing condition and the check after a fetch share that
 * one test, so both give the player the same reasons.
 */
#include "ui/clans/people/standing.h"

#include "app/clan_connection.h"
#include "app/parts/asks.h"
#include "app/parts/info_popup_ui.h"
#include "app/parts/subject.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "ui/clans/people/member_row.h"
#include "ui/kit/notices.h"

using namespace kit;

namespace {

// The first failing test names the reason, from the clan down to the member. Null means the
// officer may go on, and an empty `member` skips the last test.
const char* WhyNoOfficerOf(const std::string& clanId, const std::string& member) {
  const Clan* clan = Session::Now()->playerClan.get();
  if (!clan || clan->id != clanId || !clan->Members.contains(Mine().PublicProfileID)) return "YouHaveLeftClan";
  if (!IsOfficerOfOwnClan()) return "ClanRankTooLow";
  return member.empty() || clan->Members.contains(member) ? nullptr : "MemberHasLeftClan";
}

}  // namespace

void CloseUnlessOfficer(Popup& popup, const std::string& member) {
  // The id is copied at opening, so moving to another clan later counts as having left this one.
  CloseWhen(popup, [&engine = popup.engine, clanId = std::string(Mine().ClanID), member] {
    const char* why = WhyNoOfficerOf(clanId, member);
    if (why) Say(engine, Localised(why));
    return why != nullptr;
  });
}

void IfRanksStillHold(PushButton& button, const std::string& member, std::function<void()> act) {
  // Dereferences the clan untested, so the player must be in one at the tap.
  const auto ranks = [member] {
    const Clan& clan = *Session::Now()->playerClan;
    return std::pair{RankIn(clan, Mine().PublicProfileID), RankIn(clan, member)};
  };
  const auto check = [=, &engine = button.engine, clanId = std::string(Mine().ClanID), shown = ranks()] {
    const char* why = WhyNoOfficerOf(clanId, member);
    // `ranks()` is reached only after WhyNoOfficerOf has found the clan and both members.
    if (!why && ranks() != shown) why = "ClanHasChanged";
    why ? Say(engine, Localised(why)) : act();
  };
  ClanConnection::Now()->FetchClan(Asks(button, check));
}

Ref<Popup> Confirm(Popup& sheet, const char* titleKey, const std::string& text, std::function<void()> yes) {
  const Ref<Popup> question =
      OpenPopup(sheet.engine, BuildInfoPopup,
                InfoPopupUI::Info{.info = text,
                                  .title = Localised(titleKey),
                                  .primary = {Localised("Yes"), sheet.WhileAlive(std::move(yes))},
                                  .secondary = {Localised("No")}});
  // Without this the question could outlast the sheet it asks about.
  CloseWith(*question, Ref<Popup>(sheet));
  return question;
}
