// Events from the relay during a battle. All of them are called from BattleRelayConnector::Process.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>

#include "battle/simulation/context/game_action.h"
#include "battle/simulation/names.h"

class IRelayConnectionEventHandler {
 public:
  virtual ~IRelayConnectionEventHandler() = default;
  virtual ILog& log() = 0;

  // Before the battle.
  virtual void MarkWaitForBattleStartTime() = 0;  // connected, and waiting for an opponent
  virtual void SetPlayerIds(std::array<std::string, 2> playerIds) = 0;
  virtual void InitializeGame(uint32_t gameSeed, int boostedCard) = 0;
  virtual void StartOpeningGates() = 0;
  virtual void ReallyStartBattle() = 0;
  virtual void InvalidMatch() = 0;

  // During the battle. A command can arrive more than once, by stream or datagram.
  virtual void CommandReceived(const std::shared_ptr<ComboCommand>& command, int playerIndex, int lockStepTurnID,
                               bool byUdp) = 0;
  virtual void NotifyConfirmCommand(int playerIndex, int lockStepTurnID) = 0;
  virtual void CatchUpToLockstepTurn(int lockStepTurnID) = 0;  // also called after each InitializeGame
  virtual void EmoteReceived(int playerIndex, int emoteID) = 0;
  virtual void NotifyOpponentLeftGame() = 0;
  virtual void NotifyOpponentJoinedGame() = 0;
  virtual void AwardsAvailable() = 0;

  // The state of the connection.
  virtual void UdpException() = 0;  // the battle continues without datagrams
  virtual void RelayConnectionFailed() = 0;
};
