// The battle as seen by one player, which all parts of that player's screen read. Empty between battles.
#pragma once

#include "battle/simulation/context/game_simulation_context.h"
#include "engine/draw/camera.h"

struct MatchRuleset;
struct RuneRule;
namespace battle {
class ICommandForwarder;
}

struct Seat {
  GameSimulationContext* context = nullptr;
  ICommandForwarder* commandForwarder = nullptr;
  Ref<Camera> camera;
  int playerId = 0;

  explicit operator bool() const { return context != nullptr; }
  int Side(bool own) const { return own ? playerId : 1 - playerId; }
  bool IsBlue(bool own) const;  // the player who sits here or, in a replay, was watched first
  const PlayerProfile& Profile(bool own) const { return context->playerProfiles[size_t(Side(own))]; }
  const MatchRuleset& Rules() const;
  double Seconds() const;  // of the battle so far

  int64_t PatienceFrames() const;  // after which a card that was sent and has not run was refused

  float Mana() const;             // as the battle has it
  float SpendableMana() const;    // less what was sent already and has not run yet
  float Missing(int cost) const;  // the part of a price that is still to come, from 0 to 1

  const RuneRule* Rune(bool own) const;  // null: none is there to be played
  bool RuneAvailable(bool own) const;
  bool RuneActive(bool own) const;
};
