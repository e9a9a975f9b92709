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
  static inline std::array<Ref<TolvarkCameraControl>, 2> tolvarkCameras;  // that of player 0 first
  static TolvarkCameraControl* Seeing();                                  // null outside a battle
  static TolvarkCameraControl* Of(int playerIndex);  // the one at that player's end, if it is active
  static void ShakeCameras(float duration, float speed, float magnitude);
  static std::string OwnLayer(int playerIndex);  // of the world: visible to this player only

  // ---- Set by the layout
  bool isMain = true;  // at player 0's end
  bool usePlayer1Controls = true;
  Box bounds{{0, -48}, {0, 27}};  // of its way, in x and z
  Ref<IGameplayUI> gameplayUI;    // with two players on one device, each has their own; otherwise there is only one
  float lerpSpeed = 4;            // how fast it follows, a second
  float dragSpeed = 2;            // of the wheel
  float scrollSpeed = 15;         // at the edge, while a card is dragged
  float dragDeceleration = 200;   // after the finger has let go
  float velocityClamp = 6000;
  float zViewOffset = 14;  // how far it stays behind a place that it shows

  void AssignPlayerIndex(int playerIndex) override;
  void PlayShake(float duration, float speed, float magnitude) override;  // arrivals that are awaited are forgotten
  void SetScrollingState(bool enabled) { scrollingDisabled = !enabled; }

  // Moves there, and calls back on arrival: immediately, if it is there already.
  void SetChaseObjectPosition(Vec3 position, std::function<void()> arrived = {});
  void ScrollUp();  // these two once a frame, on whichever rig
  void ScrollDown();

  void MoveToPlayerCastle(float duration, std::function<void()> callback = {});
  void MoveToOpponentCastle(float duration, std::function<void()> callback = {});
  void MoveToPlayerTowers(float duration, std::function<void()> callback = {});
  void MoveToOpponentTowers(float duration, std::function<void()> callback = {});
  void MoveToCenter(float duration, std::function<void()> callback = {});

 private:
  void WhenCreated() override;
  void EachFrame() override;
  bool Grabbed();
  bool Dragged();
  void Glide();
  void Follow();
  void MoveBy(float z);  // at once, within its bounds
  void MoveTo(float mainZ, float otherZ, float duration, std::function<void()> callback);
  void Scroll(float direction);
  void TellTutorial();
  bool TakesTouches() const;  // the pointer is over what it sees, and may move it
  IGameplayUI* Screen() const { return gameplayUI ? gameplayUI.Get() : IGameplayUI::Now(); }
  std::optional<Vec3> GroundUnderPointer() const;
  Vec3 Bounded(Vec3 position) const;
  Routine Shake(float duration, float speed, float magnitude);
  Routine TellArrival(std::function<void()> arrived);

  Vec3 chaseObject;  // where it is going
  Vec3 dragOriginWorld;
  std::array<float, 3> previousDragVelocities{};  // the newest first
  bool applyVelocityOnRelease = false;
  bool scrollingDisabled = false;
  float zVelocity = 0;
  float previousZValue = 0;
};

// Both rigs of a battle's scene, still blind.
void BuildCameras(Site scene);
