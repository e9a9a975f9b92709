// The runes, by id: what each does when a player activates it, and its two descriptions.
#pragma once

#include <string>

#include "battle/simulation/context/extensions.h"

struct BattleRuleset;

namespace battle {

class TolvarkRuneImplementation final : public IGameRuneImplementation {
 public:
  void InitializeForRune(GameSimulationContext& context, int playerIndex, int runeId, int runeLevel) override;
  bool ActivateRune(GameSimulationContext& context, int playerIndex, int runeId, int runeLevel) override;

  // In the player's language. Empty for a rune that does nothing.
  static std::string GetRuneDescription(const BattleRuleset& rules, int playerDisplayLevel, int runeLevel, int runeId);
  static std::string GetRuneUpgradeStat(const BattleRuleset& rules, int runeId, int runeLevel);

  // In thousandths: a tenth more with each level.
  static int64_t CalculateLevelDamageMultiplier(int level);
};

}  // namespace battle
