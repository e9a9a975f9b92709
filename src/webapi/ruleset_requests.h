// The rules, in the order in which they are fetched after login. Each is cached on the device, and the server only
// sends those that have changed. The ones fetched at login trigger the next.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "session/gains.h"

struct BattleRuleset;
struct LoginPayload;

using PendingLogin = std::shared_ptr<const LoginPayload>;

struct CurrentMetaRulesetWebRequest {
  static void Send(PendingLogin login);  // without a login: only updates these rules and, for a new season, the player
  static bool RequestInProgress();
};

struct CurrentChallengeRulesWebRequest {
  static void Send(PendingLogin login, std::optional<Asker> asker = {});  // without a login: only loads them again
};

struct CurrentHintsWebRequest {
  static void Send(PendingLogin login);  // the same
};

struct CurrentBattleRulesetWebRequest {
  static void Send(PendingLogin login);
};

// Rules of another version than the current one, for a single battle or replay. Their stats have not been computed yet.
struct LoadBattleRulesetWebRequest {
  static void Send(const std::string& rulesetVersion,
                   std::function<void(std::unique_ptr<BattleRuleset>)> completedAction, std::function<void()> failed);
};

// The address that a banned player may write to, if it is known yet.
std::string SupportAddress();
