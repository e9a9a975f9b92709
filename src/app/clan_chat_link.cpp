// The session's side of the clan's talk: connecting, what becomes of each message, and notices that wait for their
// data.
#include "app/game_master.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "core/log.h"
#include "core/record.h"
#include "core/texts.h"
#include "webapi/battle_requests.h"
#include "webapi/clan_payloads.h"
#include "webapi/clan_requests.h"
#include "webapi/daily_requests.h"

using enum ClanChatConnector::State;

// ---- The connection

void PlayerModelCoordinator::EachFrame() {
  if (clanChat) clanChat->Process();
}

bool PlayerModelCoordinator::ClanChatIsAvailable() const {
  return clanChat && clanChat->ConnectionState() == Connected;
}
bool PlayerModelCoordinator::MayConnect() const {
  return clanChat && (clanChat->ConnectionState() == StartingUp || clanChat->ConnectionState() == Disconnected);
}

void PlayerModelCoordinator::ConnectClanChat() {
  if (!clanChat) clanChat = std::make_unique<ClanChatConnector>(engine);
  if (MayConnect()) JoinClanChatWebRequest::Send();
}

void PlayerModelCoordinator::GotClanChatToken(const std::string& chatToken, const std::string& session) {
  constexpr double NextTry = 10;
  if (MayConnect() && !clanChat->StartConnectionProcess(*this, chatToken, session, player->PublicProfileID))
    RetryClanConnectInSeconds(NextTry);
}

void PlayerModelCoordinator::RetryClanConnectInSeconds(double seconds) { Start(ConnectLater(seconds)); }
Routine PlayerModelCoordinator::ConnectLater(double seconds) {
  co_await RealSeconds(seconds);
  ConnectClanChat();
}

void PlayerModelCoordinator::ConnectionFailed() {
  LogError("ClanChat connection failed, restarting");
  if (player->ClanID.empty()) return;
  if (IClanHub* hub = IClanHub::Now()) hub->SetReadyForMessages(false), hub->ClearOldMessages();
  // A line that has stood is renewed at once. A server that does not answer is left alone, longer each time.
  constexpr double FirstPause = 10, LongestPause = 60;
  if (const int failures = clanChat->FailedAttempts())
    RetryClanConnectInSeconds(std::min(FirstPause * double(1 << std::min(failures - 1, 8)), LongestPause));
  else
    JoinClanChatWebRequest::Send();
}
void PlayerModelCoordinator::ConnectionError(const std::string& error) {
  LogError("ClanChat connection error: " + error);
}
void PlayerModelCoordinator::ConnectionLogMessage(const std::string& message) { LogInfo("ClanChat: " + message); }

void PlayerModelCoordinator::GetOldClanMessages() {
  if (!ClanChatIsAvailable()) return;
  for (const ClanMessage& message : clanChat->GetMessageHistory()) HandleClanMessage(message);
  ClanMessage end;
  end.messageType = ClanMessageType::HeartBeat;
  HandleClanMessage(end);
}

// ---- What comes

void PlayerModelCoordinator::HandleClanMessage(const ClanMessage& message) {
  using enum ClanMessageType;
  IClanHub* hub = IClanHub::Now();
  if (hub && message.isHistoricalMessage) hub->snapToTopFlag = true;
  switch (message.messageType) {
    case Chat:
    case ShareReplay:
    case DonationRequest:
    case SystemNotification:
      if (hub) hub->MessageReceived(message);
      return;
    case PlayerUpdated:
      return ProcessActionQueueWebRequest::Send(!message.targetClanMessageId.empty(), message.RuneId);
    case ClanUpdated:
      return GetUpdatedClan(message.RuneId);
    case DisplayClientMessage:
      return Tell(&IInfoPopupUI::ShowInfo, Localised(message.MessageText), Localised(message.MessageHeader));
    case JoinFriendlyBattle:
      if (!player->PublicProfileID.empty() && message.TargetPlayerId == player->PublicProfileID)
        return JoinFriendlyBattleQueuedWebRequest::Send(message.chatGUID, selectedRuneId);
      if (hub) hub->JoinFriendlyBattleReceived(message);
      return;
    case HeartBeat:
      if (hub) hub->SetReadyForMessages(true);
      return;
    case RuneUpgraded:
      if (!hub) return;
      // A live notice waits for the data it speaks of.
      if (!hub->readyForNewMessages || pendingRuneUpgradeMessages.contains(message.RuneId))
        return hub->MessageReceived(message);
      pendingRuneUpgradeMessages[message.RuneId].clanMessage = message;
      return;
    default:
      LogWarning("Unknown clan message type " + std::to_string(int(message.messageType)));
  }
}

const RuneUpgradeProgress* PlayerModelCoordinator::FindPendingRuneUpgrade(int runeId) const {
  const auto found = pendingRuneUpgradeMessages.find(runeId);
  return found == pendingRuneUpgradeMessages.end() ? nullptr : &found->second;
}

