// The rules for card donations between clan members, by rarity.
#pragma once

#include "shared_data/rules/clan.h"
#include "shared_data/rules/meta_ruleset.h"

// Heroic cards can be requested on one day of the week.
inline bool CanRequestHeroicCards(const ClanRuleset& rules, DateTime now) {
  // The weekday comes from the time passed in, with Sunday as 0, so the caller's choice of clock
  // decides when the day begins.
  return rules.WeeklyHeroicDonations && rules.HeroicDonationDayOfWeek == now.Weekday();
}

// A card must be playable in any case; the weekday matters only for heroic cards.
inline bool CanRequest(const MetaCardRule& card, const MetaRuleset& rules, DateTime now) {
  return rules.IsCardPlayable(card.CardId) &&
         (card.Rarity != Rarity::Heroic || CanRequestHeroicCards(rules.clanRuleset, now));
}

struct DonationRule {
  // Refers to a list inside the ClanRuleset instead of copying it, so the ruleset must outlive
  // this rule.
  const std::vector<int>& mostAskedByTier;
  int hours;             // time between two requests
  int gold, experience;  // rewards for each donated card
};

// Gathers the four settings of one rarity, so that callers need no switch of their own. For Titan,
// for example, hours comes from titanDonationHours.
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
    // Covers Common and also any value without a case, so a newly added rarity would get the
    // common rules until it has its own case.
    default:
      return {rules.commonCardRequestLimitByTier, rules.commonDonationHours, rules.commonCardDonationGoldReward,
              rules.commonCardDonationExperienceReward};
  }
}
