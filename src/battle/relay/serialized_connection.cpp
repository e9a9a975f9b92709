/*
 * Runs each connection attempt as a Link that works on the network thread, while the owner posts
 * actions to it and collects its news. Incoming bytes go from Receive to ReadFrames, which decodes
 * them into `news`; ProcessMessages takes the whole batch at once and raises the events. Outgoing
 * messages are encoded on the owner's thread and posted as finished frames. Failures and closings
 * go through End, and the owner learns of them in ProcessMessages.
 */
#include "battle/relay/serialized_connection.h"

#include <deque>
#include <mutex>

#include "battle/relay/network_message.h"

namespace {

constexpr double ConnectSeconds = 600;     // in seconds; the operating system gives up much earlier
constexpr size_t MostUnhandled = 4 << 20;  // in bytes; while this much is waiting for the owner, nothing more is read
constexpr size_t MostUnsent = 1 << 20;     // in bytes; if the peer falls this far behind, the connection is closed
constexpr const char* PeerIsGone = "Zero bytes transferred, connection must have closed";

}  // namespace

// Only `news` is shared between the threads. All other fields belong to the network thread.
template <class Message>
struct SerializedConnection<Message>::Link : std::enable_shared_from_this<Link> {
  struct News {
    bool connected = false, ended = false, neverConnected = false;
    EndPoint local, remote;
    std::deque<Message> messages;
    size_t size = 0;
    std::string error;
  };

  Link(std::shared_ptr<ISerializer<Message>> serializer, size_t bufferSize, bool noDelay)
      : serializer(std::move(serializer)), noDelay(noDelay), received(bufferSize, '\0') {}

  std::mutex lock;
  News news;

  const std::shared_ptr<ISerializer<Message>> serializer;
  const bool noDelay;
  std::vector<EndPoint> addresses;
  std::unique_ptr<TcpSocket> socket;
  std::string received;  // has room for the longest frame
  size_t held = 0;
  bool connected = false, ended = false;

  News TakeNews() {
    std::lock_guard hold(lock);
    return std::exchange(news, {});
  }

  // Only the first reason counts; later calls change nothing. Messages already in `news` stay
  // there, so the owner can still get them before the error.
  void End(const std::string& why, bool neverConnected = false) {
    if (ended) return;
    ended = true;
    socket.reset();
    std::lock_guard hold(lock);
    news.ended = true;
    news.neverConnected = neverConnected;
    news.error = why;
  }

  void Begin(Network& network, const std::string& host, uint16_t port) {
    // The callback shares ownership, so the link outlives a Dispose that comes before the answer.
    // `ended` stops an attempt that was closed meanwhile.
    network.Resolve(host, port, [self = this->shared_from_this(), &network, host](auto found, const std::string& why) {
      if (self->ended) return;
      if (!why.empty()) return self->End("Unable to resolve host address: " + why);
      if (found.empty()) return self->End("No addresses found for host: " + host);
      self->addresses = std::move(found);
      self->Try(network, 0);
    });
  }

  void Try(Network& network, size_t index) {
    socket = std::make_unique<TcpSocket>(network);
    socket->SetNoDelay(noDelay);
    socket->Connect(addresses[index], ConnectSeconds, [self = this->shared_from_this(), &network, index] {
      if (self->ended) return;
      if (self->socket->Now() == TcpSocket::State::Open) return self->Connected();
      if (index + 1 < self->addresses.size()) return self->Try(network, index + 1);
      self->End(self->socket->Problem(), true);
    });
  }

  void Connected() {
    connected = true;
    {
      std::lock_guard hold(lock);
      news.connected = true;
      news.local = socket->Local();
      news.remote = socket->Remote();
    }
    // The link owns the socket, so a strong pointer in this callback would form a cycle that lasts
    // until End resets the socket.
    socket->WhenChanged([weak = this->weak_from_this()] {
      if (const auto self = weak.lock()) self->Receive();
    });
    Receive();
  }

  void Receive() {
    while (!ended && connected) {
      {
        std::lock_guard hold(lock);
        if (news.size > MostUnhandled) return;  // ProcessMessages continues once the owner has handled these
      }
      const size_t count = socket->Receive(received.data() + held, received.size() - held);
      held += count;
      if (count > 0)
        ReadFrames();
      else if (socket->PeerClosed())
        return End(PeerIsGone);
      else if (socket->Now() == TcpSocket::State::Closed)
        return End("Socket error: " + socket->Problem());
      else
        return;
    }
  }

