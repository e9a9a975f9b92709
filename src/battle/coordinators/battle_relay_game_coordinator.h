// An online battle. It goes through the steps of CoordinatorState: a token from the web server, the rules that the
// token names, the relay, an opponent, both profiles, the battle, and finally the rewards.
//
// The relay announces what happens in each turn. The simulation follows at a fixed distance, so that late turns are not
// noticeable. A client that loses its connection joins again with the same token and secret, and catches up.
#pragma once

#include <limits>
#include <optional>

#include "battle/coordinators/game_coordinator.h"
#include "battle/relay/battle_relay_connector.h"
#include "battle/session/battle_log.h"
#include "battle/session/command_forwarders.h"
#include "battle/simulation/context/turn_drivers.h"
#include "replies/battle_payloads.h"

struct PlayerBattleRewardPayload;

class BattleRelayGameCoordinator final : public GameCoordinator,
                                         public OnlyOne<BattleRelayGameCoordinator>,
                                         private IRelayConnectionEventHandler {
 public:
  // The answer to a request for a battle. It may arrive before the battle's scene is loaded.
  static void RelayTokenReceived(const BattleTokenPayload& payload);

  static BattleRelayGameCoordinator* Now() { return OnlyOne<BattleRelayGameCoordinator>::Now(); }
  BattleRelayGameCoordinator() : battleRelayConnector(engine, *this) {}

  BattleRelayConnector& Connector() { return battleRelayConnector; }
  bool OpensGates() const { return openedGates; }
  void ForceMaximumMatchMakingRange();  // accepts any opponent from now on
  ICommandForwarder* CommandForwarder() { return commandForwarder ? &*commandForwarder : nullptr; }

  // IGameCoordinator
  std::string MatchGUID() const override { return battleRelayConnector.matchGUID(); }
  CoordinatorState State() const override { return state; }
  bool BattleJoinIsCancelable() const override;
  bool IsRejoining() const override { return Context() && reconnectCount > 0; }
  bool ReadyToDisplayBattle() const override;
  void CancelMatchmaking() override;
  bool IsCancelling() const override { return cancelling; }
  void StartBattle() override {}  // the relay decides when
  void KingdomsLoaded() override;
  void LeaveBattle() override;
  void CannotBegin() override { LeaveBattle(); }  // LeaveBattle informs the player itself

 private:
  void BeforeFirstFrame() override;
  void EachFrame() override;
  void WhenAppPaused(bool paused) override { experience.focusLostCount += paused; }
  void WhenAppFocus(bool focused) override { experience.focusLostCount += !focused; }
  void WhenDestroyed() override;

  // battle_relay_game_coordinator.cpp: until the battle starts
  bool InState(std::initializer_list<CoordinatorState> expected, const char* operation);
  void ContinueWithRelayToken();
  void ContinueWithBattleRuleset(std::shared_ptr<const BattleRuleset> ruleset);
  void TakeToken(const BattleTokenPayload& payload);
  void ConnectToRelay();
  void WaitForRelay();
  void WaitForOpponent();
  void AskForWiderSearch();
  void HandleIncreaseMatchMakingResponse(const BattleTokenPayload& token);
  void AskToCancel();
  void RestartBattle();
  Routine SearchAgain();
  Routine PrepareBattle(uint32_t seed, int boostedCard);
  Routine PreloadPictures();
  void BattleIsPrepared();

  // battle_relay_turns.cpp: the running battle and its end
  void BattleStep();
  static constexpr int LastTurns = 15;  // six seconds
  void HurryThroughLastTurns();
  void ShowNetworkIssue(bool shown);
  void RemoveGatesWhenCaughtUp();
  void Reconnect();
  Routine ConnectAgain();
  void OnBattleCompleted() override;
  void OnShowPlayerEmote(int playerIndex, int emoteIndex) override;
  void AskForReward();
  void BattleResultsFromServer(const PlayerBattleRewardPayload& reward);
  void AskForRecord(const PlayerBattleRewardPayload& reward);
  void ShowResult(const PlayerBattleRewardPayload& reward, double seconds);
  void StopWaitingForResults();
  void LeaveInSilence();  // the player has been told why

  // IRelayConnectionEventHandler
  ILog& log() override { return *this; }
  void MarkWaitForBattleStartTime() override;
  void SetPlayerIds(std::array<std::string, 2> ids) override { playerIds = std::move(ids); }
  void InitializeGame(uint32_t gameSeed, int boostedCard) override;
  void StartOpeningGates() override;
  void ReallyStartBattle() override;
  void InvalidMatch() override;
  void CommandReceived(const std::shared_ptr<ComboCommand>& command, int playerIndex, int lockStepTurnID,
                       bool byUdp) override;
  void NotifyConfirmCommand(int playerIndex, int lockStepTurnID) override;
  void CatchUpToLockstepTurn(int lockStepTurnID) override;
  void EmoteReceived(int playerIndex, int emoteID) override;
  void NotifyOpponentLeftGame() override;
  void NotifyOpponentJoinedGame() override;
  void AwardsAvailable() override;
  void UdpException() override { ++experience.udpExceptions; }
  void RelayConnectionFailed() override;

  CoordinatorState state = CoordinatorState::StartingUp;
  BattleRelayConnector battleRelayConnector;
  std::string currentBattleToken;
  std::shared_ptr<const BattleRuleset> currentBattleRuleset;
  std::array<std::string, 2> playerIds;
  std::array<std::optional<PlayerProfile>, 2> profiles;

  // Finding an opponent. Times are from the unscaled clock.
  double matchMakingIncreaseRangeTimeout = 15;  // seconds until a wider search
  double connectTimeLimit = 0;
  double nextBattleStartTimeout = 0;
  int currentMatchMakingRange = 1, searchCount = 0;
  bool matchingRequestFailed = false, cancelling = false;

  // The battle.
  GameSimulationManager* simulationManager = nullptr;  // owned by the context
  std::optional<RelayCommandForwarder> commandForwarder;
  std::vector<Ref<Object>> dummyVisualizers;  // kept until the battle is over
  BattleLog currentBattleLog;
  int lastFrameCommandNumber = 0;  // the next turn expected from the relay
  int catchUpToLockstepTurn = 0;   // the turn that the battle has reached; until then the gates stay closed
  bool hurries = false;            // see HurryThroughLastTurns
  bool openedGates = false;
  int minimumTargetFramesCompletable = 0, maximumTargetFramesCompletable = 0;
  double nextGameSimulationFrameTime = 0;           // real time
  double latestStepTime = 0, latestStepLength = 1;  // when it was due, and how long it is until the next one
  double lostTime = 0;                              // to late turns, and not made up yet
  int reconnectCount = 0;
  static constexpr double Never = std::numeric_limits<double>::infinity();
  double gotBattleResultsTimeLimit = Never;  // after this, the player is told that the results are late
  WinningPlayer winner = {};

  // Connection statistics. Times are real time.
  BattleExperience experience;
  bool issueShown = false;
  double blockedFrameStartTime = 0, gameLoadStartTime = 0, gameStartTime = 0;
  std::vector<double> frameCommandTimes, disconnectTimes;
};
