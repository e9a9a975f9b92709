#include "app/parts/network_issue_display.h"

#include "session/session.h"
#include "ui/kit/notices.h"

void NetworkIssueDisplay::WhenCreated() {
  Listen(Session::Now()->lineIssue, [this](bool shown) { Set(issue, shown); });
}

void NetworkIssueDisplay::Refresh() {
  const bool lost = issue || battleStands;
  engine.Use<ScrollLocks>().Set(lost, ScrollLock::NetworkIssue);
  engine.Use<ScrollLocks>().Set(waiting, ScrollLock::NetworkWaiting);
  kit::ShowConnection(engine, lost ? kit::Connection::Lost : waiting ? kit::Connection::Slow : kit::Connection::Good);
}
