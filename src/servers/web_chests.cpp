// The contents of chests, and opening and buying them.
#include <algorithm>

#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;
constexpr int FreeChest = 1;

// The cards of a rarity that the player can find, including new ones.
std::vector<int> KindsOf(Rarity rarity, const Player& player, const MetaRuleset& rules) {
  std::vector<int> kinds;
  for (const MetaCardRule& card : rules.Cards)
    if (card.Rarity == rarity && card.AvailableTier <= player.PlayerProgress.Tier &&
        rules.DoesCardDropInChest(card.CardId, DateTime::UtcNow()))
      kinds.push_back(card.CardId);
  return kinds;
}

// How many cards of a rarity a chest holds on average in a tier. Players are promised the whole part of it.
float ShareOf(int priority, const ChestContentsRarityRule& rule, int total, int tier, const Player& player,
              const MetaRuleset& meta) {
  const auto& divisors = meta.ChestRewardRuleset.UniversalRarityConstant;
  const float divisor = ValueAt(divisors, std::clamp(tier, 0, std::max(0, int(divisors.size()) - 1)));
  const float seldom = rule.RarityConstant[size_t(priority)] * divisor;
  const int kinds = meta.CardsOfRarityAvailableByTier(tier, SharedConstants::ToRarity(priority), &player, true, false);
  return seldom > 0 ? float(total * kinds) / seldom : 0;
}

std::vector<CardRewardObject> DrawCards(const ChestContentsRarityRule& rule, int amountTier, int shareTier,
                                        const Player& player, const MetaRuleset& meta, Random& random) {
  std::vector<CardRewardObject> piles;
  const auto add = [&](int cardId, int count) {
    const MetaCardRule* card = meta.GetCardRule(cardId);
    if (card && count > 0) piles.push_back({cardId, card->Rarity, count, !player.HasCard(cardId)});
  };
  for (const BonusCardAward& award : rule.BonusCardAwards)
    if (random.Whole(0, 100) < award.IntChance) add(award.CardId, award.CardQuantity);
  for (const BonusCardAward& award : rule.FixedCardAwards) add(award.CardId, award.CardQuantity);

  // From the rarest down to the most common ones, which fill the chest.
  const int total = rule.CardCountBase + amountTier * rule.CardCountPerTier;
  const int last = rule.ChestId == meta.GetChestIDByName("Magic") ? 1 : 0;
  int left = total;
  for (int priority = int(RarityPriority::MAX) - 1; priority >= last && left > 0; --priority) {
    std::vector<int> kinds = KindsOf(SharedConstants::ToRarity(priority), player, meta);
    const float share = ShareOf(priority, rule, total, shareTier, player, meta);
    int count = priority == last ? left : std::min(left, int(share) + random.Chance(share - float(int(share))));
    int wanted = priority == last ? std::max(1, rule.MinUniqueCardCount - int(piles.size())) : 1;
    for (; count > 0 && !kinds.empty(); --wanted) {
      const int pile = wanted <= 1 || kinds.size() == 1 ? count : std::max(1, count / wanted);
      add(random.TakeFrom(kinds), pile);
      count -= pile, left -= pile;
    }
  }
  return piles;
}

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

// By a player's clock, which is set by our answers, a chest may be open a little sooner.
constexpr double ClockLeeway = 1;  // seconds

std::string OpenChest(Call& call) {
  auto& slot = At(call.player().PlayerProgress.CurrentChests, call.Number(0));
  if (!slot) throw Refused(400, "there is no chest");
  int gems = 0;
  if (!slot->IsUnlocked(call.server.meta, call.player(), DateTime::UtcNow() + TimeSpan::Seconds(ClockLeeway))) {
    if (!call.Truth(1)) throw Declined();
    gems = slot->GemsToOpen(call.server.meta, call.player(), DateTime::UtcNow());
    Pay(call.player().PlayerProgress.Gems, gems);
  }
  const ChestSlot chest = *slot;  // its contents depend on the tier in which it was won
  slot.reset();
  return WriteJson(Opened(call, chest.Rarity, chest.Tier, gems));
}

// No more chests arrive while there are two: then the time to the next one begins when one is opened.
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
  player.ChampionChestRarityBump = player.ChampionChestPoints = 0;
  return WriteJson(Opened(call, chestId, player.PlayerProgress.Tier));
}

std::string BuyChest(Call& call) {
  const int chestId = call.Number(0);
  const ChestContentsRarityRule* chest = call.server.meta.GetChestById(chestId);
  if (!chest || chest->BaseStoreCost <= 0) throw Refused(400, "not for sale");
  const int price = call.player().PlayerProgress.GetChestCost(call.server.meta, chestId);
  Pay(call.player().PlayerProgress.Gems, price);
  return WriteJson(Opened(call, chestId, call.player().PlayerProgress.Tier, price));
}

