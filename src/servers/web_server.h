// Stands in for the game's web API, for tests and for play without one. It keeps the players it has met, clans and
// matches, answers every call of the client by the rules in assets/rules, and believes nobody: who has no session, not
// enough gold or no such card is refused.
//
//   WebServer server(engine);
//   WebAPIRequest::settings = server.Settings();
//   server.Process();                                             // in each frame
//   server.Spoil("getmatchreward", {.manner = HttpServer::Manner::Never});
#pragma once

#include <array>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/random.h"
#include "servers/http_server.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/challenge_rules.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/clan_message.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/server_paths.h"

class WebServer {
 public:
  struct Account {
    std::shared_ptr<Player> player;
    std::set<std::string> devices;
    std::string sessionToken, sessionDevice;
    std::string profileKey;           // by which the relay knows him
    std::string matchGUID;            // of a battle that may still run
    std::set<std::string> socialIds;  // "FB77"
  };
  struct Match {
    std::string bracket, token;
    std::vector<Account*> players;
    std::set<std::string> rewarded;  // by public profile id
    int winner = -1;                 // index of the player, if somebody has told
  };

  explicit WebServer(Engine& engine, uint16_t port = 0);
  ~WebServer();
  void Process() { http.Process(); }
  ServerSettings Settings() const;

  // The next answers to an endpoint, by a word of its path such as "joinbattle", are these instead.
  void Spoil(const std::string& endpoint, HttpServer::Reply reply, int times = 1);

  // How a match gets its relay: the token for a player who comes to it. Without one there are no matches.
  std::function<std::string(const Account& player, const Match& match, const std::string& guid)> relayToken;
  std::function<bool(const std::string& guid)> isOver = [](auto&) { return false; };  // or whoever waited has left
  std::function<int(const std::string& guid)> winnerOf;                               // -1: nobody
  std::function<int(const std::string& guid, int player)> destructionPointsOf;        // what he has brought down
  std::function<std::string(const Account& player)> chatToken;                        // "clan:host:port:chat"
  // Whether the social service vouches that a social id is this player's. Calls only name it, and a name proves
  // nothing.
  std::function<bool(const Account& player, const std::string& socialId)> owns;

  // The world, open to tests.
  std::map<std::string, std::unique_ptr<Account>> accounts;  // by public profile id
  std::map<std::string, Clan> clans;
  std::map<std::string, Match> matches;  // by match GUID
  std::map<std::string, Account*> linkCodes;
  std::map<std::string, ClanMessage> donationRequests;      // by message id, as the chat has them
  std::function<void(const ClanMessage& request)> donated;  // after each donation
  std::map<std::string, std::string> battleLogs;            // documents by match GUID
  std::string status = "up", statusText;                    // anything else: down, and why
  int cardOfTheDay = 14;
  std::vector<std::string> asked;  // "GET player/levelupcard", without what must stay secret
  Random random;

  struct Rules {
    std::string text, hash;
  };
  Rules metaText, battleText, challengeText, hintsText;
  MetaRuleset meta;
  BattleRuleset battle;
  ChallengesRuleset challenges;

  Account& AccountOf(const std::string& deviceID);  // a new player, if need be
  Account* InSession(const std::string& sessionToken);
  Account* Find(const std::string& publicProfileId);
  const Match* FightOf(const Account& account) const;  // with an opponent, and not over yet
  ChestReward FillChest(int chestId, int tier, Player& player);

  bool Knows(const HttpServer::Request& request) const;  // whether there is such a call at all

 private:
  HttpServer::Reply Answer(const HttpServer::Request& request);

  std::vector<std::pair<std::string, HttpServer::Reply>> spoilt;
  HttpServer http;
};
