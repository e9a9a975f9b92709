#include "servers/lessons.h"

#include <algorithm>

#include "catalogue/cards.h"
#include "replies/player_payloads.h"
#include "servers/chests.h"
#include "servers/web_endpoint.h"
#include "shared_data/player/tutorial_provider.h"
#include "shared_data/rules/meta_ruleset.h"

void BeginLessons(Player& player, const MetaRuleset& rules) {
  const StartingDeckRules& hand = rules.StartingTutorialHand;
  for (Deck& deck : player.Decks) deck.SpellCards = hand.SpellCards, deck.TroopCards = hand.TroopCards;
  std::erase_if(player.PlayerProgress.Cards,
                [&](const Card& card) { return std::ranges::find(hand.Cards, card.CardId) == hand.Cards.end(); });
  player.currentActiveTutorial = Tutorial::TutorialFirstMatch;
  player.completedTutorialActions = 0;
}

namespace {

using Call = WebCallToServer;
constexpr int TitanPrice = 100;  // gold, for the one that the second lesson sells

// ---- What the lessons give. Each gift is given once.

bool FirstTime(Call& call, const char* gift) { return call.account->given.insert(gift).second; }

// Whether the chest of a tutorial battle is still due. If so, gives the gold that was shown beside it.
bool WinsChest(Call& call, int chestId) {
  if (!FirstTime(call, chestId == SharedConstants::TutorialOneChest ? "first chest" : "second chest")) return false;
  call.player().PlayerProgress.Gold += SharedConstants::TutorialBattleGold;
  return true;
}

int GiveFirstGems(Call& call) {
  const int gems = FirstTime(call, "gems") ? 10 : 0;
  call.player().PlayerProgress.Gems += gems;
  return gems;
}

// In the shop, and the first time with enough gold to buy it.
void OfferTitan(Call& call) {
  constexpr size_t Place = 2;
  Player& player = call.player();
  auto& deals = player.StoreContents.DailyDeals;
  const bool paysForIt = FirstTime(call, "gold for the titan");
  if (player.HasCard(CardId::Phantom)) return;
  if (deals.size() <= Place) deals.resize(Place + 1);
  deals[Place] = {
      .DealType = DailyDealType::SpecificCard, .CardId = CardId::Phantom, .Quantity = 1, .Price = TitanPrice};
  if (paysForIt) player.PlayerProgress.Gold = std::max(player.PlayerProgress.Gold, TitanPrice);
}

// ---- Doing what is left of a lesson in the menu, so that skipping it leads to the same account as playing it

void PayAtMost(int& purse, int price) { purse -= std::min(purse, price); }

void PutIntoFreeSlot(Deck& deck, int spell) {
  const auto free = std::ranges::find(deck.SpellCards, 0);
  if (free != deck.SpellCards.end() && !deck.ContainsCard(spell, CardType::Spell)) *free = spell;
}

void TakeTitanAlong(Player& player, int titan) {
  player.PlayerProgress.AddCard(titan);
  PutIntoFreeSlot(At(player.Decks, player.CurrentDeck), titan);
}

// Returns false if the player has opened it already.
bool OpenChestOfLesson(Call& call, int chestId) {
  bool closed = WinsChest(call, chestId);
  for (std::optional<ChestSlot>& slot : call.player().PlayerProgress.CurrentChests)
    if (slot && slot->Rarity == chestId) slot.reset(), closed = true;
  if (!closed) return false;
  FillChest(call.realm, chestId, 0, call.player());
  std::vector<AchievementReportPayload> reports;
  CountForGoals(call.realm.meta, call.player(), AchievementId::ChestsA, 1, reports);
  return true;
}

void CompleteFirstLesson(Call& call) {
  Player& player = call.player();
  OpenChestOfLesson(call, SharedConstants::TutorialOneChest);
  TakeTitanAlong(player, CardId::OrcThrasher);
  for (const int id : {CardId::Fireball, CardId::Swordsman})
    if (const Card* card = player.GetCardById(id); card && card->Level == 0)
      player.LevelUpCard(call.realm.meta, id, false);
  std::vector<AchievementReportPayload> reports;
  RewardLevel(call.realm, player, reports);
}

void CompleteSecondLesson(Call& call) {
  Player& player = call.player();
  const MetaRuleset& rules = call.realm.meta;
  const ChestSlot chest{.Rarity = SharedConstants::TutorialTwoChest};
  GiveFirstGems(call);
  if (OpenChestOfLesson(call, chest.Rarity))
    PayAtMost(player.PlayerProgress.Gems, chest.GemsToOpen(rules, player, DateTime::UtcNow()));
  if (!player.HasCard(CardId::Phantom)) {
    PayAtMost(player.PlayerProgress.Gold, TitanPrice);
    GenericRewardPayload bought;
    Give(call.realm, {.cards = {{CardId::Phantom, 1}}}, player, bought);
    for (DailyDeal& deal : player.StoreContents.DailyDeals) deal.Purchased |= deal.CardId == CardId::Phantom;
  }
  TakeTitanAlong(player, CardId::Phantom);
  for (const Card& card : Player::StartingCards(rules)) player.PlayerProgress.AddCard(card.CardId);
  for (Deck& deck : player.Decks)
    for (const int spell : rules.StartingHand.SpellCards) PutIntoFreeSlot(deck, spell);
}

// ---- Progress

// The position of a tutorial in the order in which they are played.
int StageOf(Tutorial tutorial) {
  using enum Tutorial;
  constexpr Tutorial order[] = {TutorialFirstMatch, TutorialFirstMetagame, TutorialSecondMatch, TutorialSecondMetagame};
  return int(std::ranges::find(order, tutorial) - order);
}

// Only ever forwards: a call may be repeated, or be overtaken by the one that skips the tutorial.
void MoveOn(Call& call, Tutorial tutorial, int step) {
  Player& player = call.player();
  const int from = StageOf(player.currentActiveTutorial), to = StageOf(tutorial);
  if (std::pair(to, step) < std::pair(from, player.completedTutorialActions)) return;
  const auto leaves = [&](Tutorial lesson) { return from <= StageOf(lesson) && StageOf(lesson) < to; };
  if (leaves(Tutorial::TutorialFirstMetagame)) CompleteFirstLesson(call);
  if (leaves(Tutorial::TutorialSecondMetagame)) CompleteSecondLesson(call);
  if (tutorial == Tutorial::TutorialSecondMetagame) OfferTitan(call);
  player.currentActiveTutorial = tutorial;
  player.completedTutorialActions = step;
}

Tutorial NamedTutorial(const Call& call) {
  const int tutorial = call.Number(0);
  if (tutorial < 0 || tutorial > int(Tutorial::TutorialSecondMetagame) || call.Number(1) < 0)
    throw Refused(400, "no such tutorial");
  return Tutorial(tutorial);
}

std::string ProgressOf(const Call& call) {
  TutorialUpdatePayload answer;
  answer.NewTutorialAvailable = call.player().currentActiveTutorial != Tutorial::None;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// ---- Endpoints

std::string SetTutorial(Call& call) {
  MoveOn(call, NamedTutorial(call), call.Number(1));
  return ProgressOf(call);
}

// Moves players past a menu lesson in which they are stuck, and gives them the deck that a tutorial battle needs.
std::string FixTutorial(Call& call) {
  Player& player = call.player();
  const Tutorial stuck = NamedTutorial(call);  // None: the player skips the tutorial
  if (stuck == Tutorial::TutorialFirstMetagame)
    MoveOn(call, Tutorial::TutorialSecondMatch, 0);
  else if (stuck == Tutorial::TutorialSecondMetagame)
    MoveOn(call, Tutorial::None, TolvarkTutorialProvider::TutorialOver);
  else
    MoveOn(call, stuck, call.Number(1));
  const bool battle = stuck == Tutorial::TutorialFirstMatch || stuck == Tutorial::TutorialSecondMatch;
  if (battle && player.currentActiveTutorial == stuck) {
    const StartingDeckRules& hand = call.realm.meta.StartingTutorialHand;
    Deck& deck = At(player.Decks, player.CurrentDeck);
    deck.SpellCards = hand.SpellCards, deck.TroopCards = hand.TroopCards;
    for (const int card : hand.Cards) player.PlayerProgress.AddCard(card);
    if (stuck == Tutorial::TutorialSecondMatch) TakeTitanAlong(player, CardId::OrcThrasher);
  }
  return ProgressOf(call);
}

template <int chestId>
std::string AwardTutorialChest(Call& call) {
  auto& slots = call.player().PlayerProgress.CurrentChests;
  const auto free = std::find(slots.begin(), slots.end(), std::nullopt);
  if (free == slots.end()) throw Refused(403, "there is no room");
  if (WinsChest(call, chestId)) *free = ChestSlot{.Rarity = chestId};
  return call.PlayerRecord();
}

// Also stores the step, or a client that restarts now would offer the gift again.
std::string AwardTutorialGems(Call& call) {
  TutorialGemsPayload answer;
  answer.GemsAmount = GiveFirstGems(call);
  answer.Succeeded = answer.GemsAmount > 0;
  if (call.player().currentActiveTutorial == Tutorial::TutorialSecondMetagame)
    MoveOn(call, Tutorial::TutorialSecondMetagame, TolvarkTutorialProvider::GemsReceived);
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
