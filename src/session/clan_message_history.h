// What the clan has said that is worth showing again, the oldest first: the latest messages, and those before them that
// the player has asked for.
#pragma once

#include <vector>

#include "shared_data/rules/clan_message.h"

class ClanMessageHistory {
 public:
  static constexpr size_t Capacity = 75, MostAskedFor = 750;

  // True if it is not here yet. Else it takes the place of the one with its id.
  bool AddMessage(const ClanMessage& message);
  const std::vector<ClanMessage>& GetMessageHistory() const { return messageHistory; }

 private:
  std::vector<ClanMessage> messageHistory;
  size_t room = Capacity;
};
