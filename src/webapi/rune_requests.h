// Runes. `answered` comes before the new record, whose arrival redraws the rune.
#pragma once

#include "session/gains.h"

struct UpgradeRuneWebRequest {
  static void Send(int runeId, std::function<void()> answered);
};

struct BoostRuneWebRequest {
  static void Send(int runeId, std::function<void()> answered);  // ends its cooldown for gems
};

struct CollectRuneRankAwardWebRequest {
  static void Send(int runeRank, Asker asker);
};
