// Clans.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "shared_data/forward.h"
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

using FoundClans = std::function<void(const std::vector<Clan>&)>;  // also when there are none

struct SearchClansWebRequest {
  static void Send(const ClanSearch& search, FoundClans found);
};

struct SearchClansDefaultWebRequest {
  static void Send(ClanLocationType locationType, const std::string& country, const std::string& continent,
                   ClanSearchSortOrder sorting, FoundClans found);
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
  static void Send(const NewClan& clan, std::function<void()> created);
};

struct JoinClanWebRequest {
  // From an invitation, with its message in the inbox; `removed` is told when that is gone.
  static void Send(const std::string& clanId, const std::string& inboxMessageId = "",
                   std::function<void()> removed = nullptr);
};

struct ClanInfoWebRequest {
  using Finished = std::function<void(const ClanInfoPayload&)>;
  // `ended` comes in place of `finished` when there is nothing to tell.
  static void Send(const std::string& clanId, Finished finished, int runeId, std::function<void()> ended = nullptr);
};

struct JoinClanChatWebRequest {
  static void Send(std::function<void(const std::string& chatToken)> got, std::function<void()> failed);
};

struct DonateCardWebRequest {
  static void Send(const std::string& donationRequestId, int quantity);
};
