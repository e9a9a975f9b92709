/*
 * Keeps a bounded list of persistent messages, in which a changed message stays at its old
 * position.
 */
#include "chat/clan_message_history.h"

#include <algorithm>

void ClanMessageHistory::AddMessage(const ClanMessage& message) {
  if (!ClanMessage::IsPersistentMessage(message)) return;
  const auto same = [&](const ClanMessage& held) { return held.id == message.id; };
  if (const auto held = std::find_if(messageHistory.begin(), messageHistory.end(), same);
      held != messageHistory.end()) {
    *held = message;
    return;
  }
  messageHistory.push_back(message);
  // One message is added per call, so removing one is enough: the 76th pushes out the first.
  if (messageHistory.size() > Capacity) messageHistory.erase(messageHistory.begin());
}
