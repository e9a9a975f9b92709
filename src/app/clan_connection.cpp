/*
 * Keeps the player's clan chat connected and moves messages between it and the session. A
 * connection starts with a token from the web API; after that the connector calls back here, and
 * HandleClanMessage turns what arrives into session changes, web requests or a friendly battle.
 * Outgoing messages pass through SendAsBuilt, which refuses them unless the chat is connected and
 * the message fits. Replies come later, when the clan, the connection or the current offer may
 * have changed, so tokens and clan records are checked against the present state before use.
 */
#include "app/clan_connection.h"

#include "app/game_master.h"
#include "app/replays.h"
#include "core/log.h"
#include "core/record.h"
#include "core/texts.h"
#include "replies/battle_payloads.h"
#include "replies/clan_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/battle_requests.h"
#include "webapi/clan_requests.h"
#include "webapi/daily_requests.h"

using enum ClanChatConnector::State;

namespace {
constexpr double NextTry = 10;  // seconds
}  // namespace

ClanConnection::ClanConnection() : session(*Session::Now()) {}
void ClanConnection::WhenCreated() { Listen(session.clanChanged, &ClanConnection::ChangeClan); }
void ClanConnection::WhenDestroyed() { clanChat.reset(); }

// ---- The connection

void ClanConnection::EachFrame() {
  // Process comes first, so a change of state it makes is noticed by the comparison below in the
  // same frame.
  if (clanChat) clanChat->Process();
  // The chat announces changes only while it is connected.
  if (std::exchange(wasAvailable, ClanChatIsAvailable()) != ClanChatIsAvailable()) session.behind = true;
  // The flag is cleared only once readyForNewMessages holds. Until then new talk stays marked, so
  // a run of older messages raises one event after its end.
  if (session.readyForNewMessages && std::exchange(session.clanTalkIsNew, false)) session.clanTalkChanged.Raise();
}

bool ClanConnection::ClanChatIsAvailable() const { return clanChat && clanChat->ConnectionState() == Connected; }
bool ClanConnection::MayConnect() const {
  return clanChat && (clanChat->ConnectionState() == StartingUp || clanChat->ConnectionState() == Disconnected);
}

void ClanConnection::ConnectClanChat() {
  if (session.offlineMode || session.player->ClanID.empty()) return;
  // Made for the first clan and kept until WhenDestroyed; a later clan uses the same connector.
  if (!clanChat) clanChat = std::make_unique<ClanChatConnector>(engine);
  if (MayConnect()) AskForChatToken();
}

void ClanConnection::AskForChatToken() {
  JoinClanChatWebRequest::Send(WhileAlive([this](const std::string& token) { GotClanChatToken(token); }),
                               {.answered = WhileAlive([this](bool granted) {
                                  if (!granted) RetryClanConnectInSeconds(NextTry);
                                }),
                                .quiet = true});
}

void ClanConnection::GotClanChatToken(const std::string& chatToken) {
  // Asked again because time has passed since the request: if two tokens were under way, the
  // second may find the connection already begun, and is dropped without a retry.
  if (MayConnect() &&
      !clanChat->StartConnectionProcess(*this, chatToken, session.sessionToken, session.player->PublicProfileID))
    RetryClanConnectInSeconds(NextTry);
}

void ClanConnection::RetryClanConnectInSeconds(double seconds) { Start(ConnectLater(seconds)); }
Routine ClanConnection::ConnectLater(double seconds) {
  co_await RealSeconds(seconds);
  // Goes through ConnectClanChat, not straight to the token, because the player may have left the
  // clan or connected during the pause.
  ConnectClanChat();
}

// Also covers leaving: with an empty ClanID, GetUpdatedClan and the last branch do nothing, and a
// chat still open is only closed.
void ClanConnection::ChangeClan() {
  session.ForgetClanTalk();
  if (!session.playerClan) GetUpdatedClan(0);  // the record came without it
  if (clanChat && clanChat->ConnectionState() != Disconnected)
    clanChat->CarefulDisconnect();  // once disconnected, it connects to the new clan
  else if (!session.player->ClanID.empty())
    ConnectClanChat();
}

