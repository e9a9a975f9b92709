#include "app/player_model_coordinator.h"

#include "app/game_master.h"
#include "app/game_ui.h"
#include "app/screens.h"
#include "app/splash_loading_ui.h"
#include "engine/services/services.h"
#include "shared_data/rules/meta_ruleset.h"
#include "shared_data/rules/names.h"
#include "webapi/battle_payloads.h"
#include "webapi/card_requests.h"
#include "webapi/chest_requests.h"
#include "webapi/daily_requests.h"
#include "webapi/device_facts.h"
#include "webapi/player_payloads.h"
#include "webapi/report_requests.h"
#include "webapi/ruleset_requests.h"
#include "webapi/session_requests.h"

// ---- What the player does

void PlayerModelCoordinator::SetPlayerName(const std::string& newName) { SetPlayerNameWebRequest::Send(newName); }
void PlayerModelCoordinator::SwapCardForCard(int newCardId, int cardIndex) {
  SwapCardOutstanding = true;
  SwapCardWebRequest::Send(player->CurrentDeck, CardType::Spell, newCardId, cardIndex);
}
void PlayerModelCoordinator::SwapTroop(int troopCardId, int troopIndex) {
  SwapCardOutstanding = true;
  SwapCardWebRequest::Send(player->CurrentDeck, CardType::Troop, troopCardId, troopIndex);
}
void PlayerModelCoordinator::SwitchDeck(int newDeckIndex) { SwitchDeckWebRequest::Send(newDeckIndex); }
void PlayerModelCoordinator::LevelUpCard(int cardId, bool useGems) { LevelUpCardWebRequest::Send(cardId, useGems); }
void PlayerModelCoordinator::SetPlayerKingdom(int kingdomId) { SetKingdomWebRequest::Send(kingdomId); }
void PlayerModelCoordinator::StartOpenChest(int chestSlotIndex) { StartUnlockChestWebRequest::Send(chestSlotIndex); }
void PlayerModelCoordinator::OpenChest(int chestSlotIndex, bool spendGems) {
  OpenChestWebRequest::Send(chestSlotIndex, spendGems);
}
void PlayerModelCoordinator::PlayAppropriateTrainer() {
  if (player) GameMaster::Now()->PlayTrainer(player->PlayerProgress.Tier);
}

// ---- What he has

PlayerProfile PlayerModelCoordinator::GetPlayerProfile() const {
  return player->GetPlayerProfile(*GameMaster::Now()->metaRuleset);
}

TimeSpan PlayerModelCoordinator::TimeToOpenChestSlot(int slotIndex) const {
  const GameMaster* root = GameMaster::Now();
  if (!player || !root || !root->metaRuleset) return {};
  const auto& chests = player->PlayerProgress.CurrentChests;
  if (slotIndex < 0 || slotIndex >= int(chests.size()) || !chests[size_t(slotIndex)]) return {};
  return chests[size_t(slotIndex)]->TimeToOpen(*root->metaRuleset, *player, root->ClientTimeUTC());
}

DateTime PlayerModelCoordinator::CardOfTheDayTime() const {
  return GameMaster::Now()->ClientTimeUTC() - TimeSpan::Seconds(double(cardOfTheDayTimeDiff));
}

void PlayerModelCoordinator::CheckForNewCards() {
  GameMaster& root = *GameMaster::Now();
  if (!player || !root.metaRuleset) return;
  Preferences& store = root.TheStore();
  for (const MetaCardRule& rule : root.metaRuleset->Cards) {
    if (rule.CardId <= 0 || rule.CardId >= int(std::size(Names::CardNames))) continue;
    if (!root.metaRuleset->IsCardPlayable(rule.CardId)) continue;
    const std::string key = "CardRelease_" + std::string(Names::CardNames[rule.CardId]);
    if (rule.ReleaseDate > root.ClientTimeUTC()) {
      if (store.Has(key)) store.Remove(key);
    } else if (!store.Has(key)) {
      if (player->Stats.FirstLogin <= rule.ReleaseDate && player->Stats.NextToLastLogin <= rule.ReleaseDate)
        Tell(&ICardReleasePopup::Show, rule.CardId);
      store.Set(key, 1);
    }
  }
}

// ---- A new record

void PlayerModelCoordinator::RefreshRemotePlayer(std::shared_ptr<Player> newPlayer) {
  if (!newPlayer) return;
  SwapCardOutstanding = false;
  prevPlayer = std::exchange(player, std::move(newPlayer));
  if (prevPlayer && prevPlayer->ClanID != player->ClanID) LeaveOldClan();
  if (playerClan && playerClan->id != player->ClanID) playerClan.reset();
  IMainMenu* menu = IMainMenu::Now();
  if (!menu) return;
  if (prevPlayer && prevPlayer->PlayerProgress.Tier != player->PlayerProgress.Tier && !GameMaster::Now()->IsInABattle())
    Tell(&ITierRoad::DoTierChangeAnimation, prevPlayer->PlayerProgress.Tier);
  if (IClanHub* hub = IClanHub::Now()) hub->RefreshRemainingDonations();
  menu->RefreshUIs();
  menu->RefreshPillState();
  menu->RefreshCalloutState();
  if (prevPlayer && prevPlayer->CurrentDeck != player->CurrentDeck) Tell(&IDeckBuildingUI::AnimateDeckChange);
}

