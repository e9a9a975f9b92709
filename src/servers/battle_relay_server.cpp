/*
 * Process drives the relay: it reads waiting messages and datagrams, advances every table, and
 * last takes those who have left from their seats. A client without a table goes to Welcome, which
 * seats it; from then on its messages go to the table. Actions gather in the table's next command
 * until RunTurn closes it, keeps it in turns, sends it to both players and lets the witness
 * simulate it. Since all turns are kept until the table is over, a returning player can be sent
 * those that were missed. Clients and seats point at each other without owning, so both links must
 * be cut before either is destroyed.
 */
#include "servers/battle_relay_server.h"

#include <algorithm>
#include <set>

#include "battle/relay/battle_relay_binary_serializer.h"
#include "core/format.h"
#include "core/log.h"
#include "engine/time/clock.h"
#include "servers/connection.h"

namespace {

using MessageType = NetworkMessage::MessageType;
using Codec = BattleRelayBinarySerializer;

constexpr double ClientTimeout = 30000;  // milliseconds without any message
constexpr double KeepAliveInterval = 2000;
constexpr double PreparationLimit = 30000;  // after which the battle begins without a player who is not ready
constexpr double ReportLimit = 10000;  // after which clients are told of the end, even if they have not reported it
constexpr size_t LongestFrame = 100000;
constexpr int MostMessagesAtOnce = 200;
constexpr size_t MostActionsInTurn = 100;
constexpr int MostEmotesInTurn = 3;  // more than anyone can tap
constexpr size_t MostTurns = 2000;   // longer than any battle: it then ends without a result
constexpr int TurnsInDatagram = 3;   // each turn is sent several times, since datagrams can get lost
constexpr uint32_t EmoteCount = 11;

}  // namespace

// A dismissed client is no longer read from, but the object stays in the list until its connection
// is gone or has been silent for ClientTimeout. Process frees its seat in the same pass, without
// waiting for that.
struct BattleRelayServer::Client {
  Client(std::unique_ptr<TcpSocket> socket, const Clock& clock)
      : connection(std::move(socket), std::make_unique<Codec>(), LongestFrame), sinceReceived(clock), sinceSent(clock) {
    // Both run from the start, so that a connection that never sends anything also times out.
    sinceReceived.Start(), sinceSent.Start();
  }
  MessageConnection<NetworkMessage> connection;
  Stopwatch sinceReceived, sinceSent;
  Table* table = nullptr;  // null until the client has identified itself
  int player = 0;
  bool dismissed = false;

  void Send(const NetworkMessage& message) {
    connection.Send(message);
    // Any message counts as a sign of life, so keep-alives go only to clients who have been sent
    // nothing for a while.
    sinceSent.Start();
  }
  void Dismiss() {
    dismissed = true;
    connection.CloseSending();
  }
};

// One match, from the first word of it until Forget. It goes from waiting to begun, gates, running
// turns, a result, and over; outcome and the stopwatches tell which of these has been reached.
struct BattleRelayServer::Table {
  struct Seat {
    std::string secret;  // of the first device to take the seat
    Client* client = nullptr;
    bool ready = false;          // to receive turns
    EndPoint datagrams;          // the address of the player's datagrams
    std::set<int> knownActions;  // by id
    int emotesInTurn = 0;
    // The turn, by the clock, that emotesInTurn counts for.
    int64_t emoteTurn = 0;
    bool endReported = false, endSent = false;  // by the client, and to the client
    // Set at the first difference, so that a battle gone astray is logged once for each player and
    // not in every turn.
    bool differs = false;
  };

  explicit Table(BattleRelayServer& relay)
      : relay(relay),
        sinceDealt(relay.engine.clock),
        sinceGates(relay.engine.clock),
        sinceStart(relay.engine.clock),
        sinceEnd(relay.engine.clock) {}

  BattleRelayServer& relay;
  Match match;
  std::array<Seat, 2> seats;
  // Started when the battle is dealt, when the gates open, when the turns begin and when there is
  // a result. Whether one is running also serves as the state of the battle, so none may be
  // started early.
  Stopwatch sinceDealt, sinceGates, sinceStart, sinceEnd;
  // Collects what happens until the next turn is closed. Turns are shared pointers, so messages
  // can refer to them however often they are sent again.
  std::shared_ptr<ComboCommand> next = std::make_shared<ComboCommand>();
  std::vector<std::shared_ptr<ComboCommand>> turns;
  std::unique_ptr<battle::Witness> witness;
  std::vector<std::optional<uint64_t>> hashes;  // by turn, as first reported: by the witness, if there is one
  Outcome outcome;

