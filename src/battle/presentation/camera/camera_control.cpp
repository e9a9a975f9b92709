/*
 * Moves the two camera rigs that look along the lane from opposite ends, of which one is active at
 * a time. In each frame a drag has priority, then the glide after its release, and otherwise the
 * rig eases towards chaseObject. Wheel, scroll buttons and scripted moves change just that target,
 * while dragging and gliding set position and target together. Shaking is separate: it shifts the
 * camera's picture and leaves the rig in place.
 */
#include "battle/presentation/camera/camera_control.h"

#include <algorithm>
#include <numeric>

#include "app/screens.h"
#include "battle/presentation/camera/audio_listener.h"
#include "core/format.h"
#include "core/random.h"
#include "engine/geometry/chance.h"
#include "engine/time/tween.h"
#include "engine/ui/interface.h"
#include "session/tutorial_actions.h"

namespace {

constexpr float LeastDragStep = 0.25f;
constexpr float ArrivalDistance = 1, Imperceptible = 0.01f;
constexpr float TutorialBand = 10;  // counts as scrolled home within this distance of the player's own end

}  // namespace

TolvarkCameraControl* TolvarkCameraControl::Seeing() {
  for (const auto& rig : tolvarkCameras)
    if (rig && rig->object.ActiveInScene()) return rig.Get();
  return nullptr;
}

bool TolvarkCameraControl::IsSeen(const Drawn& drawn) {
  // Without an active rig everything counts as seen. Otherwise the drawn object's layer number
  // picks one bit of the camera's mask: for layer 3 the mask is shifted by 3 and its lowest bit
  // tested.
  return !Seeing() || std::ranges::any_of(tolvarkCameras, [&](const auto& rig) {
    return rig && rig->object.ActiveInScene() && rig->theCamera->layers >> drawn.layer & 1;
  });
}

TolvarkCameraControl* TolvarkCameraControl::Of(int playerIndex) {
  const Ref<TolvarkCameraControl>& rig = tolvarkCameras[playerIndex == 1];
  return rig && rig->object.ActiveInScene() ? rig.Get() : nullptr;
}

void TolvarkCameraControl::ShakeCameras(float duration, float speed, float magnitude) {
  for (const auto& rig : tolvarkCameras)
    if (rig && rig->object.Active()) rig->PlayShake(duration, speed, magnitude);
}

std::string TolvarkCameraControl::OwnLayer(int playerIndex) { return Format("Player {0}", playerIndex); }

void TolvarkCameraControl::WhenCreated() {
  // Without this the rig would start by easing towards the target's default position.
  chaseObject = place.position;
  // isMain must be set by the time this runs, since it selects the slot.
  tolvarkCameras[isMain ? 0 : 1] = Ref(*this);
}

void TolvarkCameraControl::AssignPlayerIndex(int playerIndex) {
  usePlayer1Controls = playerIndex == 0;  // both rigs get the same index; only the one at that player's end is active
  object.SetActive(isMain == usePlayer1Controls);
}

// ---- Input

void TolvarkCameraControl::EachFrame() {
  if (Dragged()) return;
  // True in the first frame after a drag, and cleared at once, so that the release speed is worked
  // out a single time. It is the mean over the whole buffer; frames in which the finger rested
  // count as 0, so a pause before letting go weakens the glide.
  if (std::exchange(applyVelocityOnRelease, false)) {
    zVelocity = std::accumulate(previousDragVelocities.begin(), previousDragVelocities.end(), 0.0f) /
                float(previousDragVelocities.size());
    previousDragVelocities = {};
  }
  zVelocity != 0 ? Glide() : Follow();
}

bool TolvarkCameraControl::TakesTouches() const {
  return !scrollingDisabled && theCamera->Area().Contains(engine.interface.pointer.position);
}

// Keeps the point of the ground that was grabbed under the finger. Without a battle screen, which would know whether
// the lane was touched, every touch counts.
bool TolvarkCameraControl::Dragged() {
  const Pointer& pointer = engine.interface.pointer;
  const IGameplayUI* screen = Screen();
  const bool onLane = !screen || screen->playfieldClick;
  // Forgetting the grabbed point makes the next touch grab a new one.
  if (!pointer.down || !onLane || !TakesTouches()) return dragOriginWorld.reset(), false;
  const auto groundAt = [&](Vec2 at) { return theCamera->Through(at).AtHeight(0); };
  if (!dragOriginWorld || pointer.wentDown) {  // a quick finger has already moved on since it was put down
    dragOriginWorld = groundAt(pointer.wentDown && screen ? *screen->playfieldClick : pointer.position);
    zVelocity = 0;
  }
  const auto ground = groundAt(pointer.position);
  // The finger may point above the horizon, where it meets no ground. The drag goes on, but
  // nothing moves.
  if (!ground || !dragOriginWorld) return true;
  // If the ground was grabbed at z = 10 and the finger is now over z = 7, the rig moves by 3,
  // which brings 10 under the finger again.
  const float way = dragOriginWorld->z - ground->z;
  // The newest speed is at index 0; the oldest drops out at the end.
  std::shift_right(previousDragVelocities.begin(), previousDragVelocities.end(), 1);
  previousDragVelocities[0] = 0;
  // Shorter ways are not lost: the grabbed point stays the same, so they add up until the rig
  // moves.
  if (std::abs(way) > LeastDragStep) {
    MoveBy(way);
    // A frame without duration would divide by zero.
    if (Time().unscaledStep > 0)
      previousDragVelocities[0] = std::clamp(way / Time().unscaledStep, -velocityClamp, velocityClamp);
  }
  applyVelocityOnRelease = true;
  return true;
}