void ClanConnection::ConnectionFailed() {
  LogError("ClanChat connection failed, restarting");
  session.ForgetClanTalk();  // the next connection sends it again
  if (session.player->ClanID.empty()) return;
  // A lost connection is renewed at once. While the server does not answer, the pauses between attempts grow.
  constexpr double LongestPause = 60;
  // The first failure gives a pause of 10 seconds, the second 20, the third 40; the fourth would
  // give 80 and is cut to 60. The inner limit keeps the shift at 8 or less, since a growing count
  // would otherwise shift past the width of an int.
  if (const int failures = clanChat->FailedAttempts())
    RetryClanConnectInSeconds(std::min(NextTry * double(1 << std::min(failures - 1, 8)), LongestPause));
  else
    AskForChatToken();
}
void ClanConnection::ConnectionError(const std::string& error) { LogError("ClanChat connection error: " + error); }
void ClanConnection::ConnectionLogMessage(const std::string& message) { LogInfo("ClanChat: " + message); }

bool ClanConnection::GetOldClanMessages() {
  const auto& known = session.clanTalk.GetMessageHistory();
  ClanMessage question;
  question.messageType = ClanMessageType::LoadMoreChatHistory;
  if (!known.empty()) question.targetClanMessageId = known.front().id;
  // Sending is the last test, so nothing goes out while an earlier request is open or enough
  // messages are known.
  if (!session.readyForNewMessages || known.size() >= ClanMessageHistory::MostAskedFor || !SendClanMessage(question))
    return false;
  // The next HeartBeat sets this again. Until then further requests are refused, and EachFrame
  // holds back clanTalkChanged.
  session.readyForNewMessages = false;
  session.changed.Raise();
  return true;
}

// ---- Incoming messages

// Members can write anything. Messages that cannot be shown are dropped here, so later code need not check.
bool ClanConnection::CanBeShown(const ClanMessage& message) const {
  // The argument only names the type Card; its value is not used. An empty text passes, any other
  // must be readable as a Card.
  const auto holds = [&]<class Card>(const Card&) {
    return message.MessageText.empty() || Read<Card>{std::string_view(message.MessageText)};
  };
  switch (message.messageType) {
    case ClanMessageType::ShareReplay:
      return holds(ReplayDisplayPayload());
    case ClanMessageType::JoinFriendlyBattle:
      // Only the text of a create message is examined; a join or cancel passes whatever it holds.
      return message.MessageHeader != "create" || holds(FriendlyBattleMessagePayload());
    case ClanMessageType::DonationRequest:
      return session.metaRuleset->GetCardRule(message.CardRequest);
    default:
      return true;
  }
}

void ClanConnection::HandleClanMessage(const ClanMessage& message) {
  using enum ClanMessageType;
  if (!CanBeShown(message)) return LogWarning("A clan message cannot be shown: " + message.ForLog());
  switch (message.messageType) {
    case Chat:
    case ShareReplay:
    case DonationRequest:
    case SystemNotification:
      return session.ReceiveClanMessage(message);
    case PlayerUpdated:
      return ProcessActionQueueWebRequest::Send(!message.targetClanMessageId.empty(), message.RuneId);
    case ClanUpdated:
      return GetUpdatedClan(message.RuneId);
    case DisplayClientMessage:
      session.behind = true;  // this is how the chat refuses
      return session.messages.Raise(LocalisedOr(message.MessageText, message.MessageText),
                                    LocalisedOr(message.MessageHeader, message.MessageHeader));
    case JoinFriendlyBattle:
      // CreateFriendlyBattle sets no TargetPlayerId. Without the test for an empty id, a player
      // whose own id is not known yet would match such a message and enter a battle.
      if (!session.player->PublicProfileID.empty() && message.TargetPlayerId == session.player->PublicProfileID)
        return EnterFriendlyBattle(message.chatGUID);
      if (message.MessageHeader == "create" && session.IsMine(message) && !session.waitingForFriendlyBattle)
        return Withdraw(message);  // left over from an earlier offer
      return session.ReceiveClanMessage(message);
    case HeartBeat:  // the first one marks the end of the older messages
      if (!std::exchange(session.readyForNewMessages, true)) session.changed.Raise();
      return;
    case RuneUpgraded:
      return session.TakeRuneUpgrade(message);
    default:
      LogWarning("Unknown clan message type " + std::to_string(int(message.messageType)));
  }
}

