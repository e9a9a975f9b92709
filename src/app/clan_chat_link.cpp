// The session's side of the clan's talk: connecting, what becomes of each message, and notices that wait for their
// data.
#include "app/game_master.h"
#include "app/player_model_coordinator.h"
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

// ---- The connection

void PlayerModelCoordinator::EachFrame() {
  if (clanChat) clanChat->Process();
  // The flag is tested second, so it stays set while earlier messages are still being loaded.
  // However many messages arrive, listeners are told once, in the first frame after a heartbeat
  // has made the list ready again.
  if (readyForNewMessages && std::exchange(clanIsHeard, false)) clanTalkChanged.Raise();
}

bool PlayerModelCoordinator::ClanChatIsAvailable() const {
  return clanChat && clanChat->ConnectionState() == Connected;
}
// False while a connection is being made or stands. It is asked before a token is requested and
// again when the token arrives, since the state can change in between.
bool PlayerModelCoordinator::MayConnect() const {
  return clanChat && (clanChat->ConnectionState() == StartingUp || clanChat->ConnectionState() == Disconnected);
}

void PlayerModelCoordinator::ConnectClanChat() {
  // Does nothing offline or without a clan, so callers need not check. The connector is made at
  // the first need and then kept.
  if (offlineMode || player->ClanID.empty()) return;
  if (!clanChat) clanChat = std::make_unique<ClanChatConnector>(engine);
  if (MayConnect()) AskForChatToken();
}

void PlayerModelCoordinator::AskForChatToken() {
  JoinClanChatWebRequest::Send(WhileAlive([this](const std::string& token) { GotClanChatToken(token); }),
                               {.answered = WhileAlive([this](bool granted) {
                                  // A refusal leads to another try after a fixed pause. The
                                  // growing pause in ConnectionFailed concerns the chat server,
                                  // not this request.
                                  if (!granted) RetryClanConnectInSeconds(NextTry);
                                }),
                                .quiet = true});
}

void PlayerModelCoordinator::GotClanChatToken(const std::string& chatToken) {
  // A token that comes when a connection is already under way is dropped without a retry. A start
  // that fails at once is tried again with a fresh token.
  if (MayConnect() && !clanChat->StartConnectionProcess(*this, chatToken, sessionToken, player->PublicProfileID))
    RetryClanConnectInSeconds(NextTry);
}

void PlayerModelCoordinator::RetryClanConnectInSeconds(double seconds) { Start(ConnectLater(seconds)); }
Routine PlayerModelCoordinator::ConnectLater(double seconds) {
  co_await RealSeconds(seconds);
  // Starts from the beginning instead of asking for a token directly, because the player may have
  // left the clan or the line may have come up during the wait.
  ConnectClanChat();
}

void PlayerModelCoordinator::ChangeClan() {
  ForgetClanTalk();
  // With a line still in use, nothing is connected here. ConnectionFailed takes over when the line
  // has ended, and it stops there if the player has no clan by then.
  if (clanChat && clanChat->ConnectionState() != Disconnected)
    clanChat->CarefulDisconnect();  // its end leads on to the new clan
  else if (!player->ClanID.empty())
    ConnectClanChat();
}

void PlayerModelCoordinator::ConnectionFailed() {
  LogError("ClanChat connection failed, restarting");
  ForgetClanTalk();  // the next line tells it again
  if (player->ClanID.empty()) return;
  // A line that has stood is renewed at once. A server that does not answer is left alone, longer each time.
  constexpr double LongestPause = 60;
  // The pause doubles with each failure: 10 s after the first, then 20 and 40, and the fourth
  // would give 80 but is cut to 60. Limiting the shift to 8 keeps it from overflowing after many
  // failures.
  if (const int failures = clanChat->FailedAttempts())
    RetryClanConnectInSeconds(std::min(NextTry * double(1 << std::min(failures - 1, 8)), LongestPause));
  else
    AskForChatToken();
}
void PlayerModelCoordinator::ConnectionError(const std::string& error) {
  LogError("ClanChat connection error: " + error);
}
void PlayerModelCoordinator::ConnectionLogMessage(const std::string& message) { LogInfo("ClanChat: " + message); }

bool PlayerModelCoordinator::GetOldClanMessages() {
  const auto& known = clanTalk.GetMessageHistory();
  ClanMessage question;
  question.messageType = ClanMessageType::LoadMoreChatHistory;
  // The first known message marks where the older ones should continue. With nothing known the
  // field stays empty.
  if (!known.empty()) question.targetClanMessageId = known.front().id;
  // Sending comes last in the condition, so no question goes out while an earlier one is
  // unanswered or when enough messages are known. False means that nothing was asked.
  if (!readyForNewMessages || known.size() >= ClanMessageHistory::MostAskedFor || !SendClanMessage(question))
    return false;
  // Stays false until a heartbeat arrives, which blocks further questions and holds back
  // clanTalkChanged.
  readyForNewMessages = false;
  changed.Raise();
  return true;
}

