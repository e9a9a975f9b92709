/*
 * Ties one battle at a time to the widgets of its screen. Listeners between the widgets are made
 * once, in WhenCreated; InitializeGameUI then fills `seat` and hands it to the parts, and
 * OnContextRemoved empties it, so an empty seat means that no battle is bound. Plays and deals
 * arrive through subscriptions to the deck dealer, while mana, clock, runes, kingdoms and towers
 * are read in EachFrame. EndGame works from a seat of its own, built from the stored playerId, and
 * the way out leads through CloseEndGame and RestartGameClick.
 */
#include "ui/battle/gameplay_ui.h"

#include "app/game_master.h"
#include "app/screens.h"
#include "app/sound/audio_manager.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/session/command_forwarders.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "core/log.h"
#include "core/texts.h"
#include "shared_data/rules/battle_ruleset.h"
#include "ui/battle/battle_clock.h"
#include "ui/battle/building_state_ui.h"
#include "ui/battle/emote_ui.h"
#include "ui/battle/end_game_ui.h"
#include "ui/battle/exit_controls.h"
#include "ui/battle/game_gates.h"
#include "ui/battle/hand_ui.h"
#include "ui/battle/kingdom_benefit_ui.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/opponent_plays.h"
#include "ui/battle/rune_activation_ui.h"
#include "ui/battle/spawn_unit_button.h"

namespace {

constexpr float LastLookSeconds = 0.5f;

// Moves the camera to the fallen castle, which has decided the battle.
void LookAtFallenCastle(const Seat& seat) {
  TolvarkCameraControl* eye = TolvarkCameraControl::Of(seat.playerId);
  const std::array castles{seat.context->redCastleUnit, seat.context->blueCastleUnit};
  for (const bool own : {true, false}) {
    const battle::Unit* castle = castles[size_t(seat.Side(own))];
    if (!eye || !castle || castle->Alive) continue;
    return own ? eye->MoveToPlayerCastle(LastLookSeconds) : eye->MoveToOpponentCastle(LastLookSeconds);
  }
}

}  // namespace

void GameplayUI::WhenCreated() {
  Listen(parts.hand->tooExpensive, [this](int cost) { parts.mana->ShowLowManaWarning(cost); });
  Listen(parts.hand->laneTouched, [this] { parts.emotes->Close(); });
  Listen(parts.hand->tray->moved, [this] {
    parts.emotes->PlaceToggle();
    parts.replayControls->MoveBesideLane(parts.hand->tray->IsBesideLane());
  });
  Listen(parts.hand->played, [this] { parts.mana->HideLowManaWarning(); });
  // The descriptions of the player's own kingdom and rune cover the hint.
  for (const Ref<ExpandingMenuUI>& words : {parts.kingdomBenefits[1]->description, parts.runes[1]->description}) {
    Listen(words->opened, [this] { parts.hand->ShowHint(false); });
    // The reverse direction: choosing a card folds an open description, so that it does not cover
    // the hint that HandUI::DisplayCard has just shown.
    Listen(parts.hand->chosen, [words] { words->Retract(); });
  }
  for (const Ref<SpawnUnitButton>& button : parts.spawnButtons) {
    Listen(button->tooExpensive, [this](int cost) { parts.mana->ShowLowManaWarning(cost); });
    Listen(button->pressed, [this] { parts.mana->HideLowManaWarning(); });
  }
  Listen(parts.runes[1]->used, [this] { PlayRune(); });
  Listen(parts.endGame->closed, [this] { CloseEndGame(); });
  parts.screen->SetActive(false);
}

// ---- Binding to a battle

