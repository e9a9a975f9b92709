// The possible contents of chests, their prices, and the contents of opened ones. The contents grow with the player's
// tier, up to tier 8 unless "uncapped".
#pragma once

#include <array>
#include <string>
#include <vector>

#include "core/or_null.h"
#include "core/random.h"
#include "shared_data/rules/awards.h"

struct MetaRuleset;
struct Player;

// The average number of cards of each rarity in a chest. Each is rounded up or down, and the most common rarity gets
// the rest.
struct CardShares {
  int total = 0;
  size_t rest = 0;  // the most common rarity; like `shares`, by RarityPriority
  std::array<float, 5> shares{};
};

struct ChestContentsRarityRule {
  OrNull<std::string> ChestName;  // used by screens to find the chest; not case-sensitive
  int ChestId = 0;
  int ChestPrefabIndex = 0;
  int BaseStoreCost = 0;
  int SecondsToOpen = 0;
  int GoldMinBase = 0;
  int GoldMinPerTier = 0;
  int GoldMaxBase = 0;
  int GoldMaxPerTier = 0;
  int GemsBase = 0;
  int GemsPerTier = 0;
  float GemsChance = 0;
  int DustBase = 0;
  int DustPerTier = 0;
  float DustChance = 0;
  int CardCountBase = 0;
  int CardCountPerTier = 0;
  int MinUniqueCardCount = 0;
  int Drafts = 0;  // how many times the player can choose between cards
  OrNull<std::string> OpenImageOverrideUrl;
  OrNull<std::string> CloseImageOverrideUrl;
  std::array<float, 5> RarityConstant{};  // indexed by RarityPriority; 0 if the rarity is not guaranteed
  OrNull<std::vector<BonusCardAward>> FixedCardAwards;
  OrNull<std::vector<BonusCardAward>> BonusCardAwards;

  int GoldMinForTier(int tier) const { return GoldMinForTierUncapped(Capped(tier)); }
  int GoldMaxForTier(int tier) const { return GoldMaxForTierUncapped(Capped(tier)); }
  int GemsForTier(int tier) const { return GemsForTierUncapped(Capped(tier)); }
  int DustForTier(int tier) const { return DustBase + Capped(tier) * DustPerTier; }
  int GoldMinForTierUncapped(int tier) const { return GoldMinBase + tier * GoldMinPerTier; }
  int GoldMaxForTierUncapped(int tier) const { return GoldMaxBase + tier * GoldMaxPerTier; }
  int GemsForTierUncapped(int tier) const { return GemsBase + tier * GemsPerTier; }
  int CardCountForTier(int tier) const { return CardCountForTierUncapped(Capped(tier)); }
  int CardCountForTierUncapped(int tier) const;
  // Both what sheets promise and what chests contain. The parameters are those of MinimumCardCountForRarity.
  CardShares SharesOf(int amountTier, int unlockTier, const MetaRuleset& rules, const Player* player) const;

  static int Capped(int tier) { return tier < 8 ? tier : 8; }

  static constexpr auto Fields = FieldList(
      Field("ChestName", &ChestContentsRarityRule::ChestName), Field("ChestId", &ChestContentsRarityRule::ChestId),
      Field("ChestPrefabIndex", &ChestContentsRarityRule::ChestPrefabIndex),
      Field("BaseStoreCost", &ChestContentsRarityRule::BaseStoreCost),
      Field("SecondsToOpen", &ChestContentsRarityRule::SecondsToOpen),
      Field("GoldMinBase", &ChestContentsRarityRule::GoldMinBase),
      Field("GoldMinPerTier", &ChestContentsRarityRule::GoldMinPerTier),
      Field("GoldMaxBase", &ChestContentsRarityRule::GoldMaxBase),
      Field("GoldMaxPerTier", &ChestContentsRarityRule::GoldMaxPerTier),
      Field("GemsBase", &ChestContentsRarityRule::GemsBase),
      Field("GemsPerTier", &ChestContentsRarityRule::GemsPerTier),
      Field("GemsChance", &ChestContentsRarityRule::GemsChance), Field("DustBase", &ChestContentsRarityRule::DustBase),
      Field("DustPerTier", &ChestContentsRarityRule::DustPerTier),
      Field("DustChance", &ChestContentsRarityRule::DustChance),
      Field("CardCountBase", &ChestContentsRarityRule::CardCountBase),
      Field("CardCountPerTier", &ChestContentsRarityRule::CardCountPerTier),
      Field("MinUniqueCardCount", &ChestContentsRarityRule::MinUniqueCardCount),
      Field("Drafts", &ChestContentsRarityRule::Drafts),
      Field("OpenImageOverrideUrl", &ChestContentsRarityRule::OpenImageOverrideUrl),
      Field("CloseImageOverrideUrl", &ChestContentsRarityRule::CloseImageOverrideUrl),
      Field("RarityConstant", &ChestContentsRarityRule::RarityConstant),
      Field("FixedCardAwards", &ChestContentsRarityRule::FixedCardAwards),
      Field("BonusCardAwards", &ChestContentsRarityRule::BonusCardAwards));
};

