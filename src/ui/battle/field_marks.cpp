#include "ui/battle/field_marks.h"

#include <algorithm>

#include "art/models.h"
#include "art/units.h"
#include "engine/object/engine.h"
#include "engine/time/tween.h"
#include "shared_data/rules/names.h"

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

// Null for a unit that has no body here yet.
const art::Unit* BodyOf(int unitId) {
  if (unitId <= 0 || unitId >= int(std::size(Names::UnitNames))) return nullptr;
  const auto found = std::ranges::find(art::Units(), Names::UnitNames[unitId],
                                       [](const art::Unit& u) { return std::string_view(u.name); });
  return found == art::Units().end() ? nullptr : &*found;
}

}  // namespace

// ---- The zone

void FieldMarks::TurnOnZoneRestriction(float border, int playerId) {
  HideZone();
  const float ahead = playerId == 0 ? 1.0f : -1.0f, home = -HalfLength * ahead, end = HalfLength * ahead;
  zone = object.Make([&](Site at) {
    auto place = at.AddPlace("Zone", {});
    AddLine(place, {Low(-HalfWidth, home), Low(-HalfWidth, border), Low(HalfWidth, border), Low(HalfWidth, home)},
            0.28f, Allowed);
    AddLine(place, {Low(0, border + 0.3f * ahead), Low(0, end)}, 2 * HalfWidth, Forbidden.WithAlpha(0.10f));
    AddLine(place, {Low(0, border + 0.3f * ahead), Low(0, end)}, 2 * HalfWidth, Forbidden.WithAlpha(0.20f), 0.7f);
    for (int i = -2; i <= 2; ++i)
      place
          .AddPlace<Figure>("Banner", {{float(i) * 4.6f, 0, border + 0.6f * ahead}, {}, {1.7f, 1.7f, 1.7f}},
                            art::ModelOf("Banner"))
          ->material.flash = {0.85f, 0.12f, 0.12f, 0.6f};
    return Ref<Object>(*place);
  });
}

void FieldMarks::TurnOnWholeMap(bool isPlayable) {
  HideZone();
  const Color color = isPlayable ? Allowed : Forbidden;
  zone = object.Make([&](Site at) {
    auto place = at.AddPlace("Zone", {});
    AddLine(place, {Low(0, -HalfLength), Low(0, HalfLength)}, 2 * HalfWidth, color.WithAlpha(0.14f));
    AddLine(place,
            {Low(-HalfWidth, -HalfLength), Low(-HalfWidth, HalfLength), Low(HalfWidth, HalfLength),
             Low(HalfWidth, -HalfLength), Low(-HalfWidth, -HalfLength)},
            0.28f, color);
    return Ref<Object>(*place);
  });
}

void FieldMarks::HideZone() {
  if (zone) zone->Destroy();
  zone = {};
}

// ---- What is aimed

Ref<Object> FieldMarks::BuildMark(Vec3 place, const Reach& reach, int playerId) {
  const float turn = playerId == 0 ? 0.0f : 180.0f;
  return object.Make([&](Site at) {
    auto mark = at.AddPlace("Reticle", {place, Rotation::About({0, 1, 0}, turn)});
    mark.AddPlace<Decal>("Ring", {}, Decal::Shape::SpellArea, reach.radius, Allowed)->overBodies = true;
    if (reach.range > 0)
      mark.AddPlace<Decal>("Range", {}, Decal::Shape::RoundRing, reach.range, Allowed.WithAlpha(0.5f));
    if (const art::Unit* unit = BodyOf(reach.unitId)) {
      const float size = unit->size * art::WarriorSize;
      auto casting = mark.AddPlace<Figure>("Casting", {{}, {}, {size, size, size}}, art::ModelOf(unit->name));
      casting->material.grey = 1, casting->castsShadow = false;
    }
    return Ref<Object>(*mark);
  });
}

void FieldMarks::Paint(Object& mark, Aim aim) {
  const Color color = aim == Aim::Ready ? Allowed : Forbidden;
  for (const Ref<Decal>& ring : mark.FindAllBelow<Decal>()) ring->color = color.WithAlpha(ring->color.a);
  for (const Ref<Figure>& casting : mark.FindAllBelow<Figure>())
    casting->material.flash = aim == Aim::Ready ? Color{1, 1, 1, 0} : Forbidden.WithAlpha(0.45f);
}

void FieldMarks::ShowReticle(Vec3 place, const Reach& reach, Aim aim, int playerId) {
  if (!reticle.mark || !(reticle.reach == reach)) {
    EndReticle();
    reticle = {BuildMark(place, reach, playerId), reach, aim};
    Paint(*reticle.mark, aim);
  }
  reticle.mark->AsPlace()->position = place;
  if (aim != reticle.aim) Paint(*reticle.mark, reticle.aim = aim);
}

float FieldMarks::Height() const {
  const Ref<Figure> casting = reticle.mark ? reticle.mark->FindBelow<Figure>() : Ref<Figure>();
  return casting ? casting->Top().y : 0;
}

void FieldMarks::EndReticle() {
  if (reticle.mark) reticle.mark->Destroy();
  reticle = {};
}

// ---- What has been sent

void FieldMarks::ShowSent(Vec3 droppedAt, Vec3 place, const Reach& reach, int playerId, double seconds) {
  const Ref<Object> mark = BuildMark(droppedAt, reach, playerId);
  const Ref<Place> spot(*mark->AsPlace());
  if ((place - droppedAt).Length() > 0.1f) {
    Paint(*mark, Aim::Outside);
    Play(Change(spot, &Place::position, place, 0.3).Eased(Ease::OutBack).WhenDone([this, mark] {
      if (mark) Paint(*mark, Aim::Ready);
    }));
  }
  Play(Change(spot, &Place::scale, Vec3{0.9f, 0.9f, 0.9f}, 0.3).Loops(Forever, Loop::BackAndForth));
  mark->DestroyAfter(seconds);
  std::erase_if(sent, [](const Ref<Object>& one) { return !one; });
  sent.push_back(mark);
}

void FieldMarks::EndSent() {
  std::erase_if(sent, [](const Ref<Object>& one) { return !one; });
  if (sent.empty()) return;
  sent.front()->Destroy();
  sent.erase(sent.begin());
}

Ref<FieldMarks> BuildFieldMarks(Site scene) {
  auto marks = scene.AddPlace<FieldMarks>("Marks", {});
  return marks;
}
