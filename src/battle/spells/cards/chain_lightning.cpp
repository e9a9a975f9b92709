/*
 * Strikes one unit and passes weaker lightning on through a chain of forks. CardStart hits the
 * nearest valid unit and queues a fork there. SimulationUpdate ages the forks, and one that is due
 * strikes nearby units through JumpToTargets, which queues the next. Strikes are recorded in
 * hitThisActivation, so later jumps pass over those units. The card ends when no fork is waiting.
 */
#include "battle/spells/cards/chain_lightning.h"

#include <algorithm>

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/spells/effects/buff_effects.h"

namespace battle {

bool ChainLightningCardStat::IsTargetSpatialObjectValid(ISpatialObject* object) const {
  const Unit* unit = AsUnit(object);
  if (!unit || IsSpellImmune(*unit)) return false;
  if (!(canTargetBuildings && canTargetTroops) && IsBuilding(*unit)) return false;
  return canTargetTitans || !IsTitan(*unit);
}

void ChainLightningCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                                    const CardStat& cardStat) {
  RadiusSpell::Initialize(context, playerIndex, castPoint, cardStat);
  startDelayRemaining = startDelayDuration;
  delayed = startDelayDuration > 0;
}

void ChainLightningCard::SimulationPreUpdate(int64_t elapsedMilliseconds) {
  // The base class's pre-update is held back during the start delay. With a delay of 100 and
  // frames of 66, the rest goes to 34, then -32, and the third call is the first to get through.
  if (startDelayRemaining >= 1)
    startDelayRemaining -= elapsedMilliseconds;
  else
    RadiusSpell::SimulationPreUpdate(elapsedMilliseconds);
}

void ChainLightningCard::SimulationPostUpdate(int64_t elapsedMilliseconds) {
  if (!delayed) RadiusSpell::SimulationPostUpdate(elapsedMilliseconds);
}

void ChainLightningCard::CardStart() {
  delayed = false;
  Unit* first = AsUnit(context->spatialPartition->GetNearestObjectInRadius(
      position, stats().spellRadius, stats().FlagValidityCheck,
      [this](ISpatialObject* object) { return stats().IsTargetSpatialObjectValid(object); }));
  // Without a target no fork is queued, so the next SimulationUpdate ends the card.
  if (!first) return ShowField(position);
  const LightningFork::Damage damage{stats().initialDamage, stats().initialTitanDamage,
                                     stats().initialDamageVsBuilding};
  Strike(*first, damage);
  ShowField(first->Position);
  AddFork(*first, stats().maxForks, damage);
}

void ChainLightningCard::Strike(Unit& unit, const LightningFork::Damage& damage) {
  unit.unitLife->TakeDamage(unit, AmountByTargetType(unit, damage.damage, damage.damageVsBuilding, damage.titanDamage));
  hitThisActivation.push_back(&unit);
}

void ChainLightningCard::AddFork(Unit& originator, int forksRemaining, const LightningFork::Damage& damage) {
  // Needs a separate list because JumpToTargets gets here while forks is being filtered, and
  // growing that vector would invalidate the iteration.
  forksToAdd.push_back(
      context->Make<LightningFork>(LightningFork{&originator, originator.Position, forksRemaining, damage}));
}

void ChainLightningCard::SimulationUpdate(int64_t elapsedMilliseconds) {
  if (delayed) return;
  forks.insert(forks.end(), forksToAdd.begin(), forksToAdd.end());
  forksToAdd.clear();
  std::erase_if(forks, [&](LightningFork* fork) {
    fork->accumulatedMilliseconds += elapsedMilliseconds;
    if (fork->accumulatedMilliseconds < stats().forkDelay) return false;
    JumpToTargets(*fork);
    visualization->RemoveForkEffect(*fork);
    return true;
  });
  // A successful jump has just left its successor in forksToAdd, so both lists must be empty.
  if (forks.empty() && forksToAdd.empty()) End();
}

void ChainLightningCard::JumpToTargets(LightningFork& fork) {
  if (fork.forksRemaining < 1) return;
  const int64_t weaker = stats().chainDamageMultiplier;
  // The multiplier is in thousandths: with 800, a damage of 200 becomes 160, and 128 in the next
  // jump, because the new fork carries the reduced values.
  const LightningFork::Damage damage{fork.damageRemaining.damage * weaker / 1000,
                                     fork.damageRemaining.titanDamage * weaker / 1000,
                                     fork.damageRemaining.damageVsBuilding * weaker / 1000};
  std::vector<Unit*> targets{fork.originator};
  int targetsLeft = stats().maxChainTargets;
  for (Unit* unit : ShuffledTargets(fork)) {
    if (targetsLeft == 0) break;
    if (std::find(hitThisActivation.begin(), hitThisActivation.end(), unit) != hitThisActivation.end()) continue;
    targets.push_back(unit);
    Strike(*unit, damage);
    --targetsLeft;
  }
  // The list starts with the originator, so a size of 1 means that nobody was hit and the chain
  // ends. Otherwise it continues from the last unit struck.
  if (targets.size() == 1) return;
  AddFork(*targets.back(), fork.forksRemaining - 1, damage);
  visualization->InitializeForkEffect(fork, targets);
}

std::vector<Unit*> ChainLightningCard::ShuffledTargets(const LightningFork& fork) {
  std::vector<Unit*> targets;
  OverlapCircle circle;  // ignores the card's requireUnitCenter
  circle.centerPoint = fork.centerPoint;
  circle.shapeRadius = stats().chainDistance;
  for (Unit& unit : SpellTargets(*context, circle, stats())) targets.push_back(&unit);
  // A Fisher-Yates shuffle from the back. JumpToTargets takes units from the front up to its
  // limit, so this order decides who is hit.
  for (int left = int(targets.size()); left >= 2; --left)
    std::swap(targets[left - 1], targets[context->randomSystem.genrand_intToN(left)]);
  return targets;
}

}  // namespace battle
