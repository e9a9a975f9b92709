/*
 * Drives a titan through a repeating list of moves: leaps, a strike along a line, a pull followed
 * by area damage, a self-heal and a chain of dashes. Approach stops the unit and starts an attack,
 * AttackStarted picks the move and sets it going, ReachedHit tells when its impact is due,
 * AttackLaunched applies that impact and ReachedEnd times the rest. These steps share
 * activeAttackType, the attack clock and jumpDuration, so the move must be chosen before any
 * timing method runs. Leaps and dashes replace the unit's speed, facing and layer, which
 * EndFastMove has to restore.
 */
#include "battle/titans/monkey_king.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <string>

#include "battle/spells/effects/buff_effects.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

using Move = MonkeyKingAttack::ActiveAttackType;

// Attack indices for the visual, in addition to those of the moves.
constexpr int PulledTitan = 7, SpunInto = 8;

// Melee becomes 1 and Spin, the last move, becomes 6, just below the two extra indices above.
int VisualIndex(Move move) { return int(move) + 1; }

// A rule lists its sequences one after the other: -1 and the moves of the first sequence, -2 and those of the second,
// and so on. The sequences can be in any order.
std::vector<std::vector<int>> ReadSequences(const UnitRule& rule) {
  std::vector<std::vector<int>> sequences;
  const auto refuse = [&] {
    throw std::runtime_error("Unit " + std::to_string(rule.UnitId) + ": malformed attackSequences");
  };
  // The rule must contain this key; the constructor tests that with Has before it calls.
  const std::vector<int>& values = rule.Stats.find("attackSequences")->second;
  // Each negative value opens a sequence, so counting them gives the size. {-2, 3, -1, 1, 4} gives
  // two: {1, 4} at index 0 and {3} at index 1.
  sequences.resize(std::ranges::count_if(values, [](int value) { return value < 0; }));
  std::vector<int>* current = nullptr;
  for (int value : values) {
    if (value < 0) {
      // Maps -1 to 0 and -2 to 1. Adding 1 before negating keeps even the smallest int from
      // overflowing.
      const size_t index = size_t(-(value + 1));
      // Refuses a number beyond the count, a repeated number and a sequence without moves. The
      // numbers that pass are distinct and below the count, so no sequence is left unfilled.
      if (index >= sequences.size() || !sequences[index].empty() || (current && current->empty())) refuse();
      // The pointer stays valid because the outer vector got its final size before the loop.
      current = &sequences[index];
    } else if (current) {
      current->push_back(value);
    } else {
      // A move before the first negative number belongs to no sequence.
      refuse();
    }
  }
  // The loop notices an empty sequence only at the next negative number, so the last one is
  // checked here. A list without any values passes and yields no sequences.
  if (current && current->empty()) refuse();
  return sequences;
}

}  // namespace

MonkeyKingStat::MonkeyKingStat(const UnitRule& rule, const UnitStats& stats) : TitanStat(rule, stats) {
  if (Has("attackSequences"))
    attackSequences = ReadSequences(rule);
  else
    Read("attackSequences");
}

// A unit that already has the aura's effect is turned down, so it cannot qualify again until that
// effect is gone.
bool MonkeyKingStat::IsTargetHasteUnitValid(const Unit& unit) {
  return unit.Alive && !IsBuilding(unit) && !unit.GetUnitEffect<HasteFromAuraEffect>();
}

void MonkeyKingAttack::Initialize(Unit& unit) {
  monkeyKingStat = &TitanStatOf<MonkeyKingStat>(unit);
  // Kept because leaps, dashes and the line strike install other facings; EndFastMove puts this
  // one back.
  defaultFacing = unit.unitFacing;
  RandomSystem& random = unit.context->randomSystem;
  attackSequence = {Move::Taunt, Move::Line, Move::Taunt, Move::Push, Move::Heal, Move::Line, Move::Taunt, Move::Spin};
  if (const auto& sequences = monkeyKingStat->attackSequences; !sequences.empty()) {
    attackSequence.clear();
    // Clamping to 1 to 5 keeps Melee out of the sequence: 0 becomes Taunt and 9 becomes Spin.
    for (int move : sequences[random.genrand_intToN(sequences.size())])
      attackSequence.push_back(Move(std::clamp(move, int(Move::Taunt), int(Move::Spin))));
  }
  // The sequence has at least one move here, since ReadSequences refuses empty ones; the modulo in
  // ChooseMove relies on that too.
  currentAttackSequenceIndex = random.genrand_intToN(attackSequence.size());
}

