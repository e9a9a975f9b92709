// Replays a battle from its log. It takes the place of the relay: in each turn it gives the simulation the recorded
// actions. Viewers can change sides, but nothing they do reaches the battle; the clock's scale sets the speed.
#pragma once

#include "battle/coordinators/game_coordinator.h"
#include "battle/session/battle_log.h"
#include "battle/session/command_forwarders.h"

class ReplayGameCoordinator final : public GameCoordinator {
 public:
  // Call before the scene is loaded.
  static void SetupReplay(BattleLog log, int viewpointPlayerIndex);

  void ChangeViewpointPlayer();
  bool ViewpointOpponentIsDisconnected() const { return isDisconnected[size_t(1 - viewpoint)]; }

  std::string MatchGUID() const override { return battleLog.header.matchGUID; }
  void StartBattle() override;
  void KingdomsLoaded() override;

 private:
  class Messenger final : public SideBySideNetworkMessenger {  // discards everything
   public:
    int localPlayerIndex() const override { return player; }
    int player = 0;
  };

  void BeforeFirstFrame() override;
  void EachFrame() override;
  void OnBattleCompleted() override;
  void OnShowPlayerEmote(int playerIndex, int emoteIndex) override;
  void HandOverTurn();
  void Apply(const BattleLog::PlayerConnectionEvent& event);
  void CannotBegin() override;

  BattleLog battleLog;
  Messenger messenger;
  std::shared_ptr<const BattleRuleset> replayRuleset;
  NullCommandForwarder playerCommandForwarder{0};
  int viewpoint = 0;
  int currentCommandLockstepTurnId = 0;                            // the next turn to replay
  size_t nextActions = 0, nextConnectionEvent = 0, nextEmote = 0;  // indices into the log
  std::array<bool, 2> isDisconnected{};
};
