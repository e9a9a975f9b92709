/*
 * Runs the clans' chat over TCP: it authenticates connections, handles what members send and keeps
 * each clan's history. Process reads every client in turn; Welcome ties a connection to an account
 * and a clan, and after that Receive passes messages to Act, which picks the action. What the clan
 * should remember goes through Say into the history, the text waiting for Save, the members'
 * connections and onMessage. Callbacks in the realm bring in events from outside the chat. KeepIn
 * belongs before the first message, as NextId looks through the history only once.
 */
#include "servers/clan_chat_server.h"

#include <algorithm>

#include "chat/clan_chat_binary_serializer.h"
#include "core/files.h"
#include "core/format.h"
#include "core/letters.h"
#include "core/log.h"
#include "core/record.h"
#include "core/split.h"
#include "engine/time/clock.h"
#include "servers/clans.h"
#include "servers/connection.h"

namespace {

using Type = ClanMessageType;

constexpr double MemberTimeout = 30000;  // milliseconds without any message
// In bytes. It limits the frames of each connection, and CutToFit shortens outgoing messages to
// the same size.
constexpr size_t LongestMessage = 4096;
// For each client and call of Process, so that a busy client cannot hold up the others; the rest
// waits for the next call.
constexpr int MostChatMessagesAtOnce = 100;
// The first is per clan, the second per batch of history.
constexpr size_t MostKept = 5000, ShownAtOnce = 30;

const std::string& NameOf(const Account& account) { return account.player->DisplayName; }

}  // namespace

// One connection, from its acceptance until Process drops it. The stopwatch already runs before
// the first message, so a connection that stays silent times out too.
struct ClanChatServer::Client {
  Client(std::unique_ptr<TcpSocket> socket, const Clock& clock)
      : connection(std::move(socket), std::make_unique<ClanChatBinarySerializer>(), LongestMessage),
        sinceReceived(clock) {
    sinceReceived.Start();
  }
  MessageConnection<ClanMessage> connection;
  Stopwatch sinceReceived;
  Account* member = nullptr;  // null until the player has authenticated
  // The clan at the time of authentication. Receive compares it with the player's present clan.
  std::string clanId;
  bool dismissed = false;

  // Only marks the client and ends sending. From then on nothing is read from it or sent to it,
  // and Process removes it once the connection is gone or has timed out.
  void Dismiss() {
    dismissed = true;
    connection.CloseSending();
  }
};

ClanChatServer::ClanChatServer(Engine& engine, RealmState& realm, uint16_t port)
    : engine(engine), realm(realm), listener(engine.Use<Network>(), port, [this](std::unique_ptr<TcpSocket> socket) {
        AddClient(clients, std::make_unique<Client>(std::move(socket), this->engine.clock),
                  [](const Client& client) { return client.member != nullptr; });
      }) {
  // The last part is the room's guid, which Welcome expects back as chatGUID.
  realm.chatToken = [this](const Account& account) {
    const std::string& clanId = account.player->ClanID;
    return Format("{0}:127.0.0.1:{1}:{2}", clanId, Port(), RoomOf(clanId).guid);
  };
  // The newcomer must already be among the clan's members, since the announcement looks up their
  // rank there.
  realm.joined = [this](const Account& newcomer) {
    Announce(newcomer.player->ClanID, newcomer, "ClanJoinPlayerMsg", &newcomer);
    SendToClan(newcomer.player->ClanID, Clan::GenerateClanUpdateMessage());
  };
  realm.letterArrived = [this](const Account& member) {
    SendToPlayer(member.player->PublicProfileID, Clan::GeneratePlayerUpdateMessage(*member.player));
  };
  // The request keeps its id, so its new state replaces the old one in the history. The asker's
  // update names the request that it belongs to.
  realm.donated = [this](const ClanMessage& request) {
    Say(request);
    // `this->` is needed because the plain name would mean the constructor's parameter, which the
    // lambda does not capture.
    ClanMessage update = Clan::GeneratePlayerUpdateMessage(*this->realm.Find(request.InitiatingPlayer)->player);
    update.targetClanMessageId = request.id;
    SendToPlayer(request.InitiatingPlayer, update);
  };
}