// There is no range check: the unit attacks from where it stands. If Stop returns false, nothing
// starts and the next call tries again.
void MonkeyKingAttack::Approach(Unit& unit, int64_t elapsedMilliseconds) {
  if (!HasTarget()) return SearchTarget(unit);
  if (unit.unitMovement->Stop(unit)) Start(unit, elapsedMilliseconds);
}

void MonkeyKingAttack::AttackStarted(Unit& unit) {
  // Has to come first: it sets the move for the switch and may set jumpTowardsTarget.
  ChooseMove(unit);
  const auto towardsTarget = [&] { return currentTarget->Position - unit.Position; };
  const MonkeyKingStat& stat = *monkeyKingStat;
  switch (activeAttackType) {
    case Move::Taunt:
    case Move::Heal: {
      Vector2Fixed direction = towardsTarget();
      // StartFastMove normalises the direction, so the tauntJumpDistance used here does not set
      // the length of the jump, not even for a heal.
      if (!jumpTowardsTarget) {
        const int64_t angle = unit.context->randomSystem.genrand_intToN(360);
        direction = {stat.tauntJumpDistance * Trig::Cos(angle) / 1000,
                     stat.tauntJumpDistance * Trig::Sin(angle) / 1000};
      }
      // The flag lasts for one jump. If ChooseMove sets it and then picks Line, Push or Spin, it
      // stays set until the next Taunt or Heal.
      jumpTowardsTarget = false;
      Jump(unit, direction, activeAttackType == Move::Heal ? stat.healJumpDistance : stat.tauntJumpDistance);
      break;
    }
    case Move::Line:
      // The choice is null when no candidate line would hit anyone; the current target then stays.
      if (Unit* target = ChooseOptimalTargetForLineAttack(unit)) currentTarget = target;
      lineJumpComplete = false;
      // Leaps away from the target, to strike back along the line after landing.
      Jump(unit, unit.Position - currentTarget->Position, stat.lineJumpDistance);
      break;
    case Move::Push:
      // The pull gets pushMoveDuration, the same time that ReachedHit waits before the damage.
      PullTitansInRadius(unit, stat.pushPullRadius);
      break;
    case Move::Spin:
      // The first dash counts too: with 3, the dash started here is followed by at most two more.
      spinAttacksRemaining = stat.maxSpinAttacks;
      currentSpinWaveMilliseconds = 0;
      StartFastMove(unit, towardsTarget(), stat.spinMoveDistance, stat.spinMoveDuration);
      break;
    case Move::Melee:
      break;
  }
  ShowAttackStarted(unit, VisualIndex(activeAttackType), currentTarget);
}

// Chooses the next move of the sequence that would have an effect. If no move of the whole sequence would, it taunts.
void MonkeyKingAttack::ChooseMove(Unit& unit) {
  const auto advance = [&] { currentAttackSequenceIndex = (currentAttackSequenceIndex + 1) % attackSequence.size(); };
  activeAttackType = Move::Taunt;
  // Tries each position once at most. In {Heal, Spin, Taunt} from index 0, if the first two are
  // not worthwhile, Taunt is chosen, its jump goes towards the target and the index wraps to 0.
  for (size_t tried = 0; tried < attackSequence.size(); ++tried) {
    const Move move = attackSequence[currentAttackSequenceIndex];
    if (IsWorthwhile(unit, move)) {
      activeAttackType = move;
      break;
    }
    jumpTowardsTarget = true;
    advance();
  }
  // Steps past the chosen move. After a round without a worthwhile move, the next attempt starts
  // one position further on.
  advance();
}

