// The way into an online battle and its reward.
#pragma once

#include <functional>
#include <string>
#include <vector>

struct BattleTokenPayload;
struct PlayerProfile;

using GotRelayServerToken =
    std::function<void(const BattleTokenPayload&)>;  // with an empty token if there was no match

struct JoinBattleWebRequest {
  static void Send(GotRelayServerToken action, int runeId);
};

struct JoinChallengeBattleWebRequest {
  static void Send(GotRelayServerToken action, int runeId);
};

// Both speak to the online battle that is there when they are sent, if it still is when the answer comes.
struct IncreaseMatchmakingWebRequest {
  static void Send(const std::string& battleToken, int increaseCount);
};

struct CancelMatchmakingWebRequest {
  static void Send(const std::string& battleToken);
};

struct CreateFriendlyBattleQueuedWebRequest {
  static void Send(const std::string& chatMessage);
};

struct JoinFriendlyBattleQueuedWebRequest {
  static void Send(const std::string& existingBattleToken, int runeId);
};

// Asks again while it can; without the profiles there is no battle, and it is left.
struct BattleProfileWebRequest {
  static void FetchBattlePlayerProfiles();
  static void Send(int playerIndex);
};

struct MatchRewardWebRequest {
  static void Send(const std::string& matchBracket, const std::string& matchGUID,
                   std::vector<PlayerProfile> playerProfiles);
};