void GameplayUI::InitializeGameUI(ICommandForwarder& forwarder, Ref<Camera> camera, GameSimulationContext& context) {
  playerId = forwarder.commandPlayerId();
  seat = {&context, &forwarder, camera, playerId};
  const bool isReplay = Session::Now()->battle.kind == BattleKind::Replay;
  const TutorialGuide& guide = Session::Now()->guide;
  parts.screen->SetActive(true);
  parts.inGame->SetActive(true);
  parts.endGame->Hide();
  parts.errorText->object.SetActive(false);
  parts.castleDamageFrame->object.SetActive(false);

  parts.hand->Bind(seat);
  // Cards dealt before SubscribeToBattle runs below raise no event here, so they are read
  // directly. If the guide delays the cards, this is skipped and they appear with the dealer's
  // next event: DeckInitialized reloads the hand, CardEnteredHand a single slot.
  if (!guide.delayCardUI) parts.hand->UpdateCardUI();
  for (size_t i = 0; i < parts.spawnButtons.size(); ++i) parts.spawnButtons[i]->Initialize(seat, int(i));
  parts.mana->Bind();
  parts.timer->Bind(seat);
  // In the last part of a battle, the clock has already chosen the music.
  if (!parts.timer->SpeedUpBegun()) Tell(&AudioManager::PlayNewMusic, "inGameMusic");
  parts.timer->object.SetActive(!guide.delayTimerUI);
  parts.buildings->Bind(seat);
  ClearOpponentPlays();
  parts.connection->BattleStart();
  BindKingdomBenefits();
  if (isReplay) parts.kingdomBenefits[1]->Hide();  // its place is taken by the replay controls
  for (const Ref<RuneActivationUI>& rune : parts.runes) rune->Bind(seat);
  parts.emotes->Bind(seat);
  parts.hand->tray->shade->SetActive(isReplay);
  parts.replayControls->ShowControls(isReplay);
  if (isReplay) parts.replayControls->ShowViewpoint(seat.Profile(true).GetDisplayName(), seat.IsBlue(true));
  // A battle that already runs is shown without gates. RemoveGameGates also decides on the emote
  // button and may open the kingdom's description, so it has to follow the setup of the replay
  // controls and kingdoms above.
  context.gameRunning ? RemoveGameGates() : parts.gates->ResetGameGates();
  // The count that WatchTowers compares with. If a battle is joined with one tower left, the first
  // running frame finds 1 instead of 2 and tells the hand at once.
  enemyTowers = 2;
  SubscribeToBattle();
  UpdateManaUI();
}

void GameplayUI::SubscribeToBattle() {
  DeckDealer& dealer = *seat.context->deckDealer;
  subscriptions.clear();
  subscriptions.push_back(dealer.DeckInitialized.Subscribe([this] { DeckInitialized(); }));
  subscriptions.push_back(dealer.CardEnteredHand.Subscribe([this](int player, int card, int index) {
    if (player == seat.playerId) parts.hand->CardEnteredHand(card, index);
  }));
  subscriptions.push_back(
      dealer.CardPlayed.Subscribe([this](int p, int card, int index) { CardPlayed(p, card, index); }));
  subscriptions.push_back(
      dealer.UnitPlayed.Subscribe([this](int p, int card, int index) { UnitPlayed(p, card, index); }));
}

// `own` serves as an index into the panels, false for 0 (the opponent) and true for 1, but the
// battle's handlers are ordered by side, hence seat.Side. A bonus with less than 1 ms left counts
// as over; a kingdom without a handler does not. A panel that cannot be set up is hidden, and the
// rest of the binding goes on.
void GameplayUI::BindKingdomBenefits() {
  for (const bool own : {true, false}) {
    KingdomBenefitUI& benefit = *parts.kingdomBenefits[own];
    const IKingdomBonus* bonus = seat.context->kingdomBonusFrameHandlers[size_t(seat.Side(own))];
    const bool isOver = bonus && bonus->remainingBonusTimeMs < 1;
    const bool isKnown = Guard("a kingdom's benefit", [&] {
      benefit.Initialize(seat.Profile(own).CurrentKingdom, *seat.context->ruleset, seat.IsBlue(own), isOver);
    });
    if (!isKnown || Session::Now()->guide.delayKingdomBenefitUI) benefit.Hide();
  }
}

// Unbinds the parts and hides what belongs to a running battle. The screen itself stays active, so
// that the end screen and the fault text, which lie outside `inGame`, can still be seen. A second
// call returns at once, which lets ResetUI call it in either state. The seat is emptied last,
// because ShowFault still reads it.
void GameplayUI::OnContextRemoved() {
  if (!seat) return;
  ShowFault();  // checked here, too, since a fault ends the battle immediately
  subscriptions.clear();
  parts.hand->Unbind();
  for (const Ref<SpawnUnitButton>& button : parts.spawnButtons) button->Unbind();
  parts.buildings->Unbind();
  for (const Ref<RuneActivationUI>& rune : parts.runes) rune->Unbind();
  parts.mana->Bind();
  parts.inGame->SetActive(false);
  parts.replayControls->ShowControls(false);
  parts.trainerControls->ShowControls(false);
  playfieldClick.reset();
  seat = {};
}

void GameplayUI::ResetUI() {
  OnContextRemoved();
  parts.gates->RemoveGameGates();
  ClearOpponentPlays();
  parts.connection->ClearText();
  parts.emotes->Unbind();
  parts.endGame->Hide();
  parts.screen->SetActive(false);
}