bool MonkeyKingAttack::IsWorthwhile(Unit& unit, Move move) {
  const MonkeyKingStat& stat = *monkeyKingStat;
  const auto enemies = [&](int64_t radius, bool titansOnly) {
    int count = 0;
    for (Unit& enemy : EnemiesAround(unit, overlapCircle, radius)) count += !titansOnly || IsTitan(enemy);
    return count;
  };
  switch (move) {
    case Move::Heal:
      return unit.unitLife->currentLifeFraction() <= stat.minHealthForHeal;
    case Move::Spin:
      return enemies(stat.spinMoveDistance, false) >= stat.minEnemyCountForSpin;
    case Move::Push:
      return enemies(stat.pushPullRadius, true) >= stat.minEnemyCountForPush;
    case Move::Line:
      // The unit first leaps back by lineJumpDistance, which costs reach: with a length of 9000
      // and a leap of 3000, only enemies within 6000 count.
      return enemies(stat.lineAttackLength - stat.lineJumpDistance, false) >= stat.minEnemyCountForLine;
    default:
      return true;
  }
}

bool MonkeyKingAttack::ReachedHit(Unit& unit, int64_t elapsedMilliseconds) {
  switch (activeAttackType) {
    case Move::Spin:
      // A spin deals its damage during the dashes, so its hit merely marks the end of the last
      // one.
      return !SpinsOn(unit, elapsedMilliseconds);
    case Move::Push:
      return currentAttackElapsedMilliseconds >= monkeyKingStat->pushMoveDuration;
    case Move::Line:
      if (!lineJumpComplete) {
        if (currentAttackElapsedMilliseconds < jumpDuration) return false;
        EndFastMove(unit);
        unit.unitMovement->Stop(unit);
        // Restarts the clock at landing, so that untilDamage here and the duration in ReachedEnd
        // both leave out the leap. With a jump of 500 and frames of 33, a clock at 510 goes back
        // to 33.
        currentAttackElapsedMilliseconds = elapsedMilliseconds;
        lineJumpComplete = true;
      }
      return currentAttackElapsedMilliseconds >= unit.numbers.attacks[1].untilDamage;
    default:
      // For Taunt and Heal the impact is the landing itself.
      if (currentAttackElapsedMilliseconds < jumpDuration) return false;
      EndFastMove(unit);
      unit.unitMovement->Stop(unit);
      return true;
  }
}

// Runs one frame of a spin. Returns false after the last dash.
bool MonkeyKingAttack::SpinsOn(Unit& unit, int64_t elapsedMilliseconds) {
  const MonkeyKingStat& stat = *monkeyKingStat;
  currentSpinWaveMilliseconds += elapsedMilliseconds;
  if (currentSpinWaveMilliseconds >= stat.spinTickDuration) {
    // Time beyond the tick is dropped: with a tick of 200 and frames of 33, damage falls every
    // seventh frame, 231 apart.
    currentSpinWaveMilliseconds = 0;
    DamageKnockbackUnitsInRadius(unit);
  }
  if (currentAttackElapsedMilliseconds < stat.spinMoveDuration) return true;
  // Restarts the clock for the next dash or, after the last one, for spinWindDownDuration in
  // ReachedEnd.
  currentAttackElapsedMilliseconds = elapsedMilliseconds;
  --spinAttacksRemaining;
  Unit* next = ChooseRandomTargetInRange(unit, stat.spinMoveDistance);
  // The spin also ends early when no target other than a building is in range.
  if (next && spinAttacksRemaining > 0) {
    currentTarget = next;
    StartFastMove(unit, next->Position - unit.Position, stat.spinMoveDistance, stat.spinMoveDuration);
    return true;
  }
  EndFastMove(unit);
  spinAttacksRemaining = 0;
  return false;
}

void MonkeyKingAttack::AttackLaunched(Unit& unit) {
  switch (activeAttackType) {
    case Move::Heal:
      unit.unitLife->HealDamagePercent(unit, monkeyKingStat->healMultiplier, std::numeric_limits<int64_t>::max());
      break;
    case Move::Line:
      // Holds until AttackFinished, where EndFastMove brings back the default facing.
      unit.unitFacing = &noFacing;
      DamageUnitsInLine(unit);
      break;
    case Move::Push:
      // Hits every enemy found in this radius, not just the titans that were pulled.
      for (Unit& enemy : EnemiesAround(unit, overlapCircle, monkeyKingStat->pushDamageRadius))
        ExtraSplashDamage::ApplyDamageBasedOnTargetType(unit, enemy);
      break;
    default:
      break;
  }
  ShowAttackHitTarget(unit, VisualIndex(activeAttackType), currentTarget);
}

