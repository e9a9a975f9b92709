// The rules outside of battles: levels and tiers, cards, upgrades, chests, the shop, seasons and clans. Levels and
// tiers start at 0, but are displayed from 1.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "shared_data/player/profile.h"
#include "shared_data/rules/chest_rules.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/season_rule.h"
#include "shared_data/rules/store_rules.h"

// One line in a card's details. The details screen defines the format of both texts.
struct StatDisplayRule {
  OrNull<std::string> Stat;
  OrNull<std::string> Format;

  // The strings are separate from the C++ names, so renaming a member does not change its name in
  // the list, and a new member needs an entry of its own.
  static constexpr auto Fields =
      FieldList(Field("Stat", &StatDisplayRule::Stat), Field("Format", &StatDisplayRule::Format));
};

// What the game outside of battles knows about one card. Rarity and CardType have the names of
// their enums, so the types need the leading colons to be found inside this struct.
struct MetaCardRule {
  // The key for GetCardRule. Nothing here enforces that it is unique; if two records share an id,
  // the first one is found.
  int CardId = 0;
  ::Rarity Rarity = {};
  ::CardType CardType = {};
  // The lowest tier at which CardsOfRarityAvailableByTier counts the card. With 3 here, the card
  // is left out for tier 2 and counted from tier 3.
  int AvailableTier = 0;
  // The card can drop in chests from this exact moment on, provided that it is playable and not in
  // preview.
  DateTime ReleaseDate;
  bool CardInPreview = false;  // visible, but not available yet
  // A second key, for GetCardIDByShortId. It is compared without regard to upper and lower case,
  // so two ids that differ only in case are the same.
  OrNull<std::string> ShortId;
  OrNull<std::vector<StatDisplayRule>> Stats;
  OrNull<std::string> VideoLink;

  static constexpr auto Fields =
      FieldList(Field("CardId", &MetaCardRule::CardId), Field("Rarity", &MetaCardRule::Rarity),
                Field("CardType", &MetaCardRule::CardType), Field("AvailableTier", &MetaCardRule::AvailableTier),
                Field("ReleaseDate", &MetaCardRule::ReleaseDate), Field("CardInPreview", &MetaCardRule::CardInPreview),
                Field("ShortId", &MetaCardRule::ShortId), Field("Stats", &MetaCardRule::Stats),
                Field("VideoLink", &MetaCardRule::VideoLink));
};

// The price of one upgrade step. It holds no rarity, so cards of all rarities pay the same gold
// for the same level; only the number of copies differs by rarity.
struct CardLevelRule {
  int UpgradeGoldCost = 0;
  int XPForUpgrade = 0;

  static constexpr auto Fields = FieldList(Field("UpgradeGoldCost", &CardLevelRule::UpgradeGoldCost),
                                           Field("XPForUpgrade", &CardLevelRule::XPForUpgrade));
};

// The crafting amounts for one rarity. The record does not say which one: its position in
// craftingRarityRules does.
struct CraftingRarityRule {
  int MinDustFromSalvage = 0;
  int MaxDustFromSalvage = 0;
  int DustToCraft = 0;
  int GoldToCraft = 0;

  static constexpr auto Fields = FieldList(Field("MinDustFromSalvage", &CraftingRarityRule::MinDustFromSalvage),
                                           Field("MaxDustFromSalvage", &CraftingRarityRule::MaxDustFromSalvage),
                                           Field("DustToCraft", &CraftingRarityRule::DustToCraft),
                                           Field("GoldToCraft", &CraftingRarityRule::GoldToCraft));
};

struct CraftingRules {
  // Common is entry 0 and Titan entry 4, so five entries cover all rarities. Changing their order
  // would give cards the amounts of another rarity.
  OrNull<std::vector<CraftingRarityRule>> craftingRarityRules;  // indexed by Rarity
  int UnlockLevel = 0;
  bool CraftingEnabled = false;

  static constexpr auto Fields = FieldList(Field("craftingRarityRules", &CraftingRules::craftingRarityRules),
                                           Field("UnlockLevel", &CraftingRules::UnlockLevel),
                                           Field("CraftingEnabled", &CraftingRules::CraftingEnabled));
};

// What a new player begins with. MetaRuleset holds two of these, one for the normal start and one
// for the tutorial.
struct StartingDeckRules {
  OrNull<std::vector<int>> SpellCards;
  OrNull<std::vector<int>> TroopCards;
  OrNull<std::vector<int>> Cards;  // the cards owned from the start
  int Gold = 0;
  int Gems = 0;
  int Copies = 0;  // number of copies of each troop in offline play, where no server grants more

  // Fills the spell and troop slots with 0, up to the sizes in SharedConstants, and empties Cards.
  // Gold, Gems and Copies stay as they are. Ids entered earlier are lost, so call this before
  // filling in the cards.
  void SetStartingHand();