// The callbacks hold a pointer to this server, so they must not outlive it.
ClanChatServer::~ClanChatServer() {
  realm.chatToken = nullptr;
  realm.joined = nullptr;
  realm.letterArrived = nullptr;
  realm.donated = nullptr;
}

// Makes the room when it is first needed. The guid is checked separately, as a room can also come
// into being without one, when ClanLife looks into it. It is not saved with the messages, so
// tokens from before a restart no longer match.
ClanChatServer::Room& ClanChatServer::RoomOf(const std::string& clanId) {
  Room& room = rooms[clanId];
  if (room.guid.empty()) room.guid = realm.random.Guid();
  return room;
}

// An exception, such as one from a failed Demand, costs only the client that caused it its
// connection.
void ClanChatServer::Process() {
  for (size_t i = 0; i < clients.size(); ++i) {
    Client& client = *clients[i];
    try {
      for (int count = 0; count < MostChatMessagesAtOnce && !client.dismissed; ++count) {
        const auto message = client.connection.Next();
        if (!message) break;
        // Any message counts as a sign of life, a heartbeat too.
        client.sinceReceived.Start();
        client.member ? Receive(client, *message) : Welcome(client, *message);
      }
    } catch (const std::exception& error) {
      LogWarning(std::string("chat: client disconnected: ") + error.what());
      client.Dismiss();
    }
  }
  const auto gone = [](const std::unique_ptr<Client>& client) {
    return client->connection.Gone() || client->sinceReceived.Milliseconds() > MemberTimeout;
  };
  // Before the clients are erased, as their member and clan are still needed here.
  for (const auto& client : clients)
    if (client->member && gone(client)) WithdrawOffers(*client->member, client->clanId);  // there would be no opponent
  std::erase_if(clients, gone);
}

// Every failed check throws, and Process then dismisses the client. The account is assigned only
// after the last check, so until then the client gets nothing that is meant for members.
void ClanChatServer::Welcome(Client& client, const ClanMessage& message) {
  Demand(message.messageType == Type::RequestAuthentication, "not identified");
  Account* account = realm.InSession(message.sessionToken);
  Demand(account && account->player->PublicProfileID == message.InitiatingPlayer, "no session");
  const std::string& clanId = account->player->ClanID;
  Demand(!clanId.empty() && clanId == message.ClanId && RoomOf(clanId).guid == message.chatGUID, "not a member");
  client.member = account;
  client.clanId = clanId;
  ClanMessage accepted;
  accepted.messageType = Type::ConnectionAccepted;
  accepted.TargetPlayerId = account->player->PublicProfileID;
  client.connection.Send(accepted);
  for (const auto& [id, offer] : RoomOf(clanId).offers) {
    ClanMessage shown = offer;
    // The token stays with the server until somebody accepts the offer.
    shown.chatGUID = {};
    shown.isHistoricalMessage = true;
    client.connection.Send(shown);
  }
  SendHistory(client, "");
}

// Newest first, because each one is put above those already shown; a heartbeat ends the batch.
void ClanChatServer::SendHistory(Client& client, const std::string& olderThan) {
  // An empty `olderThan` asks for the latest messages. Otherwise, with "9999999990", the ids up to
  // and including that one are skipped, and 9999999991 is the first to be sent.
  const auto& history = RoomOf(client.clanId).history;
  size_t sent = 0;
  for (auto message = history.rbegin(); message != history.rend() && sent < ShownAtOnce; ++message) {
    if (!olderThan.empty() && message->id <= olderThan) continue;  // newer messages have lower ids
    ClanMessage old = *message;
    old.isHistoricalMessage = true;
    client.connection.Send(old);
    ++sent;
  }
  ClanMessage end;
  end.messageType = Type::HeartBeat;
  client.connection.Send(end);
}

