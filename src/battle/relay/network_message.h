// A message between client and battle relay. Its type decides which fields are used.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "battle/simulation/context/game_action.h"
#include "battle/simulation/names.h"

struct NetworkMessage {
  enum class MessageType : int {
    KeepAlive,
    Identification,
    StartGame,
    StartBattle,
    RequestConfirmCommand,
    NotifyConfirmCommand,
    EndBattle,
    HashValueCommand,
    PlayerActionCommand,
    PlayerDisconnected,
    PlayerJoined,
    PlayerActionAcknowledged,
    PlayerHashAcknowledged,
    CatchUpQuickly,
    StartGates,
    UnusedDummyEntry1,
    Emote,
    InvalidMatch
  };
  using CompletionInfo = battle::CompletionInfo;

  MessageType messageType = {};
  uint32_t gameSeed = 0;   // for Emote: the id of the emote
  int playerIndex = 0;     // the player that the message is about, or that sent it
  int lockStepTurnID = 0;  // for EndBattle: the last frame
  std::shared_ptr<ComboCommand> command{};
  std::string player0Identification{};  // for Identification: the client's player
  std::string player1Identification{};  // for Identification: the client's secret
  std::string playerAddress{};          // for StartBattle: the version of the rules
  uint64_t simulationHashValue = 0;
  GameAction playerAction{};
  CompletionInfo gameCompletionInfo{};
};

std::string_view NameOf(NetworkMessage::MessageType type);
