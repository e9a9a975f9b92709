// The warlock: casts real spells between its shots. Their values come from the spell cards, with some overridden by its
// rule.
#pragma once

#include "battle/spells/cards/chain_lightning.h"
#include "battle/spells/cards/push_spells.h"
#include "battle/spells/cards/strike_spells.h"
#include "battle/titans/special_attack.h"

struct BattleRuleset;

namespace battle {

struct WarlockStat : TitanStat {
  WarlockStat(const UnitRule& rule, const UnitStats& stats, const BattleRuleset& ruleset);

  int64_t spellCooldownDuration = Read("spellCooldownDuration");  // between two casts
  // Range in which the additional lightning bolts find their targets.
  int lightningStrikeRadius = Read("lightningStrikeRadius");
  int lightningStrikeCount = Read("lightningStrikeCount");
  int lightningStrikeSpacing = Read("lightningStrikeSpacing");
  int repulsionRadius = Read("repulsionRadius");  // an enemy within this radius also triggers the spell
  int repulsionCooldownDuration = Read("repulsionCooldownDuration");

  // The values of the cards at the warlock's level, with some overridden by its rule.
  FireballCardStat fireballStats;
  ChainLightningCardStat lightningStats;
  RepulsionCardStat repulsionStats;
};

class WarlockAttack final : public SpecialAttack {
 public:
  enum class ActiveAttackType { Projectile, Spell };  // the values are also the indices of the attack stats

  void Initialize(Unit& unit) override;
  void Attack(Unit& unit, int64_t elapsedMilliseconds) override;

  ActiveAttackType activeAttackType = ActiveAttackType::Projectile;
  Vector2Fixed nextSpellPosition;

 private:
  enum SpellIndex { Fireball, Lightning, Repulsion };

  void AttackStarted(Unit& unit) override;
  void AttackLaunched(Unit& unit) override;
  void AttackInterrupted(Unit& unit) override;
  void Approach(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedHit(Unit& unit, int64_t elapsedMilliseconds) override;
  bool ReachedEnd(Unit& unit, int64_t elapsedMilliseconds) override;
  void ChooseSpell(Unit& unit);
  bool EnemyIsClose(Unit& unit);
  void CastLightnings(Unit& unit);
  int VisualIndex() const { return activeAttackType == ActiveAttackType::Spell ? currentSpellIndex + 1 : 0; }

  const WarlockStat* warlockStat = nullptr;
  int64_t spellCooldownRemaining = 0;
  int64_t repulsionSpellCooldownRemaining = 0;
  int currentSpellIndex = Fireball;
  OverlapCircle overlapCircle;
};

}  // namespace battle
