#include "webapi/reward_hand_out.h"

#include "webapi/answers.h"

namespace {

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
  for (const ChestOpenPayload& chest : reward.ChestPayloads)
    if (chest.Reward) gain.chests.push_back(Opened(chest));
  return gain;
}

void TakeReward(const GenericRewardPayload& reward, const Asker& asker) {
  Gain gain = GainOf(reward);
  gain.from = asker.from, gain.shown = asker.shown;
  Session& session = TheSession();
  if (gain.Flies() || gain.Reveals() || gain.shown) session.gained.Raise(gain);
  TakePlayer(reward.Player);
  session.ReportAchievements(reward.AchievementPayloads);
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
    const OpenedChest opened = Opened(chest);
    session.chestOpened.Raise(&opened);
  } else {
    session.chestOpened.Raise(nullptr);
  }
  TakePlayer(chest.Player);
  session.ReportAchievements(chest.achievementPayloads);
  return chest.Reward || Refuse(asker, chest.ErrorMessage);
}
