// The game's web API, for tests and for playing at home. It keeps players, clans and matches, and answers every call of
// the client by the rules in assets/rules. It trusts no client: calls without a session, without enough gold or without
// the card in question are refused.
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

#include "battle/session/battle_log.h"
#include "core/random.h"
#include "replies/reward_payloads.h"
#include "replies/server_settings.h"
#include "servers/calendar.h"
#include "servers/http_server.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/challenge_rules.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/clan_message.h"
#include "shared_data/rules/meta_ruleset.h"

class WebServer {
 public:
  // The part of an account that is saved.
  struct Kept {
    std::shared_ptr<Player> player;
    std::set<std::string> devices;
    std::set<std::string> socialIds;  // "FB77"
    std::set<std::string> given;      // rewards that a player gets only once, such as the tutorial's gems
    std::vector<ServerStatTranslation> lastSeason;

    static constexpr auto Fields = FieldList(Field("player", &Kept::player), Field("devices", &Kept::devices),
                                             Field("socialIds", &Kept::socialIds), Field("given", &Kept::given),
                                             Field("lastSeason", &Kept::lastSeason));
  };
  struct Account : Kept {
    bool bot = false;
    std::string sessionToken, sessionDevice, language;
    double heard = 0;        // when, since the start
    std::string profileKey;  // identifies the player to the relay
    std::string matchGUID;   // of a battle that may still run
    bool outdated = false;   // the client must fetch the player's record again
  };
  struct Match {
    std::string bracket;
    std::vector<Account*> players;
    std::map<std::string, int> runes;                          // by public profile id
    std::array<PlayerProfile, 2> profiles;                     // as they are in this battle, once both are there
    std::map<std::string, PlayerBattleRewardPayload> rewards;  // by public profile id, once the battle is decided
    double since = SecondsSinceStart();                        // a player is waiting
    void Join(Account& other) { players.push_back(&other), since = SecondsSinceStart(); }
  };

  explicit WebServer(Engine& engine, uint16_t port = 0);
  ~WebServer();
  void Process();
  ServerSettings Settings() const;

  // Replaces the next answers of an endpoint, named by a word of its path such as "joinbattle".
  void Spoil(const std::string& endpoint, HttpServer::Reply reply, int times = 1);
  std::function<HttpServer::Reply(HttpServer::Reply)> spoils;  // if set, changes every answer

  // Connects a match to the relay: returns the token for a player who joins it. Without this function there are no
  // matches.
  std::function<std::string(const Account& player, const Match& match, const std::string& guid)> relayToken;
  std::function<bool(const std::string& guid)> hasBegun = [](auto&) { return false; };  // both have connected
  std::function<bool(const std::string& guid)> isOver = [](auto&) { return false; };  // or the waiting player has left
  std::function<std::string(const Account& player)> chatToken;                        // "clan:host:port:chat"
  // Whether the social service confirms that a social id belongs to this player. Calls only name the id, which proves
  // nothing.
  std::function<bool(const Account& player, const std::string& socialId)> owns;
  bool teaches = false;                        // newcomers begin with the tutorial
  std::function<void()> beforeAnswer = [] {};  // called before the answer to a call that may have changed something

  // The battle of a match: the players as they are now, and the result for both.
  int BoostedCardOf(const Match& match) const;
  battle::BattleLog Begin(const std::string& guid);
  void Settle(const std::string& guid, battle::BattleLog log);

  // The server's data, open to tests.
  std::map<std::string, std::unique_ptr<Account>> accounts;  // by public profile id
  std::map<std::string, Clan> clans;
  std::map<std::string, Match> matches;                     // by match GUID
  std::map<std::string, ClanMessage> donationRequests;      // by the message id in the chat
  std::function<void(const ClanMessage& request)> donated;  // after each donation
  std::function<void(const Account& member)> joined;        // a clan
  std::function<void(const Account& member)> written;       // who got a letter from outside the clan
  std::vector<battle::BattleLog> battleLogs;                // the latest ones, oldest first
  std::string status = "up", statusText;                    // anything but "up": down, and why
  Calendar calendar;                                        // the card of the day, the season
  double seasonDays = 0;                                    // as the rules say
  void StartSeasons(double days);                           // of this length; without this there is only one
  std::vector<std::string> asked;                           // calls so far, without secrets: "GET player/levelupcard"
  Random random;

  struct LinkCode {
    Account* account;
    double until;
  };
  std::map<std::string, LinkCode> linkCodes;
  int wrongLinkCodes = 0;  // since one was right

  struct Rules {
    std::string text, hash;
  };
  Rules metaText, battleText, challengeText, hintsText;
  MetaRuleset meta;
  BattleRuleset battle;
  ChallengesRuleset challenges;

  // Creates a player if needed. At home each window has a seat of its own, by which its player is recognised if the
  // device has lost its identity.
  Account& AccountOf(const std::string& deviceID, const std::string& seat = "");
  static constexpr const char* FirstSeat = "seat 1";
  const std::string replayKey = SecretGuid();  // for developers
  std::string doorKey;                         // of a realm at home: required for logging in. Empty: not required
  Account& Add(std::shared_ptr<Player> player);
  std::shared_ptr<Player> NewPlayer();
  Account* InSession(const std::string& sessionToken);
  Account* Find(const std::string& publicProfileId);
  bool IsOnline(const Account& account) const;
  const Match* FightOf(const Account& account) const;  // only with an opponent, and while it is not decided

  // Gives a player the contents of a chest. Cards that the player must choose from wait in the record.
  ChestReward FillChest(int chestId, int tier, Player& player);
  // The tiers say how much there is, and how many of the cards are rare.
  ChestReward FillChest(const ChestContentsRarityRule& rule, int amountTier, int shareTier, Player& player);
  // Rewards that do not come from a chest; they are added to the reply.
  struct Gift {
    int gold = 0, gems = 0, dust = 0, runePoints = 0, experience = 0;
    std::vector<std::pair<int, int>> chests = {}, cards = {};  // id and tier, id and number
  };
  void Give(const Gift& gift, Player& player, GenericRewardPayload& reply);
  // Counts progress towards three goals of the same kind, of which this is the first; the reply reports them.
  void CountForGoals(Player& player, AchievementId first, int progress, std::vector<AchievementReportPayload>& told);
  struct Thanks {
    int cards = 0, gold = 0, experience = 0;
  };
  Thanks Donate(ClanMessage& request, Account& giver, int count);
  void StartClanWeek(Clan& clan);                            // if it is time
  void ShareClanRunes(Player& player) const;                 // a player knows the runes of their own clan only
  void CountScore(Clan& clan);                               // the sum of its members' points
  static bool Take(const ClanOptions& options, Clan& clan);  // false: not allowed, nothing changes
  void StartDay(Account& account);                           // whatever a new day brings
  std::vector<Json> Board(bool ofClans) const;               // best first
  PlayerProfile ProfileOf(const Account& account) const;     // as others see the player

  bool Knows(const HttpServer::Request& request) const;          // whether there is such a call
  HttpServer::Reply Answer(const HttpServer::Request& request);  // also for callers without a connection

 private:
  void TurnSeason();
  void TellSeason();  // in the rules

  DateTime latest;  // that the clock has shown, as it may be set back
  struct ClanWeek {
    DateTime end;
    OrNull<std::map<std::string, int>> shields;
  };
  std::map<std::string, ClanWeek> formerWeeks;  // by clan

  std::vector<std::pair<std::string, HttpServer::Reply>> spoilt;
  HttpServer http;
};
