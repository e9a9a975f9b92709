// Replies to a player's actions between battles: crafting, tutorials, challenges, the card of the day and accounts.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/player/crafting.h"
#include "shared_data/player/device.h"
#include "shared_data/player/identity.h"
#include "shared_data/player/reports.h"
#include "shared_data/rules/awards.h"
#include "shared_data/rules/season_rule.h"

// Answers what a player does outside battles, such as following tutorials, entering a challenge or
// linking a social id. The replies extend APIPlayerPayload and name it in FieldList, except for
// the card of the day and the list of social info, which stand alone. Where a reply has a
// Succeeded flag, it starts as false, so a reply that was never filled does not pass for a
// success.
struct TutorialUpdatePayload : APIPlayerPayload {
  bool NewTutorialAvailable = false;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("NewTutorialAvailable", &TutorialUpdatePayload::NewTutorialAvailable));
};

struct TutorialGemsPayload : APIPlayerPayload {
  bool Succeeded = false;
  int GemsAmount = 0;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(Field("Succeeded", &TutorialGemsPayload::Succeeded),
                                                             Field("GemsAmount", &TutorialGemsPayload::GemsAmount));
};

struct JoinChallengePayload : APIPlayerPayload {
  bool Succeeded = false;
  int EntryFee = 0;
  OrNull<std::string> ErrorMessage;  // a text key

  static constexpr auto Fields = FieldList<APIPlayerPayload>(
      Field("Succeeded", &JoinChallengePayload::Succeeded), Field("EntryFee", &JoinChallengePayload::EntryFee),
      Field("ErrorMessage", &JoinChallengePayload::ErrorMessage));
};

// Has no field for the entry fee, so these members alone do not tell whether any of it is paid
// back.
struct LeaveChallengePayload : APIPlayerPayload {
  bool Succeeded = false;
  OrNull<std::string> ErrorMessage;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("Succeeded", &LeaveChallengePayload::Succeeded),
                                  Field("ErrorMessage", &LeaveChallengePayload::ErrorMessage));
};

struct CardOfTheDayPayload {
  int CardOfTheDay = 0;
  // The parentheses make three zeros; std::vector<int>{3} would be a single element with the value
  // 3. The type does not fix the size, so a filled list can have another length, which has to be
  // checked before indexing.
  std::vector<int> CardsToVoteForTomorrow = std::vector<int>(3);
  DateTime TimeStamp;  // the server's time, which decides when the cards change

  static constexpr auto Fields =
      FieldList(Field("CardOfTheDay", &CardOfTheDayPayload::CardOfTheDay),
                Field("CardsToVoteForTomorrow", &CardOfTheDayPayload::CardsToVoteForTomorrow),
                Field("TimeStamp", &CardOfTheDayPayload::TimeStamp));
};

struct ProcessActionQueuePayload : APIPlayerPayload {
  std::vector<ProcessedAction> ProcessedActions;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("ProcessedActions", &ProcessActionQueuePayload::ProcessedActions));
};

struct StatTranslationPayload : APIPlayerPayload {
  std::vector<ServerStatTranslation> Stats;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(Field("Stats", &StatTranslationPayload::Stats));
};

// There is no Succeeded flag. The outcome is found by comparing ReturnCode with the two failures,
// so a new kind of failure has to be added to that comparison as well, or it would be taken for a
// success.
struct AssociateSocialIDPayload : APIPlayerPayload {
  OrNull<std::string> ReturnCode;       // "CrossLinkNotAllowed", "AlreadyAssociated", or any other value on success
  OrNull<std::string> OtherPlayerName;  // the player who already uses the social id
  int OtherPlayerLevel = 0;
  int OtherPlayerTier = 0;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("ReturnCode", &AssociateSocialIDPayload::ReturnCode),
                                  Field("OtherPlayerName", &AssociateSocialIDPayload::OtherPlayerName),
                                  Field("OtherPlayerLevel", &AssociateSocialIDPayload::OtherPlayerLevel),
                                  Field("OtherPlayerTier", &AssociateSocialIDPayload::OtherPlayerTier));
};

// Wraps the list in a struct, so the reply has a named field and others can be added next to it.
struct TolvarkSocialDataPayload {
  std::vector<TolvarkSocialInfo> socialInfo;

  static constexpr auto Fields = FieldList(Field("socialInfo", &TolvarkSocialDataPayload::socialInfo));
};
