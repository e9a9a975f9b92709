/*
 * Deals damage in timed strikes. The two fireball cards prepare a list of start and impact times,
 * and each update compares it with accumulatedMilliseconds. The arrow storm has no list: it
 * subtracts an interval from that time after each wave. Fireball and arrow strikes hit the circle
 * around the cast point, while each ball of the fire storm hits a circle of its own. Once all
 * strikes are over, the fireball cards stay for effectDisplayDuration, but the arrow storm leaves
 * at once.
 */
#include "battle/spells/cards/strike_spells.h"

#include "battle/simulation/combat/damage.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/spells/field.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

void FireballCard::CardStart() {
  for (int i = 0; i < stats().fireballCount; ++i) {
    // With 200 between impacts and an impactDelay of 1000, three fireballs start at 0, 200 and 400
    // and do damage at 1000, 1200 and 1400. The last entry is thus the latest, which
    // SimulationUpdate relies on.
    const int64_t startTime = i * stats().durationBetweenImpacts;
    Vector2Fixed offset;
    if (stats().impactRadius >= 1) offset = RandomOffset(context->randomSystem, stats().impactRadius);
    fireballs.push_back({startTime, startTime + stats().impactDelay, position + offset});
  }
  fireballsRemaining = fireballs.size();
}

void FireballCard::SimulationUpdate(int64_t) {
  if (fireballsRemaining == 0) {
    const int64_t lastDamageTime = fireballs.empty() ? 0 : fireballs.back().damageTime;
    // With no fireballs at all, the last damage time counts as 0, so the card still ends.
    if (lastDamageTime + stats().effectDisplayDuration < accumulatedMilliseconds) End();
    return;
  }
  for (Fireball& fireball : fireballs) {
    if (!fireball.hasBeenFired && accumulatedMilliseconds >= fireball.startTime) {
      fireball.hasBeenFired = true;
      ShowField(fireball.position);
    } else if (!fireball.hasDoneDamage && accumulatedMilliseconds >= fireball.damageTime) {
      fireball.hasDoneDamage = true;
      // Uses the cast point for both targets and knockback. The random offset of a fireball only
      // moves its visual.
      DamageUnitsInRadius();
      --fireballsRemaining;
    }
  }
}

void FireballCard::DamageUnitsInRadius() {
  for (Unit& unit : GetInitialTargets()) {
    const int64_t damage = AmountByTargetType(unit, stats().damage, stats().damageVsBuilding, stats().titanDamage);
    if (IsTitan(unit))
      unit.unitLife->TakeDamage(unit, damage);
    else
      unit.unitLife->TakeDamageAndKnockback(unit, damage, (unit.Position - position).Normalized(),
                                            stats().knockbackSpeed, stats().knockbackDuration);
    ShowOn(unit);
  }
}

// Distributes the fireballs evenly along the field, regardless of the cast point.
void FireStormCard::Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                               const CardStat& cardStat) {
  // Replaces Spell::Initialize, as each fireball gets its own visualizer. The member visualization
  // stays null, so this card must not call ShowField, ShowOn or End.
  Enter(context, playerIndex, castPoint, cardStat);
  const int count = stats().fireballCount;
  // One offset more than the last impact needs: 8 fireballs with an offset of 150 and an
  // impactDelay of 1000 give 2200, while the last impact is due at 7 * 150 + 1000 = 2050.
  totalCardDuration = stats().impactDelay + count * stats().fireballSpawnOffset;

  constexpr int halfField = GameConstants::enableAvoidanceY;
  // With 8 fireballs and a halfField of 10000, the spacing is 2000 and the rows run from -8000 to
  // 6000, which leaves a wider gap at the far end.
  const int64_t spacing = Div(2 * halfField, count + 2);
  const int maximumX = context.ruleset->MatchRuleset.FieldSpawnMaximumX;
  std::vector<FireStormFireball> waiting;
  for (int i = 1; i <= count; ++i) {
    const int x = context.randomSystem.genrand_intToN(2 * maximumX) - maximumX;
    waiting.push_back({Vector2Fixed(x, spacing * i - halfField), CreateVisualizer()});
  }

  // Shuffles the fireballs. The last one in the list is never drawn before the others, so the fireball farthest up the
  // field always strikes last.
  while (!waiting.empty()) {
    const size_t left = waiting.size();
    const auto next = waiting.begin() + (left > 1 ? context.randomSystem.genrand_intToN(int(left) - 1) : 0);
    // The number of fireballs already drawn is the place in the order, so this has to be read
    // before push_back.
    next->spawnTime = int64_t(fireballs.size()) * stats().fireballSpawnOffset;
    next->impactTime = next->spawnTime + stats().impactDelay;
    fireballs.push_back(*next);
    waiting.erase(next);
  }
}

void FireStormCard::SimulationUpdate(int64_t) {
  if (burntOut) {
    if (totalCardDuration + stats().effectDisplayDuration < accumulatedMilliseconds) DestroyCard();
    return;
  }
  for (FireStormFireball& fireball : fireballs) {
    if (!fireball.spawned && accumulatedMilliseconds >= fireball.spawnTime) {
      fireball.spawned = true;
      fireball.visualizer->InitializeFieldEffect(*cardStats, fireball.position);
    } else if (!fireball.impacted && accumulatedMilliseconds >= fireball.impactTime) {
      fireball.impacted = true;
      DamageUnitsInRadius(fireball.position);
    }
  }
  // Set after the loop, so that fireballs due in this update still strike.
  burntOut = accumulatedMilliseconds >= totalCardDuration;  // fireballs that have not struck by now are dropped
}

void FireStormCard::DamageUnitsInRadius(Vector2Fixed impact) {
  for (Unit& unit : GetInitialTargets(impact)) {
    const int64_t damage = AmountByTargetType(unit, stats().damage, stats().damageVsBuilding, stats().damageVsTitan);
    // Titans and buildings take the damage without being knocked back.
    if (IsTitan(unit) || IsBuilding(unit))
      unit.unitLife->TakeDamage(unit, damage);
    else
      unit.unitLife->TakeDamageAndKnockback(unit, damage, (unit.Position - impact).Normalized(), stats().knockbackSpeed,
                                            stats().knockbackDuration);
  }
}

// DestroyCard leaves visuals alone, so the fireballs' own visualizers are cleared here.
void FireStormCard::RemovedFromSimulation() {
  for (FireStormFireball& fireball : fireballs) fireball.visualizer->RemoveFieldEffectNow();
}

void ArrowStormCard::CardStart() {
  wavesRemaining = stats().numberOfWaves;
  ShowField(position);
  visualization->LaunchArrows(stats());
}

void ArrowStormCard::SimulationUpdate(int64_t) {
  // Despite its name, the value counts waves per 1000000 milliseconds: 5000 gives a wave every
  // 200.
  const int64_t interval = Div(1000000, stats().wavesPerMillsecond);
  if (accumulatedMilliseconds >= interval) {
    for (Unit& unit : GetInitialTargets())
      unit.unitLife->TakeDamage(
          unit, AmountByTargetType(unit, stats().damage, stats().damageVsBuilding, stats().titanDamage));
    --wavesRemaining;
    // From here on this is the time since the last wave, with the surplus kept: 210 becomes 10.
    // Even if it drops to 0, SimulationPostUpdate raises it before the next pre-update, so
    // CardStart does not run again.
    accumulatedMilliseconds -= interval;
    if (wavesRemaining < 1)
      visualization->CleanUpArrows();
    else
      visualization->LaunchArrows(stats());
  }
  if (wavesRemaining < 1) DestroyCard();
}

}  // namespace battle
