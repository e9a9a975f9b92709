/*
 * Shows one kingdom at a time and rebuilds it when a key chooses another kingdom or team. Show
 * destroys the old land, builds the new one and finds its tracker, through which EachFrame then
 * reaches the three buildings. Damage and ruin stay until the next rebuild, which is also the way
 * back to an intact kingdom.
 */
#include "programs/workbench/kingdom.h"

#include "art/parts/movers.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "core/format.h"
#include "engine/draw/camera.h"
#include "engine/object/engine.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "ui/kit/parts.h"

namespace {

constexpr const char* Words = "{0}\nLeft, Right: another kingdom   Up, Down: the other team   D: damage   F: destroy";

class KingdomPreview final : public Component {
 public:
  Ref<Label> words;

 private:
  void BeforeFirstFrame() override { Show(); }
  void EachFrame() override {
    const Keys& keys = engine.interface.keys;
    const int land = keys.WentDown(Key::Right) - keys.WentDown(Key::Left);
    const int owner = keys.WentDown(Key::Up) || keys.WentDown(Key::Down);
    // KingdomCount is added first because % keeps the sign: from 0, Left gives -1 + KingdomCount,
    // the last one. Up and Down both flip player between 0 and 1.
    if (land || owner) kingdom = (kingdom + land + art::KingdomCount) % art::KingdomCount, player ^= owner, Show();
    // Comes after Show, so that the keys act on the new buildings and not on destroyed ones.
    for (KingdomBuilding* building : {static_cast<KingdomBuilding*>(tracker->castle.Get()),
                                      static_cast<KingdomBuilding*>(tracker->frontTower.Get()),
                                      static_cast<KingdomBuilding*>(tracker->backTower.Get())}) {
      if (keys.WentDown(Key::Letter, 'D')) building->ShowHealth(0.4f);
      if (keys.WentDown(Key::Letter, 'F')) building->DisplayDeath();
    }
  }

  void Show() {
    if (land) land->Destroy();
    land = object.Make([&](Site at) {
      const auto place = at.AddPlace("Land");
      BuildMiddleGround(place);
      BuildKingdom(place, art::Kingdom(kingdom));
      // The root of everything that was built, so destroying land removes the whole kingdom.
      return Ref<Object>(*place);
    });
    tracker = land->FindBelow<KingdomAssetTracker>();
    tracker->Initialize(1);
    tracker->SetTeamColor(player);
    words->SetText(Format(Words, art::MasonryOf(art::Kingdom(kingdom)).name));
  }

  Ref<Object> land;
  Ref<KingdomAssetTracker> tracker;
  int kingdom = 0, player = 1;
};

}  // namespace

void BuildKingdomPreview(Site scene) {
  constexpr Vec3 Middle{0, 0, 52}, Eye{0, 46, -62};
  World& world = scene->engine.Use<World>();
  world.shadowMiddle = Middle, world.shadowReach = {30, 46};
  const auto way = scene.AddPlace<art::TransformRotator>("Way around", {Middle}, Vec3{0, 12, 0});
  // A child of the rotator, which stands at Middle. Eye is therefore relative to Middle, and -Eye
  // looks back at it from anywhere on the circle.
  way.AddPlace<Camera>("Camera", {Eye, Rotation::Looking(-Eye)})->fieldOfView = 44;
  auto canvas = scene.Add<Canvas>("Words", {}, Vec2{720, 1280});
  // The label has to be set before the first frame, when Show writes the kingdom's name into it.
  scene.AddComponent<KingdomPreview>()->words =
      kit::AddText(canvas, kit::FromTop({0, 50}, {690, 80}), "", kit::Lines(kit::Words(18)));
}