  // Being there means being connected, not being ready for turns. A bot is there without a client.
  bool IsThere(int player) const { return seats[size_t(player)].client || match.players[size_t(player)].bot; }

  void SendAll(const NetworkMessage& message, int exceptPlayer = -1) {
    for (int player = 0; player < 2; ++player)
      if (player != exceptPlayer && seats[player].client) seats[player].client->Send(message);
  }
  // A seat that is ready has a client: only Ready sets the flag, and Left and Welcome clear it.
  // That is why the client is not checked here, nor in SendTurn.
  void TellReady(MessageType type) {
    for (int player = 0; player < 2; ++player)
      if (seats[player].ready) seats[player].client->Send({.messageType = type, .playerIndex = player});
  }
  NetworkMessage Turn(size_t turn) const {
    return {.messageType = MessageType::RequestConfirmCommand, .lockStepTurnID = int(turn), .command = turns[turn]};
  }

  // The first arrivals wait in Begin until the other side is there. Later ones are returning, so
  // the opponent is told and the match is dealt to them again.
  void Seated(int player) {
    if (!outcome.begun) return Begin();
    if (witness) witness->RecordConnection(player, false);
    SendAll({.messageType = MessageType::PlayerJoined, .playerIndex = player}, player);
    Deal(player);
  }
  void Left(int player) {
    seats[size_t(player)].client = nullptr;
    // Must be cleared together with the client, since turns are sent to ready seats without
    // another look at the pointer.
    seats[size_t(player)].ready = false;
    if (witness) witness->RecordConnection(player, true);
    SendAll({.messageType = MessageType::PlayerDisconnected, .playerIndex = player});
    // For example, when a lone player leaves before the opponent has come, Welcome admits no one
    // to this table afterwards.
    if (!outcome.begun && !IsThere(0) && !IsThere(1)) outcome.over = true;  // no one is waiting any more
  }
  // Called whenever a seat is taken or the match changes, and does nothing until both sides are
  // there. The flag is set before the witness is made, so a failure is not tried again: the table
  // is then over without a result.
  void Begin() {
    if (outcome.begun || !IsThere(0) || !IsThere(1)) return;
    outcome.begun = true;
    sinceDealt.Start();
    if (relay.makeWitness && !Guard("no battle", [this] { witness = relay.makeWitness(match); })) {
      outcome.over = true;
      return SendAll({.messageType = MessageType::InvalidMatch});
    }
    // A bot plays through the witness, so a match with one needs makeWitness. Its actions go
    // straight into the next turn, without the checks and acknowledgements of Act.
    for (int player = 0; player < 2; ++player)
      if (match.players[size_t(player)].bot)
        witness->Seat(player, {.act = [this](const GameAction& action) { next->gameActions.push_back(action); },
                               .emote = [this, player](int emote) { ShowEmote(player, emote); }});
      else
        Deal(player);
  }
  // By the clock, since players also greet each other on the end screen, after the last turn.
  bool MayShowEmote(Seat& seat) const {
    // With turns of 400 ms, 1000 ms after the start is turn 2.
    const auto now = int64_t(sinceStart.Milliseconds() / relay.turnMilliseconds);
    // The exchange stores the current turn and returns the earlier one, so the count starts again
    // at the first emote of each turn. The fourth in the same turn is dropped without a penalty.
    if (std::exchange(seat.emoteTurn, now) != now) seat.emotesInTurn = 0;
    return ++seat.emotesInTurn <= MostEmotesInTurn;
  }
  void ShowEmote(int player, int emote) {
    if (witness) witness->RecordEmote(player, emote);
    // The emote's number travels in the field for the seed, and only the opponent receives it.
    SendAll({.messageType = MessageType::Emote, .gameSeed = uint32_t(emote), .playerIndex = player}, player);
  }
  // Sent at the beginning and again after each return. The turn number is how many turns have been
  // played, so it is 0 for a new battle. The client answers with StartBattle, which leads to
  // Ready.
  void Deal(int player) {
    NetworkMessage message{.messageType = MessageType::StartGame,
                           .gameSeed = match.seed,
                           .playerIndex = player,
                           .lockStepTurnID = int(turns.size())};
    message.player0Identification = match.players[0].publicProfileId;
    message.player1Identification = match.players[1].publicProfileId;
    if (match.boostedCard)
      message.playerAction = {.actionType = ActionType::SetBoostedCard, .actionNumber = match.boostedCard};
    seats[player].client->Send(message);
  }

