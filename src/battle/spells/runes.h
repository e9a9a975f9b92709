// The runes: what each one does when a player activates it, and its texts.
#pragma once

#include <string>

#include "battle/simulation/context/extensions.h"

struct BattleRuleset;

namespace battle {

class TolvarkRuneImplementation final : public IGameRuneImplementation {
 public:
  void InitializeForRune(GameSimulationContext& context, int playerIndex, int runeId, int runeLevel) override;
  bool ActivateRune(GameSimulationContext& context, int playerIndex, int runeId, int runeLevel) override;

  // The texts are in the player's language, and empty for a rune that does nothing. The opponent's rune needs words of
  // its own, since it helps the other side.
  static std::string GetRuneDescription(const BattleRuleset& rules, int playerDisplayLevel, int runeLevel, int runeId,
                                        bool isOpponents = false);
  static std::string GetRuneUpgradeStat(const BattleRuleset& rules, int runeId, int runeLevel);
  // If raising the rune to `runeLevel` has no effect at the player's level, says from which one on it will.
  static std::string GetRuneUpgradeHint(const BattleRuleset& rules, int playerDisplayLevel, int runeId, int runeLevel);

  // In thousandths; grows by a tenth with each level.
  static int64_t CalculateLevelDamageMultiplier(int level);
};

}  // namespace battle
