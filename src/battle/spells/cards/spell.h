// A spell that has been cast. It is placed where the card was dropped, joins the simulation in the next frame, and
// removes itself once its work is done.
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
  int64_t accumulatedMilliseconds = 0;  // since the spell's first frame

  virtual void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                          const CardStat& stats);  // `stats` must outlive the spell

  void SimulationPreUpdate(int64_t elapsedMilliseconds) override;
  void SimulationUpdate(int64_t) override {}
  void SimulationPostUpdate(int64_t elapsedMilliseconds) override { accumulatedMilliseconds += elapsedMilliseconds; }
  void CleanupReferences(const std::vector<ILockstepSimulant*>&) override {}
  void RemovedFromSimulation() override {}

 protected:
  // Called in the spell's first frame, before any update. Units that joined the battle after the spell are not in the
  // spatial grid yet.
  virtual void CardStart() {}

  void Enter(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint, const CardStat& stats);
  ISpellVisualizer* CreateVisualizer();  // never null
  void ShowField(Vector2Fixed point) { visualization->InitializeFieldEffect(*cardStats, point); }
  void ShowOn(Unit& unit);  // once per unit
  void End();               // removes the spell and its visuals
  void DestroyCard() { context->lockstepSimulation->RemoveSimulant(this); }

  const CardStat* cardStats = nullptr;
  ISpellVisualizer* visualization = nullptr;
  std::vector<Unit*> unitsShown;
};

// A spell with access to the stats of its card.
template <class StatType>
class SpellOf : public Spell {
 public:
  using Stat = StatType;

 protected:
  const Stat& stats() const { return static_cast<const Stat&>(*cardStats); }
};

// A spell that affects the units in a circle.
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

// A spell that affects all units in its circle immediately. After that, only its visual remains for a while.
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