  void Receive(int player, const NetworkMessage& message) {
    // Emotes still pass when the battle is over, because players greet each other on the end
    // screen. Anything else that arrives late is dropped.
    if (outcome.over && message.messageType != MessageType::Emote) return;
    Seat& seat = seats[player];
    // A keep-alive need not name a player. All other messages must name the seat that their
    // connection holds.
    Demand(message.messageType == MessageType::KeepAlive || message.playerIndex == player,
           "a message in the other player's name");
    switch (message.messageType) {
      case MessageType::KeepAlive:
      case MessageType::NotifyConfirmCommand:
        // Nothing is left to do: Process has already restarted the client's timeout when the
        // message came in.
        return;
      case MessageType::StartBattle:
        // In this message, the address field carries the version of the rules. Both sides must
        // simulate by the same ones to reach the same states.
        Demand(message.playerAddress == match.rulesetVersion, "another version of the rules");
        return Ready(player, message.lockStepTurnID);
      case MessageType::PlayerActionCommand:
        return Act(player, message.playerAction);
      case MessageType::HashValueCommand:
        return Compare(player, message.lockStepTurnID, message.simulationHashValue);
      case MessageType::Emote:
        Demand(message.gameSeed < EmoteCount, "no such emote");
        if (MayShowEmote(seat)) ShowEmote(player, int(message.gameSeed));
        return;
      case MessageType::EndBattle:
        // Each seat can report the end once, and only after the turns have begun.
        Demand(sinceStart.Running() && !seat.endReported, "there is no battle to end");
        seat.endReported = true;
        // A player's report counts only without a witness, and then only the first one. Otherwise
        // it just shows that this client is ready to be told of the end.
        if (!witness && !outcome.result) Decided(message.gameCompletionInfo);
        return;
      default:
        Demand(false, "only the relay may send this");
    }
  }

  // Both begin together. A player who returns later receives all turns from the requested one on.
  void Ready(int player, int turn) {
    Seat& seat = seats[player];
    // The number of turns itself is allowed: after 5 turns, 0 to 4 ask for missed ones, and 5 says
    // that none is missing.
    Demand(turn >= 0 && size_t(turn) <= turns.size(), "no such turn yet");
    seat.ready = true;
    if (turn == 0) seat.knownActions.clear();  // a restarted client counts its actions from the beginning
    seat.client->Send({.messageType = IsThere(1 - player) ? MessageType::PlayerJoined : MessageType::PlayerDisconnected,
                       .playerIndex = 1 - player});
    // Before the start there is nothing to catch up with; Advance will tell all who are ready by
    // then.
    if (!sinceStart.Running()) return;
    seat.client->Send({.messageType = MessageType::StartBattle, .playerIndex = player});
    seat.client->Send({.messageType = MessageType::CatchUpQuickly, .lockStepTurnID = int(turns.size())});
    // Later turns come from RunTurn, as the seat is now ready. No turn can be closed in between,
    // so the client gets them without a gap.
    for (size_t missed = size_t(turn); missed < turns.size(); ++missed) seat.client->Send(Turn(missed));
  }

  // Each action arrives both by TCP and by datagram. The second one is ignored. Datagrams can overtake earlier actions.
  void Act(int player, const GameAction& action) {
    // Reached from Receive and from ReceiveDatagrams, whichever copy comes first.
    Seat& seat = seats[player];
    // Player 0 uses even ids and player 1 odd ones, so the ids of the two never meet.
    Demand(action.playerId == player && (action.actionId & 1) == player, "an action in the other player's name");
    Demand(action.actionType == ActionType::PlayCard || action.actionType == ActionType::PlayRune, "no such action");
    // The id is remembered last, only if the action is accepted. One that comes before the start
    // or into a full turn stays unknown, so the client can send it again.
    if (!sinceStart.Running() || next->gameActions.size() >= MostActionsInTurn ||
        !seat.knownActions.insert(action.actionId).second)
      return;
    next->gameActions.push_back(action);
    // A datagram can arrive while the player's TCP connection is lost. The action then counts, but
    // there is no one to acknowledge it to.
    if (seat.client)
      seat.client->Send(
          {.messageType = MessageType::PlayerActionAcknowledged, .playerIndex = player, .playerAction = action});
  }