template <bool (Player::*change)(const MetaRuleset&)>
std::string After(Call& call) {
  (call.player().*change)(call.server.meta);
  return call.PlayerRecord();
}

}  // namespace

void WebServer::Give(const Gift& gift, Player& player, GenericRewardPayload& reply) {
  PlayerProgress& purse = player.PlayerProgress;
  purse.Gold += gift.gold, reply.GoldAwarded += gift.gold;
  purse.Gems += gift.gems, reply.GemsAwarded += gift.gems;
  purse.CraftingDust += gift.dust, reply.DustAwarded += gift.dust;
  player.Season.RunePoints += gift.runePoints, reply.RunesAwarded += gift.runePoints;
  player.AddExperience(meta, gift.experience);
  for (const auto& [cardId, count] : gift.cards) {
    const MetaCardRule* rule = meta.GetCardRule(cardId);
    if (!rule || count < 1) continue;
    reply.CardPayloads.push_back({cardId, rule->Rarity, count, !player.HasCard(cardId)});
    Card& card = *player.GetCardById(cardId, true);
    card.Quantity += count, card.TotalReceived += count;
  }
  for (const auto& [chestId, tier] : gift.chests) {
    if (!meta.GetChestById(chestId)) continue;
    ChestOpenPayload& chest = reply.ChestPayloads.emplace_back();
    chest.ChestId = chestId, chest.Tier = tier, chest.Succeeded = true;
    chest.Reward = FillChest(chestId, tier, player);
  }
}

void WebServer::CountForGoals(Player& player, AchievementId first, int progress,
                              std::vector<AchievementReportPayload>& told) {
  for (int step = 0; step < 3 && progress > 0; ++step) {
    const auto id = AchievementId(int(first) + step);
    const auto report = player.PlayerProgress.AddProgressToAchievement(player, meta, id, progress);
    if (report.NewProgress) told.push_back(report);
  }
}

ChestReward WebServer::FillChest(int chestId, int tier, Player& player) {
  const ChestContentsRarityRule* rule = meta.GetChestById(chestId);
  if (!rule) throw Refused(400, "no such chest");
  const auto capped = &ChestContentsRarityRule::Capped;
  const int shareTier = meta.IsPrestigeChest(chestId) ? player.PlayerProgress.Tier : tier;
  ChestReward reward = FillChest(*rule, capped(tier), capped(shareTier), player);
  reward.ChestTier = tier;
  return reward;
}

ChestReward WebServer::FillChest(const ChestContentsRarityRule& rule, int amountTier, int shareTier, Player& player) {
  ChestReward reward;
  reward.ChestId = rule.ChestId;
  reward.ChestTier = amountTier;
  reward.Gold = random.Whole(rule.GoldMinForTierUncapped(amountTier), rule.GoldMaxForTierUncapped(amountTier) + 1);
  if (random.Chance(rule.GemsChance)) reward.Gems = rule.GemsForTierUncapped(amountTier);
  if (random.Chance(rule.DustChance)) reward.Dust = rule.DustForTier(amountTier);
  reward.CardRewards = DrawCards(rule, amountTier, shareTier, player, meta, random);
  for (int draft = 0; draft < rule.Drafts && !reward.CardRewards.empty(); ++draft) {
    const CardRewardObject pile = random.TakeFrom(reward.CardRewards);
    CardRewardObject other = pile;
    std::vector<int> kinds = KindsOf(pile.Rarity, player, meta);
    std::erase(kinds, pile.CardId);
    if (!kinds.empty()) other.CardId = random.TakeFrom(kinds), other.NewCard = !player.HasCard(other.CardId);
    reward.CardRewardChoices.resize(2);
    reward.CardRewardChoices[0].push_back(pile), reward.CardRewardChoices[1].push_back(other);
  }
  reward.SortRewards(meta);
  reward.ApplyRewardsToPlayer(player);  // except cards to choose from, which wait in the record
  return reward;
}

const std::vector<WebEndpoint> ChestEndpoints{
    {"GET", "player/$/startunlockchest/*",
     [](Call& call) {
       if (!call.player().StartUnlockChest(call.Number(0), call.server.meta))
         throw Refused(403, "this chest cannot be unlocked now");
       return call.PlayerRecord();
     }},
    {"GET", "player/$/openchest/*/*", OpenChest},
    {"GET", "player/$/openchampionchest", OpenChampionChest},
    {"GET", "player/$/openfreechest", OpenFreeChest},
    {"GET", "player/$/processfreechests", After<&Player::ProcessFreeChests>},
    {"GET", "player/$/processchampionchests", After<&Player::ProcessChampionChests>},
    {"GET", "purchasechest/$/*", BuyChest},
};
