// Replies that contain rewards: chests, cards and currencies.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/or_null.h"
#include "shared_data/player/chest_slot.h"
#include "shared_data/player/reports.h"
#include "shared_data/rules/chest_rules.h"

// Describes what a player receives, from a single chest up to the result of a battle. The types
// build on each other: a general reward can contain opened chests, the replies for inbox messages
// and one-time offers extend the general reward, and the battle reply can contain one for a
// challenge. An optional stores its value within itself, so GenericRewardPayload has to be
// complete before PlayerBattleRewardPayload uses it, and the order of the declarations matters.
struct ChestOpenPayload : APIPlayerPayload {
  bool Succeeded = false;
  OrNull<std::string> ErrorMessage;
  int ChestId = 0;
  int Tier = 0;  // only used for prestige chests
  // Absent until a reward is set, so it has to be tested before use, while the plain numbers
  // around it can be read in any case.
  std::optional<ChestReward> Reward;
  int gemsSpent = 0;
  std::vector<AchievementReportPayload> achievementPayloads;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(
      Field("Succeeded", &ChestOpenPayload::Succeeded), Field("ErrorMessage", &ChestOpenPayload::ErrorMessage),
      Field("ChestId", &ChestOpenPayload::ChestId), Field("Tier", &ChestOpenPayload::Tier),
      Field("Reward", &ChestOpenPayload::Reward), Field("gemsSpent", &ChestOpenPayload::gemsSpent),
      Field("achievementPayloads", &ChestOpenPayload::achievementPayloads));
};

struct GenericRewardPayload : APIPlayerPayload {
  int GoldAwarded = 0;
  int GemsAwarded = 0;
  int DustAwarded = 0;
  int RunesAwarded = 0;
  // Each entry is a whole ChestOpenPayload with its own Succeeded flag, achievements and
  // APIPlayerPayload part, in addition to those of this reply.
  OrNull<std::vector<ChestOpenPayload>> ChestPayloads;  // the contents of chests that are opened immediately
  OrNull<std::vector<CardRewardObject>> CardPayloads;
  std::vector<AchievementReportPayload> AchievementPayloads;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("GoldAwarded", &GenericRewardPayload::GoldAwarded),
                                  Field("GemsAwarded", &GenericRewardPayload::GemsAwarded),
                                  Field("DustAwarded", &GenericRewardPayload::DustAwarded),
                                  Field("RunesAwarded", &GenericRewardPayload::RunesAwarded),
                                  Field("ChestPayloads", &GenericRewardPayload::ChestPayloads),
                                  Field("CardPayloads", &GenericRewardPayload::CardPayloads),
                                  Field("AchievementPayloads", &GenericRewardPayload::AchievementPayloads));
};

// For requests whose answer is just success or failure. It does not extend APIPlayerPayload, so
// nothing from that base comes with it.
struct GenericResultPayload {
  bool Succeeded = false;
  OrNull<std::string> ErrorMessage;

  static constexpr auto Fields = FieldList(Field("Succeeded", &GenericResultPayload::Succeeded),
                                           Field("ErrorMessage", &GenericResultPayload::ErrorMessage));
};

struct RemoveInboxMessagePayload : GenericRewardPayload {
  bool Succeeded = false;
  OrNull<std::string> ErrorMessage;

  // The template argument is the direct base, whose own list names APIPlayerPayload in turn.
  // Passing APIPlayerPayload here would skip the rewards in between.
  static constexpr auto Fields =
      FieldList<GenericRewardPayload>(Field("Succeeded", &RemoveInboxMessagePayload::Succeeded),
                                      Field("ErrorMessage", &RemoveInboxMessagePayload::ErrorMessage));
};

// Adds nothing and uses the Fields it inherits. A member added here would need a new Fields list
// with GenericRewardPayload as its base, because the inherited list cannot know about it.
struct ChallengeOneTimeOfferPayload : GenericRewardPayload {};

struct PlayerBattleRewardPayload : APIPlayerPayload {
  std::optional<ChestSlot> Chest;
  int VictoryPoints = 0;
  // Says only that the tier is different, not whether it rose or fell.
  bool TierChanged = false;
  int GoldAward = 0;
  std::vector<AchievementReportPayload> achievementPayloads;
  int DestructionPoints = 0;
  int RunePoints = 0;
  // Has a GoldAwarded of its own besides GoldAward above; the struct keeps both numbers and does
  // not add them.
  std::optional<GenericRewardPayload> ChallengeRewards;
  bool ChallengeCompleted = false;
  bool PlayerWon = false;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("Chest", &PlayerBattleRewardPayload::Chest),
                                  Field("VictoryPoints", &PlayerBattleRewardPayload::VictoryPoints),
                                  Field("TierChanged", &PlayerBattleRewardPayload::TierChanged),
                                  Field("GoldAward", &PlayerBattleRewardPayload::GoldAward),
                                  Field("achievementPayloads", &PlayerBattleRewardPayload::achievementPayloads),
                                  Field("DestructionPoints", &PlayerBattleRewardPayload::DestructionPoints),
                                  Field("RunePoints", &PlayerBattleRewardPayload::RunePoints),
                                  Field("ChallengeRewards", &PlayerBattleRewardPayload::ChallengeRewards),
                                  Field("ChallengeCompleted", &PlayerBattleRewardPayload::ChallengeCompleted),
                                  Field("PlayerWon", &PlayerBattleRewardPayload::PlayerWon));
};