bool MonkeyKingAttack::ReachedEnd(Unit& unit, int64_t) {
  const MonkeyKingStat& stat = *monkeyKingStat;
  // Line and Spin restarted the clock in ReachedHit, so their limits exclude the movement. The
  // others did not: a jump of 600 and a healTotalDuration of 900 end at 1500, and
  // pushTotalDuration includes the pull.
  const auto end = [&]() -> int64_t {
    switch (activeAttackType) {
      case Move::Heal:
        return jumpDuration + stat.healTotalDuration;
      case Move::Line:
        return unit.numbers.attacks[1].duration;
      case Move::Push:
        return stat.pushTotalDuration;
      case Move::Spin:
        return stat.spinWindDownDuration;
      default:
        return jumpDuration + unit.numbers.attacks[0].duration;
    }
  };
  return currentAttackElapsedMilliseconds >= end();
}

// Finishing comes first, so that the search for the next target starts after EndFastMove has
// restored the unit.
void MonkeyKingAttack::EndAttack(Unit& unit) {
  AttackFinished(unit);
  SearchTarget(unit);
  currentAttackElapsedMilliseconds = 0;
}

void MonkeyKingAttack::AttackFinished(Unit& unit) {
  if (activeAttackType != Move::Heal && activeAttackType != Move::Push) EndFastMove(unit);
}

void MonkeyKingAttack::AttackInterrupted(Unit& unit) {
  ShowAttackInterrupted(unit, 0);
  AttackFinished(unit);
}

// The duration of a jump does not depend on its distance, only on the unit's speed.
void MonkeyKingAttack::Jump(Unit& unit, Vector2Fixed direction, int64_t distance) {
  // The floor limits how long a slowed unit stays in the air: at 500, a jump takes about twice
  // baseJumpDuration at most.
  jumpSpeedMultiplier = std::max(unit.numbers.movementSpeed.GetCurrentMultiplier(), monkeyKingStat->minSpeedMultiplier);
  const int64_t baseSpeed = Div(distance * 1000, monkeyKingStat->baseJumpDuration);
  // A distance of 4000 with a baseJumpDuration of 500 gives a baseSpeed of 8000. At a multiplier
  // of 1000 the jump lasts 500, at 2000 it lasts 250. Halving the distance halves baseSpeed too
  // and changes neither result.
  jumpDuration = Div(distance * 1000, jumpSpeedMultiplier * baseSpeed / 1000);
  StartFastMove(unit, direction, distance, jumpDuration);
}

// Moves towards a point one second ahead. The move ends after the given duration, not when the unit arrives.
void MonkeyKingAttack::StartFastMove(Unit& unit, Vector2Fixed direction, int64_t distance, int64_t duration) {
  unit.MoveToInAirLayer();
  unit.unitFacing = &targetFacing;
  unit.unitMovement->overrideDeceleration = true;
  // Converts to distance per second, so duration must not be 0: 4000 in 250 milliseconds gives
  // 16000. The point aimed at is then 16000 away, and the caller's clock ends the move after a
  // quarter of that.
  const int speed = int(Div(distance * 1000, duration));
  auto& movementSpeed = unit.numbers.movementSpeed;
  movementSpeed.SetNewBaseStat(speed);
  unit.unitMovement->SetCurrentSpeed(unit, speed);
  unit.unitMovement->ApproachPosition(unit, unit.Position + direction.Normalized() * speed);
}

void MonkeyKingAttack::EndFastMove(Unit& unit) {
  // Takes the speed from the stats and not from a value saved at the start, so a spin can chain
  // several StartFastMove calls and end with one call here.
  unit.numbers.movementSpeed.SetNewBaseStat(unit.unitStats().movementStat->movementSpeed);
  unit.unitFacing = defaultFacing;
  unit.unitMovement->overrideDeceleration = false;
  unit.MoveToDefaultLayer();
}