  void Compare(int player, int turn, uint64_t hash) {
    Demand(turn >= 0 && size_t(turn) <= turns.size(), "no such turn yet");
    seats[player].client->Send(
        {.messageType = MessageType::PlayerHashAcknowledged, .playerIndex = player, .lockStepTurnID = turn});
    // The order matters: differs is set only if Note has found a difference, and the warning
    // follows only if it was not set before.
    if (!Note(turn, hash) || std::exchange(seats[player].differs, true)) return;
    LogWarning(Format("relay: from turn {0} on, the battle of {1} has a different state", turn,
                      match.players[size_t(player)].publicProfileId));
  }
  bool Note(int turn, uint64_t hash) {  // true if it differs from the first report
    // Turns that nobody has reported yet stay empty, so hashes may come late or with gaps.
    if (hashes.size() <= size_t(turn)) hashes.resize(size_t(turn) + 1);
    std::optional<uint64_t>& known = hashes[size_t(turn)];
    // The first report becomes the measure and is not counted as a comparison. The witness notes
    // its hash while the turn is run, before a client's answer to that turn can be read.
    if (!known) return known = hash, false;
    ++outcome.hashesCompared;
    outcome.hashesDifferent += *known != hash;
    return *known != hash;
  }

  void Advance() {
    if (outcome.over || !outcome.begun) return;
    if (!sinceStart.Running()) {
      // Whoever is not ready in time does not hold up the other, and receives the turns so far
      // from Ready later.
      const bool begins = (IsReady(0) && IsReady(1)) || sinceDealt.Milliseconds() > PreparationLimit;
      // The gates open once; the frames after that only wait for gateMilliseconds to pass.
      if (begins && !sinceGates.Running()) {
        TellReady(MessageType::StartGates);
        sinceGates.Start();
      }
      if (!sinceGates.Running() || sinceGates.Milliseconds() < relay.gateMilliseconds) return;
      TellReady(MessageType::StartBattle);
      // From here, turns are due by the clock: at 400 ms each, the first after 400 ms and the
      // second after 800. After a slow frame, at 1000 ms, the loop below runs both at once, so the
      // battle does not fall behind.
      sinceStart.Start();
    }
    while (sinceStart.Milliseconds() >= relay.turnMilliseconds * double(turns.size() + 1)) RunTurn();
    // An empty result still leads through End, so that clients are told and the table is closed.
    if (!outcome.result && turns.size() > MostTurns) Decided({});
    if (outcome.result) End();
  }
  bool IsReady(int player) const { return seats[size_t(player)].ready || match.players[size_t(player)].bot; }

  void RunTurn() {
    // A fresh command takes the place of the closed one, so a turn never changes after it has been
    // sent. Whatever a bot does while the witness runs this turn belongs to the next.
    turns.push_back(std::exchange(next, std::make_shared<ComboCommand>()));
    outcome.turns = int(turns.size());
    for (const Seat& seat : seats)
      if (seat.ready) SendTurn(seat, relay.datagrams);
    // Turns are still sent after the result, until End closes the table, but the witness has
    // stopped. This also keeps whenDecided to a single call.
    if (!witness || outcome.result) return;
    witness->RunTurn(*turns.back());
    // The turn has been added already, so a hash is filed under the number of turns played: the
    // state after the first turn is at 1.
    Note(outcome.turns, witness->Hash());
    if (!witness->Over()) return;
    Decided(witness->Result());
    if (relay.whenDecided) relay.whenDecided(match, *witness);
  }
  void Decided(battle::CompletionInfo result) {
    outcome.result = std::move(result);
    sinceEnd.Start();
  }

  // Does nothing without a witness, as nobody else here could tell the result. The limit is the
  // one in Advance, which also supplies the empty result when it is reached.
  void Finish() {
    while (witness && !outcome.result && turns.size() <= MostTurns) RunTurn();
  }

  // Clients are told of the end once they have reported it, or after a while. Disconnected players can return for it.
  void End() {
    // Advance calls this in every frame once there is a result, until no player is awaited or the
    // time for returning is up.
    bool awaited = false;
    for (int player = 0; player < 2; ++player) {
      Seat& seat = seats[size_t(player)];
      if (seat.client && !seat.endSent && (seat.endReported || sinceEnd.Milliseconds() > ReportLimit)) {
        seat.endSent = true;
        seat.client->Send({.messageType = MessageType::EndBattle});
      }
      // A player who is away has not been told yet and so keeps the table open, whereas a bot is
      // never waited for.
      awaited |= !seat.endSent && !match.players[size_t(player)].bot;
    }
    if (awaited && sinceEnd.Milliseconds() < relay.lateMilliseconds) return;
    outcome.over = true;
    // Only the bulky parts are released. The outcome and the secrets remain, because OutcomeOf and
    // Welcome still answer from them.
    turns = {}, hashes = {};
    witness.reset();
  }

