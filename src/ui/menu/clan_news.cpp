#include "ui/menu/clan_news.h"

#include "app/parts/animated.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/constants.h"

using namespace kit;

void ClanNews::WhenCreated() {
  Session& session = *Session::Now();
  Listen(session.changed, &ClanNews::Refresh);
  Listen(menu->pager->turned, [this](int) { Refresh(); });
  Listen(session.clanSpoke, [this, &session](const ClanMessage&) {
    if (IsThere()) return;
    session.TheStore().Set("UnreadClanMessages", session.TheStore().GetInt("UnreadClanMessages") + 1);
    Refresh();
  });
  Refresh();
}

void ClanNews::Refresh() {
  const Session& session = *Session::Now();
  Preferences& store = session.TheStore();
  const bool mayEnter = session.player->PlayerProgress.Level >= SharedConstants::MinClanPlayerLevel;
  if (IsThere() || !mayEnter) store.Set("UnreadClanMessages", 0);
  menu->footer->News(Tab::Clan).count = store.GetInt("UnreadClanMessages");

  if (mayEnter && IsThere()) store.Set("ClanScreenSeen", 1);
  const bool calls = mayEnter && !session.offlineMode && store.GetInt("ClanScreenSeen") == 0;
  if (!calls && callout) callout->Destroy();
  if (!calls || callout) return;
  callout = menu->rect.Make([](Site at) {
    constexpr float OverItsPlace = (float(Tab::Clan) + 0.5f) / 5;
    auto sign = AddPlate(at,
                         {.anchor = {{OverItsPlace, 0}, {OverItsPlace, 0}},
                          .size = {240, 56},
                          .position = {0, FooterHeight + 34},
                          .pivot = Pivot::Center},
                         Paper());
    AddText(sign, All({14, 14, 0, 2}), Localised("ClanCallout"), Inked(22));
    sign.AddComponent<UIBouncer>()->bounceHeight = 8;
    return Ref<Rect>(sign);
  });
}
