// A client without screens, for tests of the web: it writes down what requests and replies tell it.
#pragma once

#include <filesystem>
#include <thread>

#include "core/random.h"
#include "servers/http_server.h"
#include "shared_data/json.h"
#include "shared_data/rules/clan_message.h"
#include "tests/engine/stage.h"
#include "webapi/battle_payloads.h"
#include "webapi/player_payloads.h"
#include "webapi/reward_payloads.h"
#include "webapi/screens.h"
#include "webapi/session_payloads.h"
#include "webapi/shell.h"
#include "webapi/web_api_request.h"

using Told = std::vector<std::string>;

// The arguments are taken by const reference, so temporaries such as a count or a conditional's
// result can be passed directly.
template <class... Values>
std::string Line(std::string_view pattern, const Values&... values) {
  return Format(pattern, values...);
}

// Stands in for the player's session: its overrides append one readable line to the shared log, so
// a test can compare both the calls and their order. Some also change inherited state such as
// player and loginState, so that later requests meet a session that has moved on.
class FakeSession final : public IPlayerModelCoordinator {
 public:
  // The fixed token makes request paths predictable, as in "player/TOKEN/joinbattle/0". The log is
  // held by reference and must outlive the session.
  explicit FakeSession(Told& told) : told(told) { sessionToken = "TOKEN"; }
  Told& told;
  // Borrowed, not owned: a test points it at its own record and keeps that alive. Null means that
  // no upgrade is pending.
  RuneUpgradeProgress* runeUpgrade = nullptr;

  void RefreshRemotePlayer(std::shared_ptr<Player> p) override {
    // The exchange stores the new player and hands the former one to prevPlayer in one step. The
    // pointer is copied, not moved, because the next line still reads p, which must not be null.
    prevPlayer = std::exchange(player, p);
    told.push_back("player " + std::string(p->DisplayName));
  }
  void ReportAchievements(const std::vector<AchievementReportPayload>& all) override {
    // An empty report leaves no trace in the log, so tests need not expect a line for it.
    if (!all.empty()) told.push_back(Line("{0} achievements", all.size()));
  }
  // Unlike RefreshRemotePlayer, this leaves prevPlayer as it was and marks the login as complete.
  void GotRemotePlayer(std::shared_ptr<Player> p) override {
    player = p, loginState = LoginState::LoggedIn;
    told.push_back("first player " + std::string(p->DisplayName));
  }
  void AutoJoinBattle(const std::optional<std::string>& token) override {
    // A missing token is told as "rejoins nothing", which keeps it apart from a call that was not
    // made.
    told.push_back("rejoins " + token.value_or("nothing"));
  }
  void QuitAppBanned() override { told.push_back("quits"); }
  void PlayerNameUpdated(std::shared_ptr<Player> p, const std::string& name) override {
    player = p;
    told.push_back("name " + name);
  }
  void PlayerNameRejected(const std::string& code) override { told.push_back("name refused: " + code); }
  void GotDeviceLinkString(const std::string& code) override { told.push_back("link " + code); }
  void GotDeviceLinkError() override { told.push_back("link refused"); }
  void RetryCardOfTheDayInSeconds(double seconds) override {
    told.push_back(Line("card of the day again in {0:F1}", seconds));
  }
  void CardOfTheDayChanged(const CardOfTheDayPayload& info) override {
    told.push_back(Line("new card {0}", info.CardOfTheDay));
  }
  void CardOfTheDayRefreshed(const CardOfTheDayPayload& info) override {
    told.push_back(Line("same card {0}", info.CardOfTheDay));
  }
  void RetryClanConnectInSeconds(double seconds) override { told.push_back(Line("chat again in {0:F0}", seconds)); }
  void GotClanChatToken(const std::string& chat, const std::string& session) override {
    told.push_back("chat " + chat + " " + session);
  }
  void HandleClanMessage(const ClanMessage&) override { told.push_back("clan message"); }
  void GotCreateFriendlyBattleToken(const std::string& token, const std::string& text) override {
    told.push_back("friendly battle " + token + " " + text);
  }
  // The profiles are dropped; the log shows just which replay was shared.
  void SendFriendlyBattleReplay(const std::string& guid, const std::vector<PlayerProfile>&) override {
    told.push_back("shares " + guid);
  }
  // The rune's number is ignored, so the same answer is given for every rune.
  const RuneUpgradeProgress* FindPendingRuneUpgrade(int) const override { return runeUpgrade; }
  void RuneUpgradeUpdateReceived(int rune, bool player, bool clan) override {
    // The flags bring their own leading space: rune 3 with both gives "rune 3 updated: player
    // clan", with neither "rune 3 updated:".
    told.push_back(Line("rune {0} updated:{1}{2}", rune, player ? " player" : "", clan ? " clan" : ""));
  }
};