  // TCP carries the newest turn alone, the datagram also the two before it. After turn 7 it holds
  // 5, 6 and 7, so turn 5 is lost only if three datagrams in a row are.
  void SendTurn(const Seat& seat, UdpSocket& datagrams) const {
    seat.client->Send(Turn(turns.size() - 1));
    // The address is unknown until the player's first datagram has arrived.
    if (seat.datagrams.port == 0) return;
    ByteWriter datagram;
    Codec::WriteUDPStarter(datagram, {match.guid, seat.secret});
    // The minimum keeps the unsigned subtraction from wrapping while fewer than three turns exist:
    // with one turn, it starts at 0.
    for (size_t turn = turns.size() - std::min<size_t>(turns.size(), TurnsInDatagram); turn < turns.size(); ++turn)
      Codec::WriteFrame(datagram, Turn(turn));
    datagrams.SendTo(datagram.Bytes(), seat.datagrams);
  }
};

// Datagrams use the port number that the listener got, so the listener must be declared, and
// thereby created, before them.
BattleRelayServer::BattleRelayServer(Engine& engine, uint16_t port)
    : engine(engine),
      listener(engine.Use<Network>(), port,
               [this](std::unique_ptr<TcpSocket> socket) {
                 AddClient(clients, std::make_unique<Client>(std::move(socket), this->engine.clock),
                           [](const Client& client) { return client.table != nullptr; });
               }),
      datagrams(engine.Use<Network>(), {ThisMachine, listener.Port()}) {}

BattleRelayServer::~BattleRelayServer() = default;

// Can be called again with a changed match until the battle has begun; then the match is fixed. If
// the change makes the second player a bot, the waiting one can begin at once, hence the call to
// Begin.
void BattleRelayServer::Expect(const Match& match) {
  std::unique_ptr<Table>& table = tables[match.guid];
  if (!table) table = std::make_unique<Table>(*this);
  if (table->outcome.begun) return;
  table->match = match;
  table->Begin();
}

// Welcome expects the key, bracket, match and version from here to come back, along with the
// public profile id.
std::string BattleRelayServer::TokenFor(const Match& match, int playerIndex) const {
  return Format("{0}:127.0.0.1:{1}:{2}:{3}:{4}", match.players[size_t(playerIndex)].profileKey, Port(), match.bracket,
                match.guid, match.rulesetVersion);
}

BattleRelayServer::Outcome BattleRelayServer::OutcomeOf(const std::string& matchGUID) const {
  const auto found = tables.find(matchGUID);
  if (found == tables.end()) return {};
  Outcome outcome = found->second->outcome;
  // Presence is worked out when asked, since the table does not keep it in its outcome. An unknown
  // match gives an outcome with nothing begun.
  outcome.present = {found->second->IsThere(0), found->second->IsThere(1)};
  return outcome;
}

void BattleRelayServer::Forget(const std::function<bool(const std::string& matchGUID)>& isSettled) {
  std::erase_if(tables, [&](const auto& entry) {
    const auto& [guid, table] = entry;
    // A client holds a plain pointer to its table, so a table with a seated client must stay.
    return !table->seats[0].client && !table->seats[1].client && isSettled(guid);
  });
}

bool BattleRelayServer::DropConnection(const std::string& matchGUID, int playerIndex) {
  const auto found = tables.find(matchGUID);
  Client* client = found == tables.end() ? nullptr : found->second->seats[size_t(playerIndex)].client;
  // The seat is emptied later, when Process removes dismissed clients from their tables.
  if (client) client->Dismiss();
  return client;
}