// ---- Events of the battle

void GameplayUI::DeckInitialized() {
  for (size_t i = 0; i < parts.spawnButtons.size(); ++i) parts.spawnButtons[i]->Initialize(seat, int(i));
  parts.hand->UpdateCardUI();
}

void GameplayUI::CardPlayed(int playerIndex, int cardId, int index) {
  if (playerIndex == seat.playerId) return parts.hand->CardPlayed(index);
  ShowOpponentCardPlayed(cardId);
}

void GameplayUI::ShowOpponentCardPlayed(int cardId) {
  const Ref<OpponentCardUI> card = parts.opponentCardContainer->Make([](Site at) -> Ref<OpponentCardUI> {
    return at.Add<OpponentCardUI>("Played", kit::Middle({}, OpponentCardUI::Size));
  });
  card->InitializeUI(FaceOf(seat, cardId, false));
}

void GameplayUI::ClearOpponentPlays() {
  parts.opponentCardContainer->DestroyChildren();
  for (int slot = 0; slot < GameConstants::unitsInDeck; ++slot) parts.opponentSpawnDisplayUI->ClearActiveUIs(slot);
}

// Success is shown only when the battle reports the unit, not when the button is pressed, as the
// command may still come to nothing. A slot without a button makes `at` throw.
void GameplayUI::UnitPlayed(int playerIndex, int cardId, int index) {
  if (playerIndex != seat.playerId)
    return parts.opponentSpawnDisplayUI->ShowUnitSpawn(FaceOf(seat, cardId, false), index);
  parts.spawnButtons.at(size_t(index))->SpawnSuccess();
  kit::PlaySound(engine, "unitSpawnSuccessSfx");
}

void GameplayUI::CastleDamaged(int playerId) {
  const GameMaster* root = GameMaster::Now();
  if (!seat || playerId != seat.playerId || (root && root->hideGameUI)) return;
  // Hits during a flash set one flag instead of starting more tweens: three hits within it give
  // one further flash, not three.
  if (castleDamageTween.Playing()) return void(scheduleTweenRestart = true);
  parts.castleDamageFrame->object.SetActive(true);
  parts.castleDamageFrame->alpha = 0;
  castleDamageTween = Play(FadeTo(parts.castleDamageFrame, 0.8f, 0.2).Loops(2, Loop::BackAndForth).WhenDone([this] {
    parts.castleDamageFrame->object.SetActive(false);
    // Posted rather than called, since inside WhenDone the tween may still count as playing, and
    // the call would only set the flag again. If the battle is unbound meanwhile, CastleDamaged
    // returns at its check of the seat.
    if (std::exchange(scheduleTweenRestart, false)) engine.Post(WhileAlive([this] { CastleDamaged(seat.playerId); }));
  }));
}

// ---- Every frame

void GameplayUI::EachFrame() {
  if (!seat) return;
  ShowFault();
  if (!seat.context->gameRunning) return;
  UpdateManaUI();
  parts.timer->Update(seat);
  for (const Ref<RuneActivationUI>& rune : parts.runes) rune->Update(seat);
  WatchKingdomBenefits();
  WatchTowers();
}

// The text's own visibility serves as the flag: while it is shown, later messages are ignored and
// the first one stays. InitializeGameUI and RestartGameClick hide it, which readies it for the
// next battle. Needs a seat.
void GameplayUI::ShowFault() {
  const ISimulationManager& driver = *seat.context->simulationManager;
  if (!driver.badStateDetected || parts.errorText->object.Active()) return;
  parts.errorText->object.SetActive(true);
  parts.errorText->SetText(driver.badStateMessage);
}

void GameplayUI::UpdateManaUI() {
  if (!seat) return;
  parts.mana->UpdateManaUI(seat);
  parts.hand->UpdateMana();
  for (const Ref<SpawnUnitButton>& button : parts.spawnButtons)
    button->SetPortraitCooldownRadial(seat.Missing(button->face.card.mana));
}

void GameplayUI::WatchKingdomBenefits() {
  for (const bool own : {true, false})
    if (const IKingdomBonus* bonus = seat.context->kingdomBonusFrameHandlers[size_t(seat.Side(own))])
      parts.kingdomBenefits[own]->ShowTimeLeft(bonus->remainingBonusTimeMs, seat.Rules().StartGameEndTime);
}