  static constexpr auto Fields = FieldList(
      Field("SpellCards", &StartingDeckRules::SpellCards), Field("TroopCards", &StartingDeckRules::TroopCards),
      Field("Cards", &StartingDeckRules::Cards), Field("Gold", &StartingDeckRules::Gold),
      Field("Gems", &StartingDeckRules::Gems), Field("Copies", &StartingDeckRules::Copies));
};

// One achievement with its ids on the two game services and its rewards. GetAchievementRule finds
// it by Id.
struct AchievementRule {
  AchievementId Id = {};
  OrNull<std::string> GooglePlayID;
  OrNull<std::string> GameCenterID;
  // The members ending in _CN hold a second pair of service ids beside the two above.
  OrNull<std::string> GooglePlayID_CN;
  OrNull<std::string> GameCenterID_CN;
  int GemReward = 0;
  int GoldReward = 0;
  int NumberToComplete = 0;
  bool SingleMatch = false;

  static constexpr auto Fields = FieldList(
      Field("Id", &AchievementRule::Id), Field("GooglePlayID", &AchievementRule::GooglePlayID),
      Field("GameCenterID", &AchievementRule::GameCenterID),
      Field("GooglePlayID_CN", &AchievementRule::GooglePlayID_CN),
      Field("GameCenterID_CN", &AchievementRule::GameCenterID_CN), Field("GemReward", &AchievementRule::GemReward),
      Field("GoldReward", &AchievementRule::GoldReward), Field("NumberToComplete", &AchievementRule::NumberToComplete),
      Field("SingleMatch", &AchievementRule::SingleMatch));
};

// Thresholds for asking a player for a review, together with the support address and the links to
// legal texts.
struct ReviewAskCriteriaRules {
  int DaysSinceFirstLogin = 0;
  int DaysSinceLastReview = 0;
  int MinimumWins = 0;
  // A fraction, unlike the whole numbers around it, hence the float.
  float MinWinRatio = 0;
  // Counted as displayed, from 1: a value of 5 is tier 4 in rules that count from 0. The same
  // holds for the level below.
  int MinimumDisplayTier = 0;
  int MinimumDisplayLevel = 0;
  int MinimumGames = 0;
  int MinimumWinStreak = 0;
  int MinimumWinsSession = 0;
  OrNull<std::string> supportEmail;
  OrNull<std::string> privacyPolicyLink;
  OrNull<std::string> TOSLink;

  static constexpr auto Fields = FieldList(Field("DaysSinceFirstLogin", &ReviewAskCriteriaRules::DaysSinceFirstLogin),
                                           Field("DaysSinceLastReview", &ReviewAskCriteriaRules::DaysSinceLastReview),
                                           Field("MinimumWins", &ReviewAskCriteriaRules::MinimumWins),
                                           Field("MinWinRatio", &ReviewAskCriteriaRules::MinWinRatio),
                                           Field("MinimumDisplayTier", &ReviewAskCriteriaRules::MinimumDisplayTier),
                                           Field("MinimumDisplayLevel", &ReviewAskCriteriaRules::MinimumDisplayLevel),
                                           Field("MinimumGames", &ReviewAskCriteriaRules::MinimumGames),
                                           Field("MinimumWinStreak", &ReviewAskCriteriaRules::MinimumWinStreak),
                                           Field("MinimumWinsSession", &ReviewAskCriteriaRules::MinimumWinsSession),
                                           Field("supportEmail", &ReviewAskCriteriaRules::supportEmail),
                                           Field("privacyPolicyLink", &ReviewAskCriteriaRules::privacyPolicyLink),
                                           Field("TOSLink", &ReviewAskCriteriaRules::TOSLink));
};

// The part of a rune's rules that does not depend on the season. Rank and costs are in
// SeasonRuneInfo, which uses the same rune ids.
struct MetaRuneRule {
  int RuneId = 0;
  int CooldownMinutes = 0;
  OrNull<std::string> VideoLink;

  static constexpr auto Fields =
      FieldList(Field("RuneId", &MetaRuneRule::RuneId), Field("CooldownMinutes", &MetaRuneRule::CooldownMinutes),
                Field("VideoLink", &MetaRuneRule::VideoLink));
};

// The awards for one day of consecutive logins. Several kinds can be set in the same record, since
// each has a member of its own.
struct LoginDayReward {
  int GoldAward = 0;
  int GemAward = 0;
  int DustAward = 0;
  int RuneAward = 0;
  int CardAward = 0;
  int CardQuantity = 0;
  int ChestAward = 0;

