// The runes of the season, and the choice of one before a battle. It opens automatically before every battle once the
// player has runes; its button then continues.
#pragma once

#include <set>

#include "app/parts/celebration.h"
#include "app/screens.h"
#include "engine/time/routine.h"
#include "session/gains.h"
#include "ui/kit/popup.h"
#include "ui/runes_challenges/runes/rune_state.h"

class RuneSelectionUI final : public Component, public IRuneSelectionUI {
 public:
  void Show(BattleKind pending, std::function<void()> confirmed) override;
  void Hide() override;
  void HideWhen(std::function<bool()> battleIsOff) override;

  BattleKind pending = BattleKind::None;
  bool BattlePending() const { return pending != BattleKind::None; }
  bool IgnoresCooldowns() const { return pending == BattleKind::Trainer || pending == BattleKind::Friendly; }
  void OnRunePress(int runeId);
  void OnRankPress(RuneRank rank);  // shows its requirements or its reward
  void OnBattlePress();
  void OnHelpPress();
  std::vector<int> NewRanks() const;  // unlocked this season, but not yet presented to the player
  // A newly unlocked rank counts as locked until it has been presented.
  bool IsOpen(RuneRank rank) const;

  // Runes whose upgrade or boost is under way. Their sheet may be redrawn or opened again meanwhile.
  std::set<int> waiting;
  Asker AsksFor(int runeId, kit::PushButton& button);

  // Made by the layout.
  struct Parts {
    Ref<Rect> rows;
    std::array<Ref<Rect>, RuneStates::Ranks> row;
    Ref<Rect> points;
    Ref<Label> choice;  // names the chosen rune
    Ref<Label> seasonTitle, seasonEnd;
  } parts;

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void RefreshRunes();
  void ShowSeason();
  Routine WatchBattle(std::function<bool()> isOff);
  Routine ShowNews();
  void WarnOfSeasonEnd();
  void PresentNewRank();
  Routine OpenRank();

  std::function<void()> closeCallback;
  Ref<Rect> page;
  int lock = 0;
  std::optional<RuneRank> opening;  // being presented, and still shown as locked
};

Ref<Rect> BuildRunePage(Site at, Ref<RuneSelectionUI> self);
void BuildRuneRows(Site rows, const Ref<RuneSelectionUI>& self);

std::string MissingRequirement(RuneRank rank);  // the first one; empty if the rank is unlocked
// All requirements of a rank. `fulfilled`: the player has just met them.
Ref<kit::Popup> BuildRankInfo(Site at, RuneRank rank, bool fulfilled);
// The reward for raising all runes of a rank to their highest level, and its celebration.
Ref<kit::Popup> BuildRankAward(Site at, RuneRank rank);
Ref<Celebration> BuildRankComplete(Site at, RuneRank rank);
