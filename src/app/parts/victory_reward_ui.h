// Carries the rewards of a battle into the menu: out of the end screen into the dark, and from there onto the page that
// the player returns to. Session::Seen counts each piece once it has landed.
#pragma once

#include <array>

#include "core/only_one.h"
#include "engine/ui/motions.h"

class VictoryRewardUI final : public Widget, public OnlyOne<VictoryRewardUI> {
 public:
  static constexpr int Order = 40;  // of its canvas: above the menu and the battle screen, below popups

  // The rewards as the end screen shows them.
  struct Won {
    int shields = 0;  // one for each destroyed building
    std::array<Ref<Rect>, 3> shieldPlaces = {};
    int chestId = 0;  // 0: none
    Ref<Rect> chestPlace = {};
    bool landsInMenu = true;  // false after a lost tutorial battle
  };
  // Where rewards land on a page. Those without a place there disappear where they are.
  struct Landing {
    Ref<Rect> shields = {}, runePoints = {}, chest = {}, gold = {};
  };

  // The screen goes dark, and only the rewards remain; then `leave` is called, whatever happens.
  void AnimateEndGame(const Won& won, std::function<void()> leave);
  void AnimateRewards(const Landing& page);
  bool Shown() const { return object.Active(); }

  // Made by the layout.
  Ref<Image> dimmer;
  std::array<Ref<Image>, 3> shields;  // two towers, and the castle
  Ref<Rect> chest;
  Ref<Rect> flying;                  // parent of the flying rune points
  std::array<Vec2, 3> shieldPlaces;  // where they wait while the screen is dark
  Vec2 chestPlace;

 private:
  void WhenDestroyed() override;
  void ShowUI();
  void HideUI();
  void Leave();
  Motion Gather(const Won& won);
  Motion BringHome(const Landing& page);
  void FlyRunePoint(Motion& all, double at, Vec2 from, int share, const Ref<Rect>& target);
  Motion FlyTo(const Ref<Rect>& what, const Ref<Rect>& target, float scale);
  void ShieldLands(const Ref<Rect>& place);

  int shieldsWon = 0;
  bool landsInMenu = false;
  std::function<void()> leaveBattle;
  Tween shieldPunch, runePunch;
};

Ref<VictoryRewardUI> BuildVictoryReward(Site scene);