void BattleRelayServer::Process() {
  for (const auto& client : clients) {
    try {
      // The limit gives the other clients their turn even if one sends without pause; the rest
      // waits for the next frame.
      for (int i = 0; i < MostMessagesAtOnce && !client->dismissed; ++i) {
        const auto message = client->connection.Next();
        if (!message) break;
        client->sinceReceived.Start();
        Receive(*client, *message);
      }
    } catch (const std::exception& error) {
      // Whatever is thrown while reading or handling a message costs only this client the
      // connection.
      LogWarning(std::string("relay: client disconnected: ") + error.what());
      client->Dismiss();
    }
    if (!client->dismissed && client->sinceSent.Milliseconds() > KeepAliveInterval)
      client->Send({.messageType = MessageType::KeepAlive});
  }
  ReceiveDatagrams();
  for (const auto& [guid, table] : tables) table->Advance();
  std::erase_if(clients, [](const std::unique_ptr<Client>& client) {
    // Runs after the tables have advanced. A dismissed client loses its seat now but is erased
    // only when it leaves, and the seat is always freed first, so that no table keeps a pointer to
    // it.
    const bool leaves = client->connection.Gone() || client->sinceReceived.Milliseconds() > ClientTimeout;
    if (Table* table = client->table; table && (leaves || client->dismissed)) {
      client->table = nullptr;
      table->Left(client->player);
    }
    return leaves;
  });
}

bool BattleRelayServer::HasPlayers() const {
  return std::ranges::any_of(clients, [](const auto& client) { return client->table; });
}

void BattleRelayServer::FinishBattles() {
  for (const auto& [guid, table] : tables) table->Finish();
}

void BattleRelayServer::Receive(Client& client, const NetworkMessage& message) {
  client.table ? client.table->Receive(client.player, message) : Welcome(client, message);
}

void BattleRelayServer::Welcome(Client& client, const NetworkMessage& message) {
  Demand(message.messageType == MessageType::Identification, "not identified");
  for (const auto& [guid, table] : tables) {
    const Match& match = table->match;
    for (int player = 0; player < 2; ++player) {
      const Player& expected = match.players[size_t(player)];
      Table::Seat& seat = table->seats[size_t(player)];
      // The field for the second player's identification carries the device's secret here.
      const std::string& secret = message.player1Identification;
      // Bots and players without a key cannot be claimed. The first secret takes the seat, and
      // only the same one can take it again. A table that is over admits only if it has a result
      // to tell.
      if (message.player0Identification != Format("{0}:{1}:{2}:{3}:{4}", expected.profileKey, expected.publicProfileId,
                                                  match.bracket, match.guid, match.rulesetVersion) ||
          expected.bot || expected.profileKey.empty() || secret.empty() ||
          (!seat.secret.empty() && seat.secret != secret) || (table->outcome.over && !table->outcome.result))
        continue;
      if (table->outcome.over) {  // the message about the end may have been lost with the connection
        client.Send({.messageType = MessageType::EndBattle});
        return client.Dismiss();
      }
      if (seat.client) {  // the player has reconnected before the old connection was found to be lost
        // Without this, Process would call Left for the old connection and empty the seat that the
        // new one has just taken.
        seat.client->table = nullptr;
        seat.client->Dismiss();
      }
      seat.secret = secret;
      seat.client = &client;
      // No turns are sent until the client has said from which one on it needs them.
      seat.ready = false;
      client.table = table.get();
      client.player = player;
      return table->Seated(player);
    }
  }
  client.Send({.messageType = MessageType::InvalidMatch});
  client.Dismiss();
}

void BattleRelayServer::ReceiveDatagrams() {
  for (int i = 0; i < MostMessagesAtOnce; ++i) {
    EndPoint from;
    const std::string datagram = datagrams.Receive(&from);
    if (datagram.empty()) return;
    try {
      ByteReader stream(datagram);
      Codec::Starter starter;
      // A seat that nobody has taken has an empty secret, so an empty one in a datagram would
      // match it.
      if (!Codec::ReadUDPStarter(stream, starter) || starter.clientSecret.empty()) continue;
      const auto found = tables.find(starter.matchGUID);
      if (found == tables.end()) continue;
      for (int player = 0; player < 2; ++player) {
        Table::Seat& seat = found->second->seats[size_t(player)];
        if (seat.secret != starter.clientSecret) continue;
        // Taken from each datagram with the right secret, so the turns follow a player whose
        // address changes.
        seat.datagrams = from;
        while (stream.Left() > 0) {
          const NetworkMessage message = Codec::ReadFrame(stream);
          // Other frames in the datagram are read and passed over.
          if (message.messageType == MessageType::PlayerActionCommand) found->second->Act(player, message.playerAction);
        }
      }
    } catch (const std::exception& error) {
      // An error costs only this datagram; the player's TCP connection stays.
      LogWarning(std::string("relay: datagram ignored: ") + error.what());
    }
  }
}
