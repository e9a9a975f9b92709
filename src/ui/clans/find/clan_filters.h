// Search filters for clans, and the places that clans can be from.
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
  int minScoreIndex = 4, maxScoreIndex = 19;  // of the thresholds

  // As it was typed: what is no number counts as 0.
  void SetMinMembers(std::string_view typed);
  void SetMaxMembers(std::string_view typed);
  void SetMinScore(std::string_view typed);
  void SetMaxScore(std::string_view typed);

  ClanSearch For(const std::string& text) const;
  static ClanSearch Everywhere(const std::string& text);  // for this name, and whatever else holds of it
  static std::string ScoreText(int index);                // ">20 000" for the last one
};

// A region's key in its two parts. What is none is international.
struct ClanRegion {
  ClanLocationType type = ClanLocationType::International;
  std::string code = {};

  static ClanRegion Of(const std::string& key);
  std::string Key() const;
};
