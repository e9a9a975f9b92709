/*
 * Combines connection trouble, stalled battles and late answers into one sign and two scroll
 * locks. Refresh derives them all from the flags, and Set calls it only when a flag changes.
 */
#include "app/parts/network_issue_display.h"

#include "app/game_master.h"
#include "session/session.h"
#include "ui/kit/notices.h"

void NetworkIssueDisplay::WhenCreated() {
  Listen(Session::Now()->connectionIssue, [this](bool shown) { Set(issue, shown); });
  GameMaster& root = *GameMaster::Now();
  Listen(root.menuSceneDeactivated, [this] { Set(battleIsLocal, !Session::Now()->battle.Online()); });
  Listen(root.menuSceneActivated, [this] { Set(battleIsLocal, false); });
}

void NetworkIssueDisplay::Refresh() {
  // A stalled battle counts even if it is local. Lost outranks slow.
  const bool lost = battleStalled || (issue && !battleIsLocal), slow = waiting && !battleIsLocal;
  engine.Use<ScrollLocks>().Set(lost, ScrollLock::NetworkIssue);
  engine.Use<ScrollLocks>().Set(slow, ScrollLock::NetworkWaiting);
  kit::ShowConnection(engine, lost ? kit::Connection::Lost : slow ? kit::Connection::Slow : kit::Connection::Good);
}
