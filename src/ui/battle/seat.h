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
  bool IsBlue(bool own) const;  // the player who sits here; in a replay, the one who was watched first
  const PlayerProfile& Profile(bool own) const { return context->playerProfiles[size_t(Side(own))]; }
  const MatchRuleset& Rules() const;
  double Seconds() const;  // since the start of the battle

  int64_t PatienceFrames() const;  // a sent card that has not been played after this many frames was rejected

  float Mana() const;             // as the simulation has it
  float SpendableMana() const;    // without the mana for cards that have been sent but not played yet
  float Missing(int cost) const;  // the fraction of the cost that the player can't pay yet, 0..1

  const RuneRule* Rune(bool own) const;  // null if the deck has none
  bool RuneAvailable(bool own) const;
  bool RuneActive(bool own) const;
};
