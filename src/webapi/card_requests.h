// Cards and decks. Each reply brings the whole player record, which replaces the current one.
#pragma once

#include <functional>
#include <vector>

#include "shared_data/forward.h"
#include "shared_data/rules/enums.h"

struct CraftingPayload;

struct LevelUpCardWebRequest {
  static void Send(int cardId, bool spendGems);
};

// What an upgrade brought, wherever it was worked out.
void TakeUpgrade(const UpgradeCardPayload& upgrade);

struct AttemptCraftWebRequest {
  // With null if nothing came of it.
  static void Send(int cardId, CraftingType type, int quantity, std::function<void(const CraftingPayload*)> answered);
};

struct SwapCardWebRequest {
  static void Send(int deckIndex, CardType cardType, int newCardId, int index);
};

struct SwitchDeckWebRequest {
  static void Send(int newDeckIndex);
};

struct CopyDeckWebRequest {
  static void Send(int newDeckIndex, const std::vector<int>& spells, const std::vector<int>& troops);
};

struct ApplyDraftChoices {
  static void Send(const std::vector<std::vector<int>>& choiceIndexes);  // [draft][pick]
};

struct SetKingdomWebRequest {
  static void Send(int kingdomId);
};
