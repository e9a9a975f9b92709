// The warlock: casts real spells between his shots, with the values of the players' cards and some of his own.
#pragma once

#include "battle/spells/cards/chain_lightning.h"
#include "battle/spells/cards/push_spells.h"
#include "battle/spells/cards/strike_spells.h"
#include "battle/titans/special_attack.h"

struct BattleRuleset;

namespace battle {

struct WarlockStat : TitanStat {
  WarlockStat(const UnitRule& rule, const UnitStats& stats, const BattleRuleset& ruleset);

  int64_t spellCooldownDuration = Read("spellCooldownDuration");  // from cast to cast
  int lightningStrikeRadius = Read("lightningStrikeRadius");      // where further lightnings find their targets
  int lightningStrikeCount = Read("lightningStrikeCount");
  int lightningStrikeSpacing = Read("lightningStrikeSpacing");
  int repulsionRadius = Read("repulsionRadius");  // in which an enemy sets it off, too
  int repulsionCooldownDuration = Read("repulsionCooldownDuration");

  // The values of the cards at the warlock's level, except where its rule overrides them.
  FireballCardStat fireballStats;
  ChainLightningCardStat lightningStats;
  RepulsionCardStat repulsionStats;
};

class WarlockAttack final : public SpecialAttack {
 public:
  enum class ActiveAttackType { Projectile, Spell };  // each number is its place in the attack stats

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
  int Notice() const { return activeAttackType == ActiveAttackType::Spell ? currentSpellIndex + 1 : 0; }

  const WarlockStat* warlockStat = nullptr;
  int64_t spellCooldownRemaining = 0;
  int64_t repulsionSpellCooldownRemaining = 0;
  int currentSpellIndex = Fireball;
  OverlapCircle overlapCircle;
};

}  // namespace battle