void ClanConnection::EnterFriendlyBattle(const std::string& battleToken) {
  if (!GameMaster::Now()->ReadyToJoinBattle()) return;  // a seat in the duel would cost the one in the other battle
  const auto enter = [](const BattleTokenPayload& token) {
    GameMaster& root = *GameMaster::Now();
    // Checked again, since the player may have entered another battle while the token was on its
    // way.
    if (root.ReadyToJoinBattle()) root.LoadBattleRelayScene(BattleKind::Friendly, &token);
  };
  JoinFriendlyBattleQueuedWebRequest::Send(
      battleToken, session.selectedRuneId, WhileAlive(enter),
      {.answered = WhileAlive([this](bool) { EndFriendlyWait(friendlyBattles); })});
}

void ClanConnection::GetUpdatedClan(int runeId) {
  if (session.player->ClanID.empty()) return;
  const auto hasClan = [this, runeId](bool) {
    // Runs after a refusal too, as the answer's bool is ignored. A runeId of 0, as from
    // ChangeClan, means that there is no rune to report.
    if (runeId != 0) session.RuneUpgradeUpdateReceived(runeId, false, true);
  };
  FetchClan({.answered = WhileAlive(hasClan), .quiet = true});
}

void ClanConnection::FetchClan(Asker asker) {
  ClanInfoWebRequest::Send(session.player->ClanID,
                           WhileAlive([this](const ClanInfoPayload& info) { ClanInfoUpdated(info); }),
                           std::move(asker));
}

void ClanConnection::ClanInfoUpdated(const ClanInfoPayload& info) {
  // Drops a reply about a clan the player has since left, and one older than the last accepted:
  // after a record made at 12:05, one made at 12:03 that arrives late is ignored. Equal times
  // pass.
  if (info.clan.id != session.player->ClanID || info.timeCreated < lastSelfClanInfoUpdate) return;
  lastSelfClanInfoUpdate = info.timeCreated;
  // Replaced before the events are raised, so that listeners already find the new clan in the
  // session.
  session.playerClan = std::make_shared<Clan>(info.clan);
  session.clanUpdated.Raise(info);
  session.changed.Raise();
}

// ---- Outgoing messages

bool ClanConnection::SendAsBuilt(const ClanMessage& message) {
  // True means handed to the connector, not received by the clan.
  if (!ClanChatIsAvailable() || !ClanChatConnector::Fits(message)) return false;
  clanChat->SendMessage(message);
  return true;
}
bool ClanConnection::SendClanMessage(ClanMessage message) {
  message.ClanId = session.player->ClanID, message.InitiatingPlayer = session.player->PublicProfileID;
  return SendAsBuilt(message);
}

bool ClanConnection::ReportIfUnsent(bool sent) {
  // With the chat available, size is the only reason left for SendAsBuilt to have refused.
  if (!sent) session.notices.Raise(Localised(ClanChatIsAvailable() ? "MessageTooLong" : "ClanChatNotConnected"));
  return sent;
}
bool ClanConnection::SayToClan(ClanMessage message) { return ReportIfUnsent(SendClanMessage(std::move(message))); }

