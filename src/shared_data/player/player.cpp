/*
 * Holds the rules for a player's name, experience, victory points and season change, and the
 * checks for donations and clan invites. Limits and tables come from the ruleset, and the results
 * go into PlayerProgress and Stats, which the methods share. Levels count from 0 and follow from
 * cumulative experience, while the tier is worked out again from the victory points whenever those
 * change.
 */
#include "shared_data/player/player.h"

#include <algorithm>

#include "core/letters.h"
#include "core/texts.h"
#include "shared_data/json.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

constexpr int TopLevel = SharedConstants::MaxPlayerLevel - 1;

// Returns a view into the given text, which must outlive it. Text made of blanks alone becomes
// empty, which IsNameValid rejects as too short.
std::string_view Trimmed(std::string_view text) {
  constexpr std::string_view Blanks = " \t\r\n\v\f";
  const size_t first = text.find_first_not_of(Blanks);
  return first == std::string_view::npos ? "" : text.substr(first, text.find_last_not_of(Blanks) - first + 1);
}

}  // namespace

bool Player::IsNameValid(std::string_view name) {
  constexpr int ShortestName = 3;
  const auto length = LetterCount(name);
  // "You" has three letters and would pass the length test, so it is excluded by name.
  return length >= ShortestName && length <= LongestName && name != UnchosenName && name != "You";
}

bool Player::SetPlayerName(std::string_view newName, std::string& errorText) {
  const std::string_view name = Trimmed(newName);
  const bool valid = IsNameValid(name);
  errorText = valid ? "" : "NameLengthIssue";
  if (valid) DisplayName = std::string(name);
  return valid;
}

std::string Player::GetDisplayName() const { return NameToShow(DisplayName); }

bool Player::CanDonateCard(const MetaRuleset& rules, Rarity) const {
  return Stats.DonationGoldEarnedToday < ValueAt(rules.clanRuleset.donationLimitByTier, PlayerProgress.Tier);
}

bool Player::CanInviteToClan(const std::string& inviteeID, const Clan* clan, const MetaRuleset& rules) const {
  if (!clan) return false;
  const auto self = clan->Members.find(PublicProfileID);
  // The check that the inviting player was found has to come first, since self->second is read at
  // the end. Only ranks with a value below Member may invite.
  return self != clan->Members.end() && clan->MemberCount() < rules.clanRuleset.maxMembers &&
         !clan->Members.contains(inviteeID) && !clan->InvitedPlayers.contains(inviteeID) &&
         self->second < ClanRank::Member;
}

std::string Player::ToString() const { return WriteJson(*this); }

bool Player::AddExperience(const MetaRuleset& ruleset, int experience) {
  ::PlayerProgress& progress = PlayerProgress;
  // At the top level new experience is dropped, and the cumulative total stays as it is too.
  if (progress.Level >= TopLevel) return false;
  const int before = progress.Level;
  progress.Experience += experience;
  progress.CumulativeExperience += experience;
  // One gain can pass several levels. With steps of 100 and 200 and totals of 100 and 300, a new
  // player who gains 350 passes both, and 350 - 100 - 200 leaves 50 experience at level 2.
  while (progress.Level < TopLevel) {
    const int* needed = EntryAt(ruleset.CumulativeProgressionRules, progress.Level);
    if (!needed || progress.CumulativeExperience < *needed) break;
    progress.Experience -= ValueAt(ruleset.ProgressionRules, progress.Level);
    ++progress.Level;
    const KingdomId* kingdom = EntryAt(ruleset.KingdomAwards, progress.Level);
    auto& owned = progress.AwardedKingdoms;
    if (kingdom && *kingdom != KingdomId::None && std::find(owned.begin(), owned.end(), *kingdom) == owned.end())
      owned.push_back(*kingdom);
  }
  return progress.Level != before;
}

bool Player::RemapExperience(const MetaRuleset& rules) {
  ::PlayerProgress& progress = PlayerProgress;
  if (progress.CumulativeExperience > 0) return false;
  // The old step costs rebuild the total: level 2 with old steps of 50 and 60 plus 10 experience
  // gives 120. With new totals of 100 and 300, that becomes level 1 with 20 experience.
  for (int level = 0; level < progress.Level; ++level)
    progress.CumulativeExperience += ValueAt(rules.OldProgressionRules, level);
  progress.CumulativeExperience += progress.Experience;

  const std::vector<int>& needed = rules.CumulativeProgressionRules;
  progress.Level = 0;
  while (size_t(progress.Level) < needed.size() && needed[size_t(progress.Level)] < progress.CumulativeExperience)
    ++progress.Level;
  if (progress.Level > TopLevel) --progress.Level;
  progress.Experience = progress.CumulativeExperience - ValueAt(needed, progress.Level - 1);
  return true;
}

int Player::GetExpForLevel(const MetaRuleset& rules, int level) const {
  return ValueAt(rules.ProgressionRules, level) - 20;
}

int Player::GetDebugVPsForTier(int tier) const {
  constexpr std::array Points{0,    199,  299,  399,  499,  599,  699,  799,  999,
                              1099, 1199, 1499, 1999, 2499, 2999, 3999, 4999, 5000};
  // Tiers count from 1, so tier 2 reads index 1 and gives 199.
  const int* points = EntryAt(Points, tier - 1);
  return points ? *points : 1;
}

bool Player::AddVictoryPoints(const MetaRuleset& ruleset, int points) {
  ::PlayerProgress& progress = PlayerProgress;
  const int before = progress.Tier;
  // The points can be negative: 30 with a change of -50 becomes 0, not -20.
  progress.VictoryPoints = std::max(0, progress.VictoryPoints + points);
  progress.Tier = progress.CalculateNewTier(ruleset);
  if (progress.HighestTier < progress.Tier) {
    progress.HighestTier = progress.Tier;
    progress.JustReachedTier = true;
  }
  Stats.HighestVictoryPoints = std::max(Stats.HighestVictoryPoints, progress.VictoryPoints);
  progress.CurrentSeasonBestTier = std::max(progress.CurrentSeasonBestTier, progress.Tier);
  Stats.BestTier = std::max(Stats.BestTier, progress.Tier);
  // True for a drop as well as a rise, unlike JustReachedTier, which is set only by a new highest
  // tier.
  return progress.Tier != before;
}

void Player::UpdateSeasonStats(const MetaRuleset& rules, int loggedLastSeasonVP, bool clearSeasonResetValues) {
  const int season = rules.SeasonRule.SeasonId;
  // A second call in the same season changes nothing, because the season's id is stored at the
  // end.
  if (Stats.SeasonStatId == season) return;
  PlayerProgress.StartingRunes = Season.RunePoints;
  // Has to come before the reset below, which can set the current value to 0.
  PlayerProgress.LastSeasonBestTier = PlayerProgress.CurrentSeasonBestTier;
  if (clearSeasonResetValues)
    PlayerProgress.CurrentSeasonBestTier = PlayerProgress.SeasonResetTier = PlayerProgress.SeasonResetVP = 0;
  const bool playedLastSeason = Stats.SeasonStatId == 0 || Stats.SeasonStatId == season - 1;
  // Here -1 stands for no logged value. In season 12, a player last updated in season 11, or with
  // the id 0, gets the current points, while one from season 9 gets 0.
  if (loggedLastSeasonVP == -1) loggedLastSeasonVP = playedLastSeason ? PlayerProgress.VictoryPoints : 0;
  Stats.LastSeasonVP = loggedLastSeasonVP;
  Stats.SeasonStatId = season;
}
