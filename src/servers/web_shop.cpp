// The shop: gold, and new deals each day.
#include <algorithm>

#include "replies/store_payloads.h"
#include "servers/chests.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;

// Too few gems are not an exception here: the reply goes out without Succeeded being set, and the
// purse is untouched. Only an unknown item is declined.
std::string BuyGold(Call& call) {
  MustKnowSeason(call);
  const GoldStoreItemRule* item = call.realm.meta.StoreRules.GetGoldRule(call.Number(0));
  if (!item) throw Declined("OfferIsOver");
  PurchaseGoldPayload answer;
  answer.Player = call.account->player;
  PlayerProgress& purse = call.player().PlayerProgress;
  if (purse.CanAffordGold(*item)) {
    // The amount is stored in the answer and taken from the purse in one go, so the two can't
    // differ. The next line does the same for the gold.
    purse.Gems -= answer.gemsSpent = item->GemCost;
    purse.Gold += answer.GoldAmount = item->GoldAmount;
    answer.Succeeded = true;
  }
  return WriteJson(answer);
}

// The contents of a deal, for its buyer.
Handout GoodsOf(const DailyDeal& deal, const Player& player) {
  // For currencies and cards this is the amount. A chest deal ignores it and gives one chest of
  // the player's present tier. Kinds not named below are card deals.
  const int count = deal.Quantity;
  switch (deal.DealType) {
    case DailyDealType::Dust:
      return {.dust = count};
    case DailyDealType::Gems:
      return {.gems = count};
    case DailyDealType::Gold:
      return {.gold = count};
    case DailyDealType::Runes:
      return {.runePoints = count};
    case DailyDealType::Chest:
      return {.chests = {{deal.ChestId, player.PlayerProgress.Tier}}};
    default:
      return {.cards = {{deal.CardId, count}}};
  }
}

// Payment comes first because PayGold and Pay throw when the purse is too small: the deal then
// stays unsold and nothing is given. A deal priced in neither gold nor gems costs nothing.
void Sell(Call& call, DailyDeal& deal, bool gemsForMissing, PurchaseDailyDealPayload& answer) {
  Player& player = call.player();
  if (deal.PurchaseType == PurchaseType::Gold) {
    const PaidGold paid = PayGold(call, deal.Price, gemsForMissing);
    answer.goldSpent = paid.gold, answer.gemsSpent = paid.gems;
  } else if (deal.PurchaseType == PurchaseType::Gems) {
    Pay(player.PlayerProgress.Gems, answer.gemsSpent = deal.Price);
  }
  deal.Purchased = answer.Succeeded = true;
  // Deals without an id leave no trace in the history. For the others, the rotation in which they
  // were last bought is noted.
  if (deal.DailyDealID)
    player.StoreHistory.LastRotationPurchasedDeal[deal.DailyDealID] = player.StoreContents.RotationCount;
  Give(call.realm, GoodsOf(deal, player), player, answer);
}

std::string BuyDeal(Call& call) {
  auto& store = call.player().StoreContents;
  PurchaseDailyDealPayload answer;
  answer.Player = call.account->player;
  DailyDeal* deal = EntryAt(store.DailyDeals, call.Number(0));
  // The arguments are the slot, whether gems may replace missing gold, and the rotation the client
  // has seen. If it still shows rotation 7 while the store is at 8, the slot holds another deal by
  // now, so the purchase fails. The null check must precede the uses of deal.
  if (call.Number(2) != store.RotationCount || !deal || deal->Purchased || deal->Locked ||
      !CanGive(call.realm.meta, GoodsOf(*deal, call.player())))
    answer.ErrorMessage = "OfferIsOver";
  else
    Sell(call, *deal, call.Truth(1), answer);
  return WriteJson(answer);
}

// Chooses the card for a deal that only names a kind: one available to the player, and different in each slot.
int CardFor(RealmState& realm, const Player& player, const DailyDealRule& rule) {
  // A fixed card wins over the kind of deal. A result of 0 means that there is no card to offer.
  if (rule.SpecificCardId) return rule.SpecificCardId;
  if (rule.Type == DailyDealType::CardOfTheDay) return realm.calendar.cardOfTheDay;
  if (rule.Type == DailyDealType::UniversalCard) {
    const Card* universal = player.GetUniversalCardProgress(rule.DealCardRarity);
    return universal ? universal->CardId : 0;
  }
  std::vector<int> cards;
  for (const MetaCardRule& card : realm.meta.Cards) {
    const auto& deals = player.StoreContents.DailyDeals;
    // Looks at the deals already in the player's store. This keeps slots different because StoreOf
    // adds each deal before it draws the next.
    const bool shown = FindBy(deals, &DailyDeal::CardId, card.CardId);
    if (card.Rarity == rule.DealCardRarity && card.AvailableTier <= player.PlayerProgress.Tier && !shown &&
        card.CardId != realm.calendar.cardOfTheDay && realm.meta.DoesCardDropInChest(card.CardId, DateTime::UtcNow()))
      cards.push_back(card.CardId);
  }
  return cards.empty() ? 0 : cards[size_t(realm.random.Whole(0, int(cards.size())))];
}

