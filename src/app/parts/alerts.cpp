/*
 * Keeps one canvas below the root for alerts, made when it is first needed and found again
 * afterwards. OpenAlert builds its layout there, and CloseAlerts closes the popups it finds there.
 */
#include "app/parts/alerts.h"

#include "app/game_master.h"
#include "app/parts/popup_handler.h"
#include "engine/ui/interface.h"

namespace {

// An empty marker, by whose type the canvas is found.
class AlertGround final : public Widget {};

}  // namespace

Ref<kit::Popup> OpenAlert(const std::function<Ref<kit::Popup>(Site)>& layout) {
  Object& root = GameMaster::Now()->object;
  Ref<AlertGround> ground = root.FindBelow<AlertGround>();
  if (!ground)
    ground = root.Make([](Site at) { return kit::AddCanvas(at, "Alerts", AlertOrder).AddComponent<AlertGround>(); });
  Interface& interface = root.engine.interface;
  interface.focus = {};
  interface.pointer.Forget();  // a finger that is already down must not tap what lies below
  const Ref<kit::Popup> alert = ground->rect.Make(layout);
  LockPagesWhileOpen(*alert);
  return alert;
}

void CloseAlerts() {
  const Ref<AlertGround> ground = GameMaster::Now()->object.FindBelow<AlertGround>();
  // Without a ground there is nothing to close, since only OpenAlert makes one.
  if (!ground) return;
  for (const Ref<kit::Popup>& alert : ground->rect.FindAllBelow<kit::Popup>()) alert->Close();
}
