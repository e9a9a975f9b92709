// Messages between clan members and their chat server. The type decides which fields are used.
#pragma once

#include <string>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/enums.h"

// The numbers follow from the order, starting at 0 for Chat. Inserting or moving an entry changes
// the values after it, and with them the meaning of any number already stored or sent, so new
// types belong at the end.
enum class ClanMessageType : int {
  Chat,
  ShareReplay,
  DonationRequest,
  // Last of the range that IsPersistentMessage accepts. A type placed between Chat and this one
  // would be kept in the history too.
  SystemNotification,
  ConnectionAccepted,
  PlayerUpdated,
  ClanUpdated,
  DisplayClientMessage,
  RequestAuthentication,
  LeaveClan,
  KickPlayer,
  PromotePlayer,
  DemotePlayer,
  JoinFriendlyBattle,
  HeartBeat,
  InvitePlayer,
  DonateCardToRequest,
  ChangeClanOptions,
  SendClanMessage,
  LoadMoreChatHistory,
  UpdateClanScore,
  SpendRunePoints,
  // Kept in the history as well, but lies outside the range and is therefore checked by name.
  RuneUpgraded
};

// The editable part of a clan, using the same field names as Clan. The numbers start at 0, so a
// value that was not filled in looks the same as a chosen 0; copy the clan's current values first
// if they are to be kept.
struct ClanOptions {
  OrNull<std::string> Name;
  OrNull<std::string> Description;
  int Icon = 0;
  int Background = 0;
  int Border = 0;
  int MinimumTier = 0;
  ClanLocationType LocationType = {};
  OrNull<std::string> Location;
  ClanRecruitmentType Recruitment = {};
  // Both limits start at 0 here, unlike in Clan, where automatic demotion starts at 30 days.
  int InactiveDaysAutoKick = 0;
  int InactiveDaysAutoDemote = 0;

  std::string ToString() const;

  static constexpr auto Fields =
      FieldList(Field("Name", &ClanOptions::Name), Field("Description", &ClanOptions::Description),
                Field("Icon", &ClanOptions::Icon), Field("Background", &ClanOptions::Background),
                Field("Border", &ClanOptions::Border), Field("MinimumTier", &ClanOptions::MinimumTier),
                Field("LocationType", &ClanOptions::LocationType), Field("Location", &ClanOptions::Location),
                Field("Recruitment", &ClanOptions::Recruitment),
                Field("InactiveDaysAutoKick", &ClanOptions::InactiveDaysAutoKick),
                Field("InactiveDaysAutoDemote", &ClanOptions::InactiveDaysAutoDemote));
};

// One flat struct serves all types, so fields that a type does not use simply keep their defaults.
// The builders in Clan show which fields go with the types they create.
struct ClanMessage {
  OrNull<std::string> id;
  // The default is value 0, which is Chat, so a message whose type was never set passes as a chat
  // message and counts as persistent.
  ClanMessageType messageType = {};
  OrNull<std::string> ClanId;
  OrNull<std::string> InitiatingPlayer;
  ClanRank InitiatingPlayerRank = {};
  DateTime Date;
  OrNull<std::string> MessageHeader;
  OrNull<std::string> MessageText;
  OrNull<std::string> PlayerName;
  OrNull<std::string> ReplayID;
  int CardRequest = 0;
  int TotalAllowed = 0;
  int TotalDonated = 0;
  // Names the player in PlayerUpdated messages; kicks, promotions, demotions and invitations use
  // affectedPlayerId instead.
  OrNull<std::string> TargetPlayerId;
  OrNull<std::string> chatGUID;
  OrNull<std::string> sessionToken;  // only used for authentication
  OrNull<std::string> affectedPlayerId;
  OrNull<std::string> affectedPlayerName;
  ClanRank affectedPlayerRank = {};
  OrNull<std::string> targetClanMessageId;
  OrNull<ClanOptions> newClanOptions;
  bool isHistoricalMessage = false;
  // SpendRunePoints fills in this id and the points, but not RuneLevel.
  int RuneId = 0;
  int RunePoints = 0;
  int RuneLevel = 0;

  // Looks only at messageType; isHistoricalMessage has no influence.
  static bool IsPersistentMessage(const ClanMessage& message);  // true if the message is stored in the local history
  std::string ToString() const;                                 // the JSON that is sent, including the session token
  // A token that is present appears as "...", and an empty one stays empty, so a log still shows
  // whether there was one.
  std::string ForLog() const;                                   // the same without the session token

  static constexpr auto Fields = FieldList(
      Field("id", &ClanMessage::id), Field("messageType", &ClanMessage::messageType),
      Field("ClanId", &ClanMessage::ClanId), Field("InitiatingPlayer", &ClanMessage::InitiatingPlayer),
      Field("InitiatingPlayerRank", &ClanMessage::InitiatingPlayerRank), Field("Date", &ClanMessage::Date),
      Field("MessageHeader", &ClanMessage::MessageHeader), Field("MessageText", &ClanMessage::MessageText),
      Field("PlayerName", &ClanMessage::PlayerName), Field("ReplayID", &ClanMessage::ReplayID),
      Field("CardRequest", &ClanMessage::CardRequest), Field("TotalAllowed", &ClanMessage::TotalAllowed),
      Field("TotalDonated", &ClanMessage::TotalDonated), Field("TargetPlayerId", &ClanMessage::TargetPlayerId),
      Field("chatGUID", &ClanMessage::chatGUID), Field("sessionToken", &ClanMessage::sessionToken),
      Field("affectedPlayerId", &ClanMessage::affectedPlayerId),
      Field("affectedPlayerName", &ClanMessage::affectedPlayerName),
      Field("affectedPlayerRank", &ClanMessage::affectedPlayerRank),
      Field("targetClanMessageId", &ClanMessage::targetClanMessageId),
      Field("newClanOptions", &ClanMessage::newClanOptions),
      Field("isHistoricalMessage", &ClanMessage::isHistoricalMessage), Field("RuneId", &ClanMessage::RuneId),
      Field("RunePoints", &ClanMessage::RunePoints), Field("RuneLevel", &ClanMessage::RuneLevel));
};
