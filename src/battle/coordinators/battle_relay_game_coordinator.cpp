/*
 * Takes an online battle from its web token to the start of the simulation. A token leads to its
 * ruleset, then to a relay connection, a wait for an opponent, and a coroutine that builds the
 * battle and preloads its pictures. Web answers and relay callbacks arrive at their own pace, so
 * the state decides whether a step may go on. A battle that already exists, seen as a non-null
 * Context(), turns the same steps into a rejoin: the waits change and nothing is built again.
 * Failed searches loop back to a new token after a pause.
 */
#include "battle/coordinators/battle_relay_game_coordinator.h"

#include <algorithm>

#include "app/game_master.h"
#include "app/game_ui.h"
#include "app/loading_ui.h"
#include "app/parts/alerts.h"
#include "app/player_model_coordinator.h"
#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/context/mana_manager.h"
#include "core/format.h"
#include "core/random.h"
#include "core/split.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "webapi/battle_requests.h"
#include "webapi/ruleset_requests.h"
#include "webapi/web_api_request.h"

namespace {

using enum CoordinatorState;

constexpr double ConnectSeconds = 10;      // the system's own timeout would take minutes
constexpr double WiderSearchSeconds = 30;  // for the server to answer a request for a wider search
constexpr double RejoinSeconds = 30;       // for the relay to readmit a returning player
constexpr double SearchPause = 1;          // before a search starts again; grows by this much each time
constexpr int FrameMilliseconds = GameConstants::GameFrameTurnLength, FramesAhead = 8;

// The state's numeric value is the index, so the names must stay in the order of the enum, with
// one for each state.
std::string_view NameOf(CoordinatorState state) {
  static constexpr std::array<std::string_view, 12> Names{"StartingUp",
                                                          "GettingTokenFromWeb",
                                                          "ConnectingToRelay",
                                                          "GettingBattleRuleset",
                                                          "WaitingForOpponent",
                                                          "PreparingForBattle",
                                                          "ReadyForBattle",
                                                          "Battling",
                                                          "HandlingBattleResults",
                                                          "LeavingBattle",
                                                          "DisconnectedDuringPrepare",
                                                          "ReconnectingToRelay"};
  return Names[size_t(state)];
}

// Derived from the bracket, so that it is also known when a battle is rejoined after a restart.
BattleKind KindOf(const std::string& bracket) {
  // "friendly" must match exactly, while "challenge" may stand anywhere in the bracket. Everything
  // else, an empty bracket included, is a Relay battle.
  if (bracket == "friendly") return BattleKind::Friendly;
  return bracket.find("challenge") != bracket.npos ? BattleKind::Challenge : BattleKind::Relay;
}

// The secret identifies this device when it rejoins a battle. It is stored, so that it survives a restart.
std::string SecretFor(const std::string& battleToken) {
  // One battle is remembered at a time: a different token replaces both entries. An empty stored
  // secret counts as none and is replaced too. The new secret is saved before it is returned, thus
  // before the relay hears of it.
  Preferences& store = Session::Now()->TheStore();
  const std::string known = store.GetText("CurrentBattle") == battleToken ? store.GetText("CurrentBattleSecret") : "";
  if (!known.empty()) return known;
  const std::string secret = SecretGuid();
  store.Set("CurrentBattle", battleToken);
  store.Set("CurrentBattleSecret", secret);
  store.Save();
  return secret;
}

}  // namespace

// If the state is unexpected, this logs an error, returns to the menu, and returns false.
bool BattleRelayGameCoordinator::InState(std::initializer_list<CoordinatorState> expected, const char* operation) {
  // When this returns false, the caller has only to return: either the battle is being left
  // already, or LeaveBattle has been called here.
  if (std::find(expected.begin(), expected.end(), state) != expected.end()) return true;
  if (state == LeavingBattle) return false;  // answers to earlier requests are ignored
  LogError(Format("Game coordinator got {0} in unexpected state {1}", operation, NameOf(state)));
  LeaveBattle();
  return false;
}