// With each tower that falls, the player's cards can be placed further up the lane.
void GameplayUI::WatchTowers() {
  // exchange stores the new count while comparing it with the old, so a change is told once: going
  // from 2 to 1 calls TowerFell in that frame and not in the next. Two towers that fall within one
  // frame cause a single call.
  const int standing = seat.playerId == 0 ? seat.context->blueTowerCount : seat.context->redTowerCount;
  if (standing != std::exchange(enemyTowers, standing)) parts.hand->TowerFell();
}

void GameplayUI::SpawnUnitKey(int slotIndex) { parts.spawnButtons.at(size_t(slotIndex))->SpawnOnButtonPress(); }

void GameplayUI::PlayRune() {
  const RuneRule* rule = parts.hand->CanPlay() ? seat.Rune(true) : nullptr;
  if (!rule) return;
  // Too little mana is answered with a warning, while a rune that is unavailable for another
  // reason is passed over in silence. With a cost of 3, 2.9 mana warns and exactly 3 goes on.
  if (seat.Mana() < float(rule->ManaCost)) return parts.mana->ShowLowManaWarning(rule->ManaCost);
  if (!seat.RuneAvailable(true)) return;
  kit::PlaySound(engine, "activationStartSound");
  seat.commandForwarder->PlayerActionPlayRune();
}

// ---- Gates, emotes, exits

void GameplayUI::StartGameGates() {
  parts.gates->StartGameGates();
  parts.replayControls->menu->Open();  // they are seen during the countdown, and fold as the battle begins
  EmoteUI::PreloadFaces(engine);
}
void GameplayUI::RemoveGameGates() {
  parts.gates->RemoveGameGates();
  if (!seat) return;
  const bool mayTalk = !parts.replayControls->object.Active() && Session::Now()->guide.active == Tutorial::None;
  const bool sideBySide = Session::Now()->battle.kind == BattleKind::Local;  // both players share the device
  parts.emotes->toggle->object.SetActive(mayTalk && !sideBySide);
  const KingdomBenefitUI& benefit = *parts.kingdomBenefits[1];
  if (!mayTalk || !benefit.object.Active()) return;
  Preferences& store = Session::Now()->TheStore();
  // One key for each kingdom, such as KnowsKingdom_3. The return above keeps it unwritten in
  // replays, in tutorials and while the panel is hidden, so a description that could not be shown
  // does not count as known.
  const std::string known = "KnowsKingdom_" + std::to_string(seat.Profile(true).CurrentKingdom);
  // The first time, the description opens by itself.
  if (!store.Has(known)) store.Set(known, 1), benefit.description->Open();
}
void GameplayUI::ShowEmote(bool own, int emote) { parts.emotes->ShowEmote(own, emote); }
void GameplayUI::ShowTrainerControls(bool shown) { parts.trainerControls->ShowControls(shown); }

// ---- The end

void GameplayUI::EndGame(GameSimulationContext& context, bool won, double seconds,
                         const PlayerBattleRewardPayload& reward) {
  if (parts.replayControls->Leaves()) return;  // it would only be heard, also in the menu
  const Seat last{&context, nullptr, {}, playerId};
  if (AudioManager* const audio = AudioManager::Now()) {
    audio->PlayNewMusic({});  // its key clashes with that of the fanfare
    audio->PlayVictoryCheer();
  }
  LogInfo(Format("**Showing End Game UI: {0}", Time().game));
  const EndGameUI::WinState state = won                                     ? EndGameUI::WinState::Win
                                    : context.winner == WinningPlayer::Draw ? EndGameUI::WinState::Draw
                                                                            : EndGameUI::WinState::Loss;
  // If the end screen cannot be filled, the battle is left directly; otherwise the player could be
  // stuck without a button to leave by.
  if (!Guard("the end of a battle", [&] { parts.endGame->Initialize(last, state, seconds, reward); }))
    return RestartGameClick();
  LookAtFallenCastle(last);
  parts.emotes->MoveToEndGame();
}

// Closing takes two steps: the first close opens the rewards, which call RestartGameClick when
// they are done, and a close while they are shown leaves immediately.
void GameplayUI::CloseEndGame() {
  if (Session::Now()->battle.kind == BattleKind::Replay) return parts.replayControls->ExitReplay();  // without rewards
  if (parts.victoryReward->Shown()) return RestartGameClick();
  LogInfo(Format("**Showing Victory Rewards UI: {0}", Time().Real()));
  parts.victoryReward->AnimateEndGame(parts.endGame->Won(), WhileAlive([this] { RestartGameClick(); }));
}

void GameplayUI::RestartGameClick() {
  parts.endGame->Hide();
  parts.errorText->object.SetActive(false);
  Tell(&IGameCoordinator::LeaveBattle);
}