void TolvarkCameraControl::Glide() {
  const float step = Time().unscaledStep, slower = dragDeceleration * step;
  MoveBy(zVelocity * step);
  // Slows down without reversing: if slower is 6, a speed of 30 becomes 24 and one of 4 becomes 0.
  zVelocity = zVelocity > 0 ? std::max(zVelocity - slower, 0.0f) : std::min(zVelocity + slower, 0.0f);
  // Exact comparison works here, because Bounded returns the limit itself when the rig runs into
  // it.
  if (place.position.z == bounds.min.y || place.position.z == bounds.max.y) zVelocity = 0;
}

void TolvarkCameraControl::Follow() {
  if (const float wheel = engine.interface.pointer.wheel; wheel != 0 && TakesTouches())
    chaseObject.z += (isMain ? wheel : -wheel) * dragSpeed;
  // The share is capped at 1, so a long frame cannot carry the rig past its target.
  place.position = Mix(place.position, chaseObject, std::min(lerpSpeed * Time().unscaledStep, 1.0f));
  // Keeps scrolling at the end of the lane from piling up a distance that would have to be
  // scrolled back first.
  chaseObject = Bounded(chaseObject);
  // Comes to rest there: while it moves, however little, the whole lane is drawn anew.
  if ((chaseObject - place.position).Length() < Imperceptible) place.position = chaseObject;
  NotifyTutorial();
}

void TolvarkCameraControl::NotifyTutorial() {
  const float z = place.position.z;
  // Reports nothing while the rig stands still.
  if (std::exchange(previousZValue, z) == z) return;
  // With limits of -52 and 52, the main rig reports from -42 downwards and the other from 42
  // upwards.
  if (isMain ? z - TutorialBand <= bounds.min.y : z + TutorialBand >= bounds.max.y)
    TriggerTutorialEvent(TutorialAction::ScrollToBase);
}

Vec3 TolvarkCameraControl::Bounded(Vec3 p) const {
  return {std::clamp(p.x, bounds.min.x, bounds.max.x), p.y, std::clamp(p.z, bounds.min.y, bounds.max.y)};
}

// The target moves along, or Follow would pull the rig back after the drag.
void TolvarkCameraControl::MoveBy(float z) { chaseObject = place.position = Bounded(place.position + Vec3{0, 0, z}); }

void TolvarkCameraControl::Scroll(float direction) {
  // Both rigs hold the same player's flag, so just the one at that player's end responds.
  if (usePlayer1Controls != isMain) return;
  chaseObject.z += (isMain ? direction : -direction) * scrollSpeed * Time().unscaledStep;
}
void TolvarkCameraControl::ScrollUp(float part) { Scroll(part); }
void TolvarkCameraControl::ScrollDown(float part) { Scroll(-part); }

// ---- Movement

void TolvarkCameraControl::SetChaseObjectPosition(Vec3 position, std::function<void()> arrived) {
  // The rig has to stand back from the position to have it in view, and back is the opposite
  // direction for the other rig. Its height is kept.
  chaseObject = {0, chaseObject.y, position.z + (isMain ? -zViewOffset : zViewOffset)};
  if (arrived) Start(NotifyOnArrival(std::move(arrived)));
}

// Follow limits the target to the lane, so a position beyond its end also counts as reached.
Routine TolvarkCameraControl::NotifyOnArrival(std::function<void()> arrived) {
  while ((chaseObject - place.position).Length() > ArrivalDistance) co_await NextFrame();
  arrived();
}

