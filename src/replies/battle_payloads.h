// Messages between the client and the API servers about online battles.
#pragma once

#include <string>

#include "core/field.h"
#include "core/or_null.h"

// Carries two kinds of data about online battles: what a client needs while it waits for an
// opponent, and measurements of a battle's timing and network. Both are plain structs whose
// numbers and flags have defaults, so a fresh object holds zeros and false until it is filled.
// Their Fields lists pair each member's name as text with a pointer to it, so a new member needs
// an entry there as well.
struct BattleTokenPayload {
  OrNull<std::string> battleToken;       // "key:address:port:bracket:match:ruleset", or empty if no opponent was found
  int increaseRangeRequestInterval = 0;  // in seconds; after this, the client requests a wider search
  bool isCancelable = false;

  // The names are separate strings, so renaming a member in C++ leaves the message as it is, while
  // changing a string changes the name that the other side has to know.
  static constexpr auto Fields =
      FieldList(Field("battleToken", &BattleTokenPayload::battleToken),
                Field("increaseRangeRequestInterval", &BattleTokenPayload::increaseRangeRequestInterval),
                Field("isCancelable", &BattleTokenPayload::isCancelable));
};

struct BattleExperience {
  OrNull<std::string> matchGUID;
  OrNull<std::string> relayAddress;
  float battleLoadDuration = 0;  // in seconds
  float battleDuration = 0;
  float frameDurationMean = 0;  // time between commands, excluding disconnects
  float frameDurationDeviation = 0;
  float blockedDuration = 0;
  int frameCommandCount = 0;
  int disconnectCount = 0;
  int slowerFrames = 0;
  int fasterFrames = 0;
  int blockedFrames = 0;
  int networkIssueFrames = 0;
  int networkIssueInstances = 0;
  int udpCommandCount = 0;
  int tcpCommandCount = 0;
  int udpCommandsUsed = 0;
  int tcpCommandsUsed = 0;
  int udpExceptions = 0;
  int focusLostCount = 0;
  // Starts below real pings, so a running minimum has to begin with the first sample: min(0, 48)
  // would stay at 0.
  int minPing = 0;  // in milliseconds
  int maxPing = 0;
  int avgPing = 0;

  // Lists the members in the order of their declaration, which makes it easy to see whether one is
  // missing.
  static constexpr auto Fields = FieldList(
      Field("matchGUID", &BattleExperience::matchGUID), Field("relayAddress", &BattleExperience::relayAddress),
      Field("battleLoadDuration", &BattleExperience::battleLoadDuration),
      Field("battleDuration", &BattleExperience::battleDuration),
      Field("frameDurationMean", &BattleExperience::frameDurationMean),
      Field("frameDurationDeviation", &BattleExperience::frameDurationDeviation),
      Field("blockedDuration", &BattleExperience::blockedDuration),
      Field("frameCommandCount", &BattleExperience::frameCommandCount),
      Field("disconnectCount", &BattleExperience::disconnectCount),
      Field("slowerFrames", &BattleExperience::slowerFrames), Field("fasterFrames", &BattleExperience::fasterFrames),
      Field("blockedFrames", &BattleExperience::blockedFrames),
      Field("networkIssueFrames", &BattleExperience::networkIssueFrames),
      Field("networkIssueInstances", &BattleExperience::networkIssueInstances),
      Field("udpCommandCount", &BattleExperience::udpCommandCount),
      Field("tcpCommandCount", &BattleExperience::tcpCommandCount),
      Field("udpCommandsUsed", &BattleExperience::udpCommandsUsed),
      Field("tcpCommandsUsed", &BattleExperience::tcpCommandsUsed),
      Field("udpExceptions", &BattleExperience::udpExceptions),
      Field("focusLostCount", &BattleExperience::focusLostCount), Field("minPing", &BattleExperience::minPing),
      Field("maxPing", &BattleExperience::maxPing), Field("avgPing", &BattleExperience::avgPing));
};
