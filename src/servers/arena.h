// Lets the best of the townsfolk fight each other now and then, so that there are battles to watch and learn from.
#pragma once

#include <memory>

#include "battle/session/witness.h"

struct RealmState;

class Arena {
 public:
  explicit Arena(RealmState& realm) : realm(realm) {}
  void Process();         // runs one turn of the current battle
  void ForgetOldRules();  // drops the battles that can no longer be watched, so that new ones are fought at once

 private:
  bool Due() const;
  void Begin();
  void End();

  RealmState& realm;
  std::unique_ptr<battle::Witness> fight;
  std::vector<GameAction> actions;  // of the next turn
  double pausedUntil = 0;           // no new battle before this time, because the last one could not begin
};
