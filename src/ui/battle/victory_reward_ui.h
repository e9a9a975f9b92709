// Carries what a battle has brought from its end to the home page: shields into the champion chest, rune points to
// their counter, the chest into its slot. It begins with what the player had when the battle began.
#pragma once

#include <array>

#include "app/screens.h"
#include "engine/ui/motions.h"
#include "shared_data/forward.h"

class EndGameUI;

class VictoryRewardUI final : public Widget, public IVictoryReward {
 public:
  void Initialize(const std::shared_ptr<Player>& player) override;
  // The screen goes dark, and only what was won stays; then `leave` is called, whatever happens.
  void AnimateEndGame(const EndGameUI& end, std::function<void()> leave);
  void AnimateRewards(IBattleScreenUI& home) override;

  // Made by the layout.
  Ref<Image> dimmer;
  std::array<Ref<Image>, 3> shields;  // two towers, and the castle
  Ref<Rect> chest;
  Ref<Rect> flying;                  // where rune points are made
  std::array<Vec2, 3> shieldPlaces;  // where they rest in the dark
  Vec2 chestPlace;

 private:
  void WhenDestroyed() override;
  void ShowUI();
  void HideUI();
  template <class Action>
  bool Try(const char* warning, Action action);
  void Fail();

  void BuildRewards(Motion& all, IBattleScreenUI& home, IChallengeProgressUI* challenge);
  void FlyRunePoint(Motion& all, IBattleScreenUI& home, double at, Vec2 from, int share, const Ref<Rect>& target);
  void Land(const char* warning, std::function<void(IBattleScreenUI&)> action);
  Motion FlyTo(const Ref<Rect>& what, const Ref<Rect>& target, float scale);

  int objectivesComplete = 0;
  bool chestReceived = false, victory = false, defeat = false;
  std::function<void()> leaveBattle;
  Tween sequence;
};

Ref<VictoryRewardUI> BuildVictoryReward(Site scene);
