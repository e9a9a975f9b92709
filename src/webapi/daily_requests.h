// What is new today: the card of the day, the news, the inbox, and what others have done for the player.
#pragma once

#include <string>

#include "session/gains.h"

struct GetCardOfTheDayWebRequest {
  static void Send(bool lookingForNewCard);
  static bool RequestInProgress();
};

struct VoteForCardOfDayWebRequest {
  static void Send(int voteIndex, Asker asker);
};

struct GetNewsWebRequest {
  static void Send(Got<std::string> gotJson, Asker asker);
};

struct RemoveInboxMessageRequest {
  static void Send(const std::string& messageId, Asker asker);  // and collects the rewards in it
};

// Fetches what others have done for the player in the meantime. `endsDonation`: completes the player's gift to the
// clan.
struct ProcessActionQueueWebRequest {
  static void Send(bool endsDonation, int runeId);
};
