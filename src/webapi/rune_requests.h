// Runes.
#pragma once

#include "session/gains.h"

struct UpgradeRuneWebRequest {
  static void Send(int runeId, Asker asker);
};

struct BoostRuneWebRequest {
  static void Send(int runeId, Asker asker);  // ends the rune's cooldown for gems
};

struct CollectRuneRankAwardWebRequest {
  static void Send(int runeRank, Asker asker);
};
