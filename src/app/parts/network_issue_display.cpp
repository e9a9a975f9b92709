#include "app/parts/network_issue_display.h"

#include "session/session.h"
#include "ui/kit/notices.h"

void NetworkIssueDisplay::WhenCreated() {
  Listen(Session::Now()->lineIssue, [this](bool shown) { shown ? ShowIssueDisplay() : HideIssueDisplay(); });
}

void NetworkIssueDisplay::Show(bool& what, bool shown, ScrollLock lock) {
  if (what == shown) return;
  what = shown;
  engine.Use<ScrollLocks>().Set(shown, lock);
  kit::ShowConnection(engine, issue ? kit::Connection::Lost : waiting ? kit::Connection::Slow : kit::Connection::Good);
}
