#include <gtest/gtest.h>

#include <sstream>

#include "battle/session/game_replayer.h"
#include "core/files.h"
#include "shared_data/json.h"

namespace battle {
namespace {

// Battles that were computed by another implementation, with rules that never change. Every device must produce the
// same state hashes; each one covers all previous frames.
TEST(ReferenceBattles, ProduceTheSameStates) {
  const struct {
    std::string folder;  // with the rules of its battles
    int battles;
  } sets[] = {{REFERENCE_BATTLES, 12}, {REFERENCE_BATTLES "version-9/", 5}};
  for (const auto& [folder, battles] : sets) {
    Read<BattleRuleset> rules(ReadFile(folder + "rules.json").value());
    ASSERT_TRUE(rules) << rules.Problem();
    rules->FillOutRuleStats();
    for (int number = 1; number <= battles; ++number) {
      const std::string name = folder + "battle-" + std::to_string(number);
      Read<BattleLog> log(ReadFile(name + ".json").value());
      GameReplayer replayer;
      ASSERT_TRUE(replayer.ReplayGame(*log, *rules)) << name;
      std::istringstream expected(ReadFile(name + ".hashes").value());
      size_t frame = 0;
      for (uint64_t hash; expected >> frame >> hash;) {
        ASSERT_LT(frame, replayer.frameHashes.size()) << name;
        ASSERT_EQ(replayer.frameHashes[frame], hash) << name << " differs in or before frame " << frame;
      }
      EXPECT_EQ(replayer.frameHashes.size(), frame + 1) << name;
    }
  }
}

}  // namespace
}  // namespace battle