// ---- The token, and the ruleset that it names

void BattleRelayGameCoordinator::BeforeFirstFrame() {
  state = GettingTokenFromWeb;
  // The token may have arrived before this coordinator existed, in which case RelayTokenReceived
  // left it in the session. Otherwise that method continues from here once the token comes.
  if (Session::Now()->battleToken) ContinueWithRelayToken();
}

void BattleRelayGameCoordinator::WhenDestroyed() {
  if (hurries) engine.clock.scale = 1;
  // A token left in the session would be picked up by the next coordinator in BeforeFirstFrame,
  // which would then join this battle again. The session itself may already be gone.
  if (Session* session = Session::Now()) session->battleToken.reset();
}

void BattleRelayGameCoordinator::RelayTokenReceived(const BattleTokenPayload& payload) {
  BattleRelayGameCoordinator* battle = Now();
  // Without a coordinator, the scene may still be loading, so the GameMaster tells whether a
  // battle is still wanted.
  const bool givenUp = battle ? battle->state == LeavingBattle : !GameMaster::Now()->IsInABattle();
  if (givenUp) {  // the server still lists this player as waiting
    if (!payload.battleToken.empty()) CancelMatchmakingWebRequest::Send(payload.battleToken, {.quiet = true});
    return;
  }
  // Relies on the order of CoordinatorState: everything after GettingTokenFromWeb already has its
  // token.
  if (battle && battle->state > GettingTokenFromWeb) return;  // an earlier token has already led to this battle
  Session::Now()->battleToken = std::make_shared<const BattleTokenPayload>(payload);
  // In StartingUp, or without a coordinator, storing the token is enough, since BeforeFirstFrame
  // looks for it.
  if (battle && battle->state == GettingTokenFromWeb) battle->ContinueWithRelayToken();
}

void BattleRelayGameCoordinator::ContinueWithRelayToken() {
  TakeToken(*Session::Now()->battleToken);
  if (currentBattleToken.empty()) return LeaveInSilence();  // the request has said why
  reconnectCount = 0;
  // Must be set before the ruleset is looked up: a ruleset that the session already holds
  // continues within this call, and ContinueWithBattleRuleset accepts no other state.
  state = GettingBattleRuleset;
  // The token's parts are separated by colons, and the sixth is the ruleset version: "a:b:c:d:e:7"
  // asks for version "7".
  const auto parts = Split(currentBattleToken, ':');
  if (parts.size() < 6) {
    LogError("Bad battle relay token");
    return LeaveBattle();
  }
  const std::string version(parts[5]);
  const auto& current = Session::Now()->battleRuleset;
  if (current && current->RulesetVersion == version) return ContinueWithBattleRuleset(current);
  LoadBattleRulesetWebRequest::Send(version, WhileAlive([this](std::unique_ptr<BattleRuleset> ruleset) {
                                      // Done while the ruleset is still modifiable; from the next
                                      // call on it is shared as const.
                                      ruleset->FillOutRuleStats();
                                      ContinueWithBattleRuleset(std::move(ruleset));
                                    }),
                                    WhileAlive([this] { LeaveBattle(); }));
}

void BattleRelayGameCoordinator::TakeToken(const BattleTokenPayload& payload) {
  // Also used when the server moves the player to another battle, so the range and the failure
  // flag of the previous search are reset along with the token.
  currentBattleToken = payload.battleToken;
  matchMakingIncreaseRangeTimeout = payload.increaseRangeRequestInterval;
  currentMatchMakingRange = 1;
  matchingRequestFailed = false;
}

void BattleRelayGameCoordinator::ContinueWithBattleRuleset(std::shared_ptr<const BattleRuleset> ruleset) {
  if (!InState({GettingBattleRuleset}, "ContinueWithBattleRuleset")) return;
  battleRelayConnector.DisconnectFromBattleRelay();
  currentBattleRuleset = std::move(ruleset);
  // Set before connecting, because MarkWaitForBattleStartTime rejects an answer from the relay in
  // other states.
  state = ConnectingToRelay;
  ConnectToRelay();
}

