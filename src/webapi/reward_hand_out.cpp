/*
 * Applies rewards to the session, whether they come in a reply or have to be worked out after a
 * lost one. Replies enter through TakeReward or TakeChest, which raise the session's events, then
 * apply the player record and last report achievements. The Recovers functions build the same
 * payloads from two player records by means of RewardBetween and pass them to the same two
 * functions, so both ways end alike.
 */
#include "webapi/reward_hand_out.h"

#include <algorithm>

#include "webapi/answers.h"

namespace {

// Call it only for a chest whose Reward is set, since it is dereferenced unchecked. Id and tier
// come from the payload and replace those in the reward.
OpenedChest Opened(const ChestOpenPayload& chest) {
  OpenedChest opened{*chest.Reward, chest.Player};
  opened.reward.ChestId = chest.ChestId, opened.reward.ChestTier = chest.Tier;
  return opened;
}

}  // namespace

Gain GainOf(const GenericRewardPayload& reward) {
  Gain gain{.gold = reward.GoldAwarded,
            .gems = reward.GemsAwarded,
            .dust = reward.DustAwarded,
            .runes = reward.RunesAwarded,
            .cards = reward.CardPayloads,
            .player = reward.Player};
  // Chests without contents are left out, as Opened needs a reward.
  for (const ChestOpenPayload& chest : reward.ChestPayloads)
    if (chest.Reward) gain.chests.push_back(Opened(chest));
  return gain;
}

void TakeReward(const GenericRewardPayload& reward, const Asker& asker) {
  Gain gain = GainOf(reward);
  gain.from = asker.from, gain.shown = asker.shown;
  Session& session = TheSession();
  // A gain with nothing to show is not announced, but the record and the achievements below are
  // still taken.
  if (gain.Flies() || gain.Reveals() || gain.shown) session.gained.Raise(gain);
  TakePlayer(reward.Player);
  session.ReportAchievements(reward.AchievementPayloads);
}

ChestReward RewardBetween(const Player& before, const Player& now) {
  // A new pending draft stands for the whole reward; other differences are then not looked at.
  if (now.PendingDraftRewards.size() > before.PendingDraftRewards.size()) return now.PendingDraftRewards.back();
  // A sum that fell counts as nothing won: gold from 500 to 650 gives 150, from 500 to 400 gives
  // 0.
  const auto more = [&](int PlayerProgress::*sum) {
    return std::max(0, now.PlayerProgress.*sum - before.PlayerProgress.*sum);
  };
  ChestReward reward{.Gold = more(&PlayerProgress::Gold),
                     .Gems = more(&PlayerProgress::Gems),
                     .Dust = more(&PlayerProgress::CraftingDust)};
  for (const Card& card : now.PlayerProgress.Cards) {
    const Card* had = before.GetCardById(card.CardId);
    const MetaCardRule* rule = Rules().GetCardRule(card.CardId);
    // Three copies before and five now give 2. A card that was not there before counts in full and
    // is marked by !had. Cards without a rule are skipped, because the rarity comes from it.
    const int count = card.Quantity - (had ? had->Quantity : 0);
    if (rule && count > 0) reward.CardRewards.push_back({card.CardId, rule->Rarity, count, !had});
  }
  reward.SortRewards(Rules());
  return reward;
}

// The returned function keeps its own copy of the asker, so it may run after the caller's is gone.
// It returns false, and changes nothing, until `collected` finds the reward in the new record.
Recovery RecoversReward(const Asker& asker, RecordsShow collected) {
  return [=](const Player& before, const std::shared_ptr<Player>& now) {
    if (!collected(before, *now)) return false;
    const ChestReward won = RewardBetween(before, *now);
    GenericRewardPayload reward;
    reward.Player = now;
    // A reward with card choices travels as a chest, because only an OpenedChest carries the whole
    // ChestReward.
    if (won.CardRewardChoices.empty()) {
      reward.GoldAwarded = won.Gold, reward.GemsAwarded = won.Gems, reward.DustAwarded = won.Dust;
      reward.CardPayloads = won.CardRewards;
    } else {
      ChestOpenPayload& draft = reward.ChestPayloads.emplace_back();
      draft.ChestId = won.ChestId, draft.Tier = won.ChestTier, draft.Reward = won, draft.Player = now;
    }
    TakeReward(reward, asker);
    return true;
  };
}

Recovery RecoversChest(int chestId, const Asker& asker, RecordsShow opened) {
  return [=](const Player& before, const std::shared_ptr<Player>& now) {
    if (!opened(before, *now)) return false;
    ChestOpenPayload chest;
    chest.ChestId = chestId, chest.Tier = now->PlayerProgress.Tier, chest.Player = now;
    // The reward is set here in any case, even if nothing was won, so TakeChest does not refuse
    // and returns true.
    chest.Reward = RewardBetween(before, *now);
    return TakeChest(chest, asker);
  };
}

void ShowChest(int chestId) {
  if (Session& session = TheSession(); !session.offlineMode) session.opensChest.Raise(chestId);
}

std::function<void()> ClosesChest() {
  return InThisSession([](Session& session) { session.chestOpened.Raise(nullptr); });
}

bool TakeChest(const ChestOpenPayload& chest, const Asker& asker) {
  Session& session = TheSession();
  if (chest.Reward) {
    // Listeners get a pointer to this local object and must not keep it beyond the call.
    const OpenedChest opened = Opened(chest);
    session.chestOpened.Raise(&opened);
  } else {
    session.chestOpened.Raise(nullptr);
  }
  TakePlayer(chest.Player);
  session.ReportAchievements(chest.achievementPayloads);
  // Refuse is reached only without a reward, and then its result is the answer.
  return chest.Reward || Refuse(asker, chest.ErrorMessage);
}
