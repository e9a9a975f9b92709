// A played spell: placed where the card was dropped, it takes part in the battle's frames from the next one on, does
// its work over one or more of them, and leaves.
#pragma once

#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/units_in.h"
#include "battle/spells/cards/spell_stats.h"

namespace battle {

class Spell : public ILockstepSimulant {
 public:
  GameSimulationContext* context = nullptr;
  int ownerIndex = 0;
  Vector2Fixed position;
  int64_t accumulatedMilliseconds = 0;  // since its first frame

  virtual void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                          const CardStat& stats);  // which outlives it

  void SimulationPreUpdate(int64_t elapsedMilliseconds) override;
  void SimulationUpdate(int64_t) override {}
  void SimulationPostUpdate(int64_t elapsedMilliseconds) override { accumulatedMilliseconds += elapsedMilliseconds; }
  void CleanupReferences(const std::vector<ILockstepSimulant*>&) override {}
  void RemovedFromSimulation() override {}

 protected:
  // In the spell's first frame, before any update. Units that joined the battle after it are not in the grid yet.
  virtual void CardStart() {}

  void Enter(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint, const CardStat& stats);
  ISpellVisualizer* CreateVisualizer();  // never null
  void ShowField(Vector2Fixed point) { visualization->InitializeFieldEffect(*cardStats, point); }
  void ShowOn(Unit& unit);  // once
  void End();               // leaves, and takes its pictures along
  void DestroyCard() { context->lockstepSimulation->RemoveSimulant(this); }

  const CardStat* cardStats = nullptr;
  ISpellVisualizer* visualization = nullptr;
  std::vector<Unit*> unitsShown;
};

// With the record that its card has.
template <class StatType>
class SpellOf : public Spell {
 public:
  using Stat = StatType;

 protected:
  const Stat& stats() const { return static_cast<const Stat&>(*cardStats); }
};

// One that finds its units in a circle.
template <class StatType>
class RadiusSpell : public SpellOf<StatType> {
 protected:
  auto GetInitialTargets() const { return GetInitialTargets(this->position); }
  auto GetInitialTargets(Vector2Fixed origin) const {
    return GetTargetsOverrideRadius(origin, this->stats().spellRadius);
  }
  auto GetTargetsOverrideRadius(Vector2Fixed origin, int64_t radius) const {
    OverlapCircle circle;
    circle.centerPoint = origin;
    circle.shapeRadius = radius;
    circle.requireCenterOverlap = this->stats().requireUnitCenter;
    return SpellTargets(*this->context, circle, this->stats());
  }
};

// One that does its work at once, on every unit in its circle; then only its picture stays.
template <class StatType>
class InstantSpell : public RadiusSpell<StatType> {
 public:
  void SimulationUpdate(int64_t) override {
    if (this->accumulatedMilliseconds >= this->stats().effectDuration) this->End();
  }

 protected:
  void CardStart() override {
    for (Unit& unit : this->GetInitialTargets()) ApplyTo(unit);
    this->ShowField(this->position);
  }
  virtual void ApplyTo(Unit& unit) = 0;
};

}  // namespace battle
