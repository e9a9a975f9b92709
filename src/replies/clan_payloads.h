// Replies about clans, and the records that some clan messages contain as their text.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "shared_data/player/profile.h"
#include "shared_data/player/reports.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/clan_message.h"

// Describes the answers to searching, creating, joining and leaving a clan, its members and chat,
// card donations, and two records for shared replays and friendly battles. The replies to
// creating, joining, leaving and donating extend APIPlayerPayload and pass it to FieldList, while
// the others stand alone. A clan or message that may be missing is an optional, which has to be
// tested before use.
struct SearchClanPayload {
  std::vector<Clan> Clans;

  static constexpr auto Fields = FieldList(Field("Clans", &SearchClanPayload::Clans));
};

struct CreateClanPayload : APIPlayerPayload {
  // The leading :: is needed because the member has the same name as its type; inside this struct,
  // a plain Clan would mean the member.
  std::optional<::Clan> Clan;
  bool Succeeded = false;
  OrNull<std::string> Error;

  // Only the members declared here are listed. Those of the base are left to the template
  // argument, so without it they would be missing.
  static constexpr auto Fields = FieldList<APIPlayerPayload>(Field("Clan", &CreateClanPayload::Clan),
                                                             Field("Succeeded", &CreateClanPayload::Succeeded),
                                                             Field("Error", &CreateClanPayload::Error));
};

// Reports its outcome by a result value instead of the Succeeded flag and error text that the
// replies to creating and leaving a clan have.
struct JoinClanPayload : APIPlayerPayload {
  // The braces matter if the type is a plain enum: without them, a fresh reply would hold an
  // indeterminate value.
  JoinClanRequestResult result = {};
  std::optional<::Clan> Clan;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("result", &JoinClanPayload::result), Field("Clan", &JoinClanPayload::Clan));
};

struct LeaveClanPayload : APIPlayerPayload {
  bool Succeeded = false;
  OrNull<std::string> Error;

  static constexpr auto Fields = FieldList<APIPlayerPayload>(Field("Succeeded", &LeaveClanPayload::Succeeded),
                                                             Field("Error", &LeaveClanPayload::Error));
};

struct ClanInfoPayload {
  Clan clan;
  std::vector<PlayerProfile> members;
  // Holds ids only, so finding out whether one of the members is online means looking for that
  // member's id in this list.
  std::vector<std::string> onlineMemberIds;
  // A number of its own: nothing here ties it to the length of onlineMemberIds, so code that fills
  // one has to take care of the other.
  int onlineCount = 0;
  DateTime timeCreated;

  static constexpr auto Fields = FieldList(
      Field("clan", &ClanInfoPayload::clan), Field("members", &ClanInfoPayload::members),
      Field("onlineMemberIds", &ClanInfoPayload::onlineMemberIds), Field("onlineCount", &ClanInfoPayload::onlineCount),
      Field("timeCreated", &ClanInfoPayload::timeCreated));
};

struct CardDonationPayload : APIPlayerPayload {
  // This and the two rewards start at 0, so amounts that are never filled in read as nothing
  // donated and nothing earned.
  int donatedCardCount = 0;
  int donationGoldReward = 0;
  int donationXPReward = 0;
  OrNull<std::string> donationRequestID;       // id of the message that requested the cards
  std::optional<ClanMessage> donationMessage;  // the updated message
  std::vector<AchievementReportPayload> achievementPayloads;

  static constexpr auto Fields =
      FieldList<APIPlayerPayload>(Field("donatedCardCount", &CardDonationPayload::donatedCardCount),
                                  Field("donationGoldReward", &CardDonationPayload::donationGoldReward),
                                  Field("donationXPReward", &CardDonationPayload::donationXPReward),
                                  Field("donationRequestID", &CardDonationPayload::donationRequestID),
                                  Field("donationMessage", &CardDonationPayload::donationMessage),
                                  Field("achievementPayloads", &CardDonationPayload::achievementPayloads));
};

struct ClanChatPayload {
  std::vector<ClanMessage> chatMessages;

  static constexpr auto Fields = FieldList(Field("chatMessages", &ClanChatPayload::chatMessages));
};

// Part of messages that share a replay.
struct ReplayDisplayPayload {
  OrNull<std::string> ShareMessage;
  // No ids of players or clans are included, so whoever shows the replay has just these names and
  // the numbers below to work with.
  OrNull<std::string> P1DisplayName, P1ClanName, P2DisplayName, P2ClanName;
  int P1ClanBackground = 0, P1ClanBorder = 0, P1ClanIcon = 0;
  int P2ClanBackground = 0, P2ClanBorder = 0, P2ClanIcon = 0;

  static constexpr auto Fields = FieldList(Field("ShareMessage", &ReplayDisplayPayload::ShareMessage),
                                           Field("P1DisplayName", &ReplayDisplayPayload::P1DisplayName),
                                           Field("P1ClanName", &ReplayDisplayPayload::P1ClanName),
                                           Field("P2DisplayName", &ReplayDisplayPayload::P2DisplayName),
                                           Field("P2ClanName", &ReplayDisplayPayload::P2ClanName),
                                           Field("P1ClanBackground", &ReplayDisplayPayload::P1ClanBackground),
                                           Field("P1ClanBorder", &ReplayDisplayPayload::P1ClanBorder),
                                           Field("P1ClanIcon", &ReplayDisplayPayload::P1ClanIcon),
                                           Field("P2ClanBackground", &ReplayDisplayPayload::P2ClanBackground),
                                           Field("P2ClanBorder", &ReplayDisplayPayload::P2ClanBorder),
                                           Field("P2ClanIcon", &ReplayDisplayPayload::P2ClanIcon));
};

// Part of messages that offer a friendly battle.
struct FriendlyBattleMessagePayload {
  OrNull<std::string> ChallengeText;
  // The points and the tier are plain numbers within the message, so they do not follow later
  // changes to the initiator's account.
  int InitiatorVictoryPoints = 0;
  int InitiatorTier = 0;

  static constexpr auto Fields =
      FieldList(Field("ChallengeText", &FriendlyBattleMessagePayload::ChallengeText),
                Field("InitiatorVictoryPoints", &FriendlyBattleMessagePayload::InitiatorVictoryPoints),
                Field("InitiatorTier", &FriendlyBattleMessagePayload::InitiatorTier));
};
