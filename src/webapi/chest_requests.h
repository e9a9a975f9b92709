// Chests. Requests that open one show its popup immediately, where it waits for the contents.
#pragma once

#include "session/gains.h"

struct StartUnlockChestWebRequest {
  static void Send(int chestSlotIndex, Asker asker);
};

struct OpenChestWebRequest {
  static void Send(int chestSlotIndex, bool spendGems, Asker asker);
};

struct OpenChampionChestWebRequest {
  static void Send(Asker asker);
};

struct OpenFreeChestWebRequest {
  static void Send(Asker asker);
};

struct OpenClanChestWebRequest {
  static void Send(Asker asker);
};

struct OpenChallengeChestWebRequest {
  static void Send(bool isDraft, Asker asker);
};

// The server gives the player the free chests that are due.
struct ProcessFreeChestsWebRequest {
  static void Send();
};

struct ProcessChampionChestsWebRequest {
  static void Send();
};
