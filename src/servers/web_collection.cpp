// What a player does with his own: cards, decks, chests, the shop, runes, tutorials, the inbox.
#include <algorithm>

#include "catalogue/cards.h"
#include "replies/player_payloads.h"
#include "replies/store_payloads.h"
#include "servers/lessons.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;

constexpr int FreeChest = 1;

template <class List>
auto& At(List& list, int index) {
  if (index < 0 || size_t(index) >= list.size()) throw Refused(400, "there is no number " + std::to_string(index));
  return list[size_t(index)];
}

// ---- Cards and decks

void OpenDeals(Call& call);

std::string LevelUpCard(Call& call) {
  UpgradeCardPayload answer = call.player().LevelUpCard(call.server.meta, call.Number(0), call.Truth(1));
  if (answer.PlayerLeveledUp) OpenDeals(call), answer.Player = call.account->player;
  return WriteJson(answer);
}

CraftingPayload CraftCards(Call& call) {
  CraftingPayload answer = Craft(call.player(), call.server.meta, CraftingType(call.NumberField("craftingType")),
                                 call.NumberField("cardId"), call.NumberField("quantity"), call.server.random);
  if (answer.Succeeded) answer.Player = call.account->player;
  return answer;
}

std::string SwapCard(Call& call) {
  Deck& deck = At(call.player().Decks, call.Number(0));
  const int card = call.Number(2), place = call.Number(3);
  const bool troop = CardType(call.Number(1)) == CardType::Troop;
  if (!call.player().HasCard(card) || !(troop ? deck.SwapTroop(card, place) : deck.SwapCardForCard(card, place)))
    throw Refused(400, "the deck does not take this card");
  return call.PlayerRecord();
}

std::string CopyDeck(Call& call) {
  if (!call.player().CopyDeck(call.server.meta, call.Number(0), call.JsonField<std::vector<int>>("troops"),
                              call.JsonField<std::vector<int>>("spells")))
    throw Refused(400, "not all these cards are there");
  return call.PlayerRecord();
}