  static constexpr auto Fields =
      FieldList(Field("GoldAward", &LoginDayReward::GoldAward), Field("GemAward", &LoginDayReward::GemAward),
                Field("DustAward", &LoginDayReward::DustAward), Field("RuneAward", &LoginDayReward::RuneAward),
                Field("CardAward", &LoginDayReward::CardAward), Field("CardQuantity", &LoginDayReward::CardQuantity),
                Field("ChestAward", &LoginDayReward::ChestAward));
};

// The root record of these rules. Its lookups return pointers into the lists below, so the ruleset
// keeps ownership, and a pointer must not be used after its list has grown or been replaced.
struct MetaRuleset {
  OrNull<std::string> RulesetVersion;
  // Entry 0 belongs to level 0, which is displayed as level 1.
  OrNull<std::vector<int>> ProgressionRules;  // experience needed to complete each level
  OrNull<std::vector<int>> OldProgressionRules;
  OrNull<std::vector<int>> CumulativeProgressionRules;
  OrNull<std::vector<int>> TierResetRules;  // victory points that a player of each tier keeps at the end of a season
  OrNull<std::vector<KingdomId>> KingdomAwards;
  // Entry 0 belongs to the tier that is displayed as 1. TierResetRules counts tiers in the same
  // way.
  OrNull<std::vector<int>> TierRules;  // victory points needed for each tier
  OrNull<std::vector<std::vector<int>>> GoldRewardForDestructionByTier;
  int MaximumDailyGoldRewardedBattles = 0;
  int TierLossThreshold = 0;
  int TierLossLimit = 0;
  int TierLossLimitMaxTier = 0;
  OrNull<std::vector<LoginDayReward>> ConsecutiveLoginDayRewards;
  bool ShowChestFullWarning = false;
  bool ShowSkipTutorialButton = false;
  // Searched from the front by id or short id. The position of a card in the list has no meaning
  // of its own.
  OrNull<std::vector<MetaCardRule>> Cards;
  OrNull<StoreRule> StoreRules;
  // The leading colons are needed because the member has the same name as its type. This also
  // applies to CraftingRules and SeasonRule below.
  OrNull<::ChestRewardRuleset> ChestRewardRuleset;
  // Number of copies for an upgrade, indexed by the new display level.
  OrNull<std::map<Rarity, std::vector<int>>> CardLevelCounts;
  // Entry 2 holds the gold for going from display level 1 to 2, and the copies for that step are
  // entry 2 of the card's rarity above. Both lists must therefore reach equally far for an upgrade
  // to have both a price and a number of copies.
  OrNull<std::vector<CardLevelRule>> CardLevelsRule;  // uses the same index
  OrNull<StartingDeckRules> StartingHand;
  OrNull<StartingDeckRules> StartingTutorialHand;
  OrNull<std::vector<PlayerProfile>> TrainerProfiles;
  OrNull<std::vector<PlayerProfile>> TutorialProfiles;
  OrNull<std::vector<AchievementRule>> AchievementRules;
  OrNull<ClanRuleset> clanRuleset;
  OrNull<ReviewAskCriteriaRules> askReviewRuleset;
  OrNull<::CraftingRules> CraftingRules;
  bool DoTargetedOffers = false;
  bool DoChinaTargetedOffers = false;
  int RuneUnlockLevel = 0;
  OrNull<std::vector<MetaRuneRule>> RuneRules;
  // Supplies the cards, chances and quantities that AutoFillPrestigeChests puts into the chests.
  OrNull<::SeasonRule> SeasonRule;
  int RuneCooldownMinutesPerGem = 0;
  int RuneCooldownPercentageReduced = 0;
  bool ShowRunesOnLoad = false;
  bool DisableSeasonResetUI = false;

  // These return the first rule with the id, or null.
  const MetaCardRule* GetCardRule(int cardId) const;
  const AchievementRule* GetAchievementRule(AchievementId id) const;
  const MetaRuneRule* GetRuneRule(int runeId) const;
  const ChestContentsRarityRule* GetChestById(int id) const { return ChestRewardRuleset.GetChestById(id); }

