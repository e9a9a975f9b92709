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
  bool MayFightResting() const;  // against a trainer or a friend a resting rune may be taken, too
  void OnRunePress(int runeId);
  void OnRankPress(RuneRank rank);  // what is missing for it, or what it brings
  void OnBattlePress();
  void OnHelpPress();
  std::vector<int> NewRanks() const;  // that have opened this season without his having seen it
  // It may be played; but it stays shut until he has been told of it.
  bool IsOpen(RuneRank rank) const;

  // Made by the layout.
  struct Parts {
    Ref<Rect> rows;
    std::array<Ref<Rect>, RuneStates::Ranks> row;
    Ref<Rect> points;  // fly from here
    Ref<Label> with;   // which one he takes
    Ref<Label> ends;   // how long the season lasts
  } parts;

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void RefreshRunes();
  Routine Greet();
  void WarnOfSeasonEnd();
  void PresentNewRank();
  Routine OpenRank();

  std::function<void()> closeCallback;
  Ref<Rect> page;
  int lock = 0;
  std::optional<RuneRank> opening;  // he has been told, and sees it now
};

Ref<Rect> BuildRunePage(Site at, Ref<RuneSelectionUI> self);
void BuildRuneRows(Site rows, const Ref<RuneSelectionUI>& self);
std::string WhenNewRunesCome();

std::string FirstDemand(RuneRank rank);  // that is not met; empty: the rank is open
// All that a rank asks for. `fulfilled`: it has just been reached.
Ref<kit::Popup> BuildRankInfo(Site at, RuneRank rank, bool fulfilled);
// The reward when all its runes have reached their highest level, and the celebration.
Ref<kit::Popup> BuildRankAward(Site at, RuneRank rank);
Ref<Feast> BuildRankComplete(Site at, RuneRank rank);