void PlayerModelCoordinator::RuneUpgradeUpdateReceived(int runeId, bool playerUpdated, bool clanUpdated) {
  const auto found = pendingRuneUpgradeMessages.find(runeId);
  if (found == pendingRuneUpgradeMessages.end()) return;
  PendingRuneUpgradeMessage& pending = found->second;
  pending.playerUpdated |= playerUpdated, pending.clanUpdated |= clanUpdated;
  const bool complete = pending.playerUpdated && pending.clanUpdated;
  if (IRuneInfo* info = IRuneInfo::Now()) info->waitingForUpgradeMessage = !complete;
  if (!complete) return;
  const ClanMessage message = std::move(pending.clanMessage);
  pendingRuneUpgradeMessages.erase(found);
  if (IClanHub* hub = IClanHub::Now()) hub->MessageReceived(message);
}

void PlayerModelCoordinator::GetUpdatedClan(int runeId) {
  if (playerClan)
    ClanInfoWebRequest::Send(playerClan->id, WhileAlive([this](const ClanInfoPayload& info) { ClanInfoUpdated(info); }),
                             runeId);
}

void PlayerModelCoordinator::ClanInfoUpdated(const ClanInfoPayload& info) {
  if (info.clan.id != player->ClanID || info.timeCreated < lastSelfClanInfoUpdate) return;
  lastSelfClanInfoUpdate = info.timeCreated;
  playerClan = std::make_shared<Clan>(info.clan);
  if (IClanPage* page = IClanPage::Now()) page->ClanInfoUpdated(info);
  if (IRuneInfo* rune = IRuneInfo::Now()) rune->OnClanInfoUpdated(info);
  if (IRuneSelectionUI* runes = IRuneSelectionUI::Now(); runes && runes->IsDisplayed()) runes->RefreshRunes();
}

// ---- What goes out

bool PlayerModelCoordinator::SendAsBuilt(const ClanMessage& message) {
  if (!ClanChatIsAvailable() || !ClanChatConnector::Fits(message)) return false;
  clanChat->SendMessage(message);
  return true;
}
bool PlayerModelCoordinator::SendClanMessage(ClanMessage message) {
  message.ClanId = player->ClanID, message.InitiatingPlayer = player->PublicProfileID;
  return SendAsBuilt(message);
}

template <class... Wanted, class... Given>
bool PlayerModelCoordinator::SendFromClan(ClanMessage (Clan::*build)(Wanted...) const, const Given&... given) {
  return playerClan && SendAsBuilt((*playerClan.*build)(given...));
}
bool PlayerModelCoordinator::SendPromoteMessage(const std::string& memberId) {
  return SendFromClan(&Clan::GeneratePromotePlayerMessage, *player, memberId);
}
bool PlayerModelCoordinator::SendDemoteMessage(const std::string& memberId) {
  return SendFromClan(&Clan::GenerateDemotePlayerMessage, *player, memberId);
}
bool PlayerModelCoordinator::SendKickMessage(const std::string& memberId) {
  return SendFromClan(&Clan::GenerateKickPlayerMessage, *player, memberId);
}
bool PlayerModelCoordinator::SendInviteMessage(const std::string& playerId) {
  return SendFromClan(&Clan::GenerateInvitePlayerMessage, *player, playerId);
}
bool PlayerModelCoordinator::SendUpdateScoreMessage() { return SendFromClan(&Clan::GenerateUpdateScoreMessage); }
bool PlayerModelCoordinator::SendSpendRunePointsMessage(int runeId, int runePoints) {
  return SendFromClan(&Clan::GenerateSpendRunePointsMessage, runeId, runePoints);
}

void PlayerModelCoordinator::GotCreateFriendlyBattleToken(const std::string& battleToken,
                                                          const std::string& chatMessage) {
  ClanMessage offer;
  offer.messageType = ClanMessageType::JoinFriendlyBattle;
  offer.MessageHeader = "create", offer.MessageText = chatMessage, offer.chatGUID = battleToken;
  if (!SendAsBuilt(offer)) Tell(&IClanHubUI::OnFriendlyBattleCancel);
}

bool PlayerModelCoordinator::JoinExistingFriendlyBattle(const ClanMessage& offer) {
  ClanMessage answer;
  answer.messageType = ClanMessageType::JoinFriendlyBattle;
  answer.MessageHeader = "join", answer.targetClanMessageId = offer.targetClanMessageId;
  return SendAsBuilt(answer);
}

void PlayerModelCoordinator::SendFriendlyBattleReplay(const std::string& matchGUID,
                                                      const std::vector<PlayerProfile>& profiles) {
  if (profiles.size() < 2) return;
  Json card = Json::Record();
  card.Set("ShareMessage", Localised("CheckoutThisReplay"));
  for (size_t i = 0; i < 2; ++i) {
    const std::string side = "P" + std::to_string(i + 1);
    const PlayerProfile& p = profiles[i];
    card.Set(side + "DisplayName", std::string(p.DisplayName)), card.Set(side + "ClanName", std::string(p.ClanName));
    card.Set(side + "ClanBackground", p.ClanBackground), card.Set(side + "ClanBorder", p.ClanBorder);
    card.Set(side + "ClanIcon", p.ClanIcon);
  }
  ClanMessage message;
  message.messageType = ClanMessageType::ShareReplay;
  message.ReplayID = matchGUID, message.MessageText = card.Write();
  SendClanMessage(std::move(message));
}
