// Cards and decks. Each reply contains the whole player record, which replaces the current one. Without a server, this
// device makes the changes itself, by the same rules.
#pragma once

#include <vector>

#include "session/gains.h"
#include "shared_data/forward.h"
#include "shared_data/rules/enums.h"

struct CraftingPayload;

struct LevelUpCardWebRequest {
  static void Send(int cardId, bool spendGems, Asker asker);
};

struct AttemptCraftWebRequest {
  static void Send(int cardId, CraftingType type, int quantity, Got<CraftingPayload> got, Asker asker);
};

struct SwapCardWebRequest {
  static void Send(int deckIndex, CardType cardType, int newCardId, int index, Asker asker);
};

struct SwitchDeckWebRequest {
  static void Send(int newDeckIndex, Asker asker);
};

struct CopyDeckWebRequest {
  static void Send(int newDeckIndex, const std::vector<int>& spells, const std::vector<int>& troops, Asker asker);
};

struct ApplyDraftChoices {
  static void Send(const std::vector<std::vector<int>>& choiceIndexes, Asker asker);  // [draft][pick]
};

struct SetKingdomWebRequest {
  static void Send(int kingdomId, Asker asker);
};
