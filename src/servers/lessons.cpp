#include "servers/lessons.h"

#include <algorithm>

#include "catalogue/cards.h"
#include "replies/player_payloads.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/meta_ruleset.h"

void BeginLessons(Player& player, const MetaRuleset& rules) {
  const StartingDeckRules& hand = rules.StartingTutorialHand;
  for (Deck& deck : player.Decks) deck.SpellCards = hand.SpellCards, deck.TroopCards = hand.TroopCards;
  std::erase_if(player.PlayerProgress.Cards,
                [&](const Card& card) { return std::ranges::find(hand.Cards, card.CardId) == hand.Cards.end(); });
  player.currentActiveTutorial = Tutorial::TutorialFirstMatch;
  player.completedTutorialActions = 0;
}

void OfferTitan(Player& player, bool paysForIt) {
  constexpr size_t Place = 2;
  constexpr int Price = 100;
  auto& deals = player.StoreContents.DailyDeals;
  if (player.HasCard(CardId::Phantom)) return;
  if (deals.size() <= Place) deals.resize(Place + 1);
  deals[Place] = {.DealType = DailyDealType::SpecificCard, .CardId = CardId::Phantom, .Quantity = 1, .Price = Price};
  if (paysForIt) player.PlayerProgress.Gold = std::max(player.PlayerProgress.Gold, Price);
}

void EndLessons(Player& player, const MetaRuleset& rules) {
  const StartingDeckRules& hand = rules.StartingHand;
  for (const Card& card : Player::StartingCards(rules)) player.PlayerProgress.AddCard(card.CardId);
  for (Deck& deck : player.Decks)
    for (int& place : deck.SpellCards)
      for (const int card : hand.SpellCards)
        if (!place && std::ranges::find(deck.SpellCards, card) == deck.SpellCards.end()) place = card;
  player.currentActiveTutorial = Tutorial::None;
}

namespace {

using Call = WebCallToServer;

// The tutorial's gifts are given once.
bool FirstTime(Call& call, const char* gift) { return call.account->given.insert(gift).second; }

std::string SetTutorial(Call& call) {
  Player& player = call.player();
  const int tutorial = call.Number(0), actions = call.Number(1);
  if (tutorial < 0 || tutorial > int(Tutorial::TutorialSecondMetagame) || actions < 0)
    throw Refused(400, "no such tutorial");
  player.currentActiveTutorial = Tutorial(tutorial);
  player.completedTutorialActions = actions;
  if (player.currentActiveTutorial == Tutorial::TutorialSecondMetagame)
    OfferTitan(player, FirstTime(call, "gold for the titan"));
  if (player.currentActiveTutorial == Tutorial::None) EndLessons(player, call.realm.meta);
  TutorialUpdatePayload answer;
  answer.NewTutorialAvailable = player.currentActiveTutorial != Tutorial::None;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// Moves players past a menu lesson in which they are stuck, and gives them the deck that a tutorial battle needs.
std::string FixTutorial(Call& call) {
  const Tutorial stuck = Tutorial(call.Number(0));  // None: the player skips the tutorial, but still gets its cards
  const auto gives = [&](int card) { call.player().PlayerProgress.AddCard(card); };
  if (stuck == Tutorial::TutorialFirstMatch || stuck == Tutorial::TutorialSecondMatch) {
    const StartingDeckRules& hand = call.realm.meta.StartingTutorialHand;
    Deck& deck = At(call.player().Decks, call.player().CurrentDeck);
    deck.SpellCards = hand.SpellCards, deck.TroopCards = hand.TroopCards;
    std::ranges::for_each(hand.Cards, gives);
    const auto free = std::ranges::find(deck.SpellCards, 0);  // the slot for a titan that the tutorial gives
    if (stuck == Tutorial::TutorialSecondMatch && free != deck.SpellCards.end())
      gives(CardId::OrcThrasher), *free = CardId::OrcThrasher;
  }
  if (stuck == Tutorial::None) gives(CardId::OrcThrasher), gives(CardId::Phantom);
  if (stuck == Tutorial::TutorialFirstMetagame) {
    gives(CardId::OrcThrasher);
    call.arguments = {std::to_string(int(Tutorial::TutorialSecondMatch)), "0"};
  } else if (stuck == Tutorial::TutorialSecondMetagame) {
    call.arguments = {std::to_string(int(Tutorial::None)), "99"};
  }
  return SetTutorial(call);
}

// Also gives the gold that was shown beside the chest at the end of the battle.
template <int chestId>
std::string AwardTutorialChest(Call& call) {
  auto& slots = call.player().PlayerProgress.CurrentChests;
  const auto free = std::find(slots.begin(), slots.end(), std::nullopt);
  if (free == slots.end()) throw Refused(403, "there is no room");
  if (FirstTime(call, chestId == SharedConstants::TutorialOneChest ? "first chest" : "second chest"))
    *free = ChestSlot{.Rarity = chestId}, call.player().PlayerProgress.Gold += SharedConstants::TutorialBattleGold;
  return call.PlayerRecord();
}

std::string AwardTutorialGems(Call& call) {
  constexpr int Gems = 10;
  TutorialGemsPayload answer;
  answer.Succeeded = FirstTime(call, "gems");
  if (answer.Succeeded) call.player().PlayerProgress.Gems += answer.GemsAmount = Gems;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

}  // namespace

const std::vector<WebEndpoint> LessonEndpoints{
    {"GET", "player/$/settutorial/*/*", SetTutorial},
    {"GET", "player/$/fixtutorial/*/*", FixTutorial},
    {"GET", "player/$/tutorialonechest/", AwardTutorialChest<SharedConstants::TutorialOneChest>},
    {"GET", "player/$/tutorialtwochest/", AwardTutorialChest<SharedConstants::TutorialTwoChest>},
    {"GET", "player/$/awardtutorialgems/", AwardTutorialGems},
};
