// Crafting: creates copies of a card from dust and gold or from universal cards, or turns copies into dust.
#pragma once

#include <string>

#include "core/names.h"
#include "core/or_null.h"
#include "shared_data/player/reports.h"
#include "shared_data/rules/awards.h"

struct MetaRuleset;
namespace core {
class Random;
}

struct CraftingPayload : APIPlayerPayload {
  bool Succeeded = false;
  CraftingType CraftType = {};
  CardRewardObject cardAward;
  int CardsSalvaged = 0;
  int DustGained = 0;
  int DustConsumed = 0;
  int GoldConsumed = 0;
  int UniversalCardsConsumed = 0;
  OrNull<std::string> ErrorMessage;  // a text key

  static constexpr auto Fields = FieldList<APIPlayerPayload>(
      Field("Succeeded", &CraftingPayload::Succeeded), Field("CraftType", &CraftingPayload::CraftType),
      Field("cardAward", &CraftingPayload::cardAward), Field("CardsSalvaged", &CraftingPayload::CardsSalvaged),
      Field("DustGained", &CraftingPayload::DustGained), Field("DustConsumed", &CraftingPayload::DustConsumed),
      Field("GoldConsumed", &CraftingPayload::GoldConsumed),
      Field("UniversalCardsConsumbed", &CraftingPayload::UniversalCardsConsumed),
      Field("ErrorMessage", &CraftingPayload::ErrorMessage));
};

// The maximum number of copies that the player can currently craft.
int MostToCraft(const Player& player, const MetaRuleset& rules, CraftingType type, int cardId);
// Changes the player only if it succeeds. The returned payload does not contain the player.
CraftingPayload Craft(Player& player, const MetaRuleset& rules, CraftingType type, int cardId, int quantity,
                      core::Random& random);
