// Requests to join an online battle, and for its rewards.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "session/gains.h"

struct BattleTokenPayload;
struct PlayerBattleRewardPayload;
struct PlayerProfile;

using GotRelayServerToken = Got<BattleTokenPayload>;  // always called; with an empty token if there was no match

struct JoinBattleWebRequest {
  static void Send(GotRelayServerToken action, int runeId);
};

struct JoinChallengeBattleWebRequest {
  static void Send(GotRelayServerToken action, int runeId);
};

struct IncreaseMatchmakingWebRequest {
  static void Send(const std::string& battleToken, int increaseCount, Got<BattleTokenPayload> got, Asker asker);
};

struct CancelMatchmakingWebRequest {
  static void Send(const std::string& battleToken, Asker asker);
};

struct CreateFriendlyBattleQueuedWebRequest {
  static void Send(Got<std::string> gotToken, Asker asker);
};

struct JoinFriendlyBattleQueuedWebRequest {
  static void Send(const std::string& existingBattleToken, int runeId, Got<BattleTokenPayload> got, Asker asker);
};

// Keeps retrying, since a battle cannot start without the profiles.
struct BattleProfileWebRequest {
  static void Send(const std::string& playerId, std::function<void(const PlayerProfile&)> got,
                   std::function<void()> failed);
};

struct FoughtMatch {
  std::string bracket, guid;
  bool won = false;  // as far as this client knows
};

// `got` receives the reward before the player's record includes it.
struct MatchRewardWebRequest {
  static void Send(const FoughtMatch& match, std::function<void(const PlayerBattleRewardPayload&)> got,
                   std::function<void()> failed);
};
