// The runes of the season, and the choice of one before a battle. It opens automatically before every battle once the
// player has runes; its button then continues.
#pragma once

#include "app/parts/feast.h"
#include "app/screens.h"
#include "engine/time/routine.h"
#include "ui/kit/popup.h"
#include "ui/runes_challenges/runes/rune_state.h"

class RuneSelectionUI final : public Component, public IRuneSelectionUI {
 public:
  void Show(bool battlePending, std::function<void()> confirmed) override;
  void Hide() override;

  bool battlePending = false;
  bool MayFightResting() const;  // battles against the trainer or a friend ignore cooldowns
  void OnRunePress(int runeId);
  void OnRankPress(RuneRank rank);  // shows its requirements, or its reward
  void OnBattlePress();
  void OnHelpPress();
  std::vector<int> NewRanks() const;  // that have opened this season and have not been seen yet
  // A rank that has just opened counts as shut until the player has been told.
  bool IsOpen(RuneRank rank) const;

  // Made by the layout.
  struct Parts {
    Ref<Rect> rows;
    std::array<Ref<Rect>, RuneStates::Ranks> row;
    Ref<Rect> points;         // fly from here
    Ref<Label> with;          // names the chosen rune
    Ref<Label> season, ends;  // its title, and how long it lasts
  } parts;

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void RefreshRunes();
  void TellSeason();
  Routine Greet();
  void WarnOfSeasonEnd();
  void PresentNewRank();
  Routine OpenRank();

  std::function<void()> closeCallback;
  Ref<Rect> page;
  int lock = 0;
  std::optional<RuneRank> opening;  // announced, but still shown as shut
};

Ref<Rect> BuildRunePage(Site at, Ref<RuneSelectionUI> self);
void BuildRuneRows(Site rows, const Ref<RuneSelectionUI>& self);

std::string FirstDemand(RuneRank rank);  // the first unmet requirement; empty: the rank is unlocked
// All requirements of a rank. `fulfilled`: the player has just met them.
Ref<kit::Popup> BuildRankInfo(Site at, RuneRank rank, bool fulfilled);
// The reward for raising all runes of a rank to their highest level, and its celebration.
Ref<kit::Popup> BuildRankAward(Site at, RuneRank rank);
Ref<Feast> BuildRankComplete(Site at, RuneRank rank);
