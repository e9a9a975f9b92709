// Clans.
#pragma once

#include <string>
#include <vector>

#include "session/gains.h"
#include "shared_data/forward.h"
#include "shared_data/rules/enums.h"

// Only declared, since it appears here just inside Got. Code that reads the payload needs the full
// type.
struct ClanInfoPayload;

// With its defaults a search takes in all locations and all three kinds of recruitment, and puts
// the highest score first.
struct ClanSearch {
  std::string text;
  // Sent to the server as they stand, zeros included; nothing on this side checks that a minimum
  // lies below its maximum.
  int minScore = 0, maxScore = 0;
  ClanLocationType locationType = ClanLocationType::All;
  std::string country, continent;
  int minMembers = 0, maxMembers = 0;
  bool open = true, isPrivate = true, closed = true;
  ClanSearchSortOrder sorting = ClanSearchSortOrder::Score;
};

struct SearchClansWebRequest {
  static void Send(const ClanSearch& search, Got<std::vector<Clan>> found, Asker asker);
};

struct SearchClansDefaultWebRequest {
  static void Send(ClanLocationType locationType, const std::string& country, const std::string& continent,
                   ClanSearchSortOrder sorting, Got<std::vector<Clan>> found, Asker asker);
};

// Sent as it stands, without any check on this side. The server may refuse it, and its error text
// then goes to the asker.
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
  static void Send(const NewClan& clan, Asker asker);
};

// With an empty `inboxMessageId` there is no invitation, and nothing is removed.
struct JoinClanWebRequest {
  // Accepts an invitation; its message is then removed from the inbox.
  static void Send(const std::string& clanId, const std::string& inboxMessageId, Asker asker);
};

struct ClanInfoWebRequest {
  static void Send(const std::string& clanId, Got<ClanInfoPayload> got, Asker asker);
};

struct JoinClanChatWebRequest {
  static void Send(Got<std::string> gotToken, Asker asker);
};

struct DonateCardWebRequest {
  static void Send(const std::string& donationRequestId, int quantity, Asker asker);
};
