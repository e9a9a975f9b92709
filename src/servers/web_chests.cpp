// The contents of chests, and opening and buying them.
#include <algorithm>

#include "servers/chests.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;
constexpr int FreeChest = 1;

ChestOpenPayload Opened(Call& call, int chestId, int tier, int gemsSpent = 0) {
  ChestOpenPayload answer;
  answer.ChestId = chestId, answer.Tier = tier;
  answer.Reward = FillChest(call.realm, chestId, tier, call.player());
  CountForGoals(call.realm.meta, call.player(), AchievementId::ChestsA, 1, answer.achievementPayloads);
  answer.Succeeded = true;
  answer.gemsSpent = gemsSpent;
  answer.Player = call.account->player;
  return answer;
}

// A repeated call does not set the time back.
std::string StartChest(Call& call) {
  const auto& slot = At(call.player().PlayerProgress.CurrentChests, call.Number(0));
  if (!slot) throw Declined("ChestIsGone");
  if (!slot->IsUnlocking && !call.player().StartUnlockChest(call.Number(0), call.realm.meta))
    throw Declined("OneChestAtATime");
  return call.PlayerRecord();
}

// Clients set their clocks by the server's replies, so a chest may be ready there a little sooner.
constexpr double ClockLeeway = 1;  // seconds

std::string OpenChest(Call& call) {
  auto& slot = At(call.player().PlayerProgress.CurrentChests, call.Number(0));
  if (!slot) throw Declined("ChestIsGone");
  if (!call.realm.meta.GetChestById(slot->Rarity)) {
    slot.reset();  // or it would block its slot for good
    throw Declined("ChestWithdrawn");
  }
  int gems = 0;
  if (!slot->IsUnlocked(call.realm.meta, call.player(), DateTime::UtcNow() + TimeSpan::Seconds(ClockLeeway))) {
    if (!call.Truth(1)) throw Declined("ChestNotReady");
    gems = slot->GemsToOpen(call.realm.meta, call.player(), DateTime::UtcNow());
    Pay(call.player().PlayerProgress.Gems, gems);
  }
  const ChestSlot chest = *slot;  // its contents depend on the tier in which it was won
  slot.reset();
  return WriteJson(Opened(call, chest.Rarity, chest.Tier, gems));
}

// While there are two chests, no more arrive. The time to the next one then begins when one is opened.
void TakeFromStock(int& count, DateTime& next, int minutes) {
  if (count < 1) throw Declined("ChestNotReady");
  if (count-- > 1) next = DateTime::UtcNow() + TimeSpan::Minutes(minutes);
}

std::string OpenFreeChest(Call& call) {
  Player& player = call.player();
  TakeFromStock(player.FreeChestCount, player.NextFreeChest, call.realm.meta.ChestRewardRuleset.FreeChestMinutes);
  return WriteJson(Opened(call, FreeChest, player.PlayerProgress.Tier));
}

std::string OpenChampionChest(Call& call) {
  Player& player = call.player();
  player.ProcessChampionChests(call.realm.meta);  // it may have come due since the last ping
  const int chestId = player.CurrentChampionChestRarity(call.realm.meta);
  TakeFromStock(player.ChampionChestCount, player.NextChampionChest,
                call.realm.meta.ChestRewardRuleset.ChampionChestMinutes);
  player.ChampionChestRarityBump = player.ChampionChestPoints = 0;
  return WriteJson(Opened(call, chestId, player.PlayerProgress.Tier));
}

std::string BuyChest(Call& call) {
  MustKnowSeason(call);
  const int chestId = call.Number(0);
  const ChestContentsRarityRule* chest = call.realm.meta.GetChestById(chestId);
  if (!chest || chest->BaseStoreCost <= 0) throw Declined("OfferIsOver");
  const int price = call.player().PlayerProgress.GetChestCost(call.realm.meta, chestId);
  Pay(call.player().PlayerProgress.Gems, price);
  return WriteJson(Opened(call, chestId, call.player().PlayerProgress.Tier, price));
}

template <bool (Player::*change)(const MetaRuleset&)>
std::string After(Call& call) {
  (call.player().*change)(call.realm.meta);
  return call.PlayerRecord();
}

}  // namespace

const std::vector<WebEndpoint> ChestEndpoints{
    {"GET", "player/$/startunlockchest/*", StartChest},
    {"GET", "player/$/openchest/*/*", OpenChest},
    {"GET", "player/$/openchampionchest", OpenChampionChest},
    {"GET", "player/$/openfreechest", OpenFreeChest},
    {"GET", "player/$/processfreechests", After<&Player::ProcessFreeChests>},
    {"GET", "player/$/processchampionchests", After<&Player::ProcessChampionChests>},
    {"GET", "purchasechest/$/*", BuyChest},
};
