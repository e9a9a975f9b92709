// A slot for a chest from a battle, which can be unlocked by waiting or with gems.
#pragma once

#include <string>

#include "core/datetime.h"
#include "core/field.h"

struct MetaRuleset;
struct Player;

struct ChestSlot {
  int Rarity = 0;  // despite the name, the chest's id
  int Tier = 0;
  bool IsUnlocking = false;
  DateTime OpenTargetTime;

  TimeSpan TimeToOpen(const MetaRuleset& rules, const Player& player, DateTime currentTime) const;
  bool IsUnlocked(const MetaRuleset& rules, const Player& player, DateTime currentTime) const;
  int GemsToOpen(const MetaRuleset& rules, const Player& player, DateTime currentTime) const;
  std::string ToString() const;

  static constexpr auto Fields =
      FieldList(Field("Rarity", &ChestSlot::Rarity), Field("Tier", &ChestSlot::Tier),
                Field("IsUnlocking", &ChestSlot::IsUnlocking), Field("OpenTargetTime", &ChestSlot::OpenTargetTime));
};
