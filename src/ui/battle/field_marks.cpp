/*
 * Draws the marks as child objects made of lines, decals and figures. The zone is cleared and
 * drawn anew on each change, whereas a reticle is built once for its Reach and afterwards only
 * moved and recoloured. FieldMarks holds one reticle for the drag and a list of sent ones, oldest
 * first. A sent mark ends through EndSent or its own timer, so the list can hold references to
 * destroyed marks, which are dropped before it is used.
 */
#include "ui/battle/field_marks.h"

#include <algorithm>

#include "art/models.h"
#include "art/parts/movers.h"
#include "art/units.h"
#include "engine/object/engine.h"
#include "engine/time/tween.h"

namespace {

constexpr float AboveGround = 0.12f;
constexpr Color Allowed{0.45f, 0.85f, 1, 0.95f}, Forbidden{1, 0.22f, 0.16f, 0.9f};

Vec3 Low(float x, float z) { return {x, AboveGround, z}; }

void AddLine(Site at, std::vector<Vec3> points, float width, Color color, float dash = 0) {
  auto line = at.AddPlace<Beam>("Line", {}, std::move(points));
  line->startWidth = line->endWidth = width;
  line->colors = color, line->dash = dash;
  line->material.glow = 0.6f;
}

}  // namespace

// ---- The zone

void CardPlayableZone::TurnOnZoneRestriction(float border, int playerId) {
  Hide();
  // Player 0 looks towards positive z, the other player towards negative z. For player 0 home is
  // -58 and the far end 58; for the other they swap.
  const float ahead = playerId == 0 ? 1.0f : -1.0f, home = -HalfLength * ahead, end = HalfLength * ahead;
  object.Make([&](Site at) {
    // Three sides only: up one edge, across at the border and back down, leaving the player's own
    // end open.
    AddLine(at, {Low(-HalfWidth, home), Low(-HalfWidth, border), Low(HalfWidth, border), Low(HalfWidth, home)}, 0.28f,
            Allowed);
    // A line along the middle, as wide as the field (20), serves as a filled area. It starts 0.3
    // past the border, clear of the outline, which reaches only 0.14 to each side. The second line
    // lays dashes over the even tint.
    AddLine(at, {Low(0, border + 0.3f * ahead), Low(0, end)}, 2 * HalfWidth, Forbidden.WithAlpha(0.10f));
    AddLine(at, {Low(0, border + 0.3f * ahead), Low(0, end)}, 2 * HalfWidth, Forbidden.WithAlpha(0.20f), 0.7f);
    // Five banners at x = -9.2, -4.6, 0, 4.6 and 9.2, just inside the half width of 10.
    for (int i = -2; i <= 2; ++i)
      at.AddPlace<Figure>("Banner", {{float(i) * 4.6f, 0, border + 0.6f * ahead}, {}, {1.7f, 1.7f, 1.7f}},
                          art::ModelOf("Banner"))
          ->material.flash = {0.85f, 0.12f, 0.12f, 0.6f};
  });
}

void CardPlayableZone::TurnOnWholeMap(bool isPlayable) {
  Hide();
  const Color color = isPlayable ? Allowed : Forbidden;
  object.Make([&](Site at) {
    AddLine(at, {Low(0, -HalfLength), Low(0, HalfLength)}, 2 * HalfWidth, color.WithAlpha(0.14f));
    // The first corner is repeated at the end to close the outline.
    AddLine(at,
            {Low(-HalfWidth, -HalfLength), Low(-HalfWidth, HalfLength), Low(HalfWidth, HalfLength),
             Low(HalfWidth, -HalfLength), Low(-HalfWidth, -HalfLength)},
            0.28f, color);
  });
}

// ---- The reticle

void CardDragReticle::Build(const Reach& newReach) {
  // Kept so that ShowDragReticle can tell whether the reticle still fits the card. Build adds
  // children without removing earlier ones, so call it once for each reticle.
  reach = newReach;
  object.Make([&](Site at) {
    at.AddPlace<Decal>("Ring", {}, Decal::Shape::SpellArea, reach.radius, Allowed)->overBodies = true;
    if (reach.range > 0) at.AddPlace<Decal>("Range", {}, Decal::Shape::RoundRing, reach.range, Allowed.WithAlpha(0.5f));
    if (reach.unitId) {
      const art::Unit& unit = art::UnitOf(reach.unitId);
      const float size = unit.size * art::WarriorSize;
      auto casting = at.AddPlace<Figure>("Casting", {{}, {}, {size, size, size}}, art::ModelOf(unit.name));
      casting->material.grey = 1, casting->castsShadow = false;
      // Bobs up and down until the card is played.
      casting.AddComponent<art::BouncingObject>(Vec3{0, 1, 0}, 0.35f, 0.5);
    }
  });
}

