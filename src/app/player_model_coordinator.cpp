/*
 * Takes the client from login to a usable menu and then watches the clocks. Login sends the
 * request and starts a routine that waits for the rules and the player before it finishes loading
 * the menu scene. BuildUI starts another that builds the interface in a fixed order, after asking
 * for a name if one is needed. Once logged in, EachFrame requests the card of the day when it is
 * due, and new rules when the season is over.
 */
#include "app/player_model_coordinator.h"

#include "app/clan_connection.h"
#include "app/game_master.h"
#include "app/game_ui.h"
#include "app/notification_manager.h"
#include "app/panels/login_ui.h"
#include "app/screens.h"
#include "app/social_manager.h"
#include "app/splash_loading_ui.h"
#include "replies/battle_payloads.h"
#include "replies/game_version.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/daily_requests.h"
#include "webapi/device_facts.h"
#include "webapi/report_requests.h"
#include "webapi/ruleset_requests.h"

PlayerModelCoordinator::PlayerModelCoordinator()
    : Session(engine, engine.Use<ClientSettings>().Store(), engine.Use<ClientSettings>().dataFolder) {}

void PlayerModelCoordinator::WhenCreated() {
  object.AddComponent<ClanConnection>();
  Listen(cardOfTheDayDue, &PlayerModelCoordinator::RetryCardOfTheDayInSeconds);
}

void PlayerModelCoordinator::PlayAppropriateTrainer() {
  if (player) GameMaster::Now()->PlayTrainer(player->PlayerProgress.Tier);
}

// ---- A new day, a new season

void PlayerModelCoordinator::RetryCardOfTheDayInSeconds(double seconds) {
  // Stores the same moment on both clocks, such as 30 seconds from now on each; EachFrame acts as
  // soon as either has reached it.
  if (!nextCardOfTheDayRequest)
    nextCardOfTheDayRequest = {Time().Real() + seconds, ClientTimeUTC() + TimeSpan::Seconds(seconds)};
}

void PlayerModelCoordinator::EachFrame() {
  if (offlineMode || loginState != LoginState::LoggedIn) return;
  WatchSeason();
  const auto& next = nextCardOfTheDayRequest;
  if (!next || (Time().Real() < next->real && ClientTimeUTC() < next->time)) return;
  // Emptied before sending, because RetryCardOfTheDayInSeconds ignores calls for as long as a time
  // is set.
  nextCardOfTheDayRequest.reset();
  GetCardOfTheDayWebRequest::Send(true);
}

// Asks for the new rules the moment the season ends, or after the battle, and again until they have arrived.
void PlayerModelCoordinator::WatchSeason() {
  constexpr double AsksAgainAfter = 15;  // seconds
  const SeasonRule& season = metaRuleset->SeasonRule;
  // A player record from a later season also shows that these rules are outdated, even if the
  // client's time says that their season still runs.
  const bool over = season.IsOver(ClientTimeUTC()) || player->Season.SeasonId > season.SeasonId;
  if (!over || isInABattle() || Time().Real() < nextRulesRequest || CurrentMetaRulesetWebRequest::RequestInProgress())
    return;
  // Set before sending. Without it, a request that ends without new rules would be followed by
  // another in the next frame.
  nextRulesRequest = Time().Real() + AsksAgainAfter;
  CurrentMetaRulesetWebRequest::Send(nullptr);
}

// ---- The start

void PlayerModelCoordinator::Login() {
  loading.Raise(0.22f, "Before Login web request");
  LoginWebRequest::Send(DeviceIdentifier(), GetPlatform(), GameVersion);
  Start(WaitForSplashThenLoadThings());
}

Routine PlayerModelCoordinator::WaitForSplashThenLoadThings() {
  const bool atHome = engine.Use<ClientSettings>().atHome;  // then the menu does not wait for the logo
  if (!atHome) co_await Until([] { return !SplashAnimation::Now()->IsAnimating(); });
  co_await Until([this] { return metaRuleset && battleRuleset && player; });
  GameMaster::Now()->FinishLoadingMenuScene();
}

void PlayerModelCoordinator::BuildUI() { Start(StartUIFactory()); }

bool PlayerModelCoordinator::IsGuided() const {
  return engine.Use<UIFactory>().tutorialUI && player->currentActiveTutorial != Tutorial::None;
}

Routine PlayerModelCoordinator::StartUIFactory() {
  UIFactory& factory = engine.Use<UIFactory>();
  // The tutorial asks for the name at its own time. Without a tutorial, the client asks now.
  const auto nameless = [this] { return !IsGuided() && player->DisplayName == UnchosenName; };
  const Ref<LoginUI> login = object.Find<LoginUI>();
  if (!offlineMode && nameless() && login) {
    login->Show();
    SplashLoadingUI::Now()->tempHide = true;
    // Nothing below is built until the name is no longer UnchosenName or a tutorial guides the
    // player.
    co_await Until([nameless] { return !nameless(); });
    SplashLoadingUI::Now()->tempHide = false;
  }
  if (!offlineMode) factory.FactoryTutorialUI();
  co_await factory.FactoryMainMenuUI()->InitializeMenuUI();
  factory.FactoryGameUI();
  SplashLoadingUI::Now()->DoneInitialLoad();
  NotificationManager::Now()->Initialize();
  SocialManager::Now()->Initialize();
  if (!player->ClanID.empty()) ClanConnection::Now()->ConnectClanChat();
  GameMaster& root = *GameMaster::Now();
  // Taken out of the session, so that the same token is not used again. With a token, the battle
  // scene is loaded, and the menu is not activated below.
  const std::optional<std::string> token = std::exchange(activeBattleToken, {});
  if (token) {
    BattleTokenPayload payload;
    payload.battleToken = *token, payload.increaseRangeRequestInterval = 60;
    root.LoadBattleRelayScene(BattleKind::Relay, &payload);
  }
  root.freeToFight.Raise();
  if (IMainMenu* menu = IMainMenu::Now(); menu && !token && !IsGuided()) menu->OnMenuSceneActivated(true);
  if (!offlineMode) SendDeviceEvent::Send("CLIENT_INTERACTIBLE");
}
