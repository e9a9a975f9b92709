// Progress in one challenge: its chest, which grows with each win, the wins with their rewards, and the losses. After a
// battle, changes are shown step by step.
#pragma once

#include "app/parts/victory_reward_ui.h"
#include "ui/kit/values.h"
#include "ui/runes_challenges/challenges/challenge_facts.h"

class ChallengeProgressUI final : public Widget {
 public:
  Challenges::Rule rule;
  struct Step {
    const Challenges::Step* rule;
    Ref<kit::PushButton> button;
  };
  struct Parts {
    Ref<Rect> head, chest, amounts;
    Ref<Image> glow;
    Ref<kit::Counter> gold, cards;
    Ref<Label> next, wins, over;
    Ref<ChallengeClock> clock;  // null: the challenge is always open
    Ref<kit::Meter> track;
    std::vector<Step> steps;
    std::vector<Ref<Rect>> losses;
    Ref<kit::PushButton> back, battle, info, open;
    // Other rewards of a battle; visible while they arrive.
    Ref<Fade> gains;
    Ref<kit::Meter> shields;
    Ref<kit::Counter> runePoints;
    Ref<Rect> shieldPlace, runePointPlace;
  } parts;

  VictoryRewardUI::Landing Landing() const;
  bool Moves() const { return moving.Playing(); }
  const Challenges::Step* StepReached() const;  // with the latest win; null: none
  void Arrive();
  void OpenChest();

 private:
  void WhenCreated() override;
  void WhenDestroyed() override { Hold(false); }
  void Refresh();
  void ShowGains();
  void Redraw();
  void ShowButtons();
  void Move(Motion motion);
  void Celebrate();  // the end of the challenge
  Motion Win();
  Motion Lose();
  void Hold(bool held);  // keeps the player on this page, and other greetings waiting
  int GoldNow() const, CardsNow() const;

  ChallengeState shown;
  Tween moving;
};

Ref<ChallengeProgressUI> BuildChallengeProgress(Site page, const Challenges::Rule& rule);
