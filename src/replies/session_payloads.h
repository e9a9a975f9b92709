// Replies at the start of a session: version check, login, ping and name.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/player/device.h"
#include "shared_data/player/reports.h"
#include "shared_data/rules/clan.h"

// Covers the start of a session and the pings that follow: the version check decides whether this
// client may go on, the login returns the token and the state to resume, and a ping tells what has
// to be looked at again. The login and the name reply extend APIPlayerPayload, while the version
// check and the ping stand alone.
struct VersionCheckPayload {
  VersionCheckStatus status = {};
  OrNull<std::string> updateURL;  // of the store or, if this version is too new, of another API server
  OrNull<std::string> versionCanUpdateTo;

  static constexpr auto Fields =
      FieldList(Field("status", &VersionCheckPayload::status), Field("updateURL", &VersionCheckPayload::updateURL),
                Field("versionCanUpdateTo", &VersionCheckPayload::versionCanUpdateTo));
};

struct LoginPayload : APIPlayerPayload {
  OrNull<std::string> sessionToken;
  // If this has a value, the client has a battle to return to, so it has to be tested before a new
  // one is looked for.
  std::optional<std::string> activeBattleToken;  // set if a battle is still running
  OrNull<std::string> LoginResult;               // "AlreadyLoggedIn", "Banned", or any other value on success
  // The permanent ban needs a test of its own: banDays > 0 finds a ban of 3 days but misses -1.
  int banDays = 0;                               // -1 for a permanent ban
  OrNull<std::string> currentEmoteSet;
  std::optional<Clan> playerClan;
  // The same type of record as in ProcessActionQueuePayload, so code that handles one list can
  // handle the other.
  std::vector<ProcessedAction> processedActions;  // clan donations received since the last ping

  static constexpr auto Fields = FieldList<APIPlayerPayload>(
      Field("sessionToken", &LoginPayload::sessionToken), Field("activeBattleToken", &LoginPayload::activeBattleToken),
      Field("LoginResult", &LoginPayload::LoginResult), Field("banDays", &LoginPayload::banDays),
      Field("currentEmoteSet", &LoginPayload::currentEmoteSet), Field("playerClan", &LoginPayload::playerClan),
      Field("processedActions", &LoginPayload::processedActions));
};

// Contains the time and a set of flags, but none of the data the flags are about; that has to come
// from elsewhere. The flags start as false, so one that is never filled in asks for nothing.
// CheckChallenges and CheckChallengeRules are independent, and either can be set without the
// other.
struct ServerPingPayload {
  DateTime ServerDateTime;
  bool CheckStoreContent = false;
  bool CheckFreeChests = false;
  bool CheckChampionChests = false;
  bool CheckActionQueue = false;
  bool CheckChallenges = false;
  bool CheckChallengeRules = false;
  bool CheckHints = false;

  static constexpr auto Fields = FieldList(Field("ServerDateTime", &ServerPingPayload::ServerDateTime),
                                           Field("CheckStoreContent", &ServerPingPayload::CheckStoreContent),
                                           Field("CheckFreeChests", &ServerPingPayload::CheckFreeChests),
                                           Field("CheckChampionChests", &ServerPingPayload::CheckChampionChests),
                                           Field("CheckActionQueue", &ServerPingPayload::CheckActionQueue),
                                           Field("CheckChallenges", &ServerPingPayload::CheckChallenges),
                                           Field("CheckChallengeRules", &ServerPingPayload::CheckChallengeRules),
                                           Field("CheckHints", &ServerPingPayload::CheckHints));
};

struct SetNamePayload : APIPlayerPayload {
  bool Succeeded = false;
  OrNull<std::string> errorCode;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(Field("Succeeded", &SetNamePayload::Succeeded),
                                                             Field("errorCode", &SetNamePayload::errorCode));
};
