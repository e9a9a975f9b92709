// The health of all units, towers and castles of a battle, as small bars at their feet: bodies in front cover them.
// Whoever has health hands in his bar anew in each frame. Bars of our own are light and round, the enemy's dark and
// pointed; who is unhurt has none.
#pragma once

#include "engine/draw/gauges.h"

namespace battle {
class Unit;
}

class CameraHealthBars final : public Prop {
 public:
  enum class HealthBarType { Warrior, Titan, Tower, Castle, None };
  struct HealthBar {
    Vec3 pt;
    float health, armor;  // shares of the whole
    int side;
    HealthBarType type;
    float radius = 0;     // of the unit
    bool narrow = false;  // no wider than the unit
  };

  Ref<Gauges> gauges;

  // `teamSide` 1 is whoever plays or is watched. Does nothing outside a battle.
  static void AddHealthBar(Vec3 position, float health, int teamSide, HealthBarType type, float armor,
                           const battle::Unit* unit = nullptr);

  const std::vector<HealthBar>& Bars() const { return healthBars; }

 private:
  void WhenCreated() override { instance = Ref(*this); }
  void EachFrame() override;
  void EachFrameLate() override;

  static inline Ref<CameraHealthBars> instance;
  std::vector<HealthBar> healthBars;
  int64_t lastFrameRateCount = -1;  // the frame whose bars these are
};

Ref<CameraHealthBars> BuildHealthBars(Site scene);
