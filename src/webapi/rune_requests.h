// Runes.
#pragma once

struct UpgradeRuneWebRequest {
  static void Send(int runeId);
};

struct BoostRuneWebRequest {
  static void Send(int runeId);  // ends its cooldown for gems
};

struct CollectRuneRankAwardWebRequest {
  static void Send(int runeRank);
};
