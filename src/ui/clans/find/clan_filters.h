// Search filters for clans, and the regions that clans can belong to.
#pragma once

#include <string>
#include <string_view>

#include "shared_data/rules/constants.h"
#include "webapi/clan_requests.h"

struct ClanFilters {
  static constexpr int LastScore = int(SharedConstants::clanScoreSearchThresholds.size()) - 1;  // no upper limit

  ClanRecruitmentSearch recruitment = ClanRecruitmentSearch::OnlyPublic;
  ClanSearchSortOrder sorting = ClanSearchSortOrder::Score;
  std::string region;  // a key such as "Country_FR"
  int minMembers = 10, maxMembers = 40;
  int minScoreIndex = 4, maxScoreIndex = 19;  // into the score thresholds

  // These take what the player typed. Anything that is not a number counts as 0.
  void SetMinMembers(std::string_view typed);
  void SetMaxMembers(std::string_view typed);
  void SetMinScore(std::string_view typed);
  void SetMaxScore(std::string_view typed);

  ClanSearch For(const std::string& text) const;
  static ClanSearch Everywhere(const std::string& text);  // by name only
  static std::string ScoreText(int index);                // ">20 000" for the last one
};

// The two parts of a region's key. Unknown keys count as international.
struct ClanRegion {
  ClanLocationType type = ClanLocationType::International;
  std::string code = {};

  static ClanRegion Of(const std::string& key);
  std::string Key() const;
};
