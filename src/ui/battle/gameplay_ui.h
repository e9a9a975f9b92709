// The battle screen. It is created once, and bound to each battle: it listens to the battle, reads it once per frame,
// and updates its parts. It never changes the battle; the player's actions go through the forwarder.
//
//   engine.Use<UIFactory>().gameplayUI = BuildGameplayUI;
#pragma once

#include "app/game_ui.h"
#include "engine/time/routine.h"
#include "engine/ui/motions.h"
#include "ui/battle/seat.h"

class BuildingStateUI;
class EmoteUI;
class EndGameUI;
class GameGates;
class GameplayTimerUI;
class HandUI;
class KingdomBenefitUI;
class ManaBar;
class OpponentSpawnDisplayUI;
class PlayerConnectNotificationUI;
class ReplayControlUI;
class RuneActivationUI;
class SpawnUnitButton;
class Steering;
class TrainerControlUI;
class VictoryRewardUI;

class GameplayUI final : public Widget, public IGameplayUI {
 public:
  static GameplayUI* Now() { return static_cast<GameplayUI*>(IGameplayUI::Now()); }

  void InitializeGameUI(ICommandForwarder& forwarder, Ref<Camera> camera, GameSimulationContext& context) override;
  void ResetUI() override;
  void OnContextRemoved() override;
  void StartGameGates() override;
  void RemoveGameGates() override;
  void UpdateManaUI() override;
  void ShowEmote(bool own, int emote) override;
  void CastleDamaged(int playerId) override;
  void ShowTrainerControls(bool shown) override;
  void EndGame(GameSimulationContext& context, bool won, double seconds,
               const PlayerBattleRewardPayload& reward) override;

  const Seat& OwnSeat() const { return seat; }
  void PlayRune();
  void SpawnUnitKey(int slotIndex);
  void RestartGameClick();  // leaves the battle, or the end screen

  // ---- Set by the layout
  struct Parts {
    Ref<Object> screen;  // root of the whole screen
    Ref<Rect> inGame;    // visible during a battle only
    Ref<HandUI> hand;
    std::vector<Ref<SpawnUnitButton>> spawnButtons;
    Ref<ManaBar> mana;
    Ref<Steering> steering;
    Ref<GameplayTimerUI> timer;
    Ref<BuildingStateUI> buildings;
    Ref<Rect> opponentCardContainer;
    Ref<OpponentSpawnDisplayUI> opponentSpawnDisplayUI;
    Ref<PlayerConnectNotificationUI> connection;
    std::array<Ref<KingdomBenefitUI>, 2> kingdomBenefits;  // the opponent's, the player's own
    std::array<Ref<RuneActivationUI>, 2> runes;
    Ref<EmoteUI> emotes;
    Ref<GameGates> gates;
    Ref<Fade> castleDamageFrame;
    Ref<Label> errorText;
    Ref<TrainerControlUI> trainerControls;
    Ref<ReplayControlUI> replayControls;
    Ref<EndGameUI> endGame;
    Ref<VictoryRewardUI> victoryReward;
  } parts;

 private:
  void WhenCreated() override;
  void EachFrame() override;

  void SubscribeToBattle();
  void DeckInitialized();
  void CardPlayed(int playerIndex, int cardId, int index);
  void UnitPlayed(int playerIndex, int cardId, int index);
  void ShowOpponentCardPlayed(int cardId);
  void ClearOpponentPlays();
  void BindKingdomBenefits();
  void WatchKingdomBenefits();
  void WatchTowers();
  void CloseEndGame();
  void ShowFault();

  Seat seat;
  int playerId = 0;  // kept after the battle
  std::vector<Subscription> subscriptions;
  int enemyTowers = 0;
  Tween castleDamageTween;
  bool scheduleTweenRestart = false;
};

Ref<IGameplayUI> BuildGameplayUI(Site scene);
