/*
 * Answers HTTP requests, one for each connection. `Process` gathers what a client has sent until
 * `Parse` finds a whole request or nonsense, stores a reply, and sends it when its time has come.
 * After that only the sending half is closed, and the client is dropped when the other side has
 * closed too or when it lingers. The reply's manner decides whether it is sent properly, damaged
 * or not at all.
 */
#include "servers/http_server.h"

#include <algorithm>
#include <charconv>
#include <optional>

#include "core/json.h"
#include "core/letters.h"
#include "core/log.h"
#include "core/split.h"
#include "engine/time/clock.h"
#include "servers/connection.h"

namespace {

constexpr size_t LongestHead = 64 << 10, LongestBody = 256 << 10, MostFields = 100;
constexpr double MostSecondsToAsk = 20, MostSecondsToLeave = 20;

std::optional<int> HexDigit(char letter) {
  if (letter >= '0' && letter <= '9') return letter - '0';
  if ((letter | 32) >= 'a' && (letter | 32) <= 'f') return (letter | 32) - 'a' + 10;
  return {};
}

// An escape that is cut short or lacks two hex digits stays as it is: "%41" becomes "A", but "%4"
// and "%zz" remain.
std::string Unescaped(std::string_view text, bool plusIsBlank) {
  std::string out;
  for (size_t i = 0; i < text.size(); ++i) {
    const auto high = text[i] == '%' && i + 2 < text.size() ? HexDigit(text[i + 1]) : std::nullopt;
    const auto low = high ? HexDigit(text[i + 2]) : std::nullopt;
    if (low) {
      out += char(*high * 16 + *low);
      i += 2;
    } else {
      out += plusIsBlank && text[i] == '+' ? ' ' : text[i];
    }
  }
  return out;
}

// Anything saved or sent to others is written as JSON, which would be unreadable if it contained invalid characters.
bool IsText(const std::string& text) {
  Json read;
  std::string problem;
  return Json::Read(Json(text).Write(), read, problem);
}

std::string Written(const HttpServer::Reply& reply) {
  if (reply.manner == HttpServer::Manner::Garbage) return "\x01\x02 this is no HTTP\r\n\r\n" + reply.body;
  const std::string text =
      "HTTP/1.1 " + std::to_string(reply.status) + (reply.status < 400 ? " OK" : " Refused") +
      "\r\nContent-Type: application/json\r\nContent-Length: " + std::to_string(reply.body.size()) +
      (reply.encoding.empty() ? "" : "\r\nContent-Encoding: " + reply.encoding) + "\r\nConnection: close\r\n\r\n" +
      reply.body;
  // `Content-Length` still names the full size: of a body of 5 bytes, 3 are cut off and 2 are
  // sent.
  if (reply.manner == HttpServer::Manner::Half) return text.substr(0, text.size() - (reply.body.size() + 1) / 2);
  return reply.manner == HttpServer::Manner::Twice ? text + text : text;
}

}  // namespace

struct HttpServer::Client {
  std::unique_ptr<TcpSocket> socket;
  std::string received;
  std::optional<Reply> reply;
  double since = SecondsSinceStart();  // when it connected, or was last answered
  double due = 0;
  bool answered = false;

  // `since` does not move while a request trickles in, so it must be complete within 20 seconds of
  // connecting. A client whose reply is still held back does not linger by this rule.
  bool Lingers(double now) const {
    return (!reply && now > since + MostSecondsToAsk) || (answered && now > since + MostSecondsToLeave);
  }
};

const std::string& HttpServer::Request::Field(std::string_view name) const {
  static const std::string nothing;
  for (const auto& [key, value] : form)
    if (key == name) return value;
  return nothing;
}

HttpServer::HttpServer(Engine& engine, uint16_t port, Answer answer)
    : answer(std::move(answer)), listener(engine.Use<Network>(), port, [this](std::unique_ptr<TcpSocket> socket) {
        auto client = std::make_unique<Client>();
        client->socket = std::move(socket);
        // The last argument marks clients that have asked but are not answered yet.
        AddClient(clients, std::move(client), [](const Client& one) { return one.reply && !one.answered; });
      }) {}
