/*
 * Works out how long a chest slot still has to wait and what skipping that wait costs. TimeToOpen
 * is the base: IsUnlocked tests its result for exactly zero, and GemsToOpen turns it into a price.
 */
#include "shared_data/player/chest_slot.h"

#include <algorithm>

#include "core/record.h"
#include "lockstep/math/arithmetic.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {
int SecondsToOpen(const MetaRuleset& rules, int chestId) {
  const ChestContentsRarityRule* chest = rules.GetChestById(chestId);
  return chest ? chest->SecondsToOpen : 0;
}
}  // namespace

TimeSpan ChestSlot::TimeToOpen(const MetaRuleset& rules, const Player&, DateTime currentTime) const {
  // Both values are off by one second, so that a chest is never reported as unlocked by mistake.
  if (!IsUnlocking) return TimeSpan::Seconds(SecondsToOpen(rules, Rarity) + 1.0);
  if (Rarity == SharedConstants::TutorialTwoChest) return TimeSpan::Seconds(SecondsToOpen(rules, Rarity) - 1.0);
  // The clamp to zero matters because IsUnlocked tests for equality, which a negative span would
  // fail.
  return std::max(OpenTargetTime - currentTime, TimeSpan{0});
}

bool ChestSlot::IsUnlocked(const MetaRuleset& rules, const Player& player, DateTime currentTime) const {
  return TimeToOpen(rules, player, currentTime) == TimeSpan{0};
}

int ChestSlot::GemsToOpen(const MetaRuleset& rules, const Player& player, DateTime currentTime) const {
  const double seconds = Rarity == SharedConstants::TutorialTwoChest
                             ? SecondsToOpen(rules, Rarity)
                             : std::max(0.0, TimeToOpen(rules, player, currentTime).TotalSeconds() - 1);
  // With 600 seconds per gem, a locked 3600-second chest gives 3601 - 1 = 3600 and costs 6 gems.
  // The price stays at 1 or more, even when no time is left.
  return std::max(1, lockstep::Truncated<int>(std::round(seconds / rules.ChestRewardRuleset.ChestOpenSecondsPerGem)));
}

std::string ChestSlot::ToString() const { return WriteJson(*this); }
