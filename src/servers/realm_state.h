// The state of a realm: its players, clans and matches, the calendar, and the rules they all follow. The servers share
// it. It knows nothing of connections; functions beside it change it by subject: chests.h, clans.h, days.h, matches.h.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "battle/session/battle_log.h"
#include "core/random.h"
#include "engine/time/clock.h"
#include "replies/reward_payloads.h"
#include "servers/calendar.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/challenge_rules.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/clan_message.h"
#include "shared_data/rules/meta_ruleset.h"

// A day that has begun for a player, who has then come this many days in a row before it.
struct BegunDay {
  DateTime day;
  int daysBefore = 0;
  static constexpr auto Fields = FieldList(Field("day", &BegunDay::day), Field("daysBefore", &BegunDay::daysBefore));
};

// The part of an account that is saved.
struct SavedAccount {
  std::shared_ptr<Player> player;
  std::set<std::string> devices;
  std::set<std::string> socialIds;  // "FB77"
  std::set<std::string> given;      // rewards that a player gets only once, such as the tutorial's gems
  std::vector<ServerStatTranslation> lastSeason;
  std::vector<BegunDay> days;  // the latest ones, in the order in which they began

  static constexpr auto Fields =
      FieldList(Field("player", &SavedAccount::player), Field("devices", &SavedAccount::devices),
                Field("socialIds", &SavedAccount::socialIds), Field("given", &SavedAccount::given),
                Field("lastSeason", &SavedAccount::lastSeason), Field("days", &SavedAccount::days));
};

struct Account : SavedAccount {
  bool bot = false;
  std::string sessionToken, sessionDevice, language;
  double lastCall = 0;           // the time of the latest call, in seconds since the start
  std::string profileKey;        // identifies the player to the relay
  std::string matchGUID;         // of a battle that may still run
  bool outdated = false;         // the client must fetch the player's record again
  bool missedSeasonEnd = false;  // the client still shows last season's runes and prices

  bool IsOnline() const;
};

struct Match {
  std::string bracket;
  std::vector<Account*> players;
  std::map<std::string, int> runes;                          // by public profile id
  std::array<PlayerProfile, 2> profiles;                     // as they were when the battle began
  std::map<std::string, PlayerBattleRewardPayload> rewards;  // by public profile id, once the battle is decided
  double since = SecondsSinceStart();                        // when the latest player joined

  void Join(Account& other) { players.push_back(&other), since = SecondsSinceStart(); }
};

struct RealmState {
  RealmState();  // by the rules in assets/rules

  std::map<std::string, std::unique_ptr<Account>> accounts;  // by public profile id
  std::map<std::string, Clan> clans;
  std::map<std::string, Match> matches;                 // by match GUID
  std::map<std::string, ClanMessage> donationRequests;  // by the message id in the chat
  std::vector<battle::BattleLog> battleLogs;            // the latest ones, oldest first
  Calendar calendar;                                    // the card of the day, the season
  Random random;
  bool teaches = false;  // newcomers begin with the tutorial

  // The rules, as clients fetch them and as the servers use them.
  struct Document {
    std::string text, hash;
  };
  Document metaText, battleText, challengeText, hintsText;
  MetaRuleset meta;
  BattleRuleset battle;
  ChallengesRuleset challenges;
  void RenewChallenges();  // on each day: those that have ended come back a year later
  double seasonDays = 0;  // as the rules say

  Account* Find(const std::string& publicProfileId);
  Account* InSession(const std::string& sessionToken);  // null: no such session
  // Creates a player if needed. At home each window has a seat of its own, by which its player is recognised if the
  // device has lost its identity.
  Account& AccountOf(const std::string& deviceID, const std::string& seat = "");
  static constexpr const char* FirstSeat = "seat 1";
  Account& Add(std::shared_ptr<Player> player);
  std::shared_ptr<Player> NewPlayer();
  PlayerProfile ProfileOf(const Account& account) const;  // as others see the player
  std::vector<Json> Board(bool ofClans) const;            // best first

  // Set by `Introduce` (matchmaking.h): the token with which a player joins a match, and how far a match has come.
  // Without it there are no matches.
  std::function<std::string(const Account& player, const Match& match, const std::string& guid)> relayToken;
  std::function<bool(const std::string& guid)> hasBegun = [](auto&) { return false; };  // both have connected
  std::function<bool(const std::string& guid)> isOver = [](auto&) { return false; };  // or the waiting player has left

  // Set by the clans' chat: the token "clan:host:port:chat" for a member, and events that members are told of.
  std::function<std::string(const Account& member)> chatToken;
  std::function<void(const ClanMessage& request)> donated = [](auto&) {};
  std::function<void(const Account& member)> joined = [](auto&) {};
  std::function<void(const Account& member)> letterArrived = [](auto&) {};  // from outside the clan

  std::map<std::string, std::set<std::string>> turnedAway;  // by clan: townsfolk who do not ask to join it again

  // Cards that one of the townsfolk has given to players. The rest of what they do follows from the date.
  struct Gifts {
    int all = 0, thisWeek = 0;
    DateTime weekEnd;
    static constexpr auto Fields =
        FieldList(Field("all", &Gifts::all), Field("thisWeek", &Gifts::thisWeek), Field("weekEnd", &Gifts::weekEnd));
  };
  std::map<std::string, Gifts> gifts;  // by public profile id

  std::function<void()> save = [] {};  // called before anyone is told of a change

  // If the clock is set back, the previous day and week continue (days.h, clans.h).
  DateTime latest;  // time seen so far
  struct ClanWeek {
    DateTime end;
    OrNull<std::map<std::string, int>> shields;
    static constexpr auto Fields = FieldList(Field("end", &ClanWeek::end), Field("shields", &ClanWeek::shields));
  };
  std::map<std::string, ClanWeek> previousWeeks;  // by clan
};
