#include "ui/battle/defeat_hint.h"

#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "core/texts.h"

std::string DefeatHint(const Seat& seat) {
  constexpr float NearlyFull = 9;
  constexpr int Crowd = 8;
  int flyers = 0, titans = 0, all = 0;
  for (const battle::Unit* enemy : seat.context->unitTracker->activePlayerUnits[size_t(seat.Side(false))]) {
    if (!enemy->Alive || IsBuilding(*enemy)) continue;
    ++all, titans += IsTitan(*enemy);
    flyers += (enemy->avoidanceSearchFlags & battle::ObjectFlags::InAir) != 0;
  }
  return Localised(seat.Mana() >= NearlyFull ? "DefeatHintMana"
                   : flyers > 0              ? "DefeatHintFlyers"
                   : titans > 0              ? "DefeatHintTitan"
                   : all >= Crowd            ? "DefeatHintCrowd"
                                             : "DefeatHintWaves");
}
