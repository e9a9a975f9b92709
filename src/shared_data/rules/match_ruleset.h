// The general rules of a battle: mana, time limits and spawn areas. Times are in milliseconds of battle time, mana and
// distances in thousandths.
#pragma once

#include <array>

#include "core/field.h"

struct MatchRuleset {
  int MilliManaPerSecond = 0;
  int StartingMillimana = 0;
  int ManaTowerMillimanaPerSecond = 0;  // added once, regardless of the number of mana towers
  int ArmorDecayPerSecond = 0;          // in thousandths of the remaining armour
  int MinArmorDecayPerSecond = 0;
  int StartGameEndTime = 0;  // until then, the kingdom bonuses apply
  int EndGameStartTime = 0;  // from then on, the battle speeds up
  int ClientRenderBehindTarget = 0;
  int ClientRenderBehindSlack = 0;
  int ClientCommandFutureTarget = 0;
  int TimeLimit = 0;
  int OvertimeTimeLimit = 0;
  int GameSpeedMultiplier = 0;
  int AttackAnimSpeedMultiplier = 0;
  int MaxEndGameSpeed = 0;
  int FieldSpawnMaximumX = 0;
  std::array<int, 3> FieldSpawnMaximumZByTowerCount{};  // indexed by the opponent's remaining towers
  // In whole mana, indexed by the remaining towers of the player who lost one.
  std::array<int, 2> TowerDestroyedManaBoost{};
  int TowerUnit = 0;
  int CastleUnit = 0;
  int CardOfTheDayMinPlayerDisplayLevel = 0;
  int CardOfTheDayLevelBoost = 0;
  int ExpandRulesToLevel = 0;
  int RuneLevels = 0;
  int StartRunePlayableTime = 0;
  int EndRunePlayableTime = 0;
  int MaxBotTitans = 0;

  static constexpr auto Fields = FieldList(
      Field("MilliManaPerSecond", &MatchRuleset::MilliManaPerSecond),
      Field("StartingMillimana", &MatchRuleset::StartingMillimana),
      Field("ManaTowerMillimanaPerSecond", &MatchRuleset::ManaTowerMillimanaPerSecond),
      Field("ArmorDecayPerSecond", &MatchRuleset::ArmorDecayPerSecond),
      Field("MinArmorDecayPerSecond", &MatchRuleset::MinArmorDecayPerSecond),
      Field("StartGameEndTime", &MatchRuleset::StartGameEndTime),
      Field("EndGameStartTime", &MatchRuleset::EndGameStartTime),
      Field("ClientRenderBehindTarget", &MatchRuleset::ClientRenderBehindTarget),
      Field("ClientRenderBehindSlack", &MatchRuleset::ClientRenderBehindSlack),
      Field("ClientCommandFutureTarget", &MatchRuleset::ClientCommandFutureTarget),
      Field("TimeLimit", &MatchRuleset::TimeLimit), Field("OvertimeTimeLimit", &MatchRuleset::OvertimeTimeLimit),
      Field("GameSpeedMultiplier", &MatchRuleset::GameSpeedMultiplier),
      Field("AttackAnimSpeedMultiplier", &MatchRuleset::AttackAnimSpeedMultiplier),
      Field("MaxEndGameSpeed", &MatchRuleset::MaxEndGameSpeed),
      Field("FieldSpawnMaximumX", &MatchRuleset::FieldSpawnMaximumX),
      Field("FieldSpawnMaximumZByTowerCount", &MatchRuleset::FieldSpawnMaximumZByTowerCount),
      Field("TowerDestroyedManaBoost", &MatchRuleset::TowerDestroyedManaBoost),
      Field("TowerUnit", &MatchRuleset::TowerUnit), Field("CastleUnit", &MatchRuleset::CastleUnit),
      Field("CardOfTheDayMinPlayerDisplayLevel", &MatchRuleset::CardOfTheDayMinPlayerDisplayLevel),
      Field("CardOfTheDayLevelBoost", &MatchRuleset::CardOfTheDayLevelBoost),
      Field("ExpandRulesToLevel", &MatchRuleset::ExpandRulesToLevel), Field("RuneLevels", &MatchRuleset::RuneLevels),
      Field("StartRunePlayableTime", &MatchRuleset::StartRunePlayableTime),
      Field("EndRunePlayableTime", &MatchRuleset::EndRunePlayableTime),
      Field("MaxBotTitans", &MatchRuleset::MaxBotTitans));
};