  // Ignores upper and lower case and searches ChestRewardsV2 only. If several chests share a name,
  // the first one counts.
  int GetChestIDByName(std::string_view name) const;  // 0 if there is no such chest
  // Looks up three chests by fixed names on each call, so renaming one of them in the rules
  // changes the answer.
  bool IsPrestigeChest(int chestId) const;            // from the end of a season, or from battles in prestige tiers
  // Returns 0 for an unknown short id, so 0 cannot serve as the id of a real card here.
  int GetCardIDByShortId(std::string_view shortId) const;
  // True for troops and spells only, and false for unknown ids. Preview and release date are not
  // considered, so a card can be playable here and still not drop in chests.
  bool IsCardPlayable(int cardId) const;
  // The caller passes the time; the clock in Now is not consulted.
  bool DoesCardDropInChest(int cardId, DateTime currentUtcDateTime) const;
  // Takes the level to be reached, not the current one: for an upgrade from display level 3 to 4,
  // pass 4. The price is the same for any card id, and a negative level gives -1 too.
  int GetNextCardUpgradeCost(int cardId, int nextCardLevel) const;  // -1 beyond the highest level
  // Has no value if the card is unknown, its rarity has no counts or the level is outside the
  // list. Callers must keep this apart from 0, which is a count given by the rules.
  std::optional<int> CopiesToReach(int cardId, int displayLevel) const;
  // Counts playable cards of the rarity up to and including the tier, without those in preview.
  // Without a player, no card is owned. Locked cards count only if considerLockedCards is set and
  // they are released; limitLockedCardCount then lets in one of them at most.
  int CardsOfRarityAvailableByTier(int tier, Rarity rarity, const Player* p, bool considerLockedCards,
                                   bool limitLockedCardCount) const;
  // Gives the season's first three prestige cards to the chests with ids 29 down to 21. Running it
  // again gives the same result, since it starts from the season's numbers and not from the
  // chests.
  void AutoFillPrestigeChests();
  // Appends a record without looking for an existing one. With an id already in use, GetCardRule
  // keeps finding the older record. The reference is only good until another card is added.
  MetaCardRule& CreateCardRule(int cardId);
  // The same rules apply as for CreateCardRule, with RuneRules as the list.
  MetaRuneRule& CreateRuneRule(int runeId);
  std::string ToString() const;

  // The clock that decides which cards are released, for each thread. The application replaces it with the server's
  // clock.
  static inline thread_local DateTime (*Now)() = &DateTime::UtcNow;

  // Now has no entry because it is a static setting of the running thread, not part of a ruleset's
  // data.
  static constexpr auto Fields = FieldList(
      Field("RulesetVersion", &MetaRuleset::RulesetVersion), Field("ProgressionRules", &MetaRuleset::ProgressionRules),
      Field("OldProgressionRules", &MetaRuleset::OldProgressionRules),
      Field("CumulativeProgressionRules", &MetaRuleset::CumulativeProgressionRules),
      Field("TierResetRules", &MetaRuleset::TierResetRules), Field("KingdomAwards", &MetaRuleset::KingdomAwards),
      Field("TierRules", &MetaRuleset::TierRules),
      Field("GoldRewardForDestructionByTier", &MetaRuleset::GoldRewardForDestructionByTier),
      Field("MaximumDailyGoldRewardedBattles", &MetaRuleset::MaximumDailyGoldRewardedBattles),
      Field("TierLossThreshold", &MetaRuleset::TierLossThreshold), Field("TierLossLimit", &MetaRuleset::TierLossLimit),
      Field("TierLossLimitMaxTier", &MetaRuleset::TierLossLimitMaxTier),
      Field("ConsecutiveLoginDayRewards", &MetaRuleset::ConsecutiveLoginDayRewards),
      Field("ShowChestFullWarning", &MetaRuleset::ShowChestFullWarning),
      Field("ShowSkipTutorialButton", &MetaRuleset::ShowSkipTutorialButton), Field("Cards", &MetaRuleset::Cards),
      Field("StoreRules", &MetaRuleset::StoreRules), Field("ChestRewardRuleset", &MetaRuleset::ChestRewardRuleset),
      Field("CardLevelCounts", &MetaRuleset::CardLevelCounts), Field("CardLevelsRule", &MetaRuleset::CardLevelsRule),
      Field("StartingHand", &MetaRuleset::StartingHand),
      Field("StartingTutorialHand", &MetaRuleset::StartingTutorialHand),
      Field("TrainerProfiles", &MetaRuleset::TrainerProfiles),
      Field("TutorialProfiles", &MetaRuleset::TutorialProfiles),
      Field("AchievementRules", &MetaRuleset::AchievementRules), Field("clanRuleset", &MetaRuleset::clanRuleset),
      Field("askReviewRuleset", &MetaRuleset::askReviewRuleset), Field("CraftingRules", &MetaRuleset::CraftingRules),
      Field("DoTargetedOffers", &MetaRuleset::DoTargetedOffers),
      Field("DoChinaTargetedOffers", &MetaRuleset::DoChinaTargetedOffers),
      Field("RuneUnlockLevel", &MetaRuleset::RuneUnlockLevel), Field("RuneRules", &MetaRuleset::RuneRules),
      Field("SeasonRule", &MetaRuleset::SeasonRule),
      Field("RuneCooldownMinutesPerGem", &MetaRuleset::RuneCooldownMinutesPerGem),
      Field("RuneCooldownPercentageReduced", &MetaRuleset::RuneCooldownPercentageReduced),
      Field("ShowRunesOnLoad", &MetaRuleset::ShowRunesOnLoad),
      Field("DisableSeasonResetUI", &MetaRuleset::DisableSeasonResetUI));
};
