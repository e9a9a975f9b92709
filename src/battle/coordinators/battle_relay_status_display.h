// Says how the line to the relay stands, over the battle's screen, until the battle runs: that the opponent is still
// getting ready, or that the line was lost meanwhile. It stands in the online battle's scene.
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
