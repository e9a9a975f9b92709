// The game's web API, for tests and for playing at home. It answers every call of the client and changes the realm by
// its rules. It trusts no client: calls without a session, without enough gold or without the card in question are
// refused.
//
//   RealmState realm;
//   WebServer server(engine, realm);
//   WebAPIRequest::settings = server.Settings();
//   server.Process();                                             // in each frame
//   server.ReplaceAnswers("getmatchreward", {.manner = HttpServer::Manner::Never});
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "replies/server_settings.h"
#include "servers/http_server.h"
#include "servers/realm_state.h"

class WebServer {
 public:
  WebServer(Engine& engine, RealmState& realm, uint16_t port = 0);
  void Process();
  ServerSettings Settings() const;

  HttpServer::Reply Answer(const HttpServer::Request& request);  // also for callers without a connection
  bool Knows(const HttpServer::Request& request) const;          // whether there is such a call

  RealmState& realm;
  std::string status = "up", statusText;       // anything but "up": down, for the reason in the text
  std::string doorKey;                         // of a realm at home: required for logging in. Empty: not required
  const std::string replayKey = SecretGuid();  // for developers
  // Whether the social service confirms that a social id belongs to this player. Calls only name the id, which proves
  // nothing.
  std::function<bool(const Account& player, const std::string& socialId)> owns;

  struct LinkCode {
    Account* account;
    double until;
  };
  std::map<std::string, LinkCode> linkCodes;
  int wrongLinkCodes = 0;  // since the last correct one

  // For tests: the calls so far, without secrets ("GET player/levelupcard"), and false replies.
  std::vector<std::string> asked;
  // Replaces the next answers of an endpoint, named by a word of its path such as "joinbattle".
  void ReplaceAnswers(const std::string& endpoint, HttpServer::Reply reply, int times = 1);
  std::function<HttpServer::Reply(HttpServer::Reply)> changeAnswer;  // if set, changes every answer

 private:
  std::vector<std::pair<std::string, HttpServer::Reply>> replacedAnswers;
  HttpServer http;
};
