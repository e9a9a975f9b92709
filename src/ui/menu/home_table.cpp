/*
 * Builds the menu's backdrop: a table with tools, a lamp and a few figures, the chosen kingdom in
 * the middle and the others in the distance. BuildHomeTable sets up what stays the same; Show
 * replaces the kingdoms and queues the distant ones in `missing`. BringOthers works through that
 * queue and can be started again after an interruption, because an entry leaves the queue only
 * once it is built. Places on the board pass through OnBoard, so they turn together with the
 * castle.
 */
#include "ui/menu/home_table.h"

#include <algorithm>
#include <cmath>

#include "app/parts/animated.h"
#include "art/kingdoms.h"
#include "art/models.h"
#include "art/units.h"
#include "engine/draw/camera.h"
#include "engine/draw/decal.h"
#include "engine/draw/particles.h"
#include "engine/figure/animator.h"
#include "engine/figure/kit.h"
#include "engine/object/scenes.h"

namespace {

constexpr float Turned = -(180 - 24);  // degrees that turn the castle toward the viewer

// A place on the castle's board.
Vec3 OnBoard(float x, float z, float y = 0) {
  // x is mirrored and the point turned by -156 degrees, like the island itself. The height is
  // added afterwards.
  return Rotation::About({0, 1, 0}, Turned) * Vec3{-x, 0, z} + Vec3{0, y, 0};
}

// Walks back and forth between two places.
class Stroller final : public Prop {
 public:
  Vec3 from, to;
  float seconds = 5;