void ClanChatServer::Receive(Client& client, const ClanMessage& message) {
  // Without this, Act would apply the message to whichever clan the player is in now.
  if (client.member->player->ClanID != client.clanId) return client.Dismiss();  // the player has left the clan since
  // Handled here because it needs the connection, while Act also works without one.
  if (message.messageType == Type::LoadMoreChatHistory) return SendHistory(client, message.targetClanMessageId);
  Act(*client.member, message);
}

void ClanChatServer::Act(Account& member, const ClanMessage& message) {
  // Throws if the member has no clan. After Leave the reference may no longer be valid, so that
  // case returns at once.
  Clan& clan = realm.clans.at(member.player->ClanID);
  switch (message.messageType) {
    case Type::HeartBeat:
      return;
    case Type::Chat:
      if (message.MessageText.find_first_not_of(" \t\r\n") == std::string::npos) return;
      [[fallthrough]];
    case Type::ShareReplay: {
      // Only the text and the replay are taken over from what arrived; id, sender, rank and date
      // are the server's own.
      ClanMessage said = From(member, message.messageType);
      said.MessageText = message.MessageText;
      said.ReplayID = message.ReplayID;
      return Say(said);
    }
    case Type::DonationRequest:
      return Request(member, message);
    case Type::JoinFriendlyBattle:
      return ReceiveOffer(member, message);
    case Type::KickPlayer:
    case Type::PromotePlayer:
    case Type::DemotePlayer:
    case Type::InvitePlayer:
    case Type::ChangeClanOptions:
      return ChangeRanks(member, message);
    case Type::SendClanMessage:
      return Mail(member, message);
    case Type::SpendRunePoints:
      return SpendRunePoints(member, message);
    case Type::LeaveClan:
      // First the announcement, then the departure: From needs the member's rank, which Leave
      // removes.
      Announce(clan.id, member, "ClanLeavePlayerMsg", &member);
      return Leave(member, clan);
    case Type::UpdateClanScore:
      CountScore(realm, clan);
      return SendToClan(clan.id, Clan::GenerateClanUpdateMessage());
    default:
      Demand(false, "only the server may send this");
  }
}

// Newer messages have lower ids, even after a restart.
std::string ClanChatServer::NextId() {
  // Ids are shared by all clans, so the lowest one in any history counts. If that is 9999999950,
  // the next message gets 9999999949. Ids that are not numbers are read as 0 and passed over.
  if (nextId == 0) {
    nextId = 9'999'999'999;
    for (const auto& [clan, room] : rooms)
      for (const ClanMessage& message : room.history)
        if (const int64_t id = std::atoll(message.id.c_str()); id > 0) nextId = std::min(nextId, id - 1);
  }
  // The fixed width of ten digits makes comparing ids as text give the same order as comparing
  // them as numbers.
  return Format("{0:D10}", nextId--);
}

// Throws unless the sender is listed in their clan. Every call uses up an id, even for messages
// that never enter the history.
ClanMessage ClanChatServer::From(const Account& sender, Type type) {
  ClanMessage message;
  message.id = NextId();
  message.messageType = type;
  message.ClanId = sender.player->ClanID;
  message.InitiatingPlayer = sender.player->PublicProfileID;
  message.PlayerName = NameOf(sender);
  message.InitiatingPlayerRank = realm.clans.at(sender.player->ClanID).Members.at(sender.player->PublicProfileID);
  message.Date = DateTime::UtcNow();
  return message;
}

// Begins with a line break, in case the last line was not written completely.
static std::string LineOf(const ClanMessage& message) { return "\n" + WriteJson(message); }

// With its sender and date, a message is longer than when it arrived. If it no longer fits into a frame, its text is
// cut: otherwise it would disconnect everyone who receives it.
static void CutToFit(ClanMessage& message) {
  ByteWriter frame;
  ClanChatBinarySerializer().SerializeWithLengthPrefix(frame, message);
  if (frame.Bytes().size() <= LongestMessage) return;
  std::string& text = message.MessageText;
  const size_t excess = frame.Bytes().size() - LongestMessage;
  // Keeps the subtraction below from wrapping around. A frame of 4150 bytes is 54 too long, so a
  // text of 300 bytes may keep 246, while one of 40 bytes cannot make up for it.
  Demand(excess <= text.size(), "too much text");
  text.resize(UpToBytes(text, text.size() - excess).size());
}

