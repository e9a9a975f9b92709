/*
 * Decides which runes a player may unlock, upgrade and use, and takes the payment. The state is a
 * list in Season that holds entries for runes the player has; a missing entry counts as locked.
 * Upgrades need a price from RunePrice and an unlocked rank, and are paid from seasonal points
 * before permanent ones. Cooldowns are not counted down but derived from the last use and the time
 * passed in. The two paying methods return a report with a copy of the player whether they succeed
 * or not.
 */
#include <algorithm>

#include "lockstep/math/arithmetic.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

int Player::GetRuneLevel(int runeId) const {
  const RuneStat* rune = FindBy(Season.Runes, &RuneStat::RuneId, runeId);
  return rune ? rune->Level : -1;
}

bool Player::IsRuneRankUnlocked(const MetaRuleset& metaRules, RuneRank runeRank) const {
  // Asks whether each rune of the rank has reached the level. A rank without runes passes.
  const auto allOfRank = [&](int rank, int level) {
    return std::all_of(
        metaRules.SeasonRule.RuneInfo.begin(), metaRules.SeasonRule.RuneInfo.end(),
        [&](const SeasonRuneInfo& rune) { return int(rune.Rank) != rank || GetRuneLevel(rune.RuneId) >= level; });
  };
  // An unknown method counts as fulfilled, so a new kind of requirement has no effect until it
  // gets a line here.
  const auto holds = [&](const std::string& method, int value) {
    // Uses the highest tier reached, so falling back to a lower one does not lock the rank again.
    if (method == "Tier") return PlayerProgress.HighestTier + 1 >= value;
    if (method == "SpendRP") return Season.RunePointsSpent >= value;
    if (method == "DonateCard") return Season.CardsDonated >= value;
    if (method == "UnlockRank") return allOfRank(value, 0);
    // The value is a displayed level: 3 asks for stored level 2 in the rank below. The lower bound
    // of 0 means that those runes must at least be unlocked.
    if (method == "UpgradePreviousRankToLevel") return allOfRank(int(runeRank) - 1, std::max(0, value - 1));
    return true;
  };
  for (const RuneRankUnlockRequirement& requirement : metaRules.SeasonRule.RuneRankUnlocks)
    if (requirement.Rank == runeRank && !holds(requirement.Method, requirement.Value)) return false;
  return runeRank != RuneRank::Clan || !ClanID.empty();
}

std::optional<int> Player::RunePrice(const MetaRuleset& ruleset, const BattleRuleset& battleRules, int runeId) const {
  // A locked rune has level -1, so its next level is 0 and the first cost in the list is the price
  // of unlocking it.
  const int next = std::max(-1, GetRuneLevel(runeId)) + 1;
  const SeasonRuneInfo* rune = ruleset.SeasonRule.GetRuneInfo(runeId);
  if (next >= battleRules.MatchRuleset.RuneLevels || !rune || rune->Rank == RuneRank::Clan) return std::nullopt;
  const int* cost = EntryAt(rune->Cost, next);
  return cost && RunePoints() >= *cost ? std::optional(*cost) : std::nullopt;
}

bool Player::IsRuneUpgradeable(const MetaRuleset& ruleset, const BattleRuleset& battleRules, int runeId) const {
  return RunePrice(ruleset, battleRules, runeId).has_value();
}

// Spending 50 with 30 seasonal and 40 permanent points leaves 0 and 20. The caller must check the
// total first, since the permanent points are reduced without a lower limit.
void Player::SpendRunePoints(int points) {
  const int ofSeason = std::min(points, Season.RunePoints);
  Season.RunePoints -= ofSeason;
  PlayerProgress.PermanentRunePoints -= points - ofSeason;
  Season.RunePointsSpent += points;
}

