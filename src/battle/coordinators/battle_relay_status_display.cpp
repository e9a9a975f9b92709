/*
 * Puts a message over the battle screen while the state of the relay battle calls for one. In each
 * frame with a battle, the coordinator's and the connector's states are reduced to one
 * ConnectionState, which selects a row of a table; cover and text are touched when that state
 * changes. The builder creates the widgets and hands over both references, which EachFrame uses
 * without checking.
 */
#include "battle/coordinators/battle_relay_status_display.h"

#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "core/texts.h"
#include "engine/ui/canvas.h"
#include "ui/kit/notices.h"
#include "ui/kit/panels.h"

using ConnectionState = BattleRelayConnector::ConnectionState;

namespace {

constexpr int StatusOrder = 30;  // above the battle screen, below popups

struct Status {
  bool covers;
  const char* textKey;
};
// Indexed by the numeric value of ConnectionState, so the rows must stay in the order of that
// enum, and a new state needs a row. Where covers is false, the text key is not read.
constexpr std::array<Status, 8> Statuses{{{true, "Starting Up"},
                                          {true, "Connecting"},
                                          {true, "Waiting for Opponent"},
                                          {true, "Setting Up"},
                                          {true, "Opponent Getting Ready"},
                                          {false, ""},
                                          {false, ""},
                                          {true, "LineLost"}}};

// While connected, the state of the battle says more than that of the connection.
ConnectionState StateToShow(BattleRelayGameCoordinator& battle) {
  switch (battle.State()) {
    case CoordinatorState::ReadyForBattle:
      return battle.OpensGates() ? ConnectionState::Battling : ConnectionState::ReadyForBattle;
    case CoordinatorState::HandlingBattleResults:
    case CoordinatorState::LeavingBattle:
      return ConnectionState::BattleComplete;
    default:
      return battle.Connector().state();
  }
}

}  // namespace

void BattleRelayStatusDisplay::EachFrame() {
  BattleRelayGameCoordinator* battle = BattleRelayGameCoordinator::Now();
  if (!battle) return;
  const ConnectionState state = StateToShow(*battle);
  // The last state starts out empty, so the first one found counts as a change and is applied.
  if (state == lastConnectionState) return;
  lastConnectionState = state;
  const Status& status = Statuses[size_t(state)];
  disablerObject->SetActive(status.covers);
  if (status.covers) connectionStatusValueText->SetText(Localised(status.textKey));
}

Ref<BattleRelayStatusDisplay> BuildBattleRelayStatus(Site scene) {
  using namespace kit;
  auto canvas = AddCanvas(scene, "Relay status", StatusOrder);
  const Ref<BattleRelayStatusDisplay> display = canvas.AddComponent<BattleRelayStatusDisplay>();
  auto cover = AddPlate(canvas, All(-200), Flat(Rgb(0x150B14, 0.35f)), true);
  // Hidden until EachFrame finds a state that covers. The plate, the waiting sign and the text are
  // built on this cover, so switching it switches them too.
  cover->object.SetActive(false);
  display->disablerObject = Ref<Object>(cover->object);
  auto plate = AddPlate(cover, Middle({0, 40}, {600, 112}), Framed(Rgb(0x6A4A34), Rgb(0x3A2820), {24, 6, true, 10}, 6));
  AddWaiting(plate, FromLeft({26, 2}, {76, 76}), 0);
  display->connectionStatusValueText = AddText(plate, FromLeft({120, 2}, {460, 44}), "", Left(Title(28)));
  return display;
}
