// All servers of the game in one, and the world behind them: the people who play, others who are always there to be
// met, their clans, the days and seasons. It is kept in a folder, whole at any moment: what a player has been answered
// stands there already.
//
//   Realm realm(engine, {.folder = "data/"});
//   WebAPIRequest::settings = realm.web.Settings();
//   realm.Process();  // in each frame
#pragma once

#include "servers/battle_relay_server.h"
#include "servers/clan_chat_server.h"
#include "servers/clan_life.h"
#include "servers/web_server.h"

class Realm {
 public:
  struct Options {
    std::string folder = {};   // ends in "/"; empty: nothing outlives it
    uint16_t port = 0;         // of the web API; relay and chat are beside it. 0: any free ones
    double searchSeconds = 3;  // in which another person may still come, before one of the townsfolk does
    bool home = false;         // in which a player is known again even if his device has lost its papers
  };
  Realm(Engine& engine, Options options);  // raises an error that says why, if the folder or a port is not to be had
  ~Realm();
  void Process();

  WebServer web;
  BattleRelayServer relay;
  ClanChatServer chat;
  ClanLife clanLife{web, chat};

 private:
  struct Record;
  void Load(Record& record);
  void AdoptOfflinePlayer();
  void Keep();
  void FillSeats();

  Options options;
  std::string kept;  // as it was written last
  bool failed = false;
  std::string latestBattle;  // of those that are written
  double nextLook = 0;
  DateTime day;
};
