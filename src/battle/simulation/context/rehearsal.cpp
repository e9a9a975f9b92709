/*
 * Stages a short battle in a temporary context that takes its extensions, rules, profiles and
 * boosted card from the planned one. Fight plays the cards of both decks and moves the troops to
 * two meeting places, first around the centre and then beside the front towers. After that the
 * runes are activated and the remaining troops are killed, so that their deaths are exercised too.
 * No exception is caught here, so a failing card or frame reaches the caller of RehearseBattle.
 */
#include "battle/simulation/context/rehearsal.h"

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

constexpr int fightingFrames = 5 * GameConstants::GameFramesPerSecond;  // long enough for every usual move
constexpr int restingFrames = GameConstants::GameFramesPerSecond;

class Silence final : public ILog {
  void Log(std::string_view) override {}
  void LogWarning(std::string_view) override {}
  void LogError(std::string_view) override {}
};

void Run(GameSimulationContext& stage, int frames) {
  for (int i = 0; i < frames; ++i) stage.lockstepSimulation->SimulateOneFrame();
}

// Castles and towers are left out, since callers move or kill whatever is returned. The result is
// a separate list, so units may leave the tracker's lists while a caller loops over it.
std::vector<Unit*> Troops(const GameSimulationContext& stage) {
  std::vector<Unit*> troops;
  for (const auto& units : stage.unitTracker->activePlayerUnits)
    for (Unit* unit : units)
      if (const LifeStat& life = *unit->unitStats().lifeStat; !life.isCastle && !life.isTower) troops.push_back(unit);
  return troops;
}

// Lets all units that the decks can bring fight each other, in two groups at the given places.
void Fight(GameSimulationContext& stage, std::array<Vector2Fixed, 2> places) {
  for (int player = 0; player < GameConstants::playerCount; ++player) {
    const PublicDeck& deck = stage.playerProfiles[player].ActiveDeck;
    for (const auto* cards : {&deck.TroopCards, &deck.SpellCards})
      for (const PublicCard& card : *cards)
        if (card.CardId != CardId::None)
          stage.cardFactory->GetCardStat(player, card.CardId).Play(stage, places[player]);
  }
  Run(stage, restingFrames);
  // Collected only after the resting frames, so that units which appear during them are moved as
  // well.
  for (Unit* unit : Troops(stage)) {
    unit->Position = places[unit->playerIndex()];
    unit->doAvoidance = true;
  }
  Run(stage, fightingFrames);
}

}  // namespace

void RehearseBattle(const GameSimulationContext& planned) {
  // Declared before the stage and therefore destroyed after it, which keeps the stage's log
  // pointer valid to the end.
  Silence silence;
  GameSimulationContext stage;
  stage.log = &silence;
  stage.extensions = planned.extensions;
  stage.ruleset = planned.ruleset;
  stage.playerProfiles = planned.playerProfiles;
  stage.boostedCard = planned.boostedCard;
  stage.InitializeSimulationContext({.isRehearsal = true});
  stage.CreateCastlesAndTowers();

  Fight(stage, {Vector2Fixed(0, -1000), Vector2Fixed(0, 1000)});
  constexpr Vector2Fixed beside(3000, 0);
  Fight(stage, {GameConstants::blueFrontTowerPosition + beside, GameConstants::redFrontTowerPosition - beside});
  for (int player = 0; player < GameConstants::playerCount; ++player) {
    const PublicDeck& deck = stage.playerProfiles[player].ActiveDeck;
    // A deck whose RuneId has no rule in the ruleset is skipped.
    if (stage.ruleset->GetRuneRule(deck.RuneId))
      stage.extensions.runes->ActivateRune(stage, player, deck.RuneId, deck.RuneLevel);
  }
  Run(stage, restingFrames);
  for (Unit* unit : Troops(stage)) unit->unitLife->TakeUnresistableDamage(*unit, unit->unitLife->currentLife());
  Run(stage, restingFrames);
}

}  // namespace battle
