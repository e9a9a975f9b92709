// Marks on the lane for a card that is being played: where it may go, how far it reaches, who will come. They stand in
// the battle's scene and end with it.
#pragma once

#include <vector>

#include "engine/draw/decal.h"
#include "engine/draw/figure.h"
#include "engine/draw/line.h"

class FieldMarks final : public Component {
 public:
  // ---- The zone
  static constexpr float HalfLength = 58, HalfWidth = 10;  // of the field, along z and x
  void TurnOnZoneRestriction(float border, int playerId);  // his own side, up to there
  void TurnOnWholeMap(bool isPlayable);
  void HideZone();

  // ---- What is aimed
  struct Reach {
    float radius = 2;
    float range = 0;  // how far it shoots; 0: not shown
    int unitId = 0;   // a grey casting of it stands there
    friend bool operator==(const Reach&, const Reach&) = default;
  };
  enum class Aim { Ready, TooDear, Outside };
  void ShowReticle(Vec3 place, const Reach& reach, Aim aim, int playerId);
  void EndReticle();
  float Height() const;  // of the casting that is aimed

  // ---- What has been sent, until the battle has it. A casting that landed where it was not allowed slides home.
  void ShowSent(Vec3 droppedAt, Vec3 place, const Reach& reach, int playerId, double seconds);
  void EndSent();  // the first one

  Ref<Object> zone;

 private:
  Ref<Object> BuildMark(Vec3 place, const Reach& reach, int playerId);
  void Paint(Object& mark, Aim aim);
  struct {
    Ref<Object> mark;
    Reach reach;
    Aim aim = {};
  } reticle;
  std::vector<Ref<Object>> sent;
};

Ref<FieldMarks> BuildFieldMarks(Site scene);
