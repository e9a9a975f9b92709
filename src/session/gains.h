// What the player gains, and where on the screen it comes from.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/object/ref.h"
#include "shared_data/rules/chest_rules.h"

struct Player;

struct OpenedChest {
  ChestReward reward = {};                    // says which chest it was
  std::shared_ptr<const Player> player = {};  // as it leaves him
};

// The record has all of it already, or will within this frame. Whoever shows it counts each part when it has landed.
struct Gain {
  int gold = 0, gems = 0, dust = 0, runes = 0, xp = 0;  // fly into the header
  std::vector<CardRewardObject> cards = {};             // are then revealed, one by one
  std::vector<OpenedChest> chests = {};                 // and after them these
  std::shared_ptr<const Player> player = {};            // as all of it leaves him
  Ref<Rect> from = {};                                  // where it stands on the screen; none: in its middle
  std::function<void()> shown = {};                     // the last of it has been seen

  bool Flies() const { return gold > 0 || gems > 0 || dust > 0 || runes > 0 || xp > 0; }
  bool Reveals() const { return !cards.empty() || !chests.empty(); }
  // With what is in its chests; but one from which he has still to choose is his only then.
  int GoldInAll() const { return InAll(gold, &ChestReward::Gold); }
  int GemsInAll() const { return InAll(gems, &ChestReward::Gems); }

 private:
  int InAll(int apart, int ChestReward::*inChests) const;
};

// Who asks for something. Each of these may be left out.
struct Asker {
  Ref<Rect> from = {};  // what he gains flies from there
  // Once, whatever comes; the session has it by now. False: it was refused, or nothing came of it, and the player has
  // been told why.
  std::function<void(bool granted)> answered = {};
  std::function<void(const std::string& why)> refused = {};  // tells the player in his own place; `answered` follows
  std::function<void()> shown = {};                          // the last of what he gained has been seen
  bool quiet = false;                                        // nobody waits for it: no word to the player
};

// What was asked for, if it came; `Asker::answered` follows.
template <class Payload>
using Got = std::function<void(const Payload&)>;
