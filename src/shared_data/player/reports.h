// The results of operations that change a player. Servers reply with the same records, plus the changed player.
#pragma once

#include <memory>
#include <vector>

#include "core/or_null.h"
#include "shared_data/rules/enums.h"

// Defines result records that share a base holding the player. An operation fills in whether it
// succeeded and what it spent or granted, and the caller reads these values instead of comparing
// the player before and after. The numbers and flags start at zero and false, so a record returned
// early reads as a failure without cost.
struct Player;

struct APIPlayerPayload {
  // Null until it is set. The leading :: is needed because the member has the same name as the
  // type.
  std::shared_ptr<::Player> Player;

  static constexpr auto Fields = FieldList(Field("Player", &APIPlayerPayload::Player));
};

struct AchievementReportPayload : APIPlayerPayload {
  bool Succeeded = false;
  ::AchievementId AchievementId = {};
  bool JustCompleted = false;
  int GoldReward = 0;
  int GemReward = 0;
  bool NewProgress = false;
  // The progress actually added, which can be less than the amount requested: adding 5 at 8 of 10
  // reports 2.
  int Increment = 0;

  // This list hides the one in the base, so the base is named as the template argument to bring in
  // its Player field.
  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("Succeeded", &AchievementReportPayload::Succeeded),
                                  Field("AchievementId", &AchievementReportPayload::AchievementId),
                                  Field("JustCompleted", &AchievementReportPayload::JustCompleted),
                                  Field("GoldReward", &AchievementReportPayload::GoldReward),
                                  Field("GemReward", &AchievementReportPayload::GemReward),
                                  Field("NewProgress", &AchievementReportPayload::NewProgress),
                                  Field("Increment", &AchievementReportPayload::Increment));
};

struct UpgradeCardPayload : APIPlayerPayload {
  bool PlayerLeveledUp = false;
  bool Succeeded = false;
  int gemsSpent = 0;
  int goldSpent = 0;
  // One report for each achievement affected, since a single upgrade can advance several.
  OrNull<std::vector<AchievementReportPayload>> achievementPayloads = Empty;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(
      Field("PlayerLeveledUp", &UpgradeCardPayload::PlayerLeveledUp),
      Field("Succeeded", &UpgradeCardPayload::Succeeded), Field("gemsSpent", &UpgradeCardPayload::gemsSpent),
      Field("goldSpent", &UpgradeCardPayload::goldSpent),
      Field("achievementPayloads", &UpgradeCardPayload::achievementPayloads));
};

struct UpgradeRunePayload : APIPlayerPayload {
  bool Succeeded = false;
  int runePointsSpent = 0;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("Succeeded", &UpgradeRunePayload::Succeeded),
                                  Field("runePointsSpent", &UpgradeRunePayload::runePointsSpent));
};

struct BoostRuneCooldownPayload : APIPlayerPayload {
  bool Succeeded = false;
  int gemsSpent = 0;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(Field("Succeeded", &BoostRuneCooldownPayload::Succeeded),
                                                             Field("gemsSpent", &BoostRuneCooldownPayload::gemsSpent));
};
