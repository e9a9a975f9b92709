#include "app/game_master.h"

#include <set>

#include "app/local_player_model_coordinator.h"
#include "app/screens.h"
#include "app/splash_loading_ui.h"
#include "core/assets.h"
#include "core/files.h"
#include "core/log.h"
#include "core/record.h"
#include "core/texts.h"
#include "engine/services/services.h"
#include "engine/window/device.h"
#include "shared_data/player/device.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/device_facts.h"
#include "webapi/image_cache.h"
#include "webapi/report_requests.h"
#include "webapi/ruleset_payloads.h"
#include "webapi/session_payloads.h"
#include "webapi/session_requests.h"
#include "webapi/web_api_request.h"

namespace {

constexpr int MostServers = 5;  // that may send a start on to one another

void Progress(float part, const char* step) { Tell(&ISplashLoadingUI::ShowInitialLoad, part, step); }

// Each of them is told once, however often the client restarts.
void TellDeviceEvent(const char* name, const UserData* data = nullptr) {
  static std::set<std::string> told;
  if (told.insert(name).second) SendDeviceEvent::Send(name, data);
}

// What it runs on, with the first start.
void TellStart(Preferences& store) {
  if (store.GetInt("SentDeviceDetailMetric")) return TellDeviceEvent("CLIENT_START");
  const Device device = Device::Facts();
  UserData data;
  data.Device = DeviceDetails{
      .Type = "Handheld", .Model = device.model, .OS = device.system, .SystemMem = device.memory, .GraphicsMem = 0};
  TellDeviceEvent("CLIENT_START", &data);
}

// The rules that come with the client. Without them there is no game.
template <class Rules>
std::unique_ptr<Rules> LocalRules(const char* name) {
  const auto text = ReadFile(AssetPath(name));
  if (!text) throw std::runtime_error(std::string(name) + " is missing");
  Read<Rules> rules{*text};
  if (!rules) throw std::runtime_error(std::string(name) + ": " + rules.Problem());
  return std::make_unique<Rules>(std::move(*rules));
}

}  // namespace

GameMaster::GameMaster() : settings(engine.Use<ClientSettings>()) {}

void GameMaster::WhenCreated() {
  engine.clock.scale = 1;
  lastServerTime = DateTime::UtcNow();
  offlineMode = settings.Offline();
  BecomeInstance();
  settings.setQuality(TheStore().GetInt("QualityLevel", 1));
  MetaRuleset::Now = [] { return Now() ? Now()->ClientTimeUTC() : DateTime::UtcNow(); };
  WebAPIRequest::settings = settings.servers;
  WebAPIRequest::InitializeServerPaths();
  LogInfo(std::string("********* Client Version: ") + GameVersion + " *********");
  if (!offlineMode) TellStart(TheStore());
  if (offlineMode)
    pmc = &*object.AddComponent<LocalPlayerModelCoordinator>();
  else
    pmc = &*object.AddComponent<PlayerModelCoordinator>();
}

void GameMaster::BeforeFirstFrame() { Start(StartUp()); }

// ---- The start

Routine GameMaster::StartUp() {
  Progress(0.01f, "Game master");
  if (offlineMode) {
    if (!Guard("local rules", [this] { LoadLocalRules(); })) {
      ShowNativeAlert("Skarnfall", Localised("RulesMissing"), Localised("Ok"), [this] { CloseApp(); });
      co_return;
    }
    static_cast<LocalPlayerModelCoordinator*>(pmc)->LoadPlayer();
    allowMenuLoadToFinish = true;
    Start(StartLoadingMenuScene());
    co_return;
  }
  Start(StartLoadingMenuScene());
  if (const double pause = WebAPIRequest::PauseBeforeStart(); pause > 0) co_await RealSeconds(pause);
  Progress(0.10f, "Sending server status web request");
  ServerStatusWebRequest::Send();
  co_await Until([this] { return serverStatusChecked; });
  Progress(0.11f, "Got server status");
  if (!serverIsUp) co_return;
  Progress(0.12f, "Sending do version check");
  co_await DoVersionCheck(loginKey);
  if (!versionOkay) co_return;
  Progress(0.21f, "VersionCheck complete");
  PlayerModelCoordinator::Now()->Login();
}

