// Information about challenges from the rules and the player's record, as screens display it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/time/tween.h"
#include "shared_data/player/challenge_state.h"
#include "shared_data/rules/challenge_rules.h"
#include "ui/kit/panels.h"

namespace Challenges {

using Rule = std::shared_ptr<const ChallengeRule>;  // stays readable when newer rules arrive

std::vector<Rule> Offered();                    // announced and open ones, and the player's current one
Rule Joined();                                  // the player's current one; null: none, or no longer in the rules
bool Same(const Rule& one, const Rule& other);  // in all they say, whenever they arrived; both may be null

std::string Name(const ChallengeRule& rule);
bool IsFree(const ChallengeRule& rule);  // for this player, now
bool HasBegun(const ChallengeRule& rule);
bool Outlasts(const ChallengeRule& rule);  // the player still runs in last year's; the rule names the next one's dates
int ChestId(const ChallengeRule& rule);

// Temporary ones that the player has not yet seen on the challenges page; none while that page is locked.
std::vector<std::string> Unseen();
void NoteAsSeen();

// The one-time reward for a number of wins.
using Step = OneTimeChallengeRewardRule;
bool IsClaimed(const ChallengeRule& rule, const Step& step, const ChallengeHistory& history);
struct Prize {
  std::string token, name;
  int amount = 0;
  int card = 0;                              // for cards only
  const GenericChestAward* chest = nullptr;  // for chests only; belongs to the step
};
std::vector<Prize> PrizesOf(const Step& step);  // the one used as its icon comes first

}  // namespace Challenges

// Shows the time until a challenge opens, and then until it ends.
class ChallengeClock final : public Widget {
 public:
  DateTime start, end;
  bool inWords = false;
  Ref<Label> label;
  Ref<Rect> board;  // hidden after the end

 private:
  void WhenCreated() override { Write(); }
  void EachFrame() override;
  void Write();
  double nextSecond = 0;
};
Built<ChallengeClock> AddChallengeClock(Site at, const Placement& placement, const ChallengeRule& rule, bool inWords);

// The minimum contents of a chest, in one line.
void AddGoldAndCards(Site at, const Placement& placement, int gold, int cards, float align);
// One place for each loss that a challenge allows, and in it a red cross, visible once it has happened. Returns the
// crosses.
std::vector<Ref<Rect>> AddLosses(Site at, const Placement& right, float size, int losses, int most);
