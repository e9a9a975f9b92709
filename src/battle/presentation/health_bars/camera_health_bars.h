// The health of all units, towers and castles, as small bars over the picture. Everything that has health submits its
// bar anew in each frame. The player's own bars are light and round, and at the units' feet; the opponent's are dark
// and pointed, and above their heads. So neither covers the other in a fight. In a crowd, bars move apart.
#pragma once

#include <array>
#include <map>

#include "core/only_one.h"
#include "engine/draw/gauges.h"

namespace battle {
class Unit;
}

class CameraHealthBars final : public Prop, public OnlyOne<CameraHealthBars> {
 public:
  enum class HealthBarType { Warrior, Titan, Tower, Castle, None };
  struct Span {
    float foot, head;  // of the body, relative to the unit's position
  };
  struct HealthBar {
    Vec3 pt;
    float health, armor;  // fractions, 0..1
    int side;
    HealthBarType type;
    Span body;
    const battle::Unit* unit;
    float radius = 0;     // of the unit
    bool narrow = false;  // no wider than the unit
  };

  struct Shown {
    const battle::Unit* unit;
    size_t first, count;  // range in the gauges' bars: the armour bar, if there is one, and then the health bar
    float way;            // direction in which it moves aside: 1, -1, or 0 if it stays
  };
  struct View {
    Ref<Gauges> gauges;
    std::vector<Shown> shown;
    std::map<const battle::Unit*, float> aside;  // current displacement of each bar, in units of length
  };
  std::array<View, 2> views;  // by player: only those who sit at this device see anything

  // Does nothing outside a battle. For `teamSide`, see TeamSideOf.
  static void AddHealthBar(Vec3 position, float health, int teamSide, HealthBarType type, float armor,
                           const battle::Unit* unit = nullptr, Span body = {});

  const std::vector<HealthBar>& Bars() const { return healthBars; }
  const Gauges::Bar* HealthShown(const battle::Unit& unit) const;  // null if it has no bar

 private:
  void EachFrame() override;
  void EachFrameLate() override;
  Vec3 PlaceOf(const HealthBar& bar, bool seenFromPlayer0) const;
  void Show(View& view, bool seenFromPlayer0) const;
  void MakeRoom(View& view, const Camera& eye) const;

  std::vector<HealthBar> healthBars;
  int64_t lastFrameRateCount = -1;  // the frame in which `healthBars` were submitted
};

Ref<CameraHealthBars> BuildHealthBars(Site scene);