void GameMaster::LoadLocalRules() {
  GotMetaRules(LocalRules<MetaRuleset>("rules/meta.json"));
  GotBattleRules(LocalRules<BattleRuleset>("rules/battle.json"));
  const std::unique_ptr<ChallengesRuleset> challenges = LocalRules<ChallengesRuleset>("rules/challenges.json");
  auto current = std::make_shared<CurrentChallengesPayload>();
  current->Challenges = std::move(challenges->Challenges), current->minPlayerLevel = challenges->MinPlayerLevel;
  GotCurrentChallengeRules(std::move(current));
  auto hints = std::make_shared<CurrentHintsPayload>();
  hints->hints = *LocalRules<HintsRuleset>("rules/hints.json");
  currentHints = std::move(hints);
}

Routine GameMaster::DoVersionCheck(std::string passCode) {
  versionChecked = versionOkay = false;
  VersionCheckWebRequest::Send(passCode.empty() ? "fail" : passCode, GetPlatform());
  co_await Until([this] { return versionChecked; });
}

// ---- What the servers answer

void GameMaster::HandleServerStatus(bool isServerUp, const std::string& login, const std::string& text) {
  loginKey = login, serverIsUp = isServerUp, serverStatusChecked = true;
  if (!serverIsUp)
    ShowNativeAlert(Localised("ServerStatus"), text, Localised("ServerStatusButton"), [this] { TryARestart(); });
}

void GameMaster::HandleVersionResponse(const VersionCheckPayload& version) {
  const auto accept = [this] { versionChecked = versionOkay = true; };
  using enum VersionCeckStatus;
  switch (version.status) {
    case OKAY:
      return accept();
    case CAN_UPDATE:
      if (version.versionCanUpdateTo == TheStore().GetText("DeclinedUpdateToVersion")) return accept();
      versionLink = version.updateURL, latestGameVersion = version.versionCanUpdateTo;
      return ShowNativeAlert(
          Localised("UpdateOptionalTitle"), Localised("UpdateOptionalText"), Localised("UpdateRequiredButton"),
          [this] { CloseForUpdate(); }, Localised("NoThanks"), [this] { DeclineGameUpdate(); });
    case MUST_UPDATE:
    case PASSCODE_FAIL:
      versionChecked = true;
      versionLink = version.updateURL;
      return ShowNativeAlert(Localised("UpdateRequiredTitle"), Localised("UpdateRequiredText"),
                             Localised("UpdateRequiredButton"), [this] { CloseForUpdate(); });
    case VERSION_AHEAD:
      if (++serversTried <= MostServers && WebAPIRequest::OverrideServerPathAPI(version.updateURL))
        return VersionCheckWebRequest::Send(loginKey.empty() ? "fail" : loginKey, GetPlatform());
      [[fallthrough]];
    default:
      versionChecked = true;
      WebAPIRequest::ShowServerErrorAlert(true);
  }
}

void GameMaster::DeclineGameUpdate() {
  TheStore().Set("DeclinedUpdateToVersion", latestGameVersion);
  versionChecked = versionOkay = true;
}

void GameMaster::PlayerLoggedIn(const Player& player) {
  UserData data;
  data.Player = PlayerDetails{player.PublicProfileID};
  TellDeviceEvent("CLIENT_GOT_PLAYER", &data);
  engine.Use<Services>().attribution->Begin("", player.PublicProfileID);
}

void GameMaster::GotMetaRules(std::unique_ptr<MetaRuleset> rules) {
  metaRuleset = std::move(rules);
  if (offlineMode) return;
  // Pictures of special chests, before somebody wants to see them.
  for (const ChestContentsRarityRule& chest : metaRuleset->ChestRewardRuleset.ChestRewardsV2)
    for (const std::string& picture : {chest.OpenImageOverrideUrl, chest.CloseImageOverrideUrl})
      if (!picture.empty()) ImageCache::Fetch(picture, ImageCache::Chests, [](const PictureRef&) {});
}

void GameMaster::GotBattleRules(std::unique_ptr<BattleRuleset> rules) {
  rules->FillOutRuleStats();
  battleRuleset = std::move(rules);
}

void GameMaster::GotCurrentChallengeRules(std::shared_ptr<const CurrentChallengesPayload> challenges) {
  if (!challenges) return;
  currentChallenges = std::move(challenges);
  if (IMainMenu* menu = IMainMenu::Now()) menu->RefreshSpecialChallengeCallout();
  if (IChallenges* page = IChallenges::Now()) page->RefreshUI();
}
