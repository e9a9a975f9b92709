/*
 * Turns typed text into search limits, and the limits with a region key into the request for a
 * search. Score limits are kept as indices into the ascending thresholds, so their setters parse
 * the text and then find the threshold it reaches. For adds the name and splits the region key
 * with ClanRegion::Of, whose inverse is Key.
 */
#include "ui/clans/find/clan_filters.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "ui/kit/words.h"

namespace {

constexpr auto& Scores = SharedConstants::clanScoreSearchThresholds;

// The whole text must be one int: "12a", an empty text and a number too large for int all give 0.
// A ">" anywhere gives the largest int, so the open-ended words of ScoreText can be typed as they
// stand.
int NumberIn(std::string_view typed) {
  if (typed.find('>') != typed.npos) return std::numeric_limits<int>::max();
  int number = 0;
  const char* end = typed.data() + typed.size();
  const auto read = std::from_chars(typed.data(), end, number);
  return read.ec == std::errc() && read.ptr == end ? number : 0;
}

int IndexOfScore(int score) {  // of the highest threshold reached; -1: none
  // upper_bound finds the first threshold above the score, so the one before it is reached. If the
  // thresholds were 0, 100 and 200, a score of 150 would give 2 - 1 = 1.
  return int(std::upper_bound(Scores.begin(), Scores.end(), score) - Scores.begin()) - 1;
}

}  // namespace

// With a maximum of 40, "60" becomes 40, while "x" counts as 0 and becomes 1.
void ClanFilters::SetMinMembers(std::string_view typed) { minMembers = std::clamp(NumberIn(typed), 1, maxMembers); }
void ClanFilters::SetMaxMembers(std::string_view typed) {
  maxMembers = std::clamp(NumberIn(typed), minMembers, SharedConstants::MaxClanSize);
}
void ClanFilters::SetMinScore(std::string_view typed) {
  const int score = NumberIn(typed);
  minScoreIndex = score > Scores[size_t(maxScoreIndex)] ? 0 : std::max(IndexOfScore(score), 0);
}
void ClanFilters::SetMaxScore(std::string_view typed) {
  if (const int index = IndexOfScore(NumberIn(typed)); index >= 0) maxScoreIndex = index;
}

ClanSearch ClanFilters::For(const std::string& text) const {
  using enum ClanRecruitmentSearch;
  const ClanRegion place = ClanRegion::Of(region);
  // All sets the three flags below; any other choice sets just its own.
  const auto takes = [this](ClanRecruitmentSearch kind) { return recruitment == All || recruitment == kind; };
  return {.text = text,
          .minScore = Scores[size_t(minScoreIndex)],
          .maxScore = Scores[size_t(maxScoreIndex)],
          .locationType = place.type,
          .country = place.type == ClanLocationType::Country ? place.code : "",
          .continent = place.type == ClanLocationType::Continent ? place.code : "",
          .minMembers = minMembers,
          .maxMembers = maxMembers,
          .open = takes(OnlyPublic),
          .isPrivate = takes(OnlyPrivate),
          .closed = takes(OnlyClosed),
          .sorting = sorting};
}

ClanSearch ClanFilters::Everywhere(const std::string& text) {
  return {.text = text,
          .maxScore = std::numeric_limits<int>::max(),
          .minMembers = 1,
          .maxMembers = SharedConstants::MaxClanSize};
}

std::string ClanFilters::ScoreText(int index) {
  // The last threshold stands for no limit, so it is shown as more than the one before it.
  return index == LastScore ? ">" + kit::Grouped(Scores[size_t(index - 1)]) : kit::Grouped(Scores[size_t(index)]);
}

ClanRegion ClanRegion::Of(const std::string& key) {
  if (key == "_Any") return {ClanLocationType::All};
  // 10 and 8 are the lengths of the prefixes: "Country_FR" leaves "FR".
  if (key.starts_with("Continent_")) return {ClanLocationType::Continent, key.substr(10)};
  if (key.starts_with("Country_")) return {ClanLocationType::Country, key.substr(8)};
  return {};
}

std::string ClanRegion::Key() const {
  return type == ClanLocationType::All         ? "_Any"
         : type == ClanLocationType::Continent ? "Continent_" + code
         : type == ClanLocationType::Country   ? "Country_" + code
                                               : "_International";
}
