// Spells that move units: off the field, back to their castle, or as wisps to the enemy castle. Also the portal,
// through which new units arrive.
#pragma once

#include "battle/simulation/context/extensions.h"
#include "battle/spells/cards/spell.h"

namespace battle {

// Removes units from the field and refunds their mana to their owners.
class UnsummonCard final : public RadiusSpell<RadiusSpellCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void Unsummon(Unit& unit);
};

struct RecallCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int returnDelay = Read("returnDelay");
};

class RecallCard final : public RadiusSpell<RecallCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 protected:
  void CardStart() override { ShowField(position); }

 private:
  void RecallUnitsInRadius();

  bool recalled = false;
};

struct WispCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int moveSpeedMultiplierIncrease = Read("moveSpeedMultiplierIncrease");
  int wispBaseMoveSpeed = Read("wispBaseMoveSpeed");
};

class WispCard final : public InstantSpell<WispCardStat> {
 public:
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

 private:
  void ApplyTo(Unit& unit) override;
};

struct PortalCardStat : RadiusSpellCardStat {
  using RadiusSpellCardStat::RadiusSpellCardStat;
  int armorPercentAdd = Read("armorPercentAdd");
  int armorAdd = Read("armorAdd");
  int minRiseDelay = Read("minRiseDelay");
  int maxRiseDelay = Read("maxRiseDelay");
  int riseDuration = Read("riseDuration");
};

// Each player can have only one portal. A new one replaces the old one.
class PortalCard final : public RadiusSpell<PortalCardStat>, public ISpawnPortal {
 public:
  void Initialize(GameSimulationContext& context, int playerIndex, Vector2Fixed castPoint,
                  const CardStat& stats) override;
  void SimulationUpdate(int64_t elapsedMilliseconds) override;

  Vector2Fixed PortalPosition() const override { return position; }
  void AddSpawnedUnit(Unit& unit) override;
  void RemovePortal() override { End(); }

 protected:
  void CardStart() override { ShowField(position); }
};

}  // namespace battle
