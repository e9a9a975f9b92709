// Constants that are built into all clients and servers, instead of being part of the downloaded rules.
#pragma once

#include <array>
#include <string_view>

#include "core/datetime.h"
#include "core/random.h"
#include "shared_data/rules/enums.h"

struct MetaCardRule;

struct SharedConstants {
  static constexpr int MaxClanSize = 50;
  static constexpr int MinClanPlayerLevel = 2;
  static constexpr int ClanNameCharacterLimit = 20;
  static constexpr int ClanDescriptionCharacterLimit = 100;
  static constexpr int DefaultInactiveDaysAutoKick = 0;  // 0 disables it
  static constexpr int DefaultInactiveDaysAutoDemote = 30;
  static constexpr int MaxInactiveDaysAutoKick = 9999;
  static constexpr int CurrentClanVersion = 2;
  static constexpr int MaxCardLevel = 20;
  static constexpr int MaxPlayerLevel = 20;
  static constexpr int MaxGameTier = 18;
  static constexpr int MaxEffectiveGameTier = 9;  // above this tier, chests and prices stop growing
  static constexpr std::string_view JsonContentType = "application/json";
  static constexpr int TroopHandSize = 4;
  static constexpr int SpellDeckSize = 8;
  static constexpr float pingTime = 30;  // in seconds
  static constexpr int minimumLoadTime = 5;
  static constexpr int TutorialOneChest = 9;
  static constexpr int TutorialTwoChest = 10;
  static constexpr int TutorialBattleGold = 10;
  static constexpr int ChallengeDraftPrefabIndex = 30;
  static constexpr int MaxCardNumber = 70;
  static constexpr int MaxUnitNumber = 49;
  static constexpr std::string_view FacebookPlatform = "FB";
  static constexpr std::string_view GameCenterPlatform = "GC";
  static constexpr std::string_view GooglePlayPlatform = "GP";
  static constexpr std::array<int, 42> clanScoreSearchThresholds = [] {
    std::array<int, 42> steps{};
    for (int i = 0; i < 41; ++i) steps[size_t(i)] = i * 500;
    steps[41] = 2147483647;
    return steps;
  }();

  // These raise an error unless the value is one of the five rarities.
  static Rarity ToRarity(int rarityPriority);
  static RarityPriority ToRarityPriority(Rarity rarity);
  static bool CardComingSoon(int cardId, const MetaCardRule& rule, DateTime currentUtcDateTime);
};

// Random numbers for everything except battles.
struct ThreadSafeRandom {
  static Random& GetRandom();
};
