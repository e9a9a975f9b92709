// Clans.
#pragma once

#include <functional>
#include <string>

#include "shared_data/rules/enums.h"

struct ClanInfoPayload;

struct ClanSearch {
  std::string text;
  int minScore = 0, maxScore = 0;
  ClanLocationType locationType = ClanLocationType::All;
  std::string country, continent;
  int minMembers = 0, maxMembers = 0;
  bool open = true, isPrivate = true, closed = true;
  ClanSearchSortOrder sorting = ClanSearchSortOrder::Score;
};

struct SearchClansWebRequest {
  static void Send(const ClanSearch& search);
};

struct SearchClansDefaultWebRequest {
  static void Send(ClanLocationType locationType, const std::string& country, const std::string& continent,
                   ClanSearchSortOrder sorting);
};

struct NewClan {
  std::string name;
  ClanLocationType locationType = ClanLocationType::International;
  std::string location, description;
  int icon = 0, background = 0, border = 0;
  int minTier = 0;
  ClanRecruitmentType recruitment = ClanRecruitmentType::Public;
  int inactiveDaysAutoKick = 0, inactiveDaysAutoDemote = 0;
  bool useGems = false;
};

struct CreateClanWebRequest {
  static void Send(const NewClan& clan);
};

struct JoinClanWebRequest {
  static void Send(const std::string& clanId, const std::string& inboxMessageId = "");  // of the invitation
};

struct ClanInfoWebRequest {
  using Finished = std::function<void(const ClanInfoPayload&)>;
  // `ended` comes in place of `finished` when there is nothing to tell.
  static void Send(const std::string& clanId, Finished finished, int runeId, std::function<void()> ended = nullptr);
};

struct JoinClanChatWebRequest {
  static void Send();
};

struct DonateCardWebRequest {
  static void Send(bool refreshDonateButtons, const std::string& donationRequestId, int quantity);
};
