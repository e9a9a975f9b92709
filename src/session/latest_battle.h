// The player's latest battle, and which of its rewards have yet to be shown. Valid until the next battle begins.
//
//   session.battle.kind == BattleKind::Challenge
//   session.Seen().ChampionChestPoints          // counts what is still flying only once it has landed
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "session/gains.h"

enum class BattleKind { None, Relay, Friendly, Challenge, Trainer, Tutorial, Local, Replay };

struct LatestBattle {
  BattleKind kind = BattleKind::None;
  bool Online() const { return kind >= BattleKind::Relay && kind <= BattleKind::Challenge; }

  // Whoever shows one of these takes it away.
  std::shared_ptr<Player> before;     // as he went into it; what has come home since is counted here, too
  std::optional<int> formerTier;      // he has another one now
  int goldOfGoals = 0;                // that were reached in it; it flies when they are told
  std::optional<Gain> oneTimeReward;  // of a challenge: he has it, but screens do not count it yet
  std::string leadsTo;                // where in the menu he wants to go from its end
};
