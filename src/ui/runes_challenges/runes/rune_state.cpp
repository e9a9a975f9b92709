/*
 * Works out the figures shown for a rune from the season's rules, the player's record and the
 * clan's record. StoneOf gathers the state of one rune and asks CooldownLeft for its waiting time,
 * while ProgressOfClan combines ClanStatOf with Cost. Functions that use the session read it
 * afresh on each call and need one to exist.
 */
#include "ui/runes_challenges/runes/rune_state.h"

#include <algorithm>

#include "app/parts/subject.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace RuneStates {
std::vector<const SeasonRuneInfo*> OfRank(RuneRank rank) {
  std::vector<const SeasonRuneInfo*> runes;
  for (const SeasonRuneInfo& rune : Rules().SeasonRule.RuneInfo) {
    const bool known = int(rune.Rank) >= 0 && int(rune.Rank) < Ranks;
    if ((known ? rune.Rank : RuneRank::RankOne) == rank) runes.push_back(&rune);
  }
  return runes;
}

int Cost(const SeasonRuneInfo& rune, int level) {
  // An empty list is handled first, since the clamp needs an upper bound of at least 0. With costs
  // 10, 20 and 30, level 1 costs 20, level 5 costs 30 and level -1 costs 10.
  return rune.Cost.empty() ? 0 : rune.Cost[size_t(std::clamp(level, 0, int(rune.Cost.size()) - 1))];
}

bool AtTop(const SeasonRuneInfo& rune) {
  return Mine().GetRuneDisplayLevel(rune.RuneId) >= Session::Now()->battleRuleset->MatchRuleset.RuneLevels;
}

TimeSpan CooldownLeft(int runeId) {
  const MetaRuneRule* rule = Rules().GetRuneRule(runeId);
  const DateTime now = Session::Now()->ClientTimeUTC();
  const Player& player = Mine();
  // The null test must come first, because the rule is dereferenced for IsRuneReady.
  if (!rule || !player.IsRuneUnlocked(runeId) || player.IsRuneReady(Rules(), *rule, runeId, now)) return {};
  return player.GetRuneCooldownRemaining(Rules(), *rule, runeId, now);
}

kit::RuneState StoneOf(const SeasonRuneInfo& rune, bool showsCooldown) {
  const RuneRule* battle = Session::Now()->battleRuleset->GetRuneRule(rune.RuneId);
  const TimeSpan left = showsCooldown ? CooldownLeft(rune.RuneId) : TimeSpan{};
  return {.name = SpriteManager::RuneName(rune.RuneId),
          .rank = std::clamp(int(rune.Rank), 0, Ranks - 1),
          .level = Mine().GetRuneDisplayLevel(rune.RuneId),
          .chosen = Session::Now()->selectedRuneId == rune.RuneId,
          .open = Mine().IsRuneRankUnlocked(Rules(), rune.Rank),
          .mana = battle ? battle->ManaCost : 0,
          .cooldown = left.ticks > 0 ? UIStringUtils::TimeStringForSeconds(left, true, true) : ""};
}

const ClanRuneStat* ClanStatOf(int runeId) {
  const Clan* clan = Session::Now()->playerClan.get();
  if (!clan || clan->Season.SeasonId < Mine().Season.SeasonId) return nullptr;  // it has yet to be fetched again
  return FindBy(clan->Season.Runes, &ClanRuneStat::RuneId, runeId);
}

ClanProgress ProgressOfClan(const SeasonRuneInfo& rune, bool unlocked) {
  const ClanRuneStat* clan = ClanStatOf(rune.RuneId);
  // The player's unlocking counts as one more level, so an unlocked rune at clan level 1 is
  // treated as level 2.
  const int level = std::max(0, clan ? clan->Level : 0) + unlocked;
  int spent = clan ? clan->RunePointsSpent : 0;
  // The points are a running total, so the costs of the levels already reached are taken off. With
  // 50 points, costs 10, 20 and 30 and level 2, this leaves 20 of the 30 needed.
  for (int below = 0; below < level; ++below) spent -= Cost(rune, below);
  return {std::max(spent, 0), Cost(rune, level)};
}

std::string TimeToSeasonEnd() {
  const TimeSpan left = Rules().SeasonRule.ActiveSeasonEndDate - Session::Now()->ClientTimeUTC();
  return left.ticks < 0 ? Localised("Delayed") : UIStringUtils::TimeStringForSeconds(left, false, true);
}

std::function<bool()> SeasonChanges() {
  return [newRules = RulesChange(), season = Mine().Season.SeasonId] {
    return newRules() || Mine().Season.SeasonId != season;
  };
}

}  // namespace RuneStates