// Anything that the slot's rules allow and the player can have.
DailyDeal NewDeal(RealmState& realm, const Player& player, const DailyDealSlotRule& slot) {
  // A draw can yield no rule, or goods that the player can't be given. After 50 such draws the
  // deal simply stays locked, so the loop ends under any rules.
  constexpr int MostDraws = 50;
  const MetaRuleset& rules = realm.meta;
  // The level shown is one higher than the one compared below: a slot with SlotUnlockLevel 4 opens
  // at Level 4 and shows 5.
  DailyDeal deal{.DisplayUnlockLevel = slot.SlotUnlockLevel + 1, .Locked = true};
  if (player.PlayerProgress.Level < slot.SlotUnlockLevel) return deal;
  for (int draw = 0; deal.Locked && draw < MostDraws; ++draw) {
    const DailyDealRule* rule = slot.GetDailyDeal(player, rules);
    // A deal for the card of the day is replaced by the slot's deal for today's particular card,
    // provided that the card has a rule.
    if (const MetaCardRule* today = rules.GetCardRule(realm.calendar.cardOfTheDay))
      if (rule && rule->Type == DailyDealType::CardOfTheDay) rule = slot.GetCardOfTheDayDeal(*today);
    if (!rule) continue;
    deal.PurchaseType = rule->PurchaseType;
    deal.DealType = rule->Type;
    deal.Quantity = rule->Quantity;
    deal.Price = rule->Price;
    deal.ChestId = rule->ChestId;
    deal.DailyDealID = rule->DailyDealID;
    deal.CardId = deal.GrantsCard() ? CardFor(realm, player, *rule) : 0;
    // Locked doubles as the loop's condition: goods that can't be given cause another draw, which
    // overwrites every field set above.
    deal.Locked = !CanGive(rules, GoodsOf(deal, player));
  }
  return deal;
}

// New deals each day.
std::string StoreOf(Call& call) {
  auto& store = call.player().StoreContents;
  StoreContentsPayload answer;
  answer.Player = call.account->player;
  // The store changes when the player looks at it, not by a timer. Days missed in between count as
  // one rotation.
  if (DateTime::UtcNow() >= store.NextStoreRotation) {
    answer.NewStoreContent = true;
    ++store.RotationCount;
    // The next change is at midnight UTC, not 24 hours later: a store filled at 15:00 lasts nine
    // hours.
    store.NextStoreRotation = DateTime::UtcNow().Date() + TimeSpan::Days(1);
    // Must be emptied before the loop, or CardFor would still avoid yesterday's cards.
    store.DailyDeals = Empty;
    for (const DailyDealSlotRule& slot : call.realm.meta.StoreRules.DailyDealSlotRules)
      store.DailyDeals.push_back(NewDeal(call.realm, call.player(), slot));
  }
  return WriteJson(answer);
}

}  // namespace

// Throws before it changes anything, so a purse never goes below zero here: 50 gems pay a price of
// 50, but not 51. A negative price is refused because it would add to the purse.
void Pay(int& purse, int price, const char* otherwise) {
  if (price < 0) throw Refused(400, "no price");
  if (purse < price) throw Declined(otherwise);
  purse -= price;
}

// Pays with the gold at hand and covers the rest with gems. For a price of 100 and a purse of 70
// gold, the 70 are taken and the rules set the gems for the missing 30.
PaidGold PayGold(WebCallToServer& call, int price, bool gemsForMissing) {
  PlayerProgress& purse = call.player().PlayerProgress;
  const int gems = call.realm.meta.StoreRules.GemsRequiredForGoldBalance(price, purse);
  if (gems > 0 && !gemsForMissing) throw Declined("NotEnoughGoldTitle");
  // Gems go first: if there are too few, Pay throws while the gold is still untouched.
  Pay(purse.Gems, gems);
  const int gold = std::min(price, purse.Gold);
  Pay(purse.Gold, gold);
  return {gold, gems};
}

// Locked deals show the level that opens them, so they must open as soon as that is reached.
void OpenDeals(RealmState& realm, Player& player) {
  const auto& slots = realm.meta.StoreRules.DailyDealSlotRules;
  auto& deals = player.StoreContents.DailyDeals;
  // Deals and slots match by position. The shorter list sets the limit, as the store may be empty
  // or filled under other rules. Deals that stayed locked for want of suitable goods get another
  // try here too.
  for (size_t i = 0; i < std::min(deals.size(), slots.size()); ++i)
    if (deals[i].Locked && player.PlayerProgress.Level >= slots[i].SlotUnlockLevel)
      deals[i] = NewDeal(realm, player, slots[i]);
}

// BuyDeal reads its three arguments by position, so the order of the "*" words is fixed by the
// client.
const std::vector<WebEndpoint> ShopEndpoints{
    {"GET", "purchasegold/$/*", BuyGold},
    {"GET", "purchasedailydeal/$/*/*/*", BuyDeal},
    {"GET", "fetchstorecontents/$", StoreOf},
};