void BattleRelayGameCoordinator::ConnectToRelay() {
  connectTimeLimit = Time().unscaled + ConnectSeconds;
  battleRelayConnector.StartConnectionProcess(currentBattleToken, Mine().PublicProfileID,
                                              SecretFor(currentBattleToken));
  // Read after StartConnectionProcess, which hands the connector the token of this battle.
  Session::Now()->battle.kind = KindOf(battleRelayConnector.matchBracket());
}

void BattleRelayGameCoordinator::WaitForRelay() {
  // The limit applies only while the connector is still connecting. It uses the unscaled clock, so
  // a changed game speed does not shorten it.
  const bool connecting = battleRelayConnector.state() == BattleRelayConnector::ConnectionState::Connecting;
  if (connecting && Time().unscaled > connectTimeLimit) RelayConnectionFailed();
}

// ---- Finding an opponent

void BattleRelayGameCoordinator::MarkWaitForBattleStartTime() {
  if (!InState({ConnectingToRelay, ReconnectingToRelay}, "MarkWaitForBattleStartTime")) return;
  state = CoordinatorState::WaitingForOpponent;
  // With the clock at 100 and an interval of 15 seconds, a new search is widened after 115,
  // whereas a rejoining player is given until 130.
  nextBattleStartTimeout = Time().unscaled + (Context() ? RejoinSeconds : matchMakingIncreaseRangeTimeout);
  // CancelMatchmaking was called while the relay was still being contacted, and left the request
  // to be sent here.
  if (cancelling) AskToCancel();
}

void BattleRelayGameCoordinator::WaitForOpponent() {
  if (Time().unscaled <= nextBattleStartTimeout) return;
  if (Context()) return RelayConnectionFailed();  // the opponent is known, so the relay itself has stopped responding
  // A refused request is not repeated with a wider range. The search starts over with a new token,
  // but not before the current deadline has passed.
  if (matchingRequestFailed) return RestartBattle();
  ++currentMatchMakingRange;
  AskForWiderSearch();
}

void BattleRelayGameCoordinator::ForceMaximumMatchMakingRange() {
  constexpr int Anybody = 1000;
  // Once a battle exists the opponent is settled, so the range no longer matters.
  if (state != CoordinatorState::WaitingForOpponent || Context()) return;
  currentMatchMakingRange = Anybody;
  AskForWiderSearch();
}

void BattleRelayGameCoordinator::AskForWiderSearch() {
  // Moves the deadline so that WaitForOpponent does not ask again in the next frame. Without an
  // answer by then, it asks with a range one step wider.
  nextBattleStartTimeout = Time().unscaled + WiderSearchSeconds;
  const auto failed = [this](bool granted) {
    // A failure is just noted here; WaitForOpponent acts on it at its deadline.
    if (!granted) matchingRequestFailed = true;
  };
  IncreaseMatchmakingWebRequest::Send(
      currentBattleToken, currentMatchMakingRange,
      WhileAlive([this](const BattleTokenPayload& token) { HandleIncreaseMatchMakingResponse(token); }),
      {.answered = WhileAlive(failed), .quiet = true});
}

