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
  std::shared_ptr<const Player> player = {};  // the record after the chest was opened
};

// The record already includes all of it, or will within this frame. Screens count each part once it has landed.
struct Gain {
  int gold = 0, gems = 0, dust = 0, runes = 0, xp = 0;  // fly into the header
  std::vector<CardRewardObject> cards = {};             // revealed one by one
  std::vector<OpenedChest> chests = {};                 // revealed after the cards
  std::shared_ptr<const Player> player = {};            // the record that includes all of it
  Ref<Rect> from = {};                                  // where on the screen it comes from; none: the middle
  std::function<void()> shown = {};                     // called when the last one has been seen

  bool Flies() const { return gold > 0 || gems > 0 || dust > 0 || runes > 0 || xp > 0; }
  bool Reveals() const { return !cards.empty() || !chests.empty(); }
  // Including the contents of chests, except those from which the player must still choose.
  int GoldInAll() const { return InAll(gold, &ChestReward::Gold); }
  int GemsInAll() const { return InAll(gems, &ChestReward::Gems); }

 private:
  int InAll(int apart, int ChestReward::*inChests) const;
};

// The caller of a request. All parts are optional.
struct Asker {
  Ref<Rect> from = {};  // the place from which gains fly
  // Called exactly once, when the session is up to date. False: the request was refused or failed, and the player has
  // been told why.
  std::function<void(bool granted)> answered = {};
  std::function<void(const std::string& why)> refused = {};  // shows the reason; `answered` follows
  std::function<void()> shown = {};                          // the last of the gains has been seen
  bool quiet = false;                                        // failures are not reported to the player
};

// Receives the requested data, if it arrives; `Asker::answered` follows.
template <class Payload>
using Got = std::function<void(const Payload&)>;
