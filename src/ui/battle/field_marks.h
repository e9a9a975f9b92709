// Marks on the lane for a card that is being played: where it may go, how far it reaches, which units will appear. They
// belong to the battle's scene and end with it.
#pragma once

#include <optional>
#include <vector>

#include "engine/draw/decal.h"
#include "engine/draw/figure.h"
#include "engine/draw/line.h"

// Where the chosen card may go.
class CardPlayableZone final : public Component {
 public:
  static constexpr float HalfLength = 58, HalfWidth = 10;  // of the field, along z and x
  void TurnOnZoneRestriction(float border, int playerId);  // the player's own side, up to there
  void TurnOnWholeMap(bool isPlayable);
  void Hide() { object.DestroyChildren(); }
};

// What a card reaches, and which units will appear, as grey castings.
class CardDragReticle final : public Prop {
 public:
  struct Reach {
    float radius = 2;
    float range = 0;  // how far it shoots; 0: not shown
    int unitId = 0;   // 0: none
    friend bool operator==(const Reach&, const Reach&) = default;
  };
  enum class Aim { Ready, TooDear, Outside };

  void Build(const Reach& reach);
  void Show(Aim aim);
  float Height() const;  // of the casting
  const Reach& Shown() const { return reach; }

 private:
  Reach reach;
  std::optional<Aim> aim;
};

class FieldMarks final : public Component {
 public:
  Ref<CardPlayableZone> playableZone;
  Ref<CardDragReticle> dragReticle;  // of the card under the finger

  void ShowDragReticle(Vec3 place, const CardDragReticle::Reach& reach, CardDragReticle::Aim aim, int playerId);
  void EndDragReticle();

  // Cards that have been sent, until the battle plays them. A casting that landed where it was not allowed slides to
  // its place.
  void ShowSent(Vec3 droppedAt, Vec3 place, const CardDragReticle::Reach& reach, int playerId, double seconds);
  void EndSent();  // the first one

 private:
  Ref<CardDragReticle> BuildReticle(Vec3 place, const CardDragReticle::Reach& reach, int playerId);
  std::vector<Ref<CardDragReticle>> sent;
};

Ref<FieldMarks> BuildFieldMarks(Site scene);
