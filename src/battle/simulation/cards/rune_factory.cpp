/*
 * Sets up the runes of the players' decks and activates them on request. PlayRune checks the
 * conditions, spends the mana and starts the rune through the extension, then registers a frame
 * handler that counts down the display time stored in the factory.
 */
#include "battle/simulation/cards/rune_factory.h"

#include "battle/simulation/context/extensions.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

// Counts directly in the factory's array through a reference, so the factory has to outlive the
// handler.
class RuneFactory::RuneActivationCounter final : public ILockstepFrameHandler {
 public:
  RuneActivationCounter(ILockstepSimulation& simulation, int& remaining)
      : simulation(simulation), remaining(remaining) {}

  void FrameBegin() override {
    remaining -= GameConstants::GameFrameTurnLength;
    if (remaining > 0) return;
    // The last frame can overshoot: 50 ms left minus a frame of 100 ms gives -50, which readers of
    // the array should not see.
    remaining = 0;
    simulation.RemoveFrameHandler(this);
  }
  void FrameEnd() override {}

 private:
  ILockstepSimulation& simulation;
  int& remaining;
};

void RuneFactory::Initialize() {
  for (int player = 0; player < GameConstants::playerCount; ++player) {
    const PublicDeck& deck = context.playerProfiles[player].ActiveDeck;
    context.extensions.runes->InitializeForRune(context, player, deck.RuneId, deck.RuneLevel);
  }
}

void RuneFactory::PlayRune(int playerIndex) {
  if (runePlayed.at(playerIndex)) return;
  const PublicDeck& deck = context.playerProfiles[playerIndex].ActiveDeck;
  const RuneRule* rule = context.ruleset->GetRuneRule(deck.RuneId);
  if (!rule) return;
  const MatchRuleset& match = context.ruleset->MatchRuleset;
  const int64_t now = context.GameTimeMilliseconds();
  // Both ends of the window are included.
  if (now < match.StartRunePlayableTime || now > match.EndRunePlayableTime) return;
  // Comes after the other checks, so a rune that is unknown, already played or outside its window
  // costs nothing.
  if (!context.manaManager->SpendMana(playerIndex, rule->ManaCost)) return;
  if (!context.extensions.runes->ActivateRune(context, playerIndex, deck.RuneId, deck.RuneLevel)) return;
  const int displayDuration = rule->Stats.Or("displayDuration", deck.RuneLevel, 0);
  // Set only after a successful activation, so a refused attempt does not use up the rune.
  runePlayed[playerIndex] = true;
  runeActivationMsRemaining[playerIndex] = displayDuration;
  ILockstepSimulation& simulation = *context.lockstepSimulation;
  simulation.AddFrameHandler(context.Make<RuneActivationCounter>(simulation, runeActivationMsRemaining[playerIndex]));
}

}  // namespace battle
