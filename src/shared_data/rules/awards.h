// Rewards: chests, cards, and combinations of them.
#pragma once

#include <vector>

#include "core/or_null.h"
#include "shared_data/rules/enums.h"

// Names a chest by id and tier. A challenge can list several of these as one-time rewards.
struct GenericChestAward {
  int ChestId = 0;
  int ChestTier = 0;
  bool UsePlayerTier = false;  // instead of ChestTier

  static constexpr auto Fields =
      FieldList(Field("ChestId", &GenericChestAward::ChestId), Field("ChestTier", &GenericChestAward::ChestTier),
                Field("UsePlayerTier", &GenericChestAward::UsePlayerTier));
};

// Chests use this type for their fixed awards too. The card counts there add CardQuantity in full
// and do not look at IntChance.
struct BonusCardAward {
  int CardId = 0;
  int IntChance = 0;  // a percentage
  int CardQuantity = 0;

  static constexpr auto Fields =
      FieldList(Field("CardId", &BonusCardAward::CardId), Field("IntChance", &BonusCardAward::IntChance),
                Field("CardQuantity", &BonusCardAward::CardQuantity));
};

// One card entry of an opened chest. It carries its own rarity, so that rewards can be sorted
// without looking up the card's rule.
struct CardRewardObject {
  int CardId = 0;
  ::Rarity Rarity = {};
  // Can be 0: the tutorial chests hand out new cards without copies.
  int Quantity = 0;
  bool NewCard = false;  // the player did not own the card before

  static constexpr auto Fields =
      FieldList(Field("CardId", &CardRewardObject::CardId), Field("Rarity", &CardRewardObject::Rarity),
                Field("Quantity", &CardRewardObject::Quantity), Field("NewCard", &CardRewardObject::NewCard));
};

// Type decides whether AwardId is looked up among chests or cards.
struct AwardPart {
  AwardType Type = {};
  int AwardId = 0;  // id of the chest or card
  int AwardCount = 0;

  static constexpr auto Fields = FieldList(Field("Type", &AwardPart::Type), Field("AwardId", &AwardPart::AwardId),
                                           Field("AwardCount", &AwardPart::AwardCount));
};

struct Award {
  OrNull<std::vector<AwardPart>> Parts = Empty;

  static constexpr auto Fields = FieldList(Field("Parts", &Award::Parts));
};