std::string ChooseDrafts(Call& call) {
  auto& pending = call.player().PendingDraftRewards;
  const auto choices = call.JsonField<std::vector<std::vector<int>>>("draftChoices");
  for (size_t i = 0; i < choices.size() && !pending.empty(); ++i) {
    const ChestReward reward = pending.front();
    pending.erase(pending.begin());
    reward.ApplyDraftChoices(choices[i], call.player());
  }
  APIPlayerPayload answer;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string SetKingdom(Call& call) {
  const auto kingdom = KingdomId(call.Number(0));
  const auto& awarded = call.player().PlayerProgress.AwardedKingdoms;
  if (std::find(awarded.begin(), awarded.end(), kingdom) == awarded.end()) throw Refused(403, "not this kingdom");
  call.player().SetKingdom(kingdom);
  return call.PlayerRecord();
}

// ---- Chests

ChestOpenPayload Opened(Call& call, int chestId, int tier, int gemsSpent = 0) {
  ChestOpenPayload answer;
  answer.ChestId = chestId, answer.Tier = tier;
  answer.Reward = call.server.FillChest(chestId, tier, call.player());
  call.server.CountForGoals(call.player(), AchievementId::ChestsA, 1, answer.achievementPayloads);
  answer.Succeeded = true;
  answer.gemsSpent = gemsSpent;
  answer.Player = call.account->player;
  return answer;
}

std::string OpenChest(Call& call) {
  auto& slot = At(call.player().PlayerProgress.CurrentChests, call.Number(0));
  if (!slot) throw Refused(400, "there is no chest");
  int gems = 0;
  if (!slot->IsUnlocked(call.server.meta, call.player(), DateTime::UtcNow())) {
    if (!call.Truth(1)) throw Declined();  // by the clock of the player it was open
    gems = slot->GemsToOpen(call.server.meta, call.player(), DateTime::UtcNow());
    Pay(call.player().PlayerProgress.Gems, gems);
  }
  const ChestSlot chest = *slot;  // it holds what it held when it was won
  slot.reset();
  return WriteJson(Opened(call, chest.Rarity, chest.Tier, gems));
}

// While two lie there no more come: the wait for the next one begins when the first of them goes.
void TakeFromStock(int& count, DateTime& next, int minutes) {
  if (count < 1) throw Declined();
  if (count-- > 1) next = DateTime::UtcNow() + TimeSpan::Minutes(minutes);
}

std::string OpenFreeChest(Call& call) {
  Player& player = call.player();
  TakeFromStock(player.FreeChestCount, player.NextFreeChest, call.server.meta.ChestRewardRuleset.FreeChestMinutes);
  return WriteJson(Opened(call, FreeChest, player.PlayerProgress.Tier));
}

std::string OpenChampionChest(Call& call) {
  Player& player = call.player();
  player.ProcessChampionChests(call.server.meta);  // it may have come due since the last ping
  const int chestId = player.CurrentChampionChestRarity(call.server.meta);
  TakeFromStock(player.ChampionChestCount, player.NextChampionChest,
                call.server.meta.ChestRewardRuleset.ChampionChestMinutes);
  player.ChampionChestRarityBump = 0;
  return WriteJson(Opened(call, chestId, player.PlayerProgress.Tier));
}

// ---- The shop

std::string BuyGold(Call& call) {
  const GoldStoreItemRule* item = call.server.meta.StoreRules.GetGoldRule(call.Number(0));
  if (!item) throw Refused(400, "not for sale");
  PurchaseGoldPayload answer;
  answer.Player = call.account->player;
  PlayerProgress& purse = call.player().PlayerProgress;
  if (purse.Gems >= item->GemCost) {
    purse.Gems -= answer.gemsSpent = item->GemCost;
    purse.Gold += answer.GoldAmount = item->GoldAmount;
    answer.Succeeded = true;
  }
  return WriteJson(answer);
}

std::string BuyChest(Call& call) {
  const int chestId = call.Number(0);
  const ChestContentsRarityRule* chest = call.server.meta.GetChestById(chestId);
  if (!chest || chest->BaseStoreCost <= 0) throw Refused(400, "not for sale");
  const int price = call.player().PlayerProgress.GetChestCost(call.server.meta, chestId);
  Pay(call.player().PlayerProgress.Gems, price);
  return WriteJson(Opened(call, chestId, call.player().PlayerProgress.Tier, price));
}

// What a deal is about, for its buyer.
WebServer::Gift GoodsOf(const DailyDeal& deal, Player& player) {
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

void Sell(Call& call, DailyDeal& deal, bool gemsForMissing, PurchaseDailyDealPayload& answer) {
  Player& player = call.player();
  if (deal.PurchaseType == PurchaseType::Gold) {
    const PaidGold paid = PayGold(call, deal.Price, gemsForMissing);
    answer.goldSpent = paid.gold, answer.gemsSpent = paid.gems;
  } else if (deal.PurchaseType == PurchaseType::Gems) {
    Pay(player.PlayerProgress.Gems, answer.gemsSpent = deal.Price);
  }
  deal.Purchased = answer.Succeeded = true;
  if (deal.DailyDealID)
    player.StoreHistory.LastRotationPurchasedDeal[deal.DailyDealID] = player.StoreContents.RotationCount;
  call.server.Give(GoodsOf(deal, player), player, answer);
}

std::string BuyDeal(Call& call) {
  auto& store = call.player().StoreContents;
  PurchaseDailyDealPayload answer;
  answer.Player = call.account->player;
  DailyDeal* deal = EntryAt(store.DailyDeals, call.Number(0));
  if (call.Number(2) != store.RotationCount)
    answer.ErrorMessage = "OfferIsOver";
  else if (!deal || deal->Purchased || deal->Locked)
    answer.ErrorMessage = "OfferIsOver";
  else
    Sell(call, *deal, call.Truth(1), answer);
  return WriteJson(answer);
}

// A card for a deal that names only its kind: one that he can have, and another one in each slot.
int CardFor(Call& call, const DailyDealRule& rule) {
  const WebServer& server = call.server;
  if (rule.SpecificCardId) return rule.SpecificCardId;
  if (rule.Type == DailyDealType::CardOfTheDay) return server.calendar.cardOfTheDay;
  if (rule.Type == DailyDealType::UniversalCard) {
    const Card* universal = call.player().GetUniversalCardProgress(rule.DealCardRarity);
    return universal ? universal->CardId : 0;
  }
  std::vector<int> cards;
  for (const MetaCardRule& card : server.meta.Cards) {
    const auto& deals = call.player().StoreContents.DailyDeals;
    const bool shown = FindBy(deals, &DailyDeal::CardId, card.CardId);
    if (card.Rarity == rule.DealCardRarity && card.AvailableTier <= call.player().PlayerProgress.Tier && !shown &&
        card.CardId != server.calendar.cardOfTheDay && server.meta.DoesCardDropInChest(card.CardId, DateTime::UtcNow()))
      cards.push_back(card.CardId);
  }
  return cards.empty() ? 0 : cards[size_t(call.server.random.Whole(0, int(cards.size())))];
}

// What the slot's rules allow, of what he can have.
DailyDeal NewDeal(Call& call, const DailyDealSlotRule& slot) {
  constexpr int MostDraws = 50;
  const Player& player = call.player();
  const MetaRuleset& rules = call.server.meta;
  DailyDeal deal{.DisplayUnlockLevel = slot.SlotUnlockLevel + 1, .Locked = true};
  if (player.PlayerProgress.Level < slot.SlotUnlockLevel) return deal;
  for (int draw = 0; deal.Locked && draw < MostDraws; ++draw) {
    const DailyDealRule* rule = slot.GetDailyDeal(player, rules);
    if (const MetaCardRule* today = rules.GetCardRule(call.server.calendar.cardOfTheDay))
      if (rule && rule->Type == DailyDealType::CardOfTheDay) rule = slot.GetCardOfTheDayDeal(*today);
    if (!rule) continue;
    deal.PurchaseType = rule->PurchaseType;
    deal.DealType = rule->Type;
    deal.Quantity = rule->Quantity;
    deal.Price = rule->Price;
    deal.ChestId = rule->ChestId;
    deal.DailyDealID = rule->DailyDealID;
    deal.CardId = deal.GrantsCard() ? CardFor(call, *rule) : 0;
    deal.Locked = deal.GrantsCard() && deal.CardId == 0;
  }
  return deal;
}

// He sees from which level on there is one: it is there as soon as he has come so far.
void OpenDeals(Call& call) {
  const auto& slots = call.server.meta.StoreRules.DailyDealSlotRules;
  auto& deals = call.player().StoreContents.DailyDeals;
  for (size_t i = 0; i < std::min(deals.size(), slots.size()); ++i)
    if (deals[i].Locked && call.player().PlayerProgress.Level >= slots[i].SlotUnlockLevel)
      deals[i] = NewDeal(call, slots[i]);
}

// New deals each day.
std::string StoreOf(Call& call) {
  auto& store = call.player().StoreContents;
  StoreContentsPayload answer;
  answer.Player = call.account->player;
  if (DateTime::UtcNow() >= store.NextStoreRotation) {
    answer.NewStoreContent = true;
    ++store.RotationCount;
    store.NextStoreRotation = DateTime::UtcNow().Date() + TimeSpan::Days(1);
    store.DailyDeals = Empty;
    for (const DailyDealSlotRule& slot : call.server.meta.StoreRules.DailyDealSlotRules)
      store.DailyDeals.push_back(NewDeal(call, slot));
  }
  return WriteJson(answer);
}

// ---- Runes

std::string UpgradeRune(Call& call) {
  if (!call.player().UpgradeRune(call.server.meta, call.server.battle, call.Number(0)).Succeeded)
    throw Refused(403, "this rune cannot be upgraded");
  return call.PlayerRecord();
}

std::string BoostRune(Call& call) {
  if (!call.player().BoostRuneCooldown(call.server.meta, call.Number(0), DateTime::UtcNow()).Succeeded)
    throw Refused(403, "this rune cannot be boosted");
  return call.PlayerRecord();
}

std::string CollectRankAward(Call& call) {
  const auto rank = RuneRank(call.Number(0));
  if (!call.player().IsRuneRankAwardAvailable(call.server.meta, rank)) throw Refused(403, "not yet");
  GenericRewardPayload answer;
  WebServer::Gift gift;
  for (const AwardPart& part : At(call.server.meta.SeasonRule.RuneRankCompleteAwards, int(rank)).Parts) {
    if (part.Type == AwardType::Gold) gift.gold += part.AwardCount;
    if (part.Type == AwardType::Gems) gift.gems += part.AwardCount;
    if (part.Type == AwardType::Dust) gift.dust += part.AwardCount;
    if (part.Type == AwardType::Card) gift.cards.emplace_back(part.AwardId, part.AwardCount);
    if (part.Type == AwardType::Chest) gift.chests.emplace_back(part.AwardId, call.player().PlayerProgress.Tier);
  }
  call.server.Give(gift, call.player(), answer);
  call.player().Season.RankCompleteAwardCollected.push_back(rank);
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// ---- Tutorials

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
  if (player.currentActiveTutorial == Tutorial::None) EndLessons(player, call.server.meta);
  TutorialUpdatePayload answer;
  answer.NewTutorialAvailable = player.currentActiveTutorial != Tutorial::None;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// Whoever cannot go on with a session in the menu is led past it.
std::string FixTutorial(Call& call) {
  const Tutorial stuck = Tutorial(call.Number(0));  // none: he leaves it, with what it would have given him
  const auto gives = [&](int card) { call.player().PlayerProgress.AddCard(card); };
  if (stuck == Tutorial::None) gives(CardId::OrcThrasher), gives(CardId::Phantom);
  if (stuck == Tutorial::TutorialFirstMetagame) {
    gives(CardId::OrcThrasher);
    call.arguments = {std::to_string(int(Tutorial::TutorialSecondMatch)), "0"};
  } else if (stuck == Tutorial::TutorialSecondMetagame) {
    call.arguments = {std::to_string(int(Tutorial::None)), "99"};
  }
  return SetTutorial(call);
}

template <int chestId>
std::string AwardTutorialChest(Call& call) {
  auto& slots = call.player().PlayerProgress.CurrentChests;
  const auto free = std::find(slots.begin(), slots.end(), std::nullopt);
  if (free == slots.end()) throw Refused(403, "there is no room");
  if (FirstTime(call, chestId == SharedConstants::TutorialOneChest ? "first chest" : "second chest"))
    *free = ChestSlot{.Rarity = chestId};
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

// ---- The inbox

std::string RemoveInboxMessage(Call& call) {
  RemoveInboxMessagePayload answer;
  Player& player = call.player();
  answer.Player = call.account->player;
  const PlayerInboxEntry* entry = player.Inbox.GetEntry(call.arguments[0]);
  if (!entry) {
    answer.ErrorMessage = "This message is gone.";
    return WriteJson(answer);
  }
  WebServer::Gift gift{.gold = entry->GoldAward,
                       .gems = entry->GemAward,
                       .dust = entry->DustAward,
                       .runePoints = entry->RuneAward,
                       .experience = entry->ExperienceAward};
  for (size_t i = 0; i < entry->ChestAwards.size(); ++i)
    gift.chests.emplace_back(entry->ChestAwards[i], ValueAt(entry->ChestAwardTiers, int(i)));
  for (size_t i = 0; i < entry->CardAwards.size(); ++i)
    gift.cards.emplace_back(entry->CardAwards[i], ValueAt(entry->CardAwardQuantities, int(i)));
  call.server.Give(gift, player, answer);
  player.Inbox.RemoveByID(call.arguments[0]);
  answer.Succeeded = true;
  return WriteJson(answer);
}

template <bool (Player::*change)(const MetaRuleset&)>
std::string After(Call& call) {
  (call.player().*change)(call.server.meta);
  return call.PlayerRecord();
}

}  // namespace

void Pay(int& purse, int price, const char* otherwise) {
  if (price < 0) throw Refused(400, "no price");
  if (purse < price) throw Declined(otherwise);
  purse -= price;
}

PaidGold PayGold(WebCallToServer& call, int price, bool gemsForMissing) {
  PlayerProgress& purse = call.player().PlayerProgress;
  const int gems = call.server.meta.StoreRules.GemsRequiredForGoldBalance(price, purse);
  if (gems > 0 && !gemsForMissing) throw Declined("NotEnoughGoldTitle");
  Pay(purse.Gems, gems);
  const int gold = std::min(price, purse.Gold);
  Pay(purse.Gold, gold);
  return {gold, gems};
}

const std::vector<WebEndpoint> CollectionEndpoints{
    {"GET", "player/$/levelupcard/*/*", LevelUpCard},
    {"POST", "player/$/performcrafting", [](Call& call) { return WriteJson(CraftCards(call)); }},
    {"GET", "player/$/swapcard/*/*/*/*", SwapCard},
    {"GET", "player/$/switchdeck/*",
     [](Call& call) {
       call.player().SwitchDeck(call.Number(0));
       return call.PlayerRecord();
     }},
    {"GET", "player/$/copydeck/*", CopyDeck},
    {"GET", "player/$/draftselection", ChooseDrafts},
    {"GET", "player/$/setkingdom/*", SetKingdom},
    {"GET", "player/$/startunlockchest/*",
     [](Call& call) {
       if (!call.player().StartUnlockChest(call.Number(0), call.server.meta)) throw Refused(403, "not this chest");
       return call.PlayerRecord();
     }},
    {"GET", "player/$/openchest/*/*", OpenChest},
    {"GET", "player/$/openchampionchest", OpenChampionChest},
    {"GET", "player/$/openfreechest", OpenFreeChest},
    {"GET", "player/$/processfreechests", After<&Player::ProcessFreeChests>},
    {"GET", "player/$/processchampionchests", After<&Player::ProcessChampionChests>},
    {"GET", "purchasegold/$/*", BuyGold},
    {"GET", "purchasechest/$/*", BuyChest},
    {"GET", "purchasedailydeal/$/*/*/*", BuyDeal},
    {"GET", "fetchstorecontents/$", StoreOf},
    {"GET", "upgraderune/$/*", UpgradeRune},
    {"GET", "boostrune/$/*", BoostRune},
    {"GET", "player/$/collectrunerankaward/*", CollectRankAward},
    {"GET", "player/$/settutorial/*/*", SetTutorial},
    {"GET", "player/$/fixtutorial/*/*", FixTutorial},
    {"GET", "player/$/tutorialonechest/", AwardTutorialChest<SharedConstants::TutorialOneChest>},
    {"GET", "player/$/tutorialtwochest/", AwardTutorialChest<SharedConstants::TutorialTwoChest>},
    {"GET", "player/$/awardtutorialgems/", AwardTutorialGems},
    {"GET", "player/$/removeinboxmessage/*", RemoveInboxMessage},
};