void BattleRelayGameCoordinator::HandleIncreaseMatchMakingResponse(const BattleTokenPayload& token) {
  // An opponent may have been found while the request was under way, and then the answer no longer
  // matters.
  if (state != CoordinatorState::WaitingForOpponent || Context()) return;
  if (token.battleToken.empty() && Session::Now()->battle.kind == BattleKind::Friendly) {
    if (!cancelling) Session::Now()->messages.Raise(Localised("DuelPartnerMissing"), Localised("Duel"));
    LeaveInSilence();
  } else if (token.battleToken.empty()) {
    matchingRequestFailed = true;
  } else if (token.battleToken == currentBattleToken) {
    matchMakingIncreaseRangeTimeout = token.increaseRangeRequestInterval;
    // The interval counts from the request.
    nextBattleStartTimeout += matchMakingIncreaseRangeTimeout - WiderSearchSeconds;
  } else {
    // The server has matched this player into another battle.
    battleRelayConnector.DisconnectFromBattleRelay();
    // The old connection is closed first, and the new token must be in place before
    // ConnectToRelay, which reads it for both the connection and the secret.
    TakeToken(token);
    state = ConnectingToRelay;
    ConnectToRelay();
  }
}

void BattleRelayGameCoordinator::RestartBattle() {
  // A friendly battle has no other opponent.
  if (!BattleJoinIsCancelable() || Session::Now()->battle.kind == BattleKind::Friendly) return LeaveBattle();
  battleRelayConnector.DisconnectFromBattleRelay();
  // Makes RelayTokenReceived accept the new token, which then replaces the old one in the session.
  state = GettingTokenFromWeb;
  Start(SearchAgain());
}

// The relay refuses a device that has lost its secret until the battle is over, so the pauses grow.
Routine BattleRelayGameCoordinator::SearchAgain() {
  // The count is raised after its use, so the first repeat starts without a pause, the second
  // after 1 second, and the third after 2.
  co_await RealSeconds(searchCount++ * SearchPause);
  // The player may have cancelled during the pause, and then no new search may begin.
  if (state != GettingTokenFromWeb) co_return;
  const int rune = Session::Now()->selectedRuneId;
  // The kind is still that of the previous battle. Friendly battles do not get here, because
  // RestartBattle leaves them.
  if (Session::Now()->battle.kind == BattleKind::Challenge)
    JoinChallengeBattleWebRequest::Send(RelayTokenReceived, rune);
  else
    JoinBattleWebRequest::Send(RelayTokenReceived, rune);
}

bool BattleRelayGameCoordinator::BattleJoinIsCancelable() const {
  const Session& session = *Session::Now();
  // While no token has arrived, the search counts as cancelable; afterwards the token decides. A
  // battle that is built or being rejoined cannot be cancelled.
  return !Context() && !session.isReJoiningBattle && (!session.battleToken || session.battleToken->isCancelable);
}

void BattleRelayGameCoordinator::CancelMatchmaking() {
  // Further calls do nothing until the server refuses the first request, which clears the flag in
  // AskToCancel.
  if (std::exchange(cancelling, true)) return;
  if (state == GettingTokenFromWeb) return LeaveBattle();     // a token that still arrives is returned
  if (state != CoordinatorState::WaitingForOpponent) return;  // the request is sent once the relay answers
  AskToCancel();
}

void BattleRelayGameCoordinator::AskToCancel() {
  // After a refusal the search goes on and the player may try again. The cast gives both branches
  // the type void, as the conditional operator requires.
  const auto answered = [this](bool cancelled) { cancelled ? LeaveBattle() : void(cancelling = false); };
  CancelMatchmakingWebRequest::Send(currentBattleToken, {.answered = WhileAlive(answered)});
}

// ---- Building the battle

void BattleRelayGameCoordinator::InitializeGame(uint32_t gameSeed, int boostedCard) {
  if (!InState({CoordinatorState::WaitingForOpponent}, "InitializeGame")) return;
  if (WebAPIRequest::ForgetAlert()) CloseAlerts();  // it would cover the battle
  if (Context()) {  // the player has rejoined
    state = CoordinatorState::ReadyForBattle;
    Context()->manaManager->ClearPendingSpentMana();
    // A rejoined battle needs no loading, so it reports ready at once, with the next turn it
    // expects from the relay.
    battleRelayConnector.NotifyReadyForBattleStart(currentBattleRuleset->RulesetVersion, lastFrameCommandNumber);
  } else {
    state = PreparingForBattle;
    gameLoadStartTime = Time().Real();
    Start(PrepareBattle(gameSeed, boostedCard));
  }
}