void MonkeyKingAttack::PullTitansInRadius(Unit& unit, int64_t radius) {
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, radius)) {
    if (!IsTitan(enemy) || IsBuilding(enemy)) continue;
    // The gap between the edges, not the centres: a distance of 5000 with radii of 500 and 1000
    // leaves 3500. For overlapping units it is negative and turns the vector away from this unit.
    const int64_t gap = Vector2Fixed::Distance(enemy.Position, unit.Position) - enemy.RadiusFixed - unit.RadiusFixed;
    enemy.unitMovement->ForceMovement(enemy, monkeyKingStat->pushMoveDuration,
                                      (unit.Position - enemy.Position).Normalized() * gap);
    ShowAttackHitTarget(unit, PulledTitan, &enemy);
  }
}

void MonkeyKingAttack::DamageKnockbackUnitsInRadius(Unit& unit) {
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, monkeyKingStat->spinRadius)) {
    if (!IsTroop(enemy)) {
      SecondaryDamage::ApplySecondaryDamageBasedOnTargetType(unit, enemy);
      ShowAttackHitTarget(unit, SpunInto, &enemy);
    } else {
      // Troops are thrown straight outwards from the centre of the spin; other enemies, handled
      // above, are damaged without knockback.
      SecondaryDamage::ApplySecondaryDamageKnockbackBasedOnTargetType(
          unit, enemy, (enemy.Position - unit.Position).Normalized(), monkeyKingStat->spinKnockbackVelocity,
          monkeyKingStat->spinKnockbackDuration);
    }
  }
}

Unit* MonkeyKingAttack::ChooseRandomTargetInRange(Unit& unit, int64_t range) {
  Unit* choice = nullptr;
  RandomPick pick(unit);
  // Buildings are offered to the pick as well but never become the choice, so the result is null
  // if there are only buildings.
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, range))
    if (pick.Takes() && !IsBuilding(enemy)) choice = &enemy;
  return choice;
}

// Chooses the enemy that puts most enemies into the line of attack. The line keeps the unit's current heading.
Unit* MonkeyKingAttack::ChooseOptimalTargetForLineAttack(Unit& unit) {
  const MonkeyKingStat& stat = *monkeyKingStat;
  std::vector<Unit*> candidates;
  for (Unit& enemy : EnemiesAround(unit, overlapCircle, stat.lineAttackLength)) candidates.push_back(&enemy);
  Unit* best = nullptr;
  int mostHit = 0;
  for (Unit* candidate : candidates) {
    // Half the length ahead: with 8000 the centre lies 4000 away, so a line heading for the
    // candidate would begin at the unit.
    const Vector2Fixed middle =
        unit.Position + (candidate->Position - unit.Position).Normalized() * (stat.lineAttackLength / 2);
    rectangleSearch.SetParameters(middle, stat.lineAttackLength, stat.lineAttackWidth, unit.Rotation);
    int hit = 0;
    for ([[maybe_unused]] Unit& enemy : EnemiesIn(unit, rectangleSearch)) ++hit;
    // On a tie the earlier candidate stays, and one whose line hits nobody is never chosen.
    if (hit > mostHit) {
      mostHit = hit;
      best = candidate;
    }
  }
  return best;
}

void MonkeyKingAttack::DamageUnitsInLine(Unit& unit) {
  // Runs after the leap, so the line starts at the landing place and follows the rotation at this
  // moment, whatever ChooseOptimalTargetForLineAttack assumed before.
  AimLine(rectangleSearch, unit.Position, unit.Rotation, monkeyKingStat->lineAttackLength,
          monkeyKingStat->lineAttackWidth);
  const KnockbackStat& knockback = *unit.unitStats().knockbackStat;
  for (Unit& enemy : EnemiesIn(unit, rectangleSearch)) {
    if (!IsTroop(enemy))
      SimpleDamage::ApplyDamageBasedOnTargetType(unit, enemy);
    else
      SimpleDamage::ApplyDamageKnockbackBasedOnTargetType(unit, enemy, OutOfLine(unit, enemy),
                                                          knockback.knockbackVelocity, knockback.knockbackDuration);
  }
}

}  // namespace battle
