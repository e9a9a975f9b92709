// Chests. Those that open one show its popup at once, where it waits for the reward.
#pragma once

struct StartUnlockChestWebRequest {
  static void Send(int chestSlotIndex);
};

struct OpenChestWebRequest {
  static void Send(int chestSlotIndex, bool spendGems);
};

struct OpenChampionChestWebRequest {
  static void Send();
};

struct OpenFreeChestWebRequest {
  static void Send();
};

struct OpenClanChestWebRequest {
  static void Send();
};

struct OpenChallengeChestWebRequest {
  static void Send(bool isDraft);
};

// The server gives the chests that have come due.
struct ProcessFreeChestsWebRequest {
  static void Send();
};

struct ProcessChampionChestsWebRequest {
  static void Send();
};
