// Clan messages that are worth showing again, oldest first: all since the connection was made, and as many older ones
// as the player has requested.
#pragma once

#include <deque>

#include "shared_data/rules/clan_message.h"

class ClanMessageHistory {
 public:
  static constexpr size_t MostAskedFor = 6000;

  // True if it is new. Otherwise it replaces the one with the same id.
  bool AddMessage(const ClanMessage& message);
  // Messages stay at the same address for as long as this object lives.
  const std::deque<ClanMessage>& GetMessageHistory() const { return messageHistory; }

 private:
  std::deque<ClanMessage> messageHistory;
};
