// A player's country, and the accounts that help friends find each other.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/or_null.h"
#include "shared_data/rules/enums.h"

// All seven values are text and each can be null by itself, so having this struct does not mean
// that a particular value is known.
struct AttributionData {
  OrNull<std::string> AdGroup, Campaign, ClickLabel, Creative, Network, TrackerName, TrackerToken;

  static constexpr auto Fields =
      FieldList(Field("AdGroup", &AttributionData::AdGroup), Field("Campaign", &AttributionData::Campaign),
                Field("ClickLabel", &AttributionData::ClickLabel), Field("Creative", &AttributionData::Creative),
                Field("Network", &AttributionData::Network), Field("TrackerName", &AttributionData::TrackerName),
                Field("TrackerToken", &AttributionData::TrackerToken));
};

struct PlayerInformation {
  OrNull<std::string> CountryCode;
  OrNull<std::string> LanguageCode;
  OrNull<std::string> ContinentCode;
  OrNull<std::string> CityName;
  // The coordinates are optional rather than 0 by default, because 0 is a real latitude and
  // longitude. They are separate values, so one can be set without the other.
  std::optional<double> Latitude;
  std::optional<double> Longitude;
  OrNull<std::string> TimeZone;
  OrNull<std::string> ISP;
  // The :: selects the struct; without it the name would clash with the member declared here.
  OrNull<::AttributionData> AttributionData;

  static constexpr auto Fields = FieldList(
      Field("CountryCode", &PlayerInformation::CountryCode), Field("LanguageCode", &PlayerInformation::LanguageCode),
      Field("ContinentCode", &PlayerInformation::ContinentCode), Field("CityName", &PlayerInformation::CityName),
      Field("Latitude", &PlayerInformation::Latitude), Field("Longitude", &PlayerInformation::Longitude),
      Field("TimeZone", &PlayerInformation::TimeZone), Field("ISP", &PlayerInformation::ISP),
      Field("AttributionData", &PlayerInformation::AttributionData));
};

// The hashes are independent of each other, so a player can have none, one or several.
struct PlayerIdentities {
  OrNull<std::string> FacebookHash, GameCenterHash, GooglePlayHash;

  static constexpr auto Fields = FieldList(Field("FacebookHash", &PlayerIdentities::FacebookHash),
                                           Field("GameCenterHash", &PlayerIdentities::GameCenterHash),
                                           Field("GooglePlayHash", &PlayerIdentities::GooglePlayHash));
};

struct TolvarkSocialInfo {
  OrNull<std::string> socialID;
  // This can't be null, so a source that was not set looks the same as the one with the value
  // zero.
  SocialSource source = {};
  OrNull<std::string> gameName;
  OrNull<std::string> publicProfileId;

  static constexpr auto Fields = FieldList(
      Field("socialID", &TolvarkSocialInfo::socialID), Field("source", &TolvarkSocialInfo::source),
      Field("gameName", &TolvarkSocialInfo::gameName), Field("publicProfileId", &TolvarkSocialInfo::publicProfileId));
};

// Holds the same socialID and source pair as TolvarkSocialInfo, but no name or profile, so it can
// be filled before those are known.
struct InfoFriendForRequest {
  OrNull<std::string> socialID;
  SocialSource source = {};

  static constexpr auto Fields =
      FieldList(Field("socialID", &InfoFriendForRequest::socialID), Field("source", &InfoFriendForRequest::source));
};

// Wraps the list in a struct so that it gets a name of its own, and so that a null list can be
// told from an empty one.
struct FriendInfoRequestData {
  OrNull<std::vector<InfoFriendForRequest>> friendsInfo;

  static constexpr auto Fields = FieldList(Field("friendsInfo", &FriendInfoRequestData::friendsInfo));
};