struct ChestRewardRuleset {
  OrNull<std::vector<int>> ChestRotation;
  OrNull<std::vector<ChestContentsRarityRule>> ChestRewardsV2;
  int FreeChestMinutes = 0;
  int ChestOpenSecondsPerGem = 0;
  int ChampionChestMinutes = 0;
  OrNull<std::vector<int>> ChampionUpgradePointsRequired;
  float NewCardConsiderationChance = 0;
  float AdditionalUniqueChance = 0;
  float BalanceConstant = 0;
  OrNull<std::vector<float>> UniversalRarityConstant;  // indexed by tier

  const ChestContentsRarityRule* GetChestById(int id) const;  // null if this client does not know the chest
  static bool IsHeroicChest(int chestId) { return chestId == 32 || chestId == 33; }
  // Points for the next better chest; the best chest uses those of the last step.
  int ChampionPointsNeeded(int rarityBump) const;

  std::string PotentialCoinStringForChest(int chestId, int tier) const;
  std::string PotentialGemStringForChest(int chestId, int tier) const;
  std::string PotentialCardStringForChest(int chestId, int tier) const;

  // The guaranteed number of cards of a rarity. Without a player, all released cards are considered. If
  // tierUnlockOverride is not -1, it replaces the player's tier when checking which cards are available.
  int MinimumCardCountForRarity(int chestId, Rarity rarity, int tierAmtValue, const MetaRuleset& rules, const Player* p,
                                int tierUnlockOverride) const;
  int MinimumCardCountForRarityUncapped(int chestId, Rarity rarity, int tierAmtValue, const MetaRuleset& rules,
                                        const Player* p, int tierUnlockOverride) const;
  int MaximumCardCountForRarity(int chestId, Rarity rarity, int tier, const MetaRuleset& rules,
                                int tierUnlockOverride = -1) const;

  static constexpr auto Fields =
      FieldList(Field("ChestRotation", &ChestRewardRuleset::ChestRotation),
                Field("ChestRewardsV2", &ChestRewardRuleset::ChestRewardsV2),
                Field("FreeChestMinutes", &ChestRewardRuleset::FreeChestMinutes),
                Field("ChestOpenSecondsPerGem", &ChestRewardRuleset::ChestOpenSecondsPerGem),
                Field("ChampionChestMinutes", &ChestRewardRuleset::ChampionChestMinutes),
                Field("ChampionUpgradePointsRequired", &ChestRewardRuleset::ChampionUpgradePointsRequired),
                Field("NewCardConsiderationChance", &ChestRewardRuleset::NewCardConsiderationChance),
                Field("AdditionalUniqueChance", &ChestRewardRuleset::AdditionalUniqueChance),
                Field("BalanceConstant", &ChestRewardRuleset::BalanceConstant),
                Field("UniversalRarityConstant", &ChestRewardRuleset::UniversalRarityConstant));
};

struct ChestCardScalingContentsRule {
  Rarity CardRarity = {};
  float PercentOfTotalCards = 0;  // a fraction, not a percentage

  int GetCardCount(int totalCards, int cardsGiven, bool isBase) const;

  static constexpr auto Fields =
      FieldList(Field("CardRarity", &ChestCardScalingContentsRule::CardRarity),
                Field("PercentOfTotalCards", &ChestCardScalingContentsRule::PercentOfTotalCards));
};

struct ChestRewardOptionRule {
  int RewardChance = 0;  // a weight
  OrNull<ChestCardScalingContentsRule> BaseContents;
  OrNull<std::vector<ChestCardScalingContentsRule>> AdditionalContents;

  int GetCardCount(Rarity rarity, int totalCards) const;

  static constexpr auto Fields = FieldList(Field("RewardChance", &ChestRewardOptionRule::RewardChance),
                                           Field("BaseContents", &ChestRewardOptionRule::BaseContents),
                                           Field("AdditionalContents", &ChestRewardOptionRule::AdditionalContents));
};

struct ChestReward {
  int ChestId = 0;
  int Gold = 0;
  int Gems = 0;
  int Dust = 0;
  int ChestTier = 0;
  OrNull<std::vector<CardRewardObject>> CardRewards = Empty;
  OrNull<std::vector<std::vector<CardRewardObject>>> CardRewardChoices;  // [option][pick]
  int GemsSpent = 0;
  OrNull<std::vector<std::string>> Errors = Empty;

  void CreateTutorialOneCardRewards(const MetaRuleset& rules, const Player& player);
  void CreateTutorialTwoCardRewards(const MetaRuleset& rules);
  static const ChestRewardOptionRule* ChooseAReward(const std::vector<ChestRewardOptionRule>& options, int totalWeight,
                                                    Random& random);
  void ApplyRewardsToPlayer(Player& player) const;
  void ApplyDraftChoices(const std::vector<int>& choices, Player& player) const;
  void SortRewards(const MetaRuleset& rules);
  std::string ToString() const;

  static constexpr auto Fields = FieldList(
      Field("ChestId", &ChestReward::ChestId), Field("Gold", &ChestReward::Gold), Field("Gems", &ChestReward::Gems),
      Field("Dust", &ChestReward::Dust), Field("ChestTier", &ChestReward::ChestTier),
      Field("CardRewards", &ChestReward::CardRewards), Field("CardRewardChoices", &ChestReward::CardRewardChoices),
      Field("GemsSpent", &ChestReward::GemsSpent), Field("Errors", &ChestReward::Errors));
};
