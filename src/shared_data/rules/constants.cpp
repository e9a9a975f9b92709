/*
 * Converts between rarities and their priorities using one ordered table, and provides a random
 * generator for each thread.
 */
#include "shared_data/rules/constants.h"

#include <stdexcept>

#include "shared_data/rules/meta_ruleset.h"

namespace {
// The position is the priority, so Titan (2) comes before Rare (3). Both conversions use this
// table and therefore stay inverse to each other.
constexpr std::array ByPriority{Rarity::Common, Rarity::Uncommon, Rarity::Titan, Rarity::Rare, Rarity::Heroic};
}

Rarity SharedConstants::ToRarity(int rarityPriority) {
  if (rarityPriority < 0 || size_t(rarityPriority) >= ByPriority.size())
    throw std::invalid_argument("No rarity has priority " + std::to_string(rarityPriority));
  return ByPriority[size_t(rarityPriority)];
}

RarityPriority SharedConstants::ToRarityPriority(Rarity rarity) {
  for (size_t i = 0; i < ByPriority.size(); ++i)
    if (ByPriority[i] == rarity) return RarityPriority(i);
  throw std::invalid_argument("Rarity " + std::to_string(int(rarity)) + " has no priority");
}

// The release moment itself no longer counts as coming soon; the card id is ignored.
bool SharedConstants::CardComingSoon(int, const MetaCardRule& rule, DateTime currentUtcDateTime) {
  return currentUtcDateTime < rule.ReleaseDate;
}

Random& ThreadSafeRandom::GetRandom() {
  // Each thread gets its own generator on first use, so no lock is needed, but the reference
  // should not be handed to another thread.
  thread_local Random random;
  return random;
}
