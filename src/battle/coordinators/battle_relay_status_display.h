// Shows the state of the relay connection over the battle screen until the battle runs: for example that the opponent
// is still getting ready, or that the connection was lost. It belongs to the online battle's scene.
#pragma once

#include "battle/relay/battle_relay_connector.h"
#include "engine/ui/label.h"

class BattleRelayStatusDisplay final : public Widget {
 public:
  Ref<Object> disablerObject;  // covers the screen
  Ref<Label> connectionStatusValueText;

 private:
  void EachFrame() override;
  std::optional<BattleRelayConnector::ConnectionState> lastConnectionState;
};

Ref<BattleRelayStatusDisplay> BuildBattleRelayStatus(Site scene);
