// The rules for cards that clan members give each other, by rarity.
#pragma once

#include "shared_data/rules/clan.h"

struct DonationRule {
  const std::vector<int>& mostAskedByTier;
  int hours;             // until one may ask again
  int gold, experience;  // for each card given
};

inline DonationRule DonationRuleFor(Rarity rarity, const ClanRuleset& rules) {
  switch (rarity) {
    case Rarity::Uncommon:
      return {rules.uncommonCardRequestLimitByTier, rules.uncommonDonationHours, rules.uncommonCardDonationGoldReward,
              rules.uncommonCardDonationExperienceReward};
    case Rarity::Rare:
      return {rules.rareCardRequestLimitByTier, rules.rareDonationHours, rules.rareCardDonationGoldReward,
              rules.rareCardDonationExperienceReward};
    case Rarity::Titan:
      return {rules.titanCardRequestLimitByTier, rules.titanDonationHours, rules.titanCardDonationGoldReward,
              rules.titanCardDonationExperienceReward};
    case Rarity::Heroic:
      return {rules.heroicCardRequestLimitByTier, rules.heroicDonationHours, rules.heroicCardDonationGoldReward,
              rules.heroicCardDonationExperienceReward};
    default:
      return {rules.commonCardRequestLimitByTier, rules.commonDonationHours, rules.commonCardDonationGoldReward,
              rules.commonCardDonationExperienceReward};
  }
}
