// The screen between menu and battle: both castles on one table, a plate for each player, and the loading progress. It
// exists from the start, independent of all scenes.
#pragma once

#include "app/battles.h"
#include "core/only_one.h"
#include "engine/object/scenes.h"
#include "engine/time/routine.h"
#include "ui/kit/emblems.h"
#include "ui/kit/popup.h"
#include "ui/kit/values.h"

class LoadingUI final : public Widget, public OnlyOne<LoadingUI> {
 public:
  bool Shown() const { return parts.screen->Active(); }
  void ShowInitialLoad(float loadPercent);  // from 0 to 1; there is no opponent yet
  void ShowLoadPercent(float loadPercent);
  void Watch(std::shared_ptr<SceneLoading> load) { asyncLoads.push_back(std::move(load)); }
  void DisplayMyLoadingScreen();  // from the player's record
  void DisplayOpponent(const std::array<PlayerProfile, 2>& profiles, int playerIndex);
  void CloseUI();

  // Battles through the relay end with closing gates.
  void StartGateClosingAnimation();
  void EndGameGatesClosing();
  bool loadingDelayFinished = false;  // the gates are closed

  void CancelMatchmaking();
  bool backButtonHit = false;  // remembered until the search can be cancelled

  // One of the two players, as displayed.
  struct Side {
    bool rival = false;
    std::string awaited = {};  // text that is shown until there is an opponent
    int kingdom = 0;
    std::string name = {}, clan = {};
    kit::ClanEmblem emblem = {};
    std::string country = {};
    int level = 1, tier = 0, points = 0;
    kit::RuneState rune = {};  // level 0: none
    std::string runeName = {};
  };

  // Made by the layout.
  struct Parts {
    Ref<Object> screen;
    Ref<Rect> rival, own;  // parents of the two sides, which are rebuilt
    Ref<Rect> swords;
    Ref<kit::Meter> bar;
    Ref<Label> status, hint, reconnecting;
    float hintUnderBar = -64;
    Ref<kit::PushButton> cancel;
    Ref<Rect> gates, leftGate, rightGate;
  } parts;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void FollowCoordinator();
  void ShowSide(const Side& side);
  void HideOpponentInfo(const char* statusKey);
  Routine RotateHints();
  std::string GetAHint();
  Routine CloseGates();

  std::vector<std::shared_ptr<SceneLoading>> asyncLoads;
  CoordinatorState lastCoordinatorState = CoordinatorState::LeavingBattle;
  float lastPercent = 0;
  bool gatesAnimating = false, wasShown = false;
  RoutineHandle hintRotation, gateRoutine;
};

Ref<LoadingUI> BuildLoadingUI(Site at);
void BuildLoadingSide(Site at, const LoadingUI::Side& side);
