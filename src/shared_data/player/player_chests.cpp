/*
 * Runs the three kinds of chest: slots that the player unlocks one at a time, free chests and
 * champion chests. The latter two are driven by a date and a count, and share one helper that
 * moves the date forward once a chest has been counted. Nothing here runs by itself, so time that
 * has passed takes effect when a Process method is called.
 */
#include <algorithm>

#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// Adds a chest if one was due at least a full period ago. Otherwise schedules the next one for the end of this period.
void AdvanceChestTimer(TimeSpan period, DateTime now, int& count, DateTime& next) {
  // The caller has already counted the chest that was due at next. With a period of 240 minutes
  // and a chest due 60 minutes ago, the next one comes in 180 minutes, so a late call does not
  // delay the rhythm.
  const TimeSpan late = now - next;
  if (late > period)
    ++count;
  else
    next = now + (period - late);
}

}  // namespace

int Player::EmptyChestSlots() const {
  return int(std::count(PlayerProgress.CurrentChests.begin(), PlayerProgress.CurrentChests.end(), std::nullopt));
}

bool Player::StartUnlockChest(int chestSlot, const MetaRuleset& rules) {
  const DateTime now = DateTime::UtcNow();
  auto* slot = EntryAt(PlayerProgress.CurrentChests, chestSlot);
  if (!slot || !*slot) return false;
  // Another chest blocks this one only while its time is still running; one that is finished but
  // not yet opened does not.
  for (const auto& other : PlayerProgress.CurrentChests)
    if (&other != slot && other && other->IsUnlocking && !other->IsUnlocked(rules, *this, now)) return false;
  const ChestContentsRarityRule* chest = rules.GetChestById((*slot)->Rarity);
  (*slot)->IsUnlocking = true;
  (*slot)->OpenTargetTime = now + TimeSpan::Seconds(chest ? chest->SecondsToOpen : 0);
  return true;
}

int Player::CurrentChampionChestRarity(const MetaRuleset& rules) const {
  return rules.GetChestIDByName("Champion1") + ChampionChestRarityBump;
}

bool Player::CheckFreeChests(const MetaRuleset&) const {
  return FreeChestCount != 2 && (NextFreeChest == DateTime() || DateTime::UtcNow() > NextFreeChest);
}

bool Player::ProcessFreeChests(const MetaRuleset& ruleset) {
  const DateTime now = DateTime::UtcNow();
  const TimeSpan period = TimeSpan::Minutes(ruleset.ChestRewardRuleset.FreeChestMinutes);
  if (NextFreeChest == DateTime()) {
    NextFreeChest = now + period;
    return true;
  }
  if (FreeChestCount == 2 || now <= NextFreeChest) return false;
  // The old count decides: the timer moves only when this is the first waiting chest. A second
  // chest fills the limit and leaves the date alone.
  if (FreeChestCount++ == 0) AdvanceChestTimer(period, now, FreeChestCount, NextFreeChest);
  return true;
}

// Amounts to no chest waiting and a date that has been reached.
bool Player::CheckChampionChests() const { return ChampionChestCount < 1 && !ChampionChestRests(DateTime::UtcNow()); }

bool Player::ProcessChampionChests(const MetaRuleset& ruleset) {
  const bool due = CheckChampionChests();
  if (due) UpgradeChampionChest(ruleset);
  return due;
}

void Player::UpgradeChampionChest(const MetaRuleset& rules) {
  if (ChampionChestCount < 1) {
    ++ChampionChestCount;
    AdvanceChestTimer(TimeSpan::Minutes(rules.ChestRewardRuleset.ChampionChestMinutes), DateTime::UtcNow(),
                      ChampionChestCount, NextChampionChest);
  } else if (EntryAt(rules.ChestRewardRuleset.ChampionUpgradePointsRequired, ChampionChestRarityBump)) {
    ++ChampionChestRarityBump;
    ChampionChestPoints = 0;
  }
}