// The shell and its services.
class FakeShell final : public IGameMaster,
                        public INetworkIssueDisplay,
                        public IButtonLimiter,
                        public ISplashLoadingUI,
                        public IInfoPopupUI {
 public:
  // The engine, store and log are kept by reference, so the caller must keep them alive longer
  // than the shell. The session is initialised first because it is declared first; it receives the
  // parameter told, not the member that is bound later.
  FakeShell(Engine& engine, Preferences& store, Told& told, std::string folder)
      : session(told), engine(engine), store(store), told(told), folder(std::move(folder)) {
    BecomeInstance();
    // Points at a member of this object, so it is valid just as long as this shell lives and stays
    // in place.
    pmc = &session;
  }
  // The body runs before the members are destroyed, so the shell resigns while its session still
  // exists.
  ~FakeShell() { ResignInstance(); }

  FakeSession session;
  // Progress is not told unless a test asks for it, which keeps loading steps out of logs that are
  // about something else.
  bool inABattle = false, readyToJoin = true, tellsProgress = false;
  // Starts minus ends: it returns to 0 when they balance, and goes negative if a request ends
  // twice.
  int outstanding = 0;
  // Time stands still until a test sets it, so results that depend on the date can be repeated.
  DateTime now{2026, 5, 1, 12, 0, 0, DateTime::Zone::Utc};
  // The action of the latest alert, kept so that a test can press the button. A further alert
  // replaces it.
  std::function<void()> alertButton;

  Engine& TheEngine() override { return engine; }
  Preferences& TheStore() override { return store; }
  std::string DataFolder() override { return folder; }
  DateTime ClientTimeUTC() const override { return now; }
  bool IsInABattle() const override { return inABattle; }
  bool ReadyToJoinBattle() const override { return readyToJoin; }
  void TryARestart() override { told.push_back("restart"); }
  void ShowNativeAlert(const std::string& title, const std::string& text, const std::string& button,
                       std::function<void()> action) override {
    told.push_back("alert " + title + "|" + text + "|" + button);
    alertButton = std::move(action);
  }
  void StartQueuedRequest() override { ++outstanding; }
  void EndQueuedRequest() override { --outstanding; }
  void HandleServerStatus(bool up, const std::string& login, const std::string& text) override {
    // The login text is told only when the server is up and the explanation only when it is down;
    // the other argument is ignored.
    told.push_back(up ? "up " + login : "down " + text);
  }
  void HandleVersionResponse(const VersionCheckPayload& version) override {
    told.push_back(Line("version {0} {1}", int(version.status), version.updateURL));
  }
  void PlayerLoggedIn(const Player& player) override { told.push_back("login " + std::string(player.DisplayName)); }
  // Ownership passes to the shell before the event is logged, so the rules are in place once the
  // line can be seen.
  void GotMetaRules(std::unique_ptr<MetaRuleset> rules) override {
    metaRuleset = std::move(rules);
    told.push_back("meta rules");
  }
  // Null is a valid argument: it is stored too, and told as "no challenges".
  void GotCurrentChallengeRules(std::shared_ptr<const CurrentChallengesPayload> challenges) override {
    currentChallenges = challenges;
    told.push_back(challenges ? "challenges" : "no challenges");
  }
  void GotBattleRules(std::unique_ptr<BattleRuleset> rules) override {
    battleRuleset = std::move(rules);
    told.push_back("battle rules");
  }
  void GotServerPing(const ServerPingPayload& ping) override { told.push_back("clock " + ping.ServerDateTime.Write()); }
  void LoadBattleRelayScene(bool challenge, const BattleTokenPayload* token) override {
    // The token is dereferenced without a check, so callers must pass one.
    told.push_back("battle scene" + std::string(challenge ? " challenge " : " ") + std::string(token->battleToken));
  }

  // The display and button calls set flags instead of writing to the log, so a test can check the
  // present state without expecting extra lines.
  void ShowIssueDisplay() override { issueShown = true; }
  void HideIssueDisplay() override { issueShown = false; }
  void ShowWaitingDisplay() override {}
  void HideWaitingDisplay() override {}
  void DisableServerButtons(const std::string&) override { buttonsOn = false; }
  void EnableServerButtons() override { buttonsOn = true; }
  void ShowInitialLoad(float fraction, const std::string&) override {
    if (tellsProgress) told.push_back(Line("{0:F2}", fraction));
  }
  void ShowInfo(const std::string& text, const std::string& title) override {
    told.push_back("info " + title + "|" + text);
  }
  bool issueShown = false, buttonsOn = true;

 private:
  Engine& engine;
  Preferences& store;
  Told& told;
  std::string folder;
};