 private:
  void WhenCreated() override {
    object.Find<Animator>()->SetTruth("Moving", true);
    place.position = from;
  }
  void EachFrame() override {
    // The place follows from the clock alone, so no error builds up. With 3.5 seconds per way,
    // second 5.25 gives 1.5: halfway along the return.
    const float at = float(std::fmod(Time().game / seconds, 2.0)), part = at < 1 ? at : 2 - at;
    place.position = Mix(from, to, part);
    const Vec3 way = at < 1 ? to - from : from - to;
    // Turns by a share of the remaining angle each frame. The cap at 1 keeps a long frame from
    // turning too far.
    place.rotation = Between(place.rotation, Rotation::Looking(way), std::min(1.0f, float(Time().gameStep) * 5));
  }
};

void AddShade(Site at, Vec3 place, float size) {
  at.AddPlace<Decal>("Shade", {place + Vec3{0, 0.10f, 0}}, Decal::Shape::Shade, size * 0.6f,
                     Color{0.14f, 0.07f, 0.16f, 0.62f});
}

Built<Figure> Put(Site at, const std::string& model, Vec3 place, float yaw, float size, int livery = 0) {
  auto figure = at.AddPlace<Figure>(model, {place, Rotation::About({0, 1, 0}, yaw), {size, size, size}},
                                    art::ModelOf(model), livery);
  // The default for scenery; AddPeople takes it back for figures that are animated.
  figure->still = true;
  return figure;
}

// The plants on a kingdom's board, large and small, and the people walking there.
struct Growth {
  const char *large, *tall, *low, *small;
};
// One row per kingdom, in the order of art::Kingdom. A kingdom without a row would get null names,
// which Put can't turn into a string.
constexpr Growth Growths[art::KingdomCount] = {{"Column", "Column", "Rock", "Flowers"},
                                               {"Cactus", "Cactus", "Rock", "Bush"},
                                               {"Tomb", "Column", "Tomb", "Mushrooms"},
                                               {"Tree", "Pine", "Bush", "Mushrooms"},
                                               {"Cinder", "Cinder", "Rock", "Rock"}};

std::string NameOf(int kingdom) { return art::MasonryOf(art::Kingdom(kingdom)).name; }

void BuildKingdom(Site at, int kingdom) {
  Put(at, NameOf(kingdom) + " island", {}, Turned, 1);
  // The castle has no animator, so its pose is taken once from its standing move.
  Put(at, NameOf(kingdom) + " castle", OnBoard(0, -0.9f), Turned, 0.98f)->pose =
      PoseOf(*art::ModelOf(NameOf(kingdom) + " castle"), Act::Stand, 0.15f);
  const Growth& grows = Growths[kingdom];
  const struct {
    const char* model;
    float x, z, size, yaw;
  } growth[] = {
      {grows.large, -4.9f, 2.5f, 0.92f, 20}, {grows.large, 5.1f, 1.9f, 0.80f, 80}, {grows.tall, 4.6f, 3.3f, 0.86f, 0},
      {grows.tall, 5.4f, -0.6f, 0.95f, 40},  {grows.tall, -5.5f, -0.4f, 1.0f, 10}, {grows.tall, -5.0f, -2.2f, 0.8f, 60},
      {grows.low, -4.2f, 3.7f, 0.9f, 30},    {grows.low, 2.0f, 4.9f, 0.8f, 200},   {grows.small, 3.7f, 4.4f, 0.9f, 20},
      {"Rock", -5.4f, 1.5f, 0.8f, 0},        {"Pond", -2.75f, 4.2f, 0.80f, 0},     {"Fence", 1.55f, 3.9f, 0.62f, 68},
      {"Fence", 1.75f, 5.2f, 0.62f, 80}};
  for (const auto& g : growth) {
    // Compared as a std::string, since comparing two character pointers would compare addresses
    // rather than text.
    if (kingdom == art::Volcano && g.model == std::string("Pond")) continue;
    Put(at, g.model, OnBoard(g.x, g.z, 0.03f), Turned - g.yaw, g.size);
    AddShade(at, OnBoard(g.x, g.z), g.size);
  }
}

void AddPeople(Site scene) {
  const struct {
    const char* model;
    float x, z, toX, toZ, size;
  } people[] = {{"Swordsman", -1.15f, 3.15f, 0, 0, 0.52f},
                {"Swordsman", 1.15f, 3.1f, 0, 0, 0.52f},
                {"Healer", -0.4f, 3.9f, 0.5f, 5.0f, 0.50f},
                {"Archer", -1.3f, 5.4f, -0.2f, 5.9f, 0.50f},
                {"Boar", 2.6f, 3.2f, 3.9f, 3.0f, 0.52f}};
  for (const auto& p : people) {
    const Vec3 at = OnBoard(p.x, p.z, 0.03f);
    auto figure = Put(scene, p.model, at, Turned, p.size);
    figure->still = false;
    figure.AddComponent<Animator>(art::MovesOf(p.model));
    figure.AddComponent<Decal>(Decal::Shape::Shade, 0.6f, Color{0.14f, 0.07f, 0.16f, 0.62f});
    // A target z of 0 marks someone who stands still, like the two swordsmen.
    if (p.toZ == 0) continue;
    const Ref<Stroller> stroller = figure.AddComponent<Stroller>();
    stroller->from = at, stroller->to = OnBoard(p.toX, p.toZ, 0.03f), stroller->seconds = 3.5f;
  }
  // It has no Stroller, so it plays its moving animation on the spot, 5.6 above the board.
  auto moth = Put(scene, "Dragonling", OnBoard(-5.4f, 1.0f, 5.6f), Turned - 40, 0.62f);
  moth->still = moth->castsShadow = false;
  moth.AddComponent<Animator>(art::MovesOf("Dragonling"))->SetTruth("Moving", true);
}

// The table with its tools, the lamp and the camera.
void AddWorkshop(Site scene) {
  // The view drops 15.6 over a distance of 33, so the camera looks down at about 25 degrees.
  const Vec3 eye{0, 14.5f, -33}, target{0, -1.1f, 0};
  auto camera = scene.AddPlace<Camera>("Camera", {eye, Rotation::Looking(target - eye)});
  camera->fieldOfView = 42, camera->narrowest = 720.0f / 1280;
  // The table, the pots and the brush share the height -2.1; moving one of them alone would leave
  // it floating or sunk.
  Put(scene, "Table", {0, -2.1f, 0}, 0, 1);
  Put(scene, "Paint pot", {-4.9f, -2.1f, -7.0f}, -40, 1.35f);
  Put(scene, "Paint pot", {-6.4f, -2.1f, -5.2f}, -10, 1.2f, 1);
  Put(scene, "Brush", {5.0f, -2.1f, -7.0f}, -138, 1.35f);
  Put(scene, "Cloud", {4.6f, 8.3f, 1.0f}, -10, 0.92f);
  Put(scene, "Cloud", {-1.6f, 8.9f, 5.0f}, -60, 0.66f);
  const Vec3 lamp{-5.7f, 8.9f, 3.5f};
  Put(scene, "Lamp", lamp, 0, 1.25f)->place.rotation = Rotation::About({0, 0, 1}, 14);
  const auto glow = [&](Vec3 at, float radius, Color color) {
    scene.AddPlace<Decal>("Glow", {at}, Decal::Shape::Glow, radius, color);
  };
  // Subtracting a negative z puts the glow farther from the camera than the lamp: from {-5.7, 8.9,
  // 3.5} to {-5.7, 6.5, 7.5}.
  glow(lamp - Vec3{0, 2.4f, -4}, 8, {1, 0.70f, 0.34f, 0.46f});
  glow(lamp - Vec3{0.2f, 0.9f, -2}, 2.2f, {1, 0.86f, 0.56f, 0.7f});
  glow({0, 3, -3}, 11, {1, 0.62f, 0.28f, 0.10f});
  // Five specks a second that live 4 to 7 seconds keep some 20 to 35 in the air. The gradient is
  // clear at both ends, so they don't pop in or out.
  scene.AddPlace<Particles>(
      "Dust", {{-2, 5, -2}},
      Emission{.duration = 10,
               .loops = true,
               .rate = 5,
               .from = Emission::From::Sphere,
               .radius = 8,
               .life = {4, 7},
               .speed = {0.1f, 0.3f},
               .size = {0.04f, 0.10f},
               .color = {1, 0.85f, 0.6f, 0.5f},
               .colors = Gradient({{0, Colors::Clear}, {0.3f, {}}, {0.7f, {}}, {1, Colors::Clear}})});
}

}  // namespace