// Wanted and Given are deduced separately: a builder may take const Player& where the argument
// alone gives Player, and a single pack would then not match. Without a playerClan there is
// nothing to build from, so the player is told at once.
template <class... Wanted, class... Given>
bool ClanConnection::SendFromClan(ClanMessage (Clan::*build)(Wanted...) const, const Given&... given) {
  if (!session.playerClan) return session.notices.Raise(Localised("ClanChatNotConnected")), false;
  return ReportIfUnsent(SendAsBuilt((*session.playerClan.*build)(given...)));
}
bool ClanConnection::SendPromoteMessage(const std::string& memberId) {
  return SendFromClan(&Clan::GeneratePromotePlayerMessage, *session.player, memberId);
}
bool ClanConnection::SendDemoteMessage(const std::string& memberId) {
  return SendFromClan(&Clan::GenerateDemotePlayerMessage, *session.player, memberId);
}
bool ClanConnection::SendKickMessage(const std::string& memberId) {
  return SendFromClan(&Clan::GenerateKickPlayerMessage, *session.player, memberId);
}
bool ClanConnection::SendInviteMessage(const std::string& playerId) {
  return SendFromClan(&Clan::GenerateInvitePlayerMessage, *session.player, playerId);
}
bool ClanConnection::SendUpdateScoreMessage() {
  return session.playerClan && SendAsBuilt(session.playerClan->GenerateUpdateScoreMessage());
}
bool ClanConnection::SendSpendRunePointsMessage(int runeId, int runePoints) {
  return SendFromClan(&Clan::GenerateSpendRunePointsMessage, runeId, runePoints);
}

void ClanConnection::CreateFriendlyBattle(const std::string& chatMessage) {
  session.waitingForFriendlyBattle = true;
  session.changed.Raise();
  const int number = ++friendlyBattles;
  const auto offerIt = [this, chatMessage, number](const std::string& battleToken) {
    // The flag alone cannot tell offers apart. If offer 1 is cancelled and offer 2 begun, the flag
    // is true again when the token for 1 arrives, but 1 is not 2, so the token is dropped.
    if (!session.waitingForFriendlyBattle || number != friendlyBattles) return;  // cancelled in the meantime
    ClanMessage offer;
    offer.messageType = ClanMessageType::JoinFriendlyBattle;
    offer.MessageHeader = "create", offer.MessageText = chatMessage, offer.chatGUID = battleToken;
    if (!ReportIfUnsent(SendAsBuilt(offer))) EndFriendlyWait(number);
  };
  const auto refused = [this, number](bool granted) {
    if (!granted) EndFriendlyWait(number);
  };
  CreateFriendlyBattleQueuedWebRequest::Send(WhileAlive(offerIt), {.answered = WhileAlive(refused)});
}

void ClanConnection::EndFriendlyWait(int number) {
  // The number is tested first, so a late answer to an older offer leaves the current wait alone.
  // A second call for the same offer finds the flag cleared and raises nothing.
  if (number != friendlyBattles || !std::exchange(session.waitingForFriendlyBattle, false)) return;
  session.changed.Raise();
}

void ClanConnection::CancelFriendlyBattle() {
  if (const auto offer = session.TakeBackOffer()) Withdraw(*offer);
}
void ClanConnection::Withdraw(ClanMessage offer) {
  // Only the header changes here, so the token and text of the offer go out again with the
  // withdrawal.
  offer.MessageHeader = "cancel";
  SendClanMessage(std::move(offer));
}

bool ClanConnection::JoinExistingFriendlyBattle(const ClanMessage& offer) {
  ClanMessage answer;
  answer.messageType = ClanMessageType::JoinFriendlyBattle;
  answer.MessageHeader = "join", answer.targetClanMessageId = offer.targetClanMessageId;
  return ReportIfUnsent(SendAsBuilt(answer));
}

void ClanConnection::SendFriendlyBattleReplay(const std::string& matchGUID,
                                              const std::array<PlayerProfile, 2>& profiles) {
  // The result is ignored: a replay that does not fit is dropped without a notice, as is one sent
  // while disconnected.
  SendClanMessage(Replays::ForClan(matchGUID, profiles, Localised("CheckoutThisReplay")));
}
