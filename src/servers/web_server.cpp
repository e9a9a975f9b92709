/*
 * Maps each HTTP request of the game client to a handler in one of the endpoint tables and turns
 * the handler's result into a reply. A request enters through Answer: a planted reply wins, else
 * the path picks an endpoint, its token is turned into an account, the handler runs and the realm
 * is saved. Handlers turn a call down by throwing Refused, which becomes an error reply here.
 * Process has to run regularly, as it drives both the realm's clock and the listener.
 */
#include "servers/web_server.h"

#include <algorithm>

#include "core/log.h"
#include "servers/days.h"
#include "servers/web_endpoint.h"

namespace {

// "player/$/openchest/*" against {"api", "player", "x", "openchest", "1"}.
bool Fits(std::string_view pattern, const std::vector<std::string>& path, std::string& token,
          std::vector<std::string>& arguments) {
  // The word "api" is optional: api/player/x/ping and player/x/ping both fit "player/$/ping".
  size_t segment = path[0] == "api" ? 1 : 0;
  arguments.clear();
  for (size_t begin = 0; begin <= pattern.size(); ++segment) {
    // The last word has no slash after it, so end becomes the pattern's size: for "authenticate"
    // that is 12, begin becomes 13 and the loop ends.
    const size_t end = std::min(pattern.find('/', begin), pattern.size());
    const std::string_view wanted = pattern.substr(begin, end - begin);
    if (segment >= path.size()) return false;
    if (wanted == "$")
      token = path[segment];
    else if (wanted == "*")
      arguments.push_back(path[segment]);
    else if (wanted != path[segment])
      return false;
    begin = end + 1;
  }
  return segment == path.size();
}

const WebEndpoint* FindEndpoint(const HttpServer::Request& request, std::string& token,
                                std::vector<std::string>& arguments) {
  // The first fit wins. A failed try can leave its token behind, but the token is read only for
  // patterns with a "$", and those set it again.
  for (const auto* family : {&SessionEndpoints, &BattleEndpoints, &ClanEndpoints, &CollectionEndpoints, &ChestEndpoints,
                             &ShopEndpoints, &OfferEndpoints, &LessonEndpoints, &WorldEndpoints})
    for (const WebEndpoint& endpoint : *family)
      if (request.method == endpoint.method && Fits(endpoint.path, request.path, token, arguments)) return &endpoint;
  return nullptr;
}

}  // namespace

// The callback uses the other members, so http is declared last: built after them and destroyed
// before them. Direct callers of Answer bypass changeAnswer.
WebServer::WebServer(Engine& engine, RealmState& realm, uint16_t port)
    : realm(realm), http(engine, port, [this](const HttpServer::Request& request) {
        return changeAnswer ? changeAnswer(Answer(request)) : Answer(request);
      }) {}

ServerSettings WebServer::Settings() const {
  return {.APIUrl = http.Address() + "api/",
          .statusUrl = http.Address() + "status.json",
          .newsUrl = http.Address() + "news.json",
          .replayKey = replayKey,
          .doorKey = doorKey};
}

void WebServer::ReplaceAnswers(const std::string& endpoint, HttpServer::Reply reply, int times) {
  for (; times > 0; --times) replacedAnswers.emplace_back(endpoint, reply);
}

void WebServer::Process() {
  KeepTime(realm);
  http.Process();
}

HttpServer::Reply WebServer::Answer(const HttpServer::Request& request) {
  // The oldest entry that names a word of the path is used up. The handler does not run then, so
  // the realm stays as it was.
  for (auto bad = replacedAnswers.begin(); bad != replacedAnswers.end(); ++bad)
    if (std::find(request.path.begin(), request.path.end(), bad->first) != request.path.end()) {
      const HttpServer::Reply reply = bad->second;
      replacedAnswers.erase(bad);
      return reply;
    }
  WebCallToServer call{.server = *this, .realm = realm, .request = request};
  std::string token;
  const WebEndpoint* endpoint = FindEndpoint(request, token, call.arguments);
  if (!endpoint) return {.status = 404};
  constexpr size_t MostRemembered = 1000;
  // At 1000 entries the oldest 500 go, so positions in the list shift.
  if (asked.size() >= MostRemembered) asked.erase(asked.begin(), asked.begin() + MostRemembered / 2);
  asked.push_back(request.method + " " + endpoint->path);
  const bool needsSession = std::string_view(endpoint->path).find('$') != std::string_view::npos;
  if (needsSession && !(call.account = realm.InSession(token))) return {.status = 401, .body = "\"no session\""};
  if (call.account) call.account->lastCall = SecondsSinceStart();
  try {
    const std::string answer = endpoint->answer(call);
    // Calls with a session can change the realm even by GET. A refusal skips the save.
    if (needsSession || request.method == "POST") realm.save();
    return {.body = answer};
  } catch (const Refused& refused) {
    LogInfo(std::string("refused: ") + endpoint->path + ": " + refused.what());
    if (call.account) call.account->outdated = true;  // otherwise the client would not have asked
    if (refused.status == 200) return {.body = WriteJson(GenericResultPayload{.ErrorMessage = {refused.what()}})};
    return {.status = refused.status, .body = WriteJson(std::string(refused.what()))};
  }
}

bool WebServer::Knows(const HttpServer::Request& request) const {
  std::string token;
  std::vector<std::string> arguments;
  return FindEndpoint(request, token, arguments) != nullptr;
}
