// What is new today: the card of the day, the news, the inbox, what others did for the player.
#pragma once

#include <functional>
#include <string>

struct GetCardOfTheDayWebRequest {
  static void Send(bool lookingForNewCard);
  static bool RequestInProgress();
};

struct VoteForCardOfDayWebRequest {
  static void Send(int voteIndex, std::function<void()> callback);
};

struct GetNewsWebRequest {
  static void Send();
};

struct RemoveInboxMessageRequest {
  static void Send(const std::string& messageId, std::function<void()> callback);  // and collects what it carries
};

struct ProcessActionQueueWebRequest {
  static void Send(bool refreshDonateButtons, int runeId);
};
