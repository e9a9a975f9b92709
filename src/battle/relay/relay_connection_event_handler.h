// What the relay tells a player's client during a battle. All of these are called from BattleRelayConnector::Process.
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

  // Until the battle runs.
  virtual void MarkWaitForBattleStartTime() = 0;  // connected: now an opponent is awaited
  virtual void SetPlayerIds(std::array<std::string, 2> playerIds) = 0;
  virtual void InitializeGame(uint32_t gameSeed, int boostedCard) = 0;
  virtual void StartOpeningGates() = 0;
  virtual void ReallyStartBattle() = 0;
  virtual void InvalidMatch() = 0;

  // While it runs. A command may come more than once, and by either way.
  virtual void CommandReceived(const std::shared_ptr<ComboCommand>& command, int playerIndex, int lockStepTurnID,
                               bool byUdp) = 0;
  virtual void NotifyConfirmCommand(int playerIndex, int lockStepTurnID) = 0;
  virtual void CatchUpToLockstepTurn(int lockStepTurnID) = 0;  // also after each InitializeGame
  virtual void EmoteReceived(int playerIndex, int emoteID) = 0;
  virtual void NotifyOpponentLeftGame() = 0;
  virtual void NotifyOpponentJoinedGame() = 0;
  virtual void AwardsAvailable() = 0;

  // How the line is doing.
  virtual void UdpException() = 0;  // the battle goes on without datagrams
  virtual void RelayConnectionFailed() = 0;
};
