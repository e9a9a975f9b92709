// What a player does with his own: cards, decks, chests, the shop, runes, tutorials, the inbox.
#include <algorithm>

#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"
#include "webapi/player_payloads.h"
#include "webapi/store_payloads.h"

namespace {

using Call = WebCallToServer;

constexpr int FreeChest = 1;

template <class List>
auto& At(List& list, int index) {
  if (index < 0 || size_t(index) >= list.size()) throw Refused(400, "there is no number " + std::to_string(index));
  return list[size_t(index)];
}

void Pay(int& purse, int price) {
  if (price < 0 || purse < price) throw Refused(402, "not enough");
  purse -= price;
}

// ---- Cards and decks

std::string LevelUpCard(Call& call) {
  return WriteJson(call.player().LevelUpCard(call.server.meta, call.Number(0), call.Truth(1)));
}

CraftingPayload Craft(Call& call) {
  const MetaRuleset& rules = call.server.meta;
  PlayerProgress& purse = call.player().PlayerProgress;
  const int cardId = call.NumberField("cardId"), quantity = call.NumberField("quantity");
  CraftingPayload answer;
  answer.CraftType = CraftingType(call.NumberField("craftingType"));
  const MetaCardRule* rule = rules.GetCardRule(cardId);
  Card* card = call.player().GetCardById(cardId, false);
  if (!rule || !card || quantity < 1 || !rules.CraftingRules.CraftingEnabled) {
    answer.ErrorMessage = "CraftCap";
    return answer;
  }
  const CraftingRarityRule& price = At(rules.CraftingRules.craftingRarityRules, int(rule->Rarity));
  const bool fits = quantity <= call.player().GetMaximumCraftableCardCount(rules, cardId);
  Card* universal = call.player().GetUniversalCardProgress(rule->Rarity);
  if (answer.CraftType == CraftingType::Salvage && card->Quantity >= quantity) {
    answer.CardsSalvaged = quantity;
    for (int i = 0; i < quantity; ++i)
      answer.DustGained += call.server.random.Whole(price.MinDustFromSalvage, price.MaxDustFromSalvage + 1);
    card->Quantity -= quantity;
    purse.CraftingDust += answer.DustGained;
  } else if (answer.CraftType == CraftingType::Dust && fits &&
             int64_t(price.DustToCraft) * quantity <= purse.CraftingDust &&
             int64_t(price.GoldToCraft) * quantity <= purse.Gold) {
    purse.CraftingDust -= answer.DustConsumed = price.DustToCraft * quantity;
    purse.Gold -= answer.GoldConsumed = price.GoldToCraft * quantity;
    card->Quantity += quantity;
  } else if (answer.CraftType == CraftingType::UniversalCard && fits && universal && universal->Quantity >= quantity) {
    universal->Quantity -= answer.UniversalCardsConsumbed = quantity;
    card->Quantity += quantity;
  } else {
    answer.ErrorMessage = "CraftCap";
    return answer;
  }
  answer.Succeeded = true;
  answer.cardAward = {cardId, rule->Rarity, answer.CardsSalvaged ? 0 : quantity, false};
  answer.Player = call.account->player;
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

ChestOpenPayload Opened(Call& call, int chestId, int gemsSpent = 0) {
  ChestOpenPayload answer;
  answer.ChestId = chestId;
  answer.Tier = call.player().PlayerProgress.Tier;
  answer.Reward = call.server.FillChest(chestId, answer.Tier, call.player());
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
    if (!call.Truth(1)) throw Refused(403, "it is still locked");
    gems = slot->GemsToOpen(call.server.meta, call.player(), DateTime::UtcNow());
    Pay(call.player().PlayerProgress.Gems, gems);
  }
  const int chestId = slot->Rarity;
  slot.reset();
  return WriteJson(Opened(call, chestId, gems));
}

std::string OpenFreeChest(Call& call) {
  if (call.player().FreeChestCount < 1) throw Refused(403, "none is there yet");
  --call.player().FreeChestCount;
  return WriteJson(Opened(call, FreeChest));
}

std::string OpenChampionChest(Call& call) {
  Player& player = call.player();
  player.ProcessChampionChests(call.server.meta);  // it may have come due since the last ping
  if (player.ChampionChestCount < 1) throw Refused(403, "none is there yet");
  const int chestId = player.CurrentChampionChestRarity(call.server.meta);
  --player.ChampionChestCount;
  player.ChampionChestRarityBump = 0;
  return WriteJson(Opened(call, chestId));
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
  return WriteJson(Opened(call, chestId, price));
}

void Sell(Call& call, DailyDeal& deal, bool forGems, PurchaseDailyDealPayload& answer) {
  Player& player = call.player();
  const bool gold = deal.PurchaseType == PurchaseType::Gold;
  const int price = gold && forGems ? call.server.meta.StoreRules.GemCostForGold(deal.Price) : deal.Price;
  if (deal.PurchaseType != PurchaseType::Free)
    Pay(gold && !forGems ? player.PlayerProgress.Gold : player.PlayerProgress.Gems, price);
  (gold && !forGems ? answer.goldSpent : answer.gemsSpent) = price;
  deal.Purchased = answer.Succeeded = true;
  if (deal.ChestId) {
    answer.ChestPayloads.push_back(Opened(call, deal.ChestId));
    answer.ChestPayloads.back().Player = nullptr;
  } else if (const MetaCardRule* rule = call.server.meta.GetCardRule(deal.CardId)) {
    player.GetCardById(deal.CardId, true)->Quantity += deal.Quantity;
    answer.CardPayloads.push_back({deal.CardId, rule->Rarity, deal.Quantity, false});
  }
}

std::string BuyDeal(Call& call) {
  auto& store = call.player().StoreContents;
  PurchaseDailyDealPayload answer;
  answer.Player = call.account->player;
  DailyDeal* deal = EntryAt(store.DailyDeals, call.Number(0));
  if (call.Number(2) != store.RotationCount)
    answer.ErrorMessage = "The shop has changed.";
  else if (!deal || deal->Purchased || deal->Locked)
    answer.ErrorMessage = "This is sold.";
  else
    Sell(call, *deal, call.Truth(1), answer);
  return WriteJson(answer);
}

// What the slot's rules allow.
DailyDeal NewDeal(Call& call, const DailyDealSlotRule& slot) {
  const Player& player = call.player();
  const DailyDealRule* rule = slot.GetDailyDeal(player, call.server.meta);
  DailyDeal deal;
  deal.Locked = !rule || player.PlayerProgress.Level < slot.SlotUnlockLevel;
  deal.DisplayUnlockLevel = slot.SlotUnlockLevel + 1;
  if (!rule) return deal;
  deal.PurchaseType = rule->PurchaseType;
  deal.DealType = rule->Type;
  deal.Quantity = rule->Quantity;
  deal.Price = rule->Price;
  deal.ChestId = rule->ChestId;
  deal.DailyDealID = rule->DailyDealID;
  deal.CardId = rule->SpecificCardId;
  if (deal.CardId != 0 || deal.ChestId != 0) return deal;
  for (const Card& card : player.PlayerProgress.Cards) {
    const MetaCardRule* known = call.server.meta.GetCardRule(card.CardId);
    if (known && known->Rarity == rule->DealCardRarity) deal.CardId = card.CardId;
  }
  return deal;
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

std::string BuyOffer(Call& call) {
  PurchaseOfferPayload answer;
  answer.Player = call.account->player;
  const CurrentOffer* offer = call.player().OfferState.GetCurrentOffer(call.arguments[0]);
  if (!offer || offer->Offer != call.arguments[1])
    answer.ErrorMessage = "This offer is over.";
  else
    answer.Succeeded = true;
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
  for (const AwardPart& part : At(call.server.meta.SeasonRule.RuneRankCompleteAwards, int(rank)).Parts) {
    PlayerProgress& purse = call.player().PlayerProgress;
    if (part.Type == AwardType::Gold) purse.Gold += part.AwardCount, answer.GoldAwarded += part.AwardCount;
    if (part.Type == AwardType::Gems) purse.Gems += part.AwardCount, answer.GemsAwarded += part.AwardCount;
    if (part.Type == AwardType::Dust) purse.CraftingDust += part.AwardCount, answer.DustAwarded += part.AwardCount;
    if (part.Type == AwardType::Chest) answer.ChestPayloads.push_back(Opened(call, part.AwardId));
  }
  for (ChestOpenPayload& chest : answer.ChestPayloads) chest.Player = nullptr;
  call.player().Season.RankCompleteAwardCollected.push_back(rank);
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// ---- Tutorials

std::string SetTutorial(Call& call) {
  Player& player = call.player();
  player.currentActiveTutorial = Tutorial(call.Number(0));
  player.completedTutorialActions = call.Number(1);
  TutorialUpdatePayload answer;
  answer.NewTutorialAvailable = player.currentActiveTutorial != Tutorial::None;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

// Into the first empty slot.
std::string AwardTutorialChest(Call& call) {
  auto& slots = call.player().PlayerProgress.CurrentChests;
  const auto free = std::find(slots.begin(), slots.end(), std::nullopt);
  if (free == slots.end()) throw Refused(403, "there is no room");
  *free = ChestSlot{.Rarity = FreeChest};
  return call.PlayerRecord();
}

std::string AwardTutorialGems(Call& call) {
  TutorialGemsPayload answer;
  answer.Succeeded = true;
  call.player().PlayerProgress.Gems += answer.GemsAmount = 10;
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
  PlayerProgress& purse = player.PlayerProgress;
  purse.Gold += answer.GoldAwarded = entry->GoldAward;
  purse.Gems += answer.GemsAwarded = entry->GemAward;
  purse.CraftingDust += answer.DustAwarded = entry->DustAward;
  player.Season.RunePoints += answer.RunesAwarded = entry->RuneAward;
  for (const int chestId : std::vector<int>(entry->ChestAwards)) {
    answer.ChestPayloads.push_back(Opened(call, chestId));
    answer.ChestPayloads.back().Player = nullptr;
  }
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

const std::vector<WebEndpoint> CollectionEndpoints{
    {"GET", "player/$/levelupcard/*/*", LevelUpCard},
    {"POST", "player/$/performcrafting", [](Call& call) { return WriteJson(Craft(call)); }},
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
    {"POST", "purchaseoffer/$/*/*/*", BuyOffer},
    {"GET", "fetchstorecontents/$", StoreOf},
    {"GET", "player/$/checknewoffers", [](Call& call) { return call.PlayerRecord(); }},
    {"GET", "upgraderune/$/*", UpgradeRune},
    {"GET", "boostrune/$/*", BoostRune},
    {"GET", "player/$/collectrunerankaward/*", CollectRankAward},
    {"GET", "player/$/settutorial/*/*", SetTutorial},
    {"GET", "player/$/fixtutorial/*/*", SetTutorial},
    {"GET", "player/$/tutorialonechest/", AwardTutorialChest},
    {"GET", "player/$/tutorialtwochest/", AwardTutorialChest},
    {"GET", "player/$/awardtutorialgems/", AwardTutorialGems},
    {"GET", "player/$/removeinboxmessage/*", RemoveInboxMessage},
};
