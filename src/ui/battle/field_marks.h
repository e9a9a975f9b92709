// Marks on the lane for a card that is being played: where it may go, how far it reaches, which units will appear. They
// belong to the battle's scene and end with it.
#pragma once

#include <optional>
#include <vector>

#include "engine/draw/decal.h"
#include "engine/draw/figure.h"
#include "engine/draw/line.h"

// Shows where the selected card may be played.
class CardPlayableZone final : public Component {
 public:
  static constexpr float HalfLength = 58, HalfWidth = 10;  // of the field, in z and x
  void TurnOnZoneRestriction(float border, int playerId);  // from the player's end up to `border`
  void TurnOnWholeMap(bool isPlayable);
  void Hide() { object.DestroyChildren(); }
};

// Shows the area that a card affects, and the units that will appear as grey figures.
class CardDragReticle final : public Prop {
 public:
  struct Reach {
    float radius = 2;
    float range = 0;  // attack range; 0 if it is not shown
    int unitId = 0;   // 0: none
    friend bool operator==(const Reach&, const Reach&) = default;
  };
  enum class Aim { Ready, TooDear, Outside };

  void Build(const Reach& reach);
  void Show(Aim aim);
  float Height() const;  // of the figures
  const Reach& Shown() const { return reach; }

 private:
  Reach reach;
  std::optional<Aim> aim;
};

class FieldMarks final : public Component {
 public:
  Ref<CardPlayableZone> playableZone;
  Ref<CardDragReticle> dragReticle;  // for the card that is being dragged

  void ShowDragReticle(Vec3 place, const CardDragReticle::Reach& reach, CardDragReticle::Aim aim, int playerId);
  void EndDragReticle();

  // Marks for cards that have been sent, until the battle plays them. If a card was dropped outside the allowed zone,
  // its mark slides to the nearest allowed place.
  void ShowSent(Vec3 droppedAt, Vec3 place, const CardDragReticle::Reach& reach, int playerId, double seconds);
  void EndSent();  // removes the oldest mark

 private:
  Ref<CardDragReticle> BuildReticle(Vec3 place, const CardDragReticle::Reach& reach, int playerId);
  std::vector<Ref<CardDragReticle>> sent;
};

Ref<FieldMarks> BuildFieldMarks(Site scene);