Routine BattleRelayGameCoordinator::PrepareBattle(uint32_t seed, int boostedCard) {
  // Both requests run at the same time and may be answered in either order. The index is captured
  // by value, since the loop is over by then.
  for (size_t i = 0; i < profiles.size(); ++i)
    BattleProfileWebRequest::Send(playerIds[i], WhileAlive([this, i](const PlayerProfile& p) { profiles[i] = p; }),
                                  WhileAlive([this] { LeaveBattle(); }));
  co_await Until([this] { return profiles[0] && profiles[1]; });
  // A failed request or the player may have ended the battle during the wait.
  if (state == LeavingBattle) co_return;

  const std::array<PlayerProfile, 2> players{*profiles[0], *profiles[1]};
  const int local = battleRelayConnector.localPlayerIndex();
  currentBattleLog.header.matchBracket = battleRelayConnector.matchBracket();
  currentBattleLog.header.matchGUID = battleRelayConnector.matchGUID();
  currentBattleLog.header.boostedCard = boostedCard;
  currentBattleLog.header.players = players;
  currentBattleLog.rulesetId = currentBattleRuleset->RulesetVersion;
  currentBattleLog.gameSeed = seed;
  Tell(&LoadingUI::DisplayOpponent, players, local);
  // The log is passed on to the new battle, so its header, ruleset and seed are filled in
  // beforehand.
  if (!BuildBattle({.ruleset = *currentBattleRuleset,
                    .log = currentBattleLog,
                    .networkMessenger = battleRelayConnector,
                    .blue = local}))
    co_return;
  simulationManager = static_cast<GameSimulationManager*>(Context()->simulationManager);
  // The relay may have named this turn before there was a simulation. It was merely stored then,
  // and is applied now.
  CatchUpToLockstepTurn(catchUpToLockstepTurn);
  const MatchRuleset& rules = currentBattleRuleset->MatchRuleset;
  // Converts milliseconds into frames. If a frame lasted 50 ms, a target of 500 with a slack of
  // 100 would give a minimum of 400 / 50 = 8 and a maximum of 500 / 50 + 8 = 18.
  minimumTargetFramesCompletable = (rules.ClientRenderBehindTarget - rules.ClientRenderBehindSlack) / FrameMilliseconds;
  maximumTargetFramesCompletable = rules.ClientRenderBehindTarget / FrameMilliseconds + FramesAhead;
  commandForwarder.emplace(*Context(), local);
  ShowBattle(*commandForwarder, local);
  LoadKingdoms();
}

void BattleRelayGameCoordinator::KingdomsLoaded() {
  GameCoordinator::KingdomsLoaded();
  // The battle may have been dismantled by the time the kingdoms are loaded.
  if (Context()) Start(PreloadPictures());
}

// Creates one of each unit and spell that may appear, one per frame, so that the battle never stalls to load them.
Routine BattleRelayGameCoordinator::PreloadPictures() {
  std::vector<std::pair<int, int>> wanted;  // unit id and card id; 0: none
  for (const PlayerProfile& profile : Context()->playerProfiles) {
    const auto unitOf = [&](const PublicCard& card) {
      // A card without a rule yields unit 0 and is skipped below. A spell that spawns a unit needs
      // two pictures, that of the unit and its own.
      const CardRule* rule = currentBattleRuleset->GetCardRule(card.CardId);
      return rule ? rule->SpawnsUnit : 0;
    };
    for (const PublicCard& card : profile.ActiveDeck.TroopCards) wanted.emplace_back(unitOf(card), 0);
    for (const PublicCard& card : profile.ActiveDeck.SpellCards) wanted.emplace_back(unitOf(card), card.CardId);
  }
  for (const auto& [unitId, cardId] : wanted) {
    for (const bool spell : {false, true}) {
      // Looked up anew on each pass, as the view may disappear during the frame that the coroutine
      // waits.
      IBattleView* view = IBattleView::Now();
      if (!view || !(spell ? cardId : unitId)) continue;
      const Ref<Object> dummy = spell ? view->CreateSpellDummy(cardId) : view->CreateUnitDummy(unitId);
      if (!dummy) continue;
      // The dummies stay hidden but are kept in dummyVisualizers, so that what they loaded remains
      // in use.
      dummy->SetActive(false);
      dummyVisualizers.push_back(dummy);
      co_await NextFrame();
    }
  }
  co_await NextFrame();
  if (Context()) BattleIsPrepared();
}