void CardDragReticle::Show(Aim newAim) {
  // Stores the new aim and compares the old one. `aim` starts empty, which equals no value, so the
  // first call always sets the colours.
  if (std::exchange(aim, newAim) == newAim) return;
  const Color color = newAim == Aim::Ready ? Allowed : Forbidden;
  // Each ring keeps its own opacity, so the range ring stays fainter than the area. TooDear and
  // Outside look the same.
  for (const Ref<Decal>& ring : object.FindAllBelow<Decal>()) ring->color = color.WithAlpha(ring->color.a);
  for (const Ref<Figure>& casting : object.FindAllBelow<Figure>())
    casting->material.flash = newAim == Aim::Ready ? Color{1, 1, 1, 0} : Forbidden.WithAlpha(0.45f);
}

float CardDragReticle::Height() const {
  const Ref<Figure> casting = object.FindBelow<Figure>();
  return casting ? casting->Top().y : 0;
}

Ref<CardDragReticle> FieldMarks::BuildReticle(Vec3 place, const CardDragReticle::Reach& reach, int playerId) {
  const Ref<CardDragReticle> reticle = object.Make([&](Site at) -> Ref<CardDragReticle> {
    return at.AddPlace<CardDragReticle>("Reticle", {place, Rotation::About({0, 1, 0}, playerId == 0 ? 0.0f : 180.0f)});
  });
  reticle->Build(reach);
  return reticle;
}

void FieldMarks::ShowDragReticle(Vec3 place, const CardDragReticle::Reach& reach, CardDragReticle::Aim aim,
                                 int playerId) {
  // A different Reach needs other children, so the old reticle is replaced; with the same Reach it
  // is only moved.
  if (dragReticle && !(dragReticle->Shown() == reach)) EndDragReticle();
  if (!dragReticle) dragReticle = BuildReticle(place, reach, playerId);
  dragReticle->place.position = place;
  dragReticle->Show(aim);
}
void FieldMarks::EndDragReticle() {
  if (dragReticle) dragReticle->object.Destroy();
  dragReticle = {};
}

// ---- Cards that have been sent

void FieldMarks::ShowSent(Vec3 droppedAt, Vec3 place, const CardDragReticle::Reach& reach, int playerId,
                          double seconds) {
  const Ref<CardDragReticle> mark = BuildReticle(droppedAt, reach, playerId);
  const Ref<Place> spot(mark->place);
  // A card dropped 3 units away turns red, slides for 0.3 seconds and then turns to the allowed
  // colour. Within 0.1 the mark stays where it was dropped, in the colours it was built with.
  if ((place - droppedAt).Length() > 0.1f) {
    mark->Show(CardDragReticle::Aim::Outside);
    mark->Play(Change(spot, &Place::position, place, 0.3).Eased(Ease::OutBack).WhenDone([mark] {
      mark->Show(CardDragReticle::Aim::Ready);
    }));
  }
  mark->Play(Change(spot, &Place::scale, Vec3{0.9f, 0.9f, 0.9f}, 0.3).Loops(Forever, Loop::BackAndForth));
  mark->object.DestroyAfter(seconds);
  std::erase_if(sent, [](const Ref<CardDragReticle>& one) { return !one; });
  sent.push_back(mark);
}

void FieldMarks::EndSent() {
  // Marks whose time ran out go first, so that the front is the oldest one still shown and not an
  // empty reference.
  std::erase_if(sent, [](const Ref<CardDragReticle>& one) { return !one; });
  if (sent.empty()) return;
  sent.front()->object.Destroy();
  sent.erase(sent.begin());
}

Ref<FieldMarks> BuildFieldMarks(Site scene) {
  auto marks = scene.AddPlace<FieldMarks>("Marks", {});
  marks->playableZone = marks.AddPlace<CardPlayableZone>("Zone", {});
  return marks;
}