// An engine, a server that answers as the test says, and a shell that can begin anew.
struct WebStage : Stage {
  // These and the answer below are declared before the server because its handler uses them:
  // members are destroyed in reverse order, so they outlive it.
  Told told, asked;  // what the shell heard; what the server was asked: "GET player/TOKEN/joinbattle/0"
  std::function<HttpServer::Reply(const HttpServer::Request&)> answer = [](const auto&) { return HttpServer::Reply{}; };
  // The handler captures the stage, not the answer, so a test may replace the answer at any moment
  // and the next request gets the new one.
  HttpServer server{engine, 0, [this](const HttpServer::Request& request) {
                      // The literal's size of 6 counts its terminator, so 5 characters are cut:
                      // "/api/player/TOKEN" becomes "player/TOKEN". A target shorter than 5
                      // characters would make substr throw.
                      std::string line = request.method + " " + request.target.substr(sizeof "/api/" - 1);
                      for (const auto& [name, value] : request.form) line += " " + name + "=" + value;
                      asked.push_back(line);
                      return answer(request);
                    }};
  // A new identifier for each stage keeps tests from seeing each other's files. The closing slash
  // is needed because file names are appended directly.
  std::string folder = (std::filesystem::temp_directory_path() / ("webapi-" + SecretGuid())).string() + "/";
  std::unique_ptr<Preferences> store = std::make_unique<Preferences>(folder + "settings.json");
  std::unique_ptr<FakeShell> shell;

  WebStage() {
    // The queue is static and outlives a stage, so requests left by an earlier test would
    // otherwise be sent to this server.
    QueuedWebAPIRequest::queuedRequests.clear();
    // A short pause keeps tests of repeated requests quick.
    WebAPIRequest::pauseOfOwnRepeats = 0.01;
    WebAPIRequest::settings = {.APIUrl = server.Address() + "api/",
                               .statusUrl = server.Address() + "api/status.json",
                               .newsUrl = server.Address() + "api/news.json",
                               .secretKey = "open sesame"};
    WebAPIRequest::InitializeServerPaths();
    WebAPIRequest::OverrideServerPathAPI(WebAPIRequest::settings.APIUrl);  // what an earlier test may have changed
    Begin();
  }
  ~WebStage() {
    // The shell goes first because it refers to the store, and the store goes before the folder
    // that holds its settings file.
    shell.reset();
    store.reset();
    std::filesystem::remove_all(folder);
  }
  void Begin() {  // as a restart does
    // The old shell must be gone before the new one is made. Plain assignment would construct the
    // new one first, and the old one's resignation would then follow the new one's registration.
    // The store and the log carry over.
    shell.reset();
    shell = std::make_unique<FakeShell>(engine, *store, told, folder);
  }

  // Client and server take turns on this thread; the short sleep leaves time for data to arrive
  // instead of spinning.
  void Step() {
    Frame();
    server.Process();
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
  template <class Condition>
  bool WaitFor(Condition condition, double seconds = 10) {
    // The condition is checked before the first step and once more after the last, so success in
    // the final step still counts. It runs repeatedly and must have no side effects that matter.
    for (const double end = SecondsSinceStart() + seconds; !condition() && SecondsSinceStart() < end;) Step();
    return condition();
  }
  // Until nothing is under way any more.
  bool Settle(double seconds = 10) {
    // One step comes first, so that work which begins only in the next frame is not missed.
    Step();
    // Both checks are needed: a queued request can be waiting while no transfer is under way. The
    // result is false if time runs out.
    return WaitFor([this] { return engine.Use<Http>().UnderWay() == 0 && QueuedWebAPIRequest::queuedRequests.empty(); },
                   seconds);
  }
};
