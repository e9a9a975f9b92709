/*
 * Builds the effects of single abilities by adding lights, models and particles to an Effect.
 * StartFeat passes StartAt a callback that names the new effect, fills in its radius and seconds,
 * and then runs the builder that Entries holds for the Feat. Builders take their input from the
 * effect itself: the radius scales reach and size where these are not fixed, and the side picks a
 * ring shape or a colour. One-shot builders time their pieces to end, while the lasting ones use
 * looping emitters and pieces without an end time.
 */
#include "art/effects/feats.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "art/effects/hits.h"
#include "art/models.h"

namespace art::effects {
namespace {

using Shape = Decal::Shape;
using Look = Emission::Look;

void Wave(Effect& e, Color color) {
  Ripple(e, 0, color, e.radius, 0.5f);
  Ripple(e, 0.1f, color.WithAlpha(0.6f), e.radius * 0.8f, 0.5f);
  Flash(e, 0, color.WithAlpha(0.6f), e.radius * 0.6f);
}

// Most effects look the same from both ends of the lane; these face the way their body does.
void LooksAhead(Effect& e) { e.place.rotation = {}; }

void HealWave(Effect& e) {
  Wave(e, light::Mint);
  for (int i = 0; i < 5; ++i) {
    const float a = float(i) * 1.2566f, r = e.radius * 0.55f;
    const Vec3 at{std::sin(a) * r, 0.8f, std::cos(a) * r};
    e.Piece("Cross", {.at = at, .to = at + Vec3{0, 2, 0}, .size = 0.8f, .from = 0.05f, .until = 0.5f, .out = 0.25f});
  }
}
void BlowWave(Effect& e) {  // the ground bursts and is thrown up
  Ripple(e, 0, light::Cream, e.radius, 0.45f);
  for (int i = 0; i < 3; ++i) {
    const float a = float(i) * 2.0944f, r = e.radius * 0.5f;
    // The puffs stand a third of a turn apart (2.0944 radians). They grow with the radius only up
    // to 3.75, where 40% of it meets the cap of 1.5.
    Puffs(e, 0.03f * float(i), 4, std::min(e.radius * 0.4f, 1.5f), "Wool", {std::sin(a) * r, 0.8f, std::cos(a) * r});
  }
  Chips(e, 0, 11, "Brick", 15, 1.1f, {0, 1, 0});
  e.Piece("Cracks", {.size = e.radius * 0.9f, .until = 0.7f, .in = 0.05f, .out = 0.5f});
}
void PullWave(Effect& e) {  // contracting rings
  // The rings start 0.16 apart and each runs for 0.4, so the next sets off before the last has
  // closed: 0 to 0.4, 0.16 to 0.56, 0.32 to 0.72. Side 0 gets round rings, any other side pointed
  // ones.
  for (int i = 0; i < 3; ++i)
    e.Light(e.side ? Shape::PointedRing : Shape::RoundRing, light::Brass.WithAlpha(0.8f),
            {.size = e.radius,
             .grown = e.radius * 0.15f,
             .from = 0.16f * float(i),
             .until = 0.16f * float(i) + 0.4f,
             .out = 0.1f,
             .ease = Ease::InQuad,
             .over = true});
}
void ManaWave(Effect& e) {
  Wave(e, light::Mana);
  Sparks(e, 0, 10, light::Mana, 9, 0.6f);
}
void SpiritWave(Effect& e) {
  Wave(e, light::Spirit);
  Sparks(e, 0, 10, light::Spirit, 9, 0.6f);
}
void Eruption(Effect& e) {
  Wave(e, light::Fire);
  e.Piece("Pyre", {.size = e.radius * 0.4f, .grown = e.radius * 0.6f, .until = 0.35f, .in = 0.08f, .out = 0.25f});
  Chips(e, 0, 10, "Shard", 14, 1.4f);
}
void Explosion(Effect& e) {
  Flash(e, 0, light::Fire, e.radius * 1.4f);
  e.Piece("Pyre", {.size = e.radius * 0.4f, .grown = e.radius * 0.75f, .until = 0.14f, .in = 0.04f, .out = 0.2f});
  Puffs(e, 0.05f, 8, e.radius * 0.7f, "Soot", {0, 0.6f, 0});
  Chips(e, 0, 9, "Splint", 13, 1.1f);
  Ripple(e, 0, light::Ember, e.radius, 0.35f);
}
void Impact(Effect& e) {
  Puffs(e, 0, 8, std::min(e.radius * 0.5f, 1.6f), "Wool", {0, 0.9f, 0});
  Chips(e, 0, 11, "Splint", 14, 1.5f, {0, 1, 0});
  Ripple(e, 0, light::Cream, e.radius, 0.4f);
}
void Slash(Effect& e) {  // light runs ahead, and the ground opens under it
  LooksAhead(e);
  e.Line({{0, 2.2f, 0}, {0, 2.2f, e.radius * 0.5f}, {0, 2.2f, e.radius}}, light::Brass, 1.5f,
         {.grown = 0.2f, .until = 0.18f, .in = 0.03f, .out = 0.3f})
      ->pointed = true;
  e.Light(Shape::Glow, light::Brass,
          {.at = {0, 1.5f, 0}, .to = {0, 1.5f, e.radius}, .size = 2.4f, .until = 0.22f, .in = 0.03f, .out = 0.12f});
  // The glow covers the whole length by 0.22. The bursts start at 0.04, 0.08, 0.12 and 0.16, one
  // at each quarter, so the ground breaks up from near to far as it passes.
  for (int i = 1; i <= 4; ++i) {
    const Vec3 at{0, 0.5f, e.radius * float(i) / 4};
    Puffs(e, 0.04f * float(i), 3, 1.3f, "Wool", at), Chips(e, 0.04f * float(i), 3, "Brick", 11, 0.9f, at);
  }
}
void Bell(Effect& e) {
  for (int i = 0; i < 3; ++i) Ripple(e, 0.18f * float(i), light::Brass, e.radius, 0.45f);
  Flash(e, 0, light::Brass.WithAlpha(0.7f), 2, {});
}
void Spears(Effect& e) {
  for (int i = 0; i < 9; ++i) {
    // Steps of 2.4 radians are close to the golden angle, and the square root keeps the darts per
    // area even, so the nine cover the disc without rows or clumps, from 0.24 to 0.97 of the
    // radius. The hit times cycle from 0.12 to 0.21, so they do not all strike at once.
    const float a = float(i) * 2.4f, r = e.radius * std::sqrt((float(i) + 0.5f) / 9),
                hit = 0.12f + 0.03f * float(i % 4);
    const Vec3 at{std::sin(a) * r, 0.3f, std::cos(a) * r};
    e.Piece("Dart", {.at = at + Vec3{0, 9, 0},
                     .to = at,
                     .size = 1.3f,
                     .until = hit,
                     .in = 0.02f,
                     .out = 0.3f,
                     .turn = {90, 0, 0},
                     .ease = Ease::OutQuart});
  }
}
void EyePops(Effect& e) {
  Flash(e, 0, light::Cream, 1.6f, {});
  Puffs(e, 0, 5, 0.7f, "Wool", {});
  // The side is an index into Souls here, while the ring shapes only ask whether it is zero.
  Sparks(e, 0, 7, light::Souls[e.side], 8, 0.6f, {});
}
void Rises(Effect& e) {
  Ripple(e, 0, light::Blight, 1.6f, 0.5f);
  Puffs(e, 0, 5, 0.8f, "Soot");
  e.Piece("Ghost",
          {.at = {0, 2.6f, 0}, .to = {0, 0.6f, 0}, .size = 0.8f, .until = 0.4f, .out = 0.2f, .ease = Ease::InQuad});
}

// A cone of breath: bright in the middle, wide and thin at the end.
void Breath(Effect& e, Color core, Color color, const char* crumbs) {
  LooksAhead(e);
  const PieceMotion ahead{.turn = {90, 0, 0}};
  // The lifetimes are fixed, so the radius sets the reach through the speed. At a radius of 5,
  // particles fly at 11 to 14.5 for 0.28 to 0.42, which carries them about 3 to 6. Changing the
  // lifetimes changes the length of the cone.
  Emission haze{.duration = 1,
                .loops = true,
                .rate = 30,
                .from = Emission::From::Cone,
                .radius = 0.15f,
                .spread = 13,
                .life = {0.28f, 0.42f},
                .speed = {e.radius * 2.2f, e.radius * 2.9f},
                .size = {0.9f, 1.4f},
                .color = color.WithAlpha(0.85f),
                .colors = Gradient(Colors::White, Colors::White.WithAlpha(0)),
                .sizes = Curve::Line(0.3f, 1.7f)};
  e.Dust(haze, ahead);
  // Both further layers are copies of the haze and change only what differs, so an edit to the
  // haze reaches them too. A spread of 6 instead of 13 keeps the bright core narrow at the same
  // length.
  Emission bright = haze;
  bright.rate = 24, bright.spread = 6, bright.size = {0.35f, 0.6f}, bright.color = core, bright.look = Look::Spark;
  e.Dust(bright, ahead);
  Emission bits = haze;
  bits.rate = 16, bits.size = {0.7f, 1.2f}, bits.spin = {-400, 400}, bits.turn = {0, 360}, bits.look = Look::Model;
  bits.model = ModelOf(crumbs), bits.color = {}, bits.sizes = Curve::Line(1, 0.3f);
  e.Dust(bits, ahead);
}
void FrostBreath(Effect& e) { Breath(e, light::Cream, light::Frost, "Splinter"); }
void FireBreath(Effect& e) { Breath(e, light::Ember, light::Fire, "Shard"); }

void Whirl(Effect& e) {  // two arcs that chase each other
  for (int arc = 0; arc < 2; ++arc) {
    std::vector<Vec3> way;
    // Each arc covers 2.2 radians, about 126 degrees. The second is turned by 180, which leaves
    // two gaps of about 54 degrees between them.
    for (float a = 0; a <= 2.2f; a += 0.275f) way.push_back({std::sin(a) * e.radius, 0, std::cos(a) * e.radius});
    e.Line(way, light::Cream.WithAlpha(0.8f), 0.5f,
           {.at = {0, 0.2f * float(arc), 0}, .turn = {0, 180 * float(arc), 0}, .spin = {0, -900, 0}})
        ->pointed = true;
  }
  e.Dust({.loops = true,
          .rate = 8,
          .from = Emission::From::Ring,
          .radius = e.radius * 0.8f,
          .life = 0.4f,
          .speed = 1.5f,
          .size = {0.4f, 0.7f},
          .sizes = Curve::Line(1, 0),
          .look = Look::Model,
          .model = ModelOf("Wool")},
         {});
}
void Cloud(Effect& e) {
  for (int i = 0; i < 5; ++i) {
    const float a = float(i) * 1.2566f;
    e.Piece("Wool",
            {.at = Vec3{std::sin(a), 0, std::cos(a)} * (e.radius * 0.45f), .size = e.radius * 0.7f, .bob = 0.08f});
  }
}
void Fuse(Effect& e) {
  e.Light(Shape::Glow, light::Ember.WithAlpha(0.8f), {.size = 0.7f, .beat = 0.2f, .pace = 9});
  e.Dust({.loops = true,
          .rate = 26,
          .life = {0.12f, 0.28f},
          .speed = {2, 5},
          .size = {0.25f, 0.45f},
          .color = light::Ember,
          .pull = {0, -8, 0},
          .look = Look::Spark},
         {});
}
// The cone is turned by -90, opposite to the 90 of Breath, so the smoke trails behind the body.
// The spread tells a straight rocket (14) from a wild one (40).
void Exhaust(Effect& e, Color flame, float spread, const char* smoke) {
  LooksAhead(e);
  e.Light(Shape::Glow, flame, {.size = 1.3f, .beat = 0.2f, .pace = 11});
  e.Dust({.loops = true,
          .rate = 30,
          .from = Emission::From::Cone,
          .radius = 0.1f,
          .spread = spread,
          .life = {0.35f, 0.6f},
          .speed = {2, 4},
          .size = {0.35f, 0.6f},
          .turn = {0, 360},
          .sizes = Curve::Line(0.6f, 1.3f),
          .look = Look::Model,
          .model = ModelOf(smoke)},
         {.turn = {-90, 0, 0}});
}
void Rocket(Effect& e) { Exhaust(e, light::Fire, 14, "Wool"); }
void WildRocket(Effect& e) {  // sparks and smoke
  Exhaust(e, light::Ember, 40, "Soot");
  Fuse(e);
}
void Dust(Effect& e) {
  LooksAhead(e);
  // A turn of -60 tilts the cone less than the -90 of Exhaust, so the dust rises as it trails.
  e.Dust({.loops = true,
          .rate = 16,
          .from = Emission::From::Cone,
          .radius = 0.4f,
          .spread = 35,
          .life = {0.3f, 0.55f},
          .speed = {2, 4},
          .size = {0.4f, 0.8f},
          .turn = {0, 360},
          .sizes = Curve::Line(1, 0),
          .look = Look::Model,
          .model = ModelOf("Wool")},
         {.at = {0, 0.15f, -0.4f}, .turn = {-60, 0, 0}});
}
void HealGlow(Effect& e) {
  e.Light(Shape::Glow, light::Mint.WithAlpha(0.5f),
          {.at = {0, 1.4f, 0}, .size = e.radius, .beat = 0.08f, .pace = 1.5f});
  e.Light(Shape::SpellArea, light::Mint.WithAlpha(0.5f), {.size = e.radius * 0.8f, .spin = {0, 60, 0}});
}
void ManaStorm(Effect& e) {
  e.Light(e.side ? Shape::PointedRing : Shape::RoundRing, light::Mana, {.size = e.radius, .over = true});
  e.Light(Shape::SpellArea, light::Mana.WithAlpha(0.45f), {.size = e.radius, .spin = {0, 90, 0}});
  // Six drops, a sixth of a turn apart (1.0472 radians), circle at 92% of the radius, just inside
  // the ring that marks its full extent.
  for (int i = 0; i < 6; ++i) {
    const float a = float(i) * 1.0472f;
    e.Piece("Mana drop", {.at = Vec3{std::sin(a), 0, std::cos(a)} * (e.radius * 0.92f) + Vec3{0, 1.1f, 0},
                          .size = 0.8f,
                          .orbit = 200,
                          .bob = 0.3f});
  }
}
void ManaPatch(Effect& e) {
  e.Light(Shape::SpellArea, light::Mana.WithAlpha(0.7f), {.size = e.radius, .spin = {0, 40, 0}});
  e.Piece("Mana crystals", {.size = e.radius * 0.7f, .in = 0.2f, .out = 0.3f});
}
void Shock(Effect& e) {
  e.Light(Shape::Glow, light::Mana, {.at = {0, 0.5f, 0}, .size = 1.6f});
  // Dust returns the part it made, and the tint set on it gives the Splinter model, also thrown by
  // FrostBreath, the colour of mana.
  e.Dust({.loops = true,
          .rate = 40,
          .from = Emission::From::Cone,
          .radius = 0.5f,
          .spread = 40,
          .life = {0.25f, 0.4f},
          .speed = {4, 7},
          .size = {0.4f, 0.7f},
          .spin = {-400, 400},
          .pull = {0, -15, 0},
          .look = Look::Model,
          .model = ModelOf("Splinter")},
         {})
      ->material.tint = light::Mana;
}
void Corruption(Effect& e) {
  e.Light(Shape::SpellArea, light::Blight.WithAlpha(0.5f), {.size = e.radius, .spin = {0, -40, 0}});
  e.Dust({.loops = true,
          .rate = 5,
          .from = Emission::From::Ring,
          .radius = e.radius * 0.4f,
          .life = 0.9f,
          .speed = 0.3f,
          .size = {0.25f, 0.45f},
          .sizes = Curve::Line(1, 0),
          .pull = {0, 1.6f, 0},
          .look = Look::Model,
          .model = ModelOf("Soot")},
         {});
}

struct Entry {
  const char* name;
  void (*play)(Effect&);
};
// The rows stand in the order of Feat, as int(feat) picks the row: Feat::Bell is 9 and finds the
// tenth. A new effect goes to the same place in both lists.
constexpr Entry Entries[] = {{"Heal wave", HealWave},
                             {"Blow wave", BlowWave},
                             {"Pull wave", PullWave},
                             {"Mana wave", ManaWave},
                             {"Spirit wave", SpiritWave},
                             {"Eruption", Eruption},
                             {"Explosion", Explosion},
                             {"Impact", Impact},
                             {"Slash", Slash},
                             {"Bell", Bell},
                             {"Spears", Spears},
                             {"Eye pops", EyePops},
                             {"Rises", Rises},
                             {"Frost breath", FrostBreath},
                             {"Fire breath", FireBreath},
                             {"Whirl", Whirl},
                             {"Cloud", Cloud},
                             {"Fuse", Fuse},
                             {"Rocket", Rocket},
                             {"Wild rocket", WildRocket},
                             {"Dust", Dust},
                             {"Heal glow", HealGlow},
                             {"Mana storm", ManaStorm},
                             {"Mana patch", ManaPatch},
                             {"Shock", Shock},
                             {"Corruption", Corruption}};
// This catches a row missing on one side, but it compares only the counts and not the order.
static_assert(std::size(Entries) == size_t(Feat::Count));

}  // namespace

// Feat::Count is not an effect and has no row, so it must not be passed here or to StartFeat.
const char* NameOf(Feat feat) { return Entries[int(feat)].name; }

Ref<Effect> StartFeat(Object& on, Feat feat, Vec3 at, int side, const FeatSettings& settings) {
  return StartAt(on, at, side, [&](Effect& effect) {
    effect.object.name = NameOf(feat);
    // The radius has to be set before the builder runs, because it is read at once to work out
    // sizes, speeds and places.
    effect.radius = settings.radius, effect.seconds = settings.seconds;
    Entries[int(feat)].play(effect);
  });
}

}  // namespace art::effects