// ---- What comes

// Members write what they like. What cannot be shown ends here, and nobody behind has to ask.
bool PlayerModelCoordinator::CanBeShown(const ClanMessage& message) const {
  // The argument serves to pick the card type; its value is not used. An empty text passes, any
  // other must be readable as that card.
  const auto holds = [&]<class Card>(const Card&) {
    return message.MessageText.empty() || Read<Card>{std::string_view(message.MessageText)};
  };
  switch (message.messageType) {
    case ClanMessageType::ShareReplay:
      return holds(ReplayDisplayPayload());
    case ClanMessageType::JoinFriendlyBattle:
      // Joining and cancelling pass unchecked; only an offer has a card in its text.
      return message.MessageHeader != "create" || holds(FriendlyBattleMessagePayload());
    case ClanMessageType::DonationRequest:
      return metaRuleset->GetCardRule(message.CardRequest);
    default:
      return true;
  }
}

void PlayerModelCoordinator::HandleClanMessage(const ClanMessage& message) {
  using enum ClanMessageType;
  if (!CanBeShown(message)) return LogWarning("A clan message cannot be shown: " + message.ForLog());
  switch (message.messageType) {
    case Chat:
    case ShareReplay:
    case DonationRequest:
    case SystemNotification:
      return HearClan(message);
    case PlayerUpdated:
      return ProcessActionQueueWebRequest::Send(!message.targetClanMessageId.empty(), message.RuneId);
    case ClanUpdated:
      return GetUpdatedClan(message.RuneId);
    case DisplayClientMessage:
      return tells.Raise(LocalisedOr(message.MessageText, message.MessageText),
                         LocalisedOr(message.MessageHeader, message.MessageHeader));
    case JoinFriendlyBattle:
      // Tested before the offer cases, since a battle meant for this player is entered whatever
      // the header says. Without the test for an empty id, a player who has none yet would match
      // messages that name no target.
      if (!player->PublicProfileID.empty() && message.TargetPlayerId == player->PublicProfileID)
        return EnterFriendlyBattle(message.chatGUID);
      if (message.MessageHeader == "create" && IsMine(message) && !waitingForFriendlyBattle)
        return Withdraw(message);  // left over: he does not wait any more
      return HearClan(message);
    case HeartBeat:  // also the end of what was said earlier
      // Heartbeats keep coming, but only one that ends a wait for earlier messages raises the
      // event.
      if (!std::exchange(readyForNewMessages, true)) changed.Raise();
      return;
    case RuneUpgraded:
      return TakeRuneUpgrade(message);
    default:
      LogWarning("Unknown clan message type " + std::to_string(int(message.messageType)));
  }
}

void PlayerModelCoordinator::EnterFriendlyBattle(const std::string& battleToken) {
  const auto enter = [](const BattleTokenPayload& token) {
    GameMaster& root = *GameMaster::Now();
    // Asked when the token arrives, not when it is requested, because the player may have moved on
    // to something else meanwhile.
    if (root.ReadyToJoinBattle()) root.LoadBattleRelayScene(BattleKind::Friendly, &token);
  };
  JoinFriendlyBattleQueuedWebRequest::Send(
      battleToken, selectedRuneId, WhileAlive(enter),
      {.answered = WhileAlive([this](bool) { EndFriendlyWait(friendlyBattles); })});
}

void PlayerModelCoordinator::GetUpdatedClan(int runeId) {
  if (!playerClan) return;
  // Runs whether or not the clan's data was granted, so a rune upgrade is passed on even if the
  // request fails. A rune id of 0 means that there is none to report.
  const auto hasClan = [this, runeId](bool) {
    if (runeId != 0) RuneUpgradeUpdateReceived(runeId, false, true);
  };
  ClanInfoWebRequest::Send(playerClan->id, WhileAlive([this](const ClanInfoPayload& info) { ClanInfoUpdated(info); }),
                           {.answered = WhileAlive(hasClan), .quiet = true});
}

void PlayerModelCoordinator::ClanInfoUpdated(const ClanInfoPayload& info) {
  // Answers can overtake each other or arrive after a change of clan. If data made at 200 has been
  // taken, data made at 150 is dropped, while another answer made at 200 is taken again.
  if (info.clan.id != player->ClanID || info.timeCreated < lastSelfClanInfoUpdate) return;
  lastSelfClanInfoUpdate = info.timeCreated;
  // A new object replaces the old one, so whoever still shares the previous clan keeps it
  // unchanged.
  playerClan = std::make_shared<Clan>(info.clan);
  clanUpdated.Raise(info);
  changed.Raise();
}

// ---- What goes out

