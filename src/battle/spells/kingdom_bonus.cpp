/*
 * Grants a player's units a bonus for a limited time and takes it back afterwards. Initialize
 * registers the handler with the simulation, whose FrameEnd calls then count the time down. Units
 * that arrive meanwhile get the bonus through TryAddBonusToUnit, and the end of the bonus visits
 * the player's units to revert it. The subclasses define what is granted, and each must take away
 * exactly what it gave, because the changes are added to modifiers that other code may use too.
 */
#include "battle/spells/kingdom_bonus.h"

#include <stdexcept>
#include <utility>

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/field.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

// Has to run before any other method, since the context and the kingdom's rule are null until
// then. The duration comes from the match rules, not from the kingdom.
void KingdomBonusFrameHandler::Initialize(GameSimulationContext& battle, int kingdomId, int player) {
  context = &battle;
  playerIndex = player;
  context->lockstepSimulation->AddFrameHandler(this);
  kingdomRule = context->ruleset->GetKingdomRule(kingdomId);
  remainingBonusTimeMs = context->ruleset->MatchRuleset.StartGameEndTime;
}

int KingdomBonusFrameHandler::Stat(std::string_view key) const { return kingdomRule->Stat(key); }

// Does not check the owner, unlike the loops over all units below, so the caller must pass a unit
// of this player.
void KingdomBonusFrameHandler::TryAddBonusToUnit(Unit& unit) {
  if (remainingBonusTimeMs > 0) OnUnitSpawn(unit);
}

void KingdomBonusFrameHandler::OnKingdomBonusEnd() {
  ForAllUnits(*context, [this](Unit& unit) {
    if (IsOwn(unit)) OnUnitBonusEnd(unit);
  });
}

void KingdomBonusFrameHandler::CancelKingdomBonusForTutorial() {
  if (remainingBonusTimeMs > 0) {
    OnKingdomBonusEnd();
    // The handler stays registered after a cancellation. The flag tells ExtendKingdomBonus not to
    // register it again.
    cancelled = true;
  }
  remainingBonusTimeMs = 0;
}

void KingdomBonusFrameHandler::ExtendKingdomBonus(int extraTimeMilliseconds) {
  // A running bonus just gets more time, because its units already have it and a second grant
  // would stack: 2000 left plus 5000 gives 7000. After the end, the units have to be granted it
  // anew.
  if (remainingBonusTimeMs < 1) {
    ForAllUnits(*context, [this](Unit& unit) {
      if (IsOwn(unit)) OnUnitSpawn(unit);
    });
    // A cancelled bonus is still registered. Known quirk: one that never began is, too, but it is registered twice, and
    // so lasts half as long.
    if (!std::exchange(cancelled, false)) context->lockstepSimulation->AddFrameHandler(this);
  }
  remainingBonusTimeMs += extraTimeMilliseconds;
}

void KingdomBonusFrameHandler::FrameBegin() {
  if (remainingBonusTimeMs > 0) OnFrameBegin();
}

void KingdomBonusFrameHandler::FrameEnd() {
  if (remainingBonusTimeMs < 1) return;
  remainingBonusTimeMs -= GameConstants::GameFrameTurnLength;
  if (remainingBonusTimeMs > 0) return;
  OnKingdomBonusEnd();
  context->lockstepSimulation->RemoveFrameHandler(this);  // skips FrameEnd of the next handler once
  // The last frame may overshoot: 30 left minus a frame of 50 would be -20, and a later extension
  // would be 20 too short.
  remainingBonusTimeMs = 0;
}

