// Measures how long it takes to read the large records. A complete battle ruleset should take less than 10 ms.
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "core/assets.h"
#include "core/files.h"
#include "shared_data/json.h"

namespace {

// Prints the median time of the work, so a few slow rounds, such as the first with cold caches, do
// not distort the result.
template <class Work>
void Measure(const char* what, const Work& work) {
  using Clock = std::chrono::steady_clock;
  // An odd number, so that there is a single middle value, at index 25.
  constexpr int Rounds = 51;
  std::vector<double> times;
  for (int i = 0; i < Rounds; ++i) {
    const auto start = Clock::now();
    work();
    times.push_back(std::chrono::duration<double, std::milli>(Clock::now() - start).count());
  }
  // Puts the median in its place without sorting the rest.
  std::nth_element(times.begin(), times.begin() + Rounds / 2, times.end());
  std::printf("%-32s %7.3f ms\n", what, times[Rounds / 2]);
}

// An experienced player, with all cards, a full inbox and a long offer history.
Player Veteran(const MetaRuleset& rules) {
  Player player;
  player.AddAllMissingCards(rules);
  player.Decks = Player::StartingDeck(rules);
  for (int i = 0; i < 40; ++i) {
    player.Inbox.AddCustomerServiceMessage(DateTime::UtcNow(), "Heading", "A text of some length, as people write", 1,
                                           2, 3, "", 4, 5);
    player.OfferState.OfferHistory.push_back({.Offer = "Offer" + std::to_string(i), .Seen = i});
    player.Season.Runes.push_back({.RuneId = i});
  }
  return player;
}

}  // namespace

int main() {
  const std::string battle = ReadFile(AssetPath("rules/battle.json")).value();
  const std::string meta = ReadFile(AssetPath("rules/meta.json")).value();
  BattleRuleset full = *Read<BattleRuleset>(battle);
  // Has to come before the writing, so that the widened text contains the filled-out stats as
  // well.
  full.FillOutRuleStats();
  const std::string widened = full.ToString();
  const std::string player = Veteran(*Read<MetaRuleset>(meta)).ToString();
  std::printf("texts of %zu, %zu, %zu and %zu KB\n", battle.size() >> 10, widened.size() >> 10, meta.size() >> 10,
              player.size() >> 10);

  Measure("battle rules", [&] {
    // The arrow reaches the record inside the temporary reader, so filling out the stats is timed
    // together with reading.
    Read<BattleRuleset> { battle } -> FillOutRuleStats();
  });
  Measure("battle rules, all levels written", [&] {
    Read<BattleRuleset> { widened } -> FillOutRuleStats();
  });
  Measure("meta rules", [&] { Read<MetaRuleset>{meta}; });
  Measure("player", [&] { Read<Player>{player}; });
  // Read once outside the measured work, so that only the writing is timed.
  Read<Player> record(player);
  Measure("player, written", [&] { record->ToString(); });
}
