/*
 * Answers questions about a battle from one player's side, reading the simulation afresh on each
 * call and storing nothing. Methods with an `own` parameter turn it into a player index through
 * Side(). They follow the context pointer without a check, so test the seat with its bool operator
 * first.
 */
#include "ui/battle/seat.h"

#include <algorithm>

#include "app/battles.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/mana_manager.h"
#include "shared_data/rules/battle_ruleset.h"

const MatchRuleset& Seat::Rules() const { return context->ruleset->MatchRuleset; }

bool Seat::IsBlue(bool own) const {
  // Without a running battle motion there are no team colours to look up, so the own side counts
  // as blue.
  const IBattleMotion* battle = IBattleMotion::Now();
  return battle ? battle->teamMaterialIndex[size_t(Side(own))] == 1 : own;
}

double Seat::Seconds() const {
  const ILockstepSimulation& simulation = *context->lockstepSimulation;
  return double(simulation.SimulationFrame()) / simulation.SimulationFramesPerSecond();
}

int64_t Seat::PatienceFrames() const {
  constexpr int AfterItWasDue = 40;
  return context->gameActionFrameOffset + AfterItWasDue;
}

float Seat::Mana() const { return context->manaManager->GetPlayerManaFloat(playerId); }
float Seat::SpendableMana() const { return Mana() - context->manaManager->GetPlayerSpentManaFloat(playerId); }
float Seat::Missing(int cost) const {
  // With a cost of 5 and 2 spendable mana, 1 - 2/5 gives 0.6. Enough mana returns exactly 0, which
  // callers can compare against.
  const float mana = SpendableMana();
  return mana >= float(cost) ? 0 : std::clamp(1 - mana / float(cost), 0.0f, 1.0f);
}

// ---- Runes

const RuneRule* Seat::Rune(bool own) const { return context->ruleset->GetRuneRule(Profile(own).ActiveDeck.RuneId); }

bool Seat::RuneAvailable(bool own) const {
  const double now = Seconds();
  return Rune(own) && now >= Rules().StartRunePlayableTime / 1000 && now <= Rules().EndRunePlayableTime / 1000 &&
         !context->runeFactory->runePlayed[size_t(Side(own))];
}
bool Seat::RuneActive(bool own) const { return context->runeFactory->runeActivationMsRemaining[size_t(Side(own))] > 0; }
