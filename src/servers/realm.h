// All servers of the game together, and the world behind them: the players, townsfolk who are always there to play
// against, their clans, the days and seasons. It is saved in a folder, which is consistent at any moment: whatever a
// player has been told is already written there.
//
//   Realm realm(engine, {.folder = "data/"});
//   WebAPIRequest::settings = realm.web.Settings();
//   realm.Process();  // in each frame
#pragma once

#include "core/files.h"
#include "servers/arena.h"
#include "servers/battle_relay_server.h"
#include "servers/clan_chat_server.h"
#include "servers/clan_life.h"
#include "servers/web_server.h"

class Realm {
 public:
  struct Options {
    std::string folder = {};   // ends in "/"; empty: nothing is saved
    uint16_t port = 0;         // of the web API; relay and chat use the next ones. 0: any free ones
    double searchSeconds = 3;  // how long to wait for another person before a townsperson joins
    std::string doorKey = {};  // only for a realm at home; see WebServer
    bool teaches = false;      // newcomers begin with the tutorial
  };
  Realm(Engine& engine, Options options);  // throws if the folder or a port cannot be used
  ~Realm();
  void Process();
  BackedUpFile::Found Found() const { return found; }  // how the saved realm was found
  bool CanSave() const { return canSave; }             // false: the realm cannot be saved at the moment

  RealmState state;
  WebServer web;
  BattleRelayServer relay;
  ClanChatServer chat;
  ClanLife clanLife{state, chat};
  ::Arena arena{state};

 private:
  struct Record;
  void Load(Record& record);
  void AdoptOfflinePlayer();
  void Keep();
  void UpdateMatches();
  bool IsWanted(const std::string& guid, const Match& match) const;
  void FillSeats(const std::string& guid, Match& match);

  Options options;
  BackedUpFile file;
  BackedUpFile::Found found = {};
  bool canSave = true;
  std::string latestBattle;  // the id of the latest battle that has been written
  double nextUpdate = 0, nextRollCall;
  DateTime day;
};