// Defined here because `Client` is incomplete in the header, where its destructor could not be
// called.
HttpServer::~HttpServer() = default;

std::string HttpServer::Address() const { return "http://127.0.0.1:" + std::to_string(listener.Port()) + "/"; }

// `out` and `length` are set only for a whole request.
HttpServer::Found HttpServer::Parse(std::string_view text, Request& out, size_t& length) {
  const size_t end = text.find("\r\n\r\n");
  if (end == text.npos) return text.size() > LongestHead ? Found::Nonsense : Found::Part;
  if (end > LongestHead) return Found::Nonsense;
  const auto lines = Split(text.substr(0, end), '\n');
  const auto words = Split(lines[0].substr(0, lines[0].find('\r')), ' ');
  if (words.size() != 3 || !words[1].starts_with('/') || !words[2].starts_with("HTTP/1.")) return Found::Nonsense;

  size_t body = 0;
  for (const std::string_view line : lines) {
    const size_t colon = line.find(':');
    if (colon == line.npos || !SameIgnoringCase(line.substr(0, colon), "Content-Length")) continue;
    // The line may still end in "\r", where `from_chars` stops. A missing, negative or too large
    // number makes the request nonsense.
    const std::string_view number = line.substr(std::min(line.find_first_not_of(' ', colon + 1), line.size()));
    const auto read = std::from_chars(number.data(), number.data() + number.size(), body);
    if (read.ec != std::errc() || body > LongestBody) return Found::Nonsense;
  }
  if (text.size() < end + 4 + body) return Found::Part;
  length = end + 4 + body;
  const std::string_view form = text.substr(end + 4, body);
  const auto fields = Split(form, '&');
  if (fields.size() > MostFields || !IsText(Unescaped(words[1], false)) || !IsText(Unescaped(form, true)))
    return Found::Nonsense;

  out = {.method = std::string(words[0]), .target = std::string(words[1])};
  // Split before unescaping, so that an escaped "/" stays within its segment: "/a%2Fb/c?x=1" gives
  // "a/b" and "c".
  for (const std::string_view segment : Split(words[1].substr(1, words[1].find('?') - 1), '/'))
    out.path.push_back(Unescaped(segment, false));
  if (body > 0)
    for (const std::string_view field : fields) {
      // Without "=" the whole field is the name and its value is empty; "a=b=c" is "a" with the
      // value "b=c".
      const size_t sign = std::min(field.find('='), field.size());
      out.form.emplace_back(Unescaped(field.substr(0, sign), true),
                            Unescaped(field.substr(std::min(sign + 1, field.size())), true));
    }
  return Found::Whole;
}

void HttpServer::Process() {
  for (size_t i = 0; i < clients.size(); ++i) {
    Client& client = *clients[i];
    if (!client.reply) {
      if (client.socket->Waiting() == 0) continue;
      client.received += client.socket->ReceiveAll();
      Request request;
      size_t length = 0;
      const Found found = Parse(client.received, request, length);
      if (found == Found::Part) continue;
      // Stays 500 unless the answer function returns a reply.
      client.reply = Reply{.status = found == Found::Whole ? 500 : 400};
      if (found == Found::Whole) Guard("an answer", [&] { client.reply = answer(request); });
      client.due = SecondsSinceStart() + client.reply->afterSeconds;
    }
    if (client.answered || client.reply->manner == Manner::Never || SecondsSinceStart() < client.due) continue;
    client.socket->Send(Written(*client.reply));
    // The receiving half stays open, so that the other side can read everything and close first.
    client.socket->CloseSending();
    client.answered = true;
    client.since = SecondsSinceStart();
  }
  const double now = SecondsSinceStart();
  // Removed after the loop, whose indices would otherwise shift.
  std::erase_if(clients, [&](const auto& client) { return client->socket->PeerClosed() || client->Lingers(now); });
}
