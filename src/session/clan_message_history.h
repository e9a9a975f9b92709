// Clan messages that are worth showing again, oldest first: all since the connection was made, and as many older ones
// as the player has requested.
#pragma once

#include <deque>

#include "shared_data/rules/clan_message.h"

class ClanMessageHistory {
 public:
  static constexpr size_t MostAskedFor = 6000;

  // True if it is not here yet. Else it takes the place of the one with its id.
  bool AddMessage(const ClanMessage& message);
  // Each stays where it is in memory as long as this lives.
  const std::deque<ClanMessage>& GetMessageHistory() const { return messageHistory; }

 private:
  std::deque<ClanMessage> messageHistory;
};