  // Example: 700 bytes are held, made of two frames of 300 bytes and the first 100 bytes of a
  // third. Two messages are decoded, the last 100 bytes move to the front and `held` becomes 100,
  // so the next read continues the third frame.
  void ReadFrames() {
    std::string_view left(received.data(), held), frame;
    for (;;) {
      const FrameFound found = FindFrame(*serializer, left, received.size(), frame);
      if (found == FrameFound::TooLong) return End(PeerIsGone);
      if (found == FrameFound::Part) break;
      try {
        ByteReader stream(frame);
        if (auto message = serializer->DeserializeWithLengthPrefix(stream)) {
          std::lock_guard hold(lock);
          news.messages.push_back(std::move(*message));
          // The size of the decoded message counts too, so that many tiny frames also reach the
          // limit, not just large ones.
          news.size += frame.size() + sizeof(Message);
        }
      } catch (const std::exception& error) {
        return End(std::string("Serialization error reading message: ") + error.what());
      }
      left.remove_prefix(frame.size());
    }
    std::copy(left.begin(), left.end(), received.begin());
    held = left.size();
  }

  void Send(const std::string& frame) {
    if (!connected || ended) return;
    if (socket->Unsent() > MostUnsent) return End("Send Socket Error: the peer has stopped receiving");
    socket->Send(frame);
  }
};

template <class Message>
SerializedConnection<Message>::SerializedConnection(NetworkThread& worker,
                                                    std::shared_ptr<ISerializer<Message>> serializer)
    : worker(worker), serializer(std::move(serializer)) {}

template <class Message>
template <class Action>
void SerializedConnection<Message>::OnWorker(Action action) {
  // The action keeps the link that was current at the call, so it never reaches a later attempt,
  // and the link stays alive until the action has run.
  if (link) worker.Post([link = link, action = std::move(action)](Network& network) { action(*link, network); });
}

template <class Message>
bool SerializedConnection<Message>::Connect() {
  if (link) return false;
  link = std::make_shared<Link>(serializer, bufferSize, tcpNoDelay);
  OnWorker(
      [host = serverAddress, port = serverPort](Link& link, Network& network) { link.Begin(network, host, port); });
  return true;
}

template <class Message>
void SerializedConnection<Message>::ProcessMessages() {
  const auto current = link;  // a handler may end this attempt or start another
  if (!current) return;
  const typename Link::News news = current->TakeNews();
  // Receive pauses on this same test, so a paused link is always woken here, after its news has
  // been taken.
  if (news.size > MostUnhandled) OnWorker([](Link& link, Network&) { link.Receive(); });
  if (news.connected) {
    connected = true;
    local = news.local;
    remote = news.remote;
    onConnectionComplete.Raise();
  }
  for (const Message& message : news.messages) {
    // A handler that called Dispose, or began a new attempt, ends the delivery: the rest of this
    // batch is dropped.
    if (link != current) return;
    onReadMessage.Raise(message);
  }
  if (link != current || !news.ended) return;
  // Cleared before the events, so a handler can call Connect at once. If it does so in
  // onConnectionError, `link` is set again and onConnectionFailed is skipped for the old attempt.
  link.reset();
  connected = false;
  onConnectionError.Raise(news.error);
  if (news.neverConnected && !link) onConnectionFailed.Raise();
}

template <class Message>
void SerializedConnection<Message>::WriteMessage(const Message& message) {
  if (!connected) return;
  std::string problem;
  try {
    ByteWriter stream(bufferSize);
    serializer->SerializeWithLengthPrefix(stream, message);
    return OnWorker([frame = stream.Bytes()](Link& link, Network&) { link.Send(frame); });
  } catch (const RoomIsFull&) {
    problem = "Unable to serialize outgoing message, must be too big for the communication buffer";
  } catch (const std::exception& error) {
    problem = error.what();
  }
  OnWorker([problem](Link& link, Network&) { link.End(problem); });
}

template <class Message>
void SerializedConnection<Message>::Disconnect() {
  // `link.connected` is read on the network thread, where it is current; the owner's own flag lags
  // behind until ProcessMessages.
  OnWorker([](Link& link, Network&) { link.End(PeerIsGone, !link.connected); });
}

template <class Message>
void SerializedConnection<Message>::ShutdownSend() {
  OnWorker([](Link& link, Network&) {
    if (link.socket) link.socket->CloseSending();
  });
}

template <class Message>
void SerializedConnection<Message>::Dispose() {
  // This must come before the reset, because OnWorker does nothing without a link.
  Disconnect();
  link.reset();
  connected = false;
}

// The template bodies are in this file, so another message type needs its own line here.
template class SerializedConnection<NetworkMessage>;
