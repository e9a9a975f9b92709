/*
 * Counts clan messages that arrive while the player is elsewhere and passes the number to the
 * footer. Refresh runs after a change of session or page and after a counted message.
 */
#include "ui/menu/clan_news.h"

#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/constants.h"

using namespace kit;

void ClanNews::WhenCreated() {
  Session& session = *Session::Now();
  Listen(session.changed, &ClanNews::Refresh);
  Listen(menu->pager->turned, [this](int) { Refresh(); });
  Listen(session.clanMessageArrived, [this, &session](const ClanMessage&) {
    // On the clan page a message counts as read.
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

  // Stored before the callout is updated, so that the callout goes in the same call.
  if (mayEnter && IsThere()) store.Set("ClanScreenSeen", 1);
  callout.Show(*menu, mayEnter && !session.offlineMode && store.GetInt("ClanScreenSeen") == 0);
}
