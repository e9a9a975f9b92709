/*
 * Gathers facts about the current deck and the first chest slot up front, then looks up which of
 * them the current step depends on. A tutorial or step without a listed condition is accepted.
 * Nothing is modified, so the check can be repeated at any time.
 */
#include "shared_data/player/tutorial_provider.h"

#include <algorithm>

#include "catalogue/cards.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

bool TolvarkTutorialProvider::TutorialStateIsValid(const MetaRuleset& rules, const Player& player,
                                                   Tutorial currentTutorial, int currentStep, DateTime currentTime) {
  const PlayerProgress& progress = player.PlayerProgress;
  // Without a current deck, `holds` is false for any card, and so are `canTake` and `canUpgrade`,
  // which build on it.
  const Deck* deck = EntryAt(player.Decks, player.CurrentDeck);
  const auto holds = [&](int card, CardType type = CardType::Spell) { return deck && deck->ContainsCard(card, type); };
  const auto canTake = [&](int titan) { return player.HasCard(titan) && holds(CardId::None) && !holds(titan); };
  const auto canUpgrade = [&](int cardId, CardType type) {
    const Card* card = player.GetCardById(cardId);
    // The price is that of the level after the displayed one, and the player's gold must cover it
    // now.
    return card && holds(cardId, type) && card->CanUpgrade(rules) && !card->IsMaxLevel() &&
           progress.Gold >= rules.GetNextCardUpgradeCost(cardId, card->DisplayLevel() + 1);
  };
  const bool canUpgradeBoth =
      canUpgrade(CardId::Fireball, CardType::Spell) && canUpgrade(CardId::Swordsman, CardType::Troop);

  constexpr size_t ChestSlots = 4;
  const auto& chests = progress.CurrentChests;
  // With any other number of slots, `empty` is false and `first` is null, so each step that needs
  // a chest state fails.
  const bool hasSlots = chests.size() == ChestSlots;
  const bool empty = hasSlots && player.EmptyChestSlots() == int(ChestSlots);
  const ChestSlot* first = hasSlots && chests[0] ? &*chests[0] : nullptr;
  const bool open = first && first->IsUnlocked(rules, player, currentTime);
  const auto isFirst = [&](int chest) { return first && first->Rarity == chest; };
  // `waits`, `unlocks` and `open` exclude each other: a chest whose time has run out counts as
  // open, even if it is still marked as unlocking.
  const auto waits = [&](int chest) { return isFirst(chest) && !open && !first->IsUnlocking; };
  const auto unlocks = [&](int chest) { return isFirst(chest) && !open && first->IsUnlocking; };
  constexpr int ChestOne = SharedConstants::TutorialOneChest, ChestTwo = SharedConstants::TutorialTwoChest;

  const auto isStep = [&](int from, int to) { return from <= currentStep && currentStep <= to; };
  switch (currentTutorial) {
    case Tutorial::TutorialFirstMatch:
      return holds(CardId::Fireball);
    case Tutorial::TutorialSecondMatch:
      return currentStep != 0 || holds(CardId::OrcThrasher);
    case Tutorial::TutorialFirstMetagame:
      // Steps between the ranges, such as 7 and 8, fall through to true.
      return isStep(0, 0)     ? empty
             : isStep(1, 3)   ? waits(ChestOne)
             : isStep(4, 4)   ? unlocks(ChestOne)
             : isStep(5, 6)   ? isFirst(ChestOne) && open
             : isStep(9, 12)  ? canTake(CardId::OrcThrasher)
             : isStep(15, 15) ? canUpgradeBoth
             : isStep(24, 24) ? holds(CardId::OrcThrasher)
                              : true;
    case Tutorial::TutorialSecondMetagame: {
      const DailyDeal* third = EntryAt(player.StoreContents.DailyDeals, 2);
      // In steps 9 and 10, `unlocks` has to come first: it proves that `first` is not null before
      // the price in gems is read.
      return isStep(0, 0)     ? empty
             : isStep(1, 3)   ? waits(ChestTwo)
             : isStep(4, 4)   ? unlocks(ChestTwo)
             : isStep(9, 10)  ? unlocks(ChestTwo) && progress.Gems >= first->GemsToOpen(rules, player, currentTime)
             : isStep(15, 15) ? third && third->CardId == CardId::Phantom && progress.Gold >= third->Price
             : isStep(20, 20) ? canTake(CardId::Phantom)
                              : true;
    }
    default:
      return true;
  }
}
