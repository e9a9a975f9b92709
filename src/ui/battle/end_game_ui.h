// The screen at the end of every battle: who fought, what each side destroyed, who won, and the rewards. Its button
// leads to the rewards and back to the menu.
#pragma once

#include <array>
#include <optional>

#include "app/parts/victory_reward_ui.h"
#include "engine/time/routine.h"
#include "engine/ui/motions.h"
#include "ui/battle/defeat_hint.h"
#include "ui/kit/buttons.h"

struct PlayerBattleRewardPayload;

class EndGameUI final : public Widget {
 public:
  enum class WinState { Win, Loss, Draw };
  Event<> closed;  // the button was pressed; the rewards are next, or the menu

  void Initialize(const Seat& seat, WinState winState, double seconds, const PlayerBattleRewardPayload& reward);
  void CloseEndGameUI();
  void Hide();
  bool Shown() const { return object.Active(); }
  VictoryRewardUI::Won Won() const;

  WinState winState = {};

  // Set by the layout.
  struct Side {
    Ref<Rect> plate, clanIcon;
    Ref<Label> nameLabel, clanLabel;
    Ref<Image> flag;                   // in front of the name
    std::array<Ref<Rect>, 3> shields;  // for two towers and the castle
    std::array<Ref<Image>, 3> hollows;
  };
  std::array<Side, 2> sides;  // the opponent's, the player's own
  Ref<Image> background, sign;
  Ref<Rect> outcomeContainer, rays, players, rewardBoard, amounts, chest, chestSite, victoryPointsRect, goldRewardGroup,
      advice;
  Ref<Label> gameTime, outcomeLabel, victoryPointsLabel, chestLabel, goldRewardAmount, goldRewardCapText;
  Ref<kit::PushButton> closeButton;

 private:
  struct Gains {
    int victoryPoints = 0, gold = 0;
    bool chest = false;                   // a chest, or the reason why there is none
    std::string goldCap = {};             // the reason why there is no gold
    std::optional<DefeatHint> hint = {};  // shown instead of a chest
    bool Amounts() const { return victoryPoints != 0 || gold > 0 || !goldCap.empty(); }
  };
  Gains GainsOf(const PlayerBattleRewardPayload& reward);
  void ShowPlayer(Side& side, const PlayerProfile& profile, bool blue);
  Routine RevealThenShowButton(WinState shown, int opponentObjectives, int playerObjectives, Gains gains);
  Routine Reveal(WinState shown, int opponentObjectives, int playerObjectives, Gains gains);
  Routine ShowShields(int count, bool own);
  void ShowOutcome(WinState shown);
  void ShowGains(const Gains& gains);
  void ShowAdvice(const Gains& gains);
  void Arrange() override;
  RoutineHandle endGameSequence;
  int objectivesComplete = 0;  // counts towards the champion chest
  int rewardChestId = 0;       // 0 if there is none
};

Ref<EndGameUI> BuildEndGame(Site screen);