void TolvarkCameraControl::MoveTo(float mainZ, float otherZ, float duration, std::function<void()> callback) {
  // Animates the target, not the rig, which eases after it. The callback comes when the target has
  // arrived; the rig may still be on its way.
  Motion way = Change<Vec3>([this] { return chaseObject; }, [this](Vec3 to) { chaseObject = to; },
                            {chaseObject.x, chaseObject.y, isMain ? mainZ : otherZ}, duration);
  if (callback) way = std::move(way).WhenDone(std::move(callback));
  Play(std::move(way));
}
void TolvarkCameraControl::MoveToPlayerCastle(float duration, std::function<void()> callback) {
  // With limits of -52 and 52 this gives -48 for the main rig and 48 for the other.
  MoveTo(bounds.min.y + 4, bounds.max.y - 4, duration, std::move(callback));
}
void TolvarkCameraControl::MoveToOpponentCastle(float duration, std::function<void()> callback) {
  MoveTo(bounds.max.y, bounds.min.y, duration, std::move(callback));
}
void TolvarkCameraControl::MoveToPlayerTowers(float duration, std::function<void()> callback) {
  MoveTo(bounds.min.y + 22, bounds.max.y - 26, duration, std::move(callback));
}
void TolvarkCameraControl::MoveToOpponentTowers(float duration, std::function<void()> callback) {
  MoveTo(bounds.max.y - 22, bounds.min.y + 18, duration, std::move(callback));
}
void TolvarkCameraControl::MoveToCenter(float duration, std::function<void()> callback) {
  MoveTo(-20, 22, duration, std::move(callback));
}

// ---- Shaking

void TolvarkCameraControl::PlayShake(float duration, float speed, float magnitude) {
  // An earlier shake has to stop first, as both would write the same jolt.
  StopRoutines();
  Start(Shake(duration, speed, magnitude));
}

// Full strength for the first half, then fading out. The offset is so small that perspective does not matter: the whole
// picture is shifted.
Routine TolvarkCameraControl::Shake(float duration, float speed, float magnitude) {
  // A random place in the noise makes each shake look different.
  const float start = core::Random().Real(-1000, 1000);
  // Distance to the ground along the middle of the view: the height divided by the downward part
  // of the direction, about 80 for the cameras built below.
  const float away = theCamera->place.WorldPosition().y / -theCamera->place.Ahead().y;
  // Pixels per unit of length at the lane.
  const float pixels = theCamera->Area().Size().y / 2 / theCamera->HalfHeight() / away;
  for (float progress = 0; progress < duration;) {
    progress += Time().gameStep;
    const float part = progress / duration, at = start + part * speed;
    // Three quarters of the way through, 2 * 0.75 - 1 is 0.5, so half the magnitude is left.
    const float strength = (1 - std::clamp(2 * part - 1, 0.0f, 1.0f)) * magnitude;
    theCamera->jolt = (Vec2{Noise({0, at}), Noise({at, 0})} * 2 - Vec2{1, 1}) * (strength * pixels);
    co_await NextFrame();
  }
  // Otherwise the picture would stay shifted by the last offset.
  theCamera->jolt = {};
}

void BuildCameras(Site scene) {
  constexpr Vec3 Ear{0, 8, 18}, Eye{0, 47, -57},
      Sight{0, 0, 8};  // relative to the rig: low enough to tell units apart, high enough to overlook the lane
  constexpr float Narrowest = 720.0f / 1280, BehindCastles = 19;
  constexpr float Nearest = 52, Farthest = 27;               // distances from the middle of the lane
  constexpr float Start = 48, WideStart = 42, Wide = 1.32f;  // on a wide screen no card tray covers the castle
  const Vec2 screen = scene->engine.interface.screen.size;   // a tall screen would show the area behind the castles
  // A screen of 720 by 1280 gives 0. At 720 by 1600 the ratio is 1.25, so 19 * 0.25 = 4.75 is
  // taken off at both ends of the way; the most is 19 * 0.4 = 7.6.
  const float less = BehindCastles * std::clamp(Narrowest * screen.y / screen.x - 1, 0.0f, 0.4f);
  for (const bool main : {true, false}) {
    const Rotation facing = Rotation::About({0, 1, 0}, main ? 0 : 180);
    // The box's y holds the range along z. Its x is 0 on both sides, so the rigs cannot move
    // sideways.
    const Box way =
        main ? Box{{0, less - Nearest}, {0, Farthest - less}} : Box{{0, less - Farthest}, {0, Nearest - less}};
    const float start = (screen.x > Wide * screen.y ? WideStart : Start - less) * (main ? -1.0f : 1.0f);
    auto rig = scene.AddPlace<TolvarkCameraControl>("Camera rig", {{0, 0, start}, facing});
    auto head = rig.AddPlace<Camera>("Camera", {Eye, Rotation::Looking(Sight - Eye)});
    head->fieldOfView = 33.5f, head->narrowest = Narrowest;
    head->See(TolvarkCameraControl::OwnLayer(main ? 0 : 1));
    rig->isMain = main, rig->bounds = way;
    rig->theCamera = head;
    rig.AddPlace<AudioListenerPositioner>("Ear", {Ear});
    // Both rigs wait until AssignPlayerIndex activates the one at the viewer's end.
    rig->object.SetActive(false);
  }
}
