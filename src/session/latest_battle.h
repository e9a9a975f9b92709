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

  // Each is cleared by the screen that shows it.
  std::shared_ptr<Player> before;     // the record before the battle, plus the rewards that have landed since
  std::optional<int> formerTier;      // the tier before, if the battle has changed it
  int goldOfGoals = 0;                // for goals reached in this battle; it flies when they are announced
  std::optional<Gain> oneTimeReward;  // of a challenge: granted already, but not counted on screen yet
  std::string leadsTo;                // where in the menu the player wants to go afterwards
};
