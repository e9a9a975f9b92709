// The latest messages of the clan that are worth showing again, oldest first.
#pragma once

#include <vector>

#include "shared_data/rules/clan_message.h"

class ClanMessageHistory {
 public:
  static constexpr size_t Capacity = 75;

  void AddMessage(const ClanMessage& message);  // takes the place of an older one with the same id
  const std::vector<ClanMessage>& GetMessageHistory() const { return messageHistory; }

 private:
  std::vector<ClanMessage> messageHistory;
};
