/*
 * Keeps rewards as JSON under one key of the session's preferences, marked with the player's
 * public id. Store replaces the whole entry, Stored returns it only to the same player, and
 * Remaining works out what is left of a reward after some of its cards have been seen.
 */
#include "ui/rewards/chests/unseen_rewards.h"

#include <algorithm>

#include "core/record.h"
#include "session/session.h"
#include "shared_data/player/player.h"

namespace {

constexpr const char* Key = "UnseenRewards";

struct Unseen {
  std::string player;
  std::vector<ChestReward> rewards;
  static constexpr auto Fields = FieldList(Field("player", &Unseen::player), Field("rewards", &Unseen::rewards));
};

}  // namespace

namespace UnseenRewards {

void Store(const std::vector<ChestReward>& rewards) {
  Preferences& store = Session::Now()->TheStore();
  // An empty list removes the entry, so that nothing is left for Stored to find.
  if (!rewards.empty())
    store.Set(Key, ToJson(Unseen{Mine().PublicProfileID, rewards}));
  else if (store.Has(Key))
    store.Remove(Key);
}

std::vector<ChestReward> Stored() {
  Read<Unseen> unseen(Session::Now()->TheStore().Get(Key).Write());
  // An entry of another player gives an empty list but is not deleted.
  if (!unseen || unseen->player != Mine().PublicProfileID) return {};
  return unseen->rewards;
}

// Gold, gems and dust come first, each on a card of its own.
ChestReward Remaining(ChestReward reward, size_t seen) {
  // Sums of 0 have no card and use up nothing. With 100 gold, no gems, 5 dust and `seen` 3, gold
  // and dust become 0 and the remaining 1 removes the first card reward.
  for (int* sum : {&reward.Gold, &reward.Gems, &reward.Dust})
    if (*sum > 0 && seen > 0) *sum = 0, --seen;
  // The limit keeps the range inside the list when more cards were seen than it holds.
  reward.CardRewards.erase(reward.CardRewards.begin(),
                           reward.CardRewards.begin() + ptrdiff_t(std::min(seen, reward.CardRewards.size())));
  return reward;
}

}  // namespace UnseenRewards