void BattleRelayGameCoordinator::BattleIsPrepared() {
  experience.battleLoadDuration = float(Time().Real() - gameLoadStartTime);
  if (!InState({PreparingForBattle, DisconnectedDuringPrepare}, "KingdomsLoaded")) return;
  // The connection was lost during loading. The relay can't be told that the player is ready until
  // it has been joined again.
  if (state == DisconnectedDuringPrepare) return Reconnect();
  state = CoordinatorState::ReadyForBattle;
  battleRelayConnector.NotifyReadyForBattleStart(currentBattleRuleset->RulesetVersion, lastFrameCommandNumber);
}

// ---- Starting the battle

bool BattleRelayGameCoordinator::ReadyToDisplayBattle() const {
  // Context() comes first because simulationManager is not set until a battle has been built.
  // Having reached the turn is not enough while the last turns are still being hurried through.
  return Context() && simulationManager->LockStepTurnID >= catchUpToLockstepTurn && !hurries;
}

void BattleRelayGameCoordinator::StartOpeningGates() {
  openedGates = IGameplayUI::Now() && ReadyToDisplayBattle();
  if (!openedGates) return;  // the gates are removed once the battle has caught up
  Tell(&IGameplayUI::StartGameGates);
  Tell(&IGameplayUI::UpdateManaUI);
}

void BattleRelayGameCoordinator::ReallyStartBattle() {
  // A repeated start during the battle is ignored, whereas InState would treat it as an error and
  // leave.
  if (state == CoordinatorState::Battling || !InState({CoordinatorState::ReadyForBattle}, "ReallyStartBattle")) return;
  state = CoordinatorState::Battling;
  // Kept when the battle starts again after a reconnection, so that it marks the first start.
  if (gameStartTime == 0) gameStartTime = Time().Real();
  openedGates = false;
  RemoveGatesWhenCaughtUp();
  // The first frame is due one target delay from now, which sets the distance at which the
  // simulation follows the relay. A target of 400 ms makes it 0.4 seconds.
  nextGameSimulationFrameTime = Time().Real() + currentBattleRuleset->MatchRuleset.ClientRenderBehindTarget / 1000.0;
  GameCoordinator::StartBattle();
}

void BattleRelayGameCoordinator::CatchUpToLockstepTurn(int lockStepTurnID) {
  catchUpToLockstepTurn = lockStepTurnID;
  if (!Context()) return;
  // A simulation that is already under way catches up in full. The split below is for one that has
  // not passed turn 0.
  if (simulationManager->LockStepTurnID > 0) return simulationManager->CatchUpToLockstepTurn(lockStepTurnID);
  hurries = lockStepTurnID > 0;
  // Leaves the last 15 turns to be hurried through. For turn 40 the simulation catches up to 25;
  // for turn 10 it stays at 0 and all ten are hurried. Turn 0 is a fresh battle with nothing to
  // hurry.
  simulationManager->CatchUpToLockstepTurn(std::max(0, lockStepTurnID - LastTurns));
}

void BattleRelayGameCoordinator::InvalidMatch() {
  LogError("The relay server rejects the match token");
  // Before a battle is built, the rejection is logged and the state stays as it is.
  if (Context()) LeaveBattle();
}
