/*
 * Takes units off the field, returns them to their castle, turns them into wisps, or equips those
 * that arrive through a portal. Unsummon and recall choose their targets when their delay has
 * passed, not at the cast, so units that have left by then are spared. The portal is registered
 * with the unit factory once it is initialized, and a call to RemovePortal ends the card.
 */
#include "battle/spells/cards/transfer_spells.h"

#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/units/unit_factory.h"
#include "battle/simulation/units/unit_movement.h"
#include "battle/spells/effects/buff_effects.h"
#include "battle/spells/effects/control_effects.h"
#include "battle/spells/effects/wisp_effect.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

void UnsummonCard::SimulationUpdate(int64_t) {
  if (accumulatedMilliseconds < stats().effectDuration) return;
  for (Unit& unit : GetInitialTargets()) Unsummon(unit);
  End();
}

void UnsummonCard::Unsummon(Unit& unit) {
  const UnitStats& rules = unit.unitStats();
  // Castles, towers and units worth no mana stay on the field.
  if (rules.lifeStat->isCastle || rules.lifeStat->isTower || rules.rule->Mana == 0) return;
  context->manaManager->AddMilliMana(rules.playerIndex, rules.rule->Mana);
  // Uses the unit's position, so it comes before the unit is unsummoned.
  context->manaManager->AddManaBoost(rules.playerIndex, unit.Position);
  unit.HandleUnsummon();
}

void RecallCard::SimulationUpdate(int64_t) {
  if (!recalled) {
    if (accumulatedMilliseconds >= stats().returnDelay) RecallUnitsInRadius();
  } else if (accumulatedMilliseconds >= stats().effectDisplayDuration) {
    End();
  }
}

// The units reappear at their castle and walk in again.
void RecallCard::RecallUnitsInRadius() {
  // Set first, so that later updates go on to the display duration, which also counts from the
  // cast.
  recalled = true;
  for (Unit& unit : GetInitialTargets()) {
    const Vector2Fixed place = context->unitFactory->GetNextUnitSpawnPosition(unit.playerIndex(), 0);
    unit.doAvoidance = false;
    unit.unitAttack->InterruptAttacks(unit);
    // Runs while the unit is still at its old place. OnTeleport comes after the new Position is
    // set, so the movement can start from there.
    ShowOn(unit);
    unit.Position = place;
    unit.unitMovement->OnTeleport(unit);
  }
  ShowField(position);
  visualization->RemoveFieldEffectNow();
}

void WispCard::ApplyTo(Unit& unit) {
  if (auto* fear = unit.GetUnitEffect<FearEffect>()) unit.RemoveEffect(fear);
  auto* wisp = context->Make<WispEffect>();
  wisp->millisecondsTillEffectExpires = stats().effectDuration;
  wisp->moveSpeedMultiplierIncrease = stats().moveSpeedMultiplierIncrease;
  wisp->wispBaseMoveSpeed = stats().wispBaseMoveSpeed;
  unit.AddIntrinsicEffect(wisp);
  unitsShown.push_back(&unit);  // the effect shows the visual for this unit
}

void WispCard::SimulationUpdate(int64_t) {
  if (accumulatedMilliseconds > stats().effectDuration) End();
}

void PortalCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                            const CardStat& cardStat) {
  // Read from the argument because stats() is not available until the base class is initialized,
  // and that already needs the final place. A radius of 3000 passes 1500 to the restriction.
  const int spellRadius = static_cast<const PortalCardStat&>(cardStat).spellRadius;
  const Vector2Fixed place = context.unitFactory->RestrictSpawnPosition(playerIndex, castPoint, spellRadius / 2);
  RadiusSpell::Initialize(context, playerIndex, place, cardStat);
  // Must follow the initialization, since PortalPosition returns the position set there.
  context.unitFactory->AddSpawnPortal(this, playerIndex);
}

void PortalCard::SimulationUpdate(int64_t) {
  // Goes through the factory instead of calling End() directly, because the factory holds the
  // registration.
  if (accumulatedMilliseconds >= stats().effectDuration) context->unitFactory->RemoveSpawnPortal(ownerIndex);
}

void PortalCard::AddSpawnedUnit(Unit& unit) {
  auto* armor = unit.GetUnitEffect<ArmorEffect>();
  // Adding a new effect already calls AddArmor through EffectAdded. An effect that is already on
  // the unit has to be topped up by hand; doing both would grant the armor twice.
  const bool isNew = !armor;
  if (isNew) armor = context->Make<ArmorEffect>();
  armor->armorAdd = stats().armorAdd;
  armor->armorAddPercent = stats().armorPercentAdd;
  if (isNew)
    unit.AddIntrinsicEffect(armor);
  else
    armor->AddArmor(unit);

  auto* rise = context->Make<PortalSpawnRiseEffect>();
  // Each unit draws its own delay, so units that arrive together can rise at different moments.
  rise->riseDelayRemaining = context->randomSystem.genrand_intOnInterval(stats().minRiseDelay, stats().maxRiseDelay);
  rise->millisecondsTillEffectExpires = stats().riseDuration;
  unit.AddIntrinsicEffect(rise);
}

}  // namespace battle
