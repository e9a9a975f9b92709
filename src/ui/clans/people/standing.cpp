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

bool IsOpen(const Ref<Popup>& popup) { return popup && !popup->Closing(); }

const char* WhyNoOfficerOf(const std::string& clanId, const std::string& member) {
  const Clan* clan = Session::Now()->playerClan.get();
  if (!clan || clan->id != clanId || !clan->Members.contains(Mine().PublicProfileID)) return "YouHaveLeftClan";
  if (!IsOfficerOfOwnClan()) return "ClanRankTooLow";
  return member.empty() || clan->Members.contains(member) ? nullptr : "MemberHasLeftClan";
}

}  // namespace

void CloseUnlessOfficer(Popup& popup, const std::string& member) {
  CloseWhen(popup, [&engine = popup.engine, clanId = std::string(Mine().ClanID), member] {
    const char* why = WhyNoOfficerOf(clanId, member);
    if (why) Say(engine, Localised(why));
    return why != nullptr;
  });
}

void WithCurrentClan(Popup& popup, PushButton& button, std::function<void()> act) {
  ClanConnection::Now()->FetchClan(Asks(button, [popup = Ref<Popup>(popup), act = std::move(act)] {
    if (IsOpen(popup)) act();
  }));
}

Ref<Popup> Confirm(Popup& sheet, const char* titleKey, const std::string& text, std::function<void()> yes) {
  const Ref<Popup> question =
      OpenPopup(sheet.engine, BuildInfoPopup,
                InfoPopupUI::Info{.info = text,
                                  .title = Localised(titleKey),
                                  .primary = {Localised("Yes"), sheet.WhileAlive(std::move(yes))},
                                  .secondary = {Localised("No")}});
  CloseWhen(*question, [sheet = Ref<Popup>(sheet)] { return !IsOpen(sheet); });
  return question;
}
