// The camera of a battle. There is one rig at each end of the lane, and the one of the player who sits here or is being
// watched is active. It glides along the lane towards a point set by finger, wheel or played card, and shakes at heavy
// impacts.
#pragma once

#include <array>
#include <functional>

#include "app/game_ui.h"
#include "engine/draw/camera.h"
#include "engine/time/routine.h"

class BaseCameraControl : public Prop {
 public:
  Ref<Camera> theCamera;
  virtual void AssignPlayerIndex(int /*playerIndex*/) {}
  virtual void PlayShake(float /*duration*/, float /*speed*/, float /*magnitude*/) {}
};

class TolvarkCameraControl final : public BaseCameraControl {
 public:
  static inline std::array<Ref<TolvarkCameraControl>, 2> tolvarkCameras;  // by player index
  static TolvarkCameraControl* Seeing();                                  // the active one; null outside a battle
  static TolvarkCameraControl* Of(int playerIndex);  // the one at that player's end, if it is active
  static bool IsSeen(const Drawn& drawn);            // false if it is on a layer that no player at this device sees
  static void ShakeCameras(float duration, float speed, float magnitude);
  static std::string OwnLayer(int playerIndex);  // name of the world layer that only this player sees

  // ---- Set by the layout
  bool isMain = true;  // at player 0's end
  bool usePlayer1Controls = true;
  Box bounds{{0, -48}, {0, 27}};  // of the rig's position, in x and z
  Ref<IGameplayUI> gameplayUI;    // with two players on one device, each has their own; otherwise there is only one
  float lerpSpeed = 4;            // how fast it follows its target, per second
  float dragSpeed = 2;            // per step of the wheel
  float scrollSpeed = 15;         // units per second, while a card is dragged to the edge
  float dragDeceleration = 200;   // after the finger is lifted
  float velocityClamp = 6000;
  float zViewOffset = 14;  // distance it keeps from a place it is sent to

  void AssignPlayerIndex(int playerIndex) override;
  void PlayShake(float duration, float speed, float magnitude) override;  // cancels pending arrival callbacks
  void SetScrollingState(bool enabled) { scrollingDisabled = !enabled; }

  // Moves there. `arrived` is called on arrival, or immediately if the camera is there already.
  void SetChaseObjectPosition(Vec3 position, std::function<void()> arrived = {});
  void ScrollUp(float part = 1);  // of its full speed; call these once per frame, on any rig
  void ScrollDown(float part = 1);

  void MoveToPlayerCastle(float duration, std::function<void()> callback = {});
  void MoveToOpponentCastle(float duration, std::function<void()> callback = {});
  void MoveToPlayerTowers(float duration, std::function<void()> callback = {});
  void MoveToOpponentTowers(float duration, std::function<void()> callback = {});
  void MoveToCenter(float duration, std::function<void()> callback = {});

 private:
  void WhenCreated() override;
  void EachFrame() override;
  bool Dragged();
  void Glide();
  void Follow();
  void MoveBy(float z);  // immediately, within its bounds
  void MoveTo(float mainZ, float otherZ, float duration, std::function<void()> callback);
  void Scroll(float direction);
  void NotifyTutorial();
  bool TakesTouches() const;  // the pointer is over its picture, and scrolling is enabled
  IGameplayUI* Screen() const { return gameplayUI ? gameplayUI.Get() : IGameplayUI::Now(); }
  Vec3 Bounded(Vec3 position) const;
  Routine Shake(float duration, float speed, float magnitude);
  Routine NotifyOnArrival(std::function<void()> arrived);

  Vec3 chaseObject;  // the position it is moving to
  std::optional<Vec3> dragOriginWorld;            // the point of the ground that the finger holds
  std::array<float, 3> previousDragVelocities{};  // latest first
  bool applyVelocityOnRelease = false;
  bool scrollingDisabled = false;
  float zVelocity = 0;
  float previousZValue = 0;
};

// Builds both rigs. Neither is active yet.
void BuildCameras(Site scene);