void PlayerModelCoordinator::LeaveOldClan() {
  if (IClanHub* hub = IClanHub::Now()) {
    hub->SetReadyForMessages(false), hub->ClearOldMessages(), hub->Hide();
    if (IClanPage* page = IClanPage::Now()) page->ShowClanBrowser();
    Tell(&IReplayUI::RefreshShareButtons);
  }
  if (clanChat && clanChat->ConnectionState() != ClanChatConnector::State::Disconnected)
    clanChat->CarefulDisconnect();  // its end leads on to the new clan
  else if (!player->ClanID.empty())
    ConnectClanChat();
}

void PlayerModelCoordinator::PlayerNameUpdated(std::shared_ptr<Player> newPlayer, const std::string& newName) {
  player = std::move(newPlayer);
  player->DisplayName = newName;
  Tell(&ILoginUI::PlayerNameAccepted);
  if (IMainMenu* menu = IMainMenu::Now()) menu->RefreshUIs();
}
void PlayerModelCoordinator::PlayerNameRejected(const std::string& errorCode) {
  Tell(&ILoginUI::PlayerNameRejected, errorCode);
}

void PlayerModelCoordinator::ReportAchievements(const std::vector<AchievementReportPayload>& achievements) {
  for (const AchievementReportPayload& achievement : achievements)
    if (achievement.NewProgress) Tell(&IAchievementReports::ReportAchievement, achievement);
}

void PlayerModelCoordinator::GotDeviceLinkString(const std::string& deviceLink) {
  Tell(&IOptionsUI::GotDeviceLinkString, deviceLink);
}
void PlayerModelCoordinator::GotDeviceLinkError() { Tell(&IOptionsUI::GotDeviceLinkError); }

void PlayerModelCoordinator::RetryCardOfTheDayInSeconds(double seconds) {
  if (!cardOfTheDayRetry.Running()) cardOfTheDayRetry = Start(AskForCardOfTheDay(seconds));
}
Routine PlayerModelCoordinator::AskForCardOfTheDay(double seconds) {
  co_await RealSeconds(seconds);
  GetCardOfTheDayWebRequest::Send(true);
}

void PlayerModelCoordinator::QuitAppBanned() {
  GameMaster& root = *GameMaster::Now();
  engine.Use<ClientSettings>().openAddress(SupportAddress());
  root.CloseApp();
}

// ---- The start

void PlayerModelCoordinator::Login() {
  Tell(&ISplashLoadingUI::ShowInitialLoad, 0.22f, "Before Login web request");
  LoginWebRequest::Send(DeviceIdentifier(), GetPlatform(), GameMaster::GameVersion);
  Start(WaitForSplashThenLoadThings());
}

void PlayerModelCoordinator::GotRemotePlayer(std::shared_ptr<Player> newPlayer) {
  player = std::move(newPlayer);
  loginState = LoginState::LoggedIn;
  Tell(&ISplashLoadingUI::ShowInitialLoad, 0.35f, "PMC got remote player");
}

void PlayerModelCoordinator::AutoJoinBattle(const std::optional<std::string>& battleToken) {
  activeBattleToken = battleToken;
  isReJoiningBattle = battleToken.has_value();
}

Routine PlayerModelCoordinator::WaitForSplashThenLoadThings() {
  co_await Until([] { return !SplashAnimation::instance->IsAnimating(); });
  co_await Until([this] {
    const GameMaster* root = GameMaster::Now();
    return root && root->metaRuleset && root->battleRuleset && player;
  });
  GameMaster::Now()->FinishLoadingMenuScene();
}

void PlayerModelCoordinator::BuildUI() { Start(StartUIFactory()); }

bool PlayerModelCoordinator::IsGuided() const {
  return engine.Use<UIFactory>().tutorialUI && player->currentActiveTutorial != Tutorial::None;
}

Routine PlayerModelCoordinator::StartUIFactory() {
  UIFactory& factory = engine.Use<UIFactory>();
  const bool online = !GameMaster::Now()->offlineMode;
  // The tutorial asks for the name itself, in its own time. Where there is none, nobody else would.
  const auto nameless = [this] { return !IsGuided() && player->DisplayName == UnchosenName; };
  if (online && nameless() && ILoginUI::Now()) {
    ILoginUI::Now()->Show();
    SplashLoadingUI::instance->tempHide = true;
    co_await Until([nameless] { return !nameless(); });
    SplashLoadingUI::instance->tempHide = false;
  }
  if (online) factory.FactoryTutorialUI();
  co_await factory.FactoryMainMenuUI()->InitializeMenuUI(Ref<PlayerModelCoordinator>(*this));
  factory.FactoryGameUI();
  SplashLoadingUI::instance->DoneInitialLoad();
  if (!player->ClanID.empty()) ConnectClanChat();
  const std::optional<std::string> token = std::exchange(activeBattleToken, {});
  if (token) {
    GameMaster::Now()->inFriendlyBattle = false;
    BattleTokenPayload payload;
    payload.battleToken = *token, payload.increaseRangeRequestInterval = 60;
    GameMaster::Now()->LoadBattleRelayScene(false, &payload);
  }
  if (ITutorialDirector* director = ITutorialDirector::Now()) director->CheckForTutorialFight();
  if (IMainMenu* menu = IMainMenu::Now(); menu && !token && !IsGuided()) menu->OnMenuSceneActivated(true);
  static bool told = false;
  if (online && !std::exchange(told, true)) SendDeviceEvent::Send("CLIENT_INTERACTIBLE");
}