// Takes a copy because it may shorten the text. That happens first, so that history, file and
// connections all get the same message.
void ClanChatServer::Say(ClanMessage message) {
  CutToFit(message);
  Remember(message);
  if (!file.empty()) unsaved += LineOf(message);
  SendToClan(message.ClanId, message);
  onMessage(message);
}

// A changed message replaces the original.
void ClanChatServer::Remember(const ClanMessage& message) {
  auto& history = RoomOf(message.ClanId).history;
  // The order is by falling id, oldest first. With 9, 7 and 5 in the history, another 7 replaces
  // the first, 6 goes between 7 and 5, and 4 goes to the end.
  const auto place = std::ranges::lower_bound(history, message.id, std::greater(), &ClanMessage::id);
  if (place != history.end() && place->id == message.id)
    *place = message;
  else
    history.insert(place, message);
  // A call adds one message at most, so dropping a single one keeps the limit.
  if (history.size() > MostKept) history.pop_front();
}

void ClanChatServer::KeepIn(const std::string& path) {
  const auto known = IsMissing(path) ? std::string() : ReadFile(path);
  // Stops here rather than going on to rewrite the file without the messages that could not be
  // read.
  if (!known) throw std::runtime_error(path + " cannot be read");
  // Changed messages were appended under the same id, so the last complete line wins. Lines that
  // cannot be parsed are skipped.
  for (const std::string_view line : Split(*known, '\n'))
    if (Read<ClanMessage> message(line); message) Remember(*message);
  for (const auto& [id, request] : realm.donationRequests) Remember(request);  // their current state
  // The file is rewritten without replaced and outdated messages, and without clans that no longer exist.
  std::erase_if(rooms, [this](const auto& room) { return !realm.clans.contains(room.first); });
  std::string all;
  for (const auto& [clan, room] : rooms)
    for (const ClanMessage& message : room.history) all += LineOf(message);
  // Setting `file` is also what makes Say collect messages for Save from now on.
  WriteFile(file = path, all);
}

// Messages that could not be written stay in `unsaved`, and the next call tries them again.
bool ClanChatServer::Save() {
  if (!unsaved.empty() && AddToFile(file, unsaved)) unsaved.clear();
  return unsaved.empty();
}

void ClanChatServer::SendToClan(const std::string& clanId, const ClanMessage& message) {
  for (const auto& client : clients)
    if (client->member && !client->dismissed && client->clanId == clanId) client->connection.Send(message);
}

// Reaches all of the player's connections, and does nothing if there are none.
void ClanChatServer::SendToPlayer(const std::string& publicProfileId, const ClanMessage& message) {
  for (const auto& client : clients)
    if (client->member && !client->dismissed && client->member->player->PublicProfileID == publicProfileId)
      client->connection.Send(message);
}

// Leaves the list of clients as it is, because Process may be walking through it while this is
// called.
void ClanChatServer::Disconnect(const Account& member) {
  for (const auto& client : clients)
    if (client->member == &member) client->Dismiss();
}

// Both players must still be listed in the clan: From throws without the actor's rank, and looking
// up a missing `affected` would add them to the members.
void ClanChatServer::Announce(const std::string& clanId, const Account& actor, const char* event,
                              const Account* affected) {
  ClanMessage notice = From(actor, Type::SystemNotification);
  notice.MessageText = event;
  if (affected) {
    notice.affectedPlayerId = affected->player->PublicProfileID;
    notice.affectedPlayerName = NameOf(*affected);
    notice.affectedPlayerRank = realm.clans.at(clanId).Members[affected->player->PublicProfileID];
  }
  Say(notice);
}