UpgradeRunePayload Player::UpgradeRune(const MetaRuleset& ruleset, const BattleRuleset& battleRules, int runeId) {
  UpgradeRunePayload report;
  const auto price = RunePrice(ruleset, battleRules, runeId);
  // The rule can be used without a null test because a price exists only for a known rune.
  if (price && IsRuneRankUnlocked(ruleset, ruleset.SeasonRule.GetRuneInfo(runeId)->Rank)) {
    SpendRunePoints(*price);
    report.runePointsSpent = *price;
    if (RuneStat* rune = FindBy(Season.Runes, &RuneStat::RuneId, runeId))
      rune->Level = std::max(0, rune->Level + 1);
    else
      Append(Season.Runes, &RuneStat::RuneId, runeId);
    report.Succeeded = true;
  }
  report.Player = std::make_shared<Player>(*this);
  return report;
}

TimeSpan Player::GetRuneCooldownRemaining(const MetaRuleset& ruleset, const MetaRuneRule& runeRule, int runeId,
                                          DateTime now) const {
  const RuneStat* rune = FindBy(Season.Runes, &RuneStat::RuneId, runeId);
  if (!rune) return {};
  // With a reduction of 25 percent, a boosted cooldown of 80 minutes lasts 60; 20 minutes after
  // use, 40 remain.
  const int part = rune->CooldownBoosted ? 100 - ruleset.RuneCooldownPercentageReduced : 100;
  const TimeSpan cooldown = TimeSpan::Minutes(runeRule.CooldownMinutes * part / 100);
  return std::max(TimeSpan{}, cooldown - (now - rune->LastUsed));
}

bool Player::IsRuneReady(const MetaRuleset& ruleset, const MetaRuneRule& runeRule, int runeId, DateTime now) const {
  // The cooldown alone is not enough: a rune without an entry has none remaining, yet it is
  // locked.
  return IsRuneUnlocked(runeId) && GetRuneCooldownRemaining(ruleset, runeRule, runeId, now) <= TimeSpan{};
}

int Player::GetGemCostToBoostRuneCooldown(const MetaRuleset& ruleset, int runeId, DateTime now) const {
  const RuneStat* rune = FindBy(Season.Runes, &RuneStat::RuneId, runeId);
  const MetaRuneRule* rule = ruleset.GetRuneRule(runeId);
  if (!rune || !rule || rune->CooldownBoosted || rune->Level < 0) return -1;
  // Part of a gem's worth costs a whole gem: 61 minutes at 10 minutes per gem cost 7. A finished
  // cooldown costs 0, which is a valid price, unlike -1.
  const double minutes = GetRuneCooldownRemaining(ruleset, *rule, runeId, now).TotalMinutes();
  return lockstep::Truncated<int>(std::ceil(minutes / ruleset.RuneCooldownMinutesPerGem));
}

BoostRuneCooldownPayload Player::BoostRuneCooldown(const MetaRuleset& ruleset, int runeId, DateTime now) {
  BoostRuneCooldownPayload report;
  const int price = GetGemCostToBoostRuneCooldown(ruleset, runeId, now);
  if (price >= 0 && PlayerProgress.Gems >= price) {
    PlayerProgress.Gems -= price;
    // The entry must exist, since the price would otherwise have been -1.
    FindBy(Season.Runes, &RuneStat::RuneId, runeId)->CooldownBoosted = true;
    report.gemsSpent = price;
    report.Succeeded = true;
  }
  report.Player = std::make_shared<Player>(*this);
  return report;
}

bool Player::IsRuneRankAwardAvailable(const MetaRuleset& ruleset, RuneRank runeRank) const {
  const auto& collected = Season.RankCompleteAwardCollected;
  if (std::find(collected.begin(), collected.end(), runeRank) != collected.end()) return false;
  const auto& runes = ruleset.SeasonRule.RuneInfo;
  return std::all_of(runes.begin(), runes.end(), [&](const SeasonRuneInfo& rune) {
    // The number of costs is the full displayed level: with five costs, the rune must be stored at
    // level 4. One unfinished rune of the rank withholds the award.
    return rune.Rank != runeRank || GetRuneDisplayLevel(rune.RuneId) == int(rune.Cost.size());
  });
}
