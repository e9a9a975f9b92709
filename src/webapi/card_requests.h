// Cards and decks. Each reply brings the whole player record, which replaces the current one.
#pragma once

#include <vector>

#include "shared_data/forward.h"
#include "shared_data/rules/enums.h"

struct LevelUpCardWebRequest {
  static void Send(int cardId, bool spendGems);
};

// What an upgrade brought, wherever it was worked out: the new record, and the screens that show it.
void TakeUpgrade(const UpgradeCardPayload& upgrade);

struct AttemptCraftWebRequest {
  static void Send(int cardId, CraftingType type, int quantity);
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