bool PlayerModelCoordinator::SendAsBuilt(const ClanMessage& message) {
  // Nothing is queued: without a line, or if the message does not fit, it is gone and the caller
  // learns it from the result.
  if (!ClanChatIsAvailable() || !ClanChatConnector::Fits(message)) return false;
  clanChat->SendMessage(message);
  return true;
}
bool PlayerModelCoordinator::SendClanMessage(ClanMessage message) {
  // Overwrites clan and sender, whatever the caller has set. SendAsBuilt leaves both as they are.
  message.ClanId = player->ClanID, message.InitiatingPlayer = player->PublicProfileID;
  return SendAsBuilt(message);
}

bool PlayerModelCoordinator::TellIfUnheard(bool heard) {
  // Sending returns just a bool, so the reason is worked out afterwards: if the line is up, the
  // message is taken to have been too long.
  if (!heard) says.Raise(Localised(ClanChatIsAvailable() ? "MessageTooLong" : "ClanChatNotConnected"));
  return heard;
}
bool PlayerModelCoordinator::SayToClan(ClanMessage message) {
  return TellIfUnheard(SendClanMessage(std::move(message)));
}

// The two packs are deduced separately, so the arguments given need not have exactly the types
// that the builder declares. Without a clan, the builder is not called and the player is told that
// nothing was sent.
template <class... Wanted, class... Given>
bool PlayerModelCoordinator::SendFromClan(ClanMessage (Clan::*build)(Wanted...) const, const Given&... given) {
  return TellIfUnheard(playerClan && SendAsBuilt((*playerClan.*build)(given...)));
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
bool PlayerModelCoordinator::SendUpdateScoreMessage() {
  // Does not go through TellIfUnheard: a score that could not be sent shows in the result, but the
  // player gets no message.
  return playerClan && SendAsBuilt(playerClan->GenerateUpdateScoreMessage());
}
bool PlayerModelCoordinator::SendSpendRunePointsMessage(int runeId, int runePoints) {
  return SendFromClan(&Clan::GenerateSpendRunePointsMessage, runeId, runePoints);
}

void PlayerModelCoordinator::CreateFriendlyBattle(const std::string& chatMessage) {
  waitingForFriendlyBattle = true;
  changed.Raise();
  // Tells this offer from later ones. If the token for offer 1 arrives when offer 2 is already
  // waiting, the flag alone would let it through, but 1 is not 2 and it is dropped.
  const int number = ++friendlyBattles;
  const auto offerIt = [this, chatMessage, number](const std::string& battleToken) {
    if (!waitingForFriendlyBattle || number != friendlyBattles) return;  // taken back meanwhile
    ClanMessage offer;
    offer.messageType = ClanMessageType::JoinFriendlyBattle;
    offer.MessageHeader = "create", offer.MessageText = chatMessage, offer.chatGUID = battleToken;
    // An offer that did not go out can be accepted by nobody, so the wait ends at once.
    if (!TellIfUnheard(SendAsBuilt(offer))) EndFriendlyWait(number);
  };
  const auto refused = [this, number](bool granted) {
    // When granted, the wait goes on until the offer is taken back or a battle is entered.
    if (!granted) EndFriendlyWait(number);
  };
  CreateFriendlyBattleQueuedWebRequest::Send(WhileAlive(offerIt), {.answered = WhileAlive(refused)});
}

void PlayerModelCoordinator::EndFriendlyWait(int number) {
  // An outdated number leaves the newer wait alone. Clearing the flag in the same step means that
  // a second call for the same wait raises nothing.
  if (number != friendlyBattles || !std::exchange(waitingForFriendlyBattle, false)) return;
  changed.Raise();
}

void PlayerModelCoordinator::CancelFriendlyBattle() {
  if (const auto offer = TakeBackOffer()) Withdraw(*offer);
}
void PlayerModelCoordinator::Withdraw(ClanMessage offer) {
  // The copy keeps the offer's other fields, and the header turns it into its own withdrawal. A
  // failure to send is not reported, but if the offer is heard again while nobody waits,
  // HandleClanMessage withdraws it once more.
  offer.MessageHeader = "cancel";
  SendClanMessage(std::move(offer));
}

bool PlayerModelCoordinator::JoinExistingFriendlyBattle(const ClanMessage& offer) {
  ClanMessage answer;
  answer.messageType = ClanMessageType::JoinFriendlyBattle;
  answer.MessageHeader = "join", answer.targetClanMessageId = offer.targetClanMessageId;
  return TellIfUnheard(SendAsBuilt(answer));
}

void PlayerModelCoordinator::SendFriendlyBattleReplay(const std::string& matchGUID,
                                                      const std::array<PlayerProfile, 2>& profiles) {
  // The result is ignored: without a line to the clan the replay is not shared, and the player is
  // not told.
  SendClanMessage(Replays::ForClan(matchGUID, profiles, Localised("CheckoutThisReplay")));
}