// The world's light belongs to the visible scene, so it is set again when the menu comes back from a battle.
void HomeTable::WhenActivated() {
  World& world = engine.Use<World>();
  // Reset to the defaults first, so that no setting of another scene's light remains.
  world.light = {}, world.light.pool = {-2, -1}, world.light.poolRadius = 11, world.light.poolDark = 0.92f;
  world.haze = {36, 92, 0.97f, {0.030f, 0.016f, 0.022f}};
  world.backdrop = {0.17f, 0.125f, 0.145f, 1};
  world.shadowMiddle = {0, 2, 0}, world.shadowReach = {13, 13}, world.groundHeight = 0.08f;
  if (!missing.empty()) bringing = Start(BringOthers(true));  // a battle has interrupted it
}

void HomeTable::Show(int kingdom, const std::vector<int>& awarded) {
  if (kingdom < 0 || kingdom >= art::KingdomCount) kingdom = 0;  // newer than this client
  // Repeated calls cost nothing unless the kingdom or the number of awards has changed.
  if (kingdom == shown && awarded.size() == won) return;
  // A negative former value marks the first call, the only one for which Show asks to spread the
  // loading over frames.
  const bool first = std::exchange(shown, kingdom) < 0;
  won = awarded.size();
  if (kingdomPlace) kingdomPlace->Destroy();
  if (others) others->Destroy();
  kingdomPlace = object.Make([kingdom](Site at) {
    auto place = at.AddPlace("Kingdom");
    BuildKingdom(place, kingdom);
    return Ref<Object>(*place);
  });
  others = object.Make([](Site at) { return Ref<Object>(*at.AddPlace("Other kingdoms")); });
  missing.clear();
  // Kingdoms not yet awarded are marked to be shown in grey.
  for (int other = 0; other < art::KingdomCount; ++other)
    if (other != kingdom) missing.push_back({other, std::ranges::find(awarded, other) == awarded.end()});
  // The old routine must end before a new one starts, or both would take entries from the same
  // queue.
  bringing.Stop();
  bringing = Start(BringOthers(first));
}

// One per frame at startup, so that the menu can be used before all of them are loaded.
Routine HomeTable::BringOthers(bool oneByOne) {
  constexpr Vec3 Places[] = {{-12.5f, 0, 19}, {12.0f, 0, 22}, {1, 0, 36}, {-18, 0, 40}};
  // The entry is removed after its models are built, so stopping during the wait for a frame loses
  // none.
  for (; !missing.empty(); missing.pop_back()) {
    if (oneByOne) co_await NextFrame();
    const auto [kingdom, grey] = missing.back();
    // The queue is emptied from the back, and its length picks the place. With kingdom 1 shown it
    // holds 0, 2, 3, 4: kingdom 4 comes first and takes the last place, then 3 the one before.
    // Places therefore needs an entry for each kingdom but the one shown.
    const size_t place = missing.size() - 1;
    others->Make([&](Site at) {
      Put(at, NameOf(kingdom) + " island", Places[place], -200, 1)->material.grey = grey;
      // Each castle is turned 14 degrees further than the one before, from -200 to -242, so they
      // don't all face the same way.
      Put(at, NameOf(kingdom) + " castle", Places[place], -200 - float(place) * 14, 0.98f)->material.grey = grey;
    });
  }
}

// The table comes back without a kingdom, which appears with the first call of Show. The people
// belong to the table itself, so they remain when Show replaces the kingdom under them.
Ref<HomeTable> BuildHomeTable(Site scene) {
  auto table = scene.AddPlace<HomeTable>("Table", {});
  AddWorkshop(table);
  AddPeople(table);
  table.AddComponent<HideDuringBattle>();
  return table;
}