namespace {

bool IsCastleOrTower(const Unit& unit) {
  return unit.unitStats().lifeStat->isTower ||
         unit.unitStats().unitId == unit.context->ruleset->MatchRuleset.CastleUnit;
}

void ChangeDamage(Unit& unit, int64_t multiplierIncrease) {
  UnitNumbers::Damage& damage = unit.numbers.damage;
  for (LongModifier* amount : {&damage.plain, &damage.vsBuilding, &damage.vsTitan})
    amount->AddMultiplier(multiplierIncrease);
}

class HealthBoostKingdomBonus final : public KingdomBonusFrameHandler {
  // Used for both granting and reverting. The answer for a unit must not change in between, or its
  // multiplier would be left over or subtracted without having been added.
  static bool Concerns(const Unit& unit) {
    return !IsCastleOrTower(unit) && (unit.gameUnitObjectFlags & ObjectFlags::TeamMask);
  }
  void OnUnitSpawn(Unit& unit) override {
    if (!Concerns(unit)) return;
    unit.numbers.maxHealth.AddMultiplier(Stat("healthMultiplierIncrease"));
    // Fills the unit up to the raised maximum. This also heals wounded units when an ended bonus
    // is extended.
    unit.unitLife->HealToMaxHealth(unit);
  }
  void OnUnitBonusEnd(Unit& unit) override {
    if (!Concerns(unit)) return;
    LongModifier& maxHealth = unit.numbers.maxHealth;
    maxHealth.SubtractMultiplier(Stat("healthMultiplierIncrease"));
    // Life above the lowered maximum is set to it; other units keep what they have. If the maximum
    // falls from 1200 to 1000, a life of 1100 becomes 1000 and one of 700 stays.
    if (maxHealth < unit.unitLife->currentLife()) unit.unitLife->HealToMaxHealth(unit);
  }
};

class TowerAttackBoostKingdomBonus final : public KingdomBonusFrameHandler {
  // The direction is 1 to grant and -1 to revert, so both use the same stats and cancel out.
  void Change(Unit& unit, int direction) {
    if (!IsCastleOrTower(unit)) return;
    const int range = direction * Stat("rangeMultiplierIncrease");
    for (UnitNumbers::Attack& attack : unit.numbers.attacks) attack.range.AddMultiplier(range);
    // Grows along with the attack range, so that the tower also looks for targets at the distance
    // it can now reach.
    unit.numbers.targetSearchRadius.AddMultiplier(range);
    ChangeDamage(unit, direction * Stat("damageMultiplierIncrease"));
  }
  void OnUnitSpawn(Unit& unit) override { Change(unit, 1); }
  void OnUnitBonusEnd(Unit& unit) override { Change(unit, -1); }
};

class ExtraManaKingdomBonus final : public KingdomBonusFrameHandler {
  void Initialize(GameSimulationContext& battle, int kingdomId, int player) override {
    // Must come first, because Stat reads the rule that it sets.
    KingdomBonusFrameHandler::Initialize(battle, kingdomId, player);
    manaTickCooldown = Stat("tickDuration");
  }
  void OnFrameBegin() override {
    if (manaTickCooldown < 1) {
      context->manaManager->AddMana(playerIndex, Stat("manaIncreasePerTick"));
      // The overshoot is dropped, so intervals round up to whole frames. With a tick of 120 and
      // frames of 50 the cooldown goes 70, 20, -30, and mana comes every third frame.
      manaTickCooldown = Stat("tickDuration");
    }
    manaTickCooldown -= GameConstants::GameFrameTurnLength;
  }

  int manaTickCooldown = 0;
};

class SpeedBoostKingdomBonus final : public KingdomBonusFrameHandler {
  void OnUnitSpawn(Unit& unit) override { ChangeMoveSpeed(unit, Stat("speedMultiplierIncrease")); }
  void OnUnitBonusEnd(Unit& unit) override { ChangeMoveSpeed(unit, -Stat("speedMultiplierIncrease")); }
};

class WarriorAttackBoostKingdomBonus final : public KingdomBonusFrameHandler {
  void Change(Unit& unit, int direction) {
    // Recognises the castle by its life stat, whereas IsCastleOrTower compares the unit id.
    const LifeStat& life = *unit.unitStats().lifeStat;
    if (!life.isTower && !life.isCastle) ChangeDamage(unit, direction * Stat("damageMultiplierIncrease"));
  }
  void OnUnitSpawn(Unit& unit) override { Change(unit, 1); }
  void OnUnitBonusEnd(Unit& unit) override { Change(unit, -1); }
};

KingdomBonusFrameHandler* MakeHandler(GameSimulationContext& context, KingdomId kingdom) {
  switch (kingdom) {
    case KingdomId::AncientRuins:
      return context.Make<HealthBoostKingdomBonus>();
    case KingdomId::Desert:
      return context.Make<TowerAttackBoostKingdomBonus>();
    case KingdomId::Necropolis:
      return context.Make<ExtraManaKingdomBonus>();
    case KingdomId::Woodlands:
      return context.Make<SpeedBoostKingdomBonus>();
    case KingdomId::Volcano:
      return context.Make<WarriorAttackBoostKingdomBonus>();
    default:
      return nullptr;
  }
}

}  // namespace

// Returns a handler that is already registered and running. A kingdom without a bonus class throws
// before anything is registered.
IKingdomBonus* KingdomBonuses::CreateKingdomBonusHandler(GameSimulationContext& context, int kingdomId,
                                                         int playerIndex) {
  KingdomBonusFrameHandler* handler = MakeHandler(context, KingdomId(kingdomId));
  if (!handler) {
    const std::string name = KingdomId(kingdomId) == KingdomId::None ? "None" : std::to_string(kingdomId);
    throw std::runtime_error("Kingdom Bonus Handler for Kingdom " + name + " not implemented");
  }
  handler->Initialize(context, kingdomId, playerIndex);
  return handler;
}

}  // namespace battle
