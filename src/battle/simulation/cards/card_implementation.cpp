/*
 * Prepares the cards of a player for a battle and plays them. HowToPlay sorts a card id into a way
 * of playing, and both entry points build on that: InitializeForCard creates the matching stat and
 * files it with the card factory, and PlayCard fetches it again and casts it to the type that the
 * same sorting implies. A card therefore has to be initialized for a player before that player can
 * play it. Spells are handed to the spell extension.
 */
#include <stdexcept>
#include <string>

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/extensions.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/units/unit_factory.h"
#include "lockstep/math/arithmetic.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

enum class PlayedAs { AtCastle, OnField, OnFullField, Spell, Nothing };

// Sorts by fixed lists, without looking at the card's rule. A unit card that is added to the game
// has to be listed here, because an id that is in no list counts as a spell.
PlayedAs HowToPlay(int cardId) {
  switch (cardId) {
    case CardId::Swordsman:
    case CardId::Dragonling:
    case CardId::Boar:
    case CardId::Ninja:
    case CardId::Werewolf:
    case CardId::Sorcerer:
    case CardId::Archer:
    case CardId::Huntress:
    case CardId::Ballista:
    case CardId::Bombard:
    case CardId::Minotaur:
    case CardId::Gorgon:
    case CardId::ShieldKnight:
    case CardId::Gyrocopter:
    case CardId::Banshee:
    case CardId::Armadillo:
    case CardId::Corrupted:
    case CardId::OrcBerserker:
    case CardId::Sniper:
    case CardId::Healer:
    case CardId::WitchDoctor:
    case CardId::Sapper:
    case CardId::Mortar:
    case CardId::Valkyrie:
    case CardId::ManaCannon:
    case CardId::RageOrcRam:
      return PlayedAs::AtCastle;
    case CardId::TolvarkGolem:
    case CardId::Hydra:
    case CardId::ManaTower:
    case CardId::SwordsmanTower:
    case CardId::WindElemental:
    case CardId::OrcThrasher:
    case CardId::AttackTower:
    case CardId::Martyr:
    case CardId::FireElemental:
    case CardId::Phantom:
    case CardId::ManaTroll:
    case CardId::Trebuchet:
    case CardId::MonkeyKing:
    case CardId::BoarTower:
    case CardId::AntiAirBuilding:
    case CardId::Harbinger:
    case CardId::OrbOfEyes:
      return PlayedAs::OnField;
    case CardId::TitanKiller:
    case CardId::CorruptedPool:
    case CardId::Tentacle:
    case CardId::Warlock:
      return PlayedAs::OnFullField;
    // These ids have to be named, since a positive one below MAX would otherwise fall through to
    // the spells.
    case CardId::None:
    case CardId::UniversalCommon:
    case CardId::UniversalUncommon:
    case CardId::UniversalTitan:
    case CardId::UniversalRare:
    case CardId::UniversalHeroic:
      return PlayedAs::Nothing;
  }
  // Ids outside the range of known cards cannot be played; the rest are spells.
  return cardId > 0 && cardId < CardId::MAX ? PlayedAs::Spell : PlayedAs::Nothing;
}

// The factory is given the address of the stat, so the stat has to stay alive as long as cards can
// be played.
void Register(GameSimulationContext& context, SpawnUnitCardStat& stat, int unitsPerCard) {
  context.cardFactory->SetCardStat(stat.playerIndex, stat.cardId, &stat);
  // Spreads the cost over the units of one card in thousandths of mana, so that fractions survive.
  // A card for 5 mana with 4 units gives 5000 / 4 = 1250 per unit.
  const int64_t milliManaPerUnit = Div(stat.manaCost * 1000, unitsPerCard);
  context.unitFactory->AddUnitStat(stat.unitId, stat.playerIndex, stat.cardLevel, static_cast<int>(milliManaPerUnit));
}

}  // namespace

void TolvarkCardImplementation::InitializeForCard(GameSimulationContext& context, int playerIndex, const CardRule& rule,
                                                  int cardLevel) {
  // Comes before the kind is decided, so spells that bring a unit have it marked as well.
  if (rule.SpawnsUnit != 0) context.unitFactory->MarkUnitRequired(rule.SpawnsUnit);
  PlayedAs kind = HowToPlay(rule.CardId);
  if (kind == PlayedAs::Spell || kind == PlayedAs::Nothing) {
    // Ids that are not listed as units are offered to the extension first. A null result means
    // that it has no stat for the card.
    if (CardStat* spell = context.extensions.spellCards->MakeCardStat(context, rule, playerIndex, cardLevel))
      return context.cardFactory->SetCardStat(playerIndex, rule.CardId, spell);
    // Without a spell stat the card can only be set up as a unit card, which needs a unit in its
    // rule.
    if (rule.SpawnsUnit == 0)
      throw std::logic_error("No card stat for unknown spell card: " + std::to_string(rule.CardId));
    // The id says nothing about the way of spawning here, so the rule decides: only formations
    // have a spawn pattern.
    kind = rule.Stats.Has("spawnPattern") ? PlayedAs::AtCastle : PlayedAs::OnField;
  }
  if (kind == PlayedAs::AtCastle) {
    auto& stat = *context.Make<SpawnUnitAtCastleCardStat>(rule, playerIndex, cardLevel);
    // The mana value of each unit depends on the size of the formation, while the other unit cards
    // count as one unit.
    Register(context, stat, stat.spawnCount);
  } else {
    Register(context, *context.Make<SpawnUnitCardStat>(rule, playerIndex, cardLevel), 1);
  }
}

// Neither checks nor charges mana. The position has no effect on units that start at the castle.
void TolvarkCardImplementation::PlayCard(GameSimulationContext& context, int playerIndex, int cardId,
                                         Vector2Fixed position) {
  const CardStat& stat = context.cardFactory->GetCardStat(playerIndex, cardId);
  UnitFactory& units = *context.unitFactory;
  switch (HowToPlay(cardId)) {
    case PlayedAs::AtCastle: {
      // Casting to a reference throws std::bad_cast if the stat was built for another way of
      // playing, instead of going on with wrong values.
      const auto& troop = dynamic_cast<const SpawnUnitAtCastleCardStat&>(stat);
      // Count and pattern are read at the time of play, so a temporary change to the stat takes
      // effect.
      units.SpawnUnitsAtCastle(playerIndex, units.GetUnitStats(troop.unitId, playerIndex), troop.spawnCount,
                               troop.spawnPattern);
      break;
    }
    case PlayedAs::OnField:
      units.SpawnUnitOnField(playerIndex, dynamic_cast<const SpawnUnitCardStat&>(stat).unitId, position);
      break;
    case PlayedAs::OnFullField:
      units.SpawnUnitOnFullField(playerIndex, dynamic_cast<const SpawnUnitCardStat&>(stat).unitId, position);
      break;
    case PlayedAs::Spell:
      context.extensions.spellCards->CastSpell(context, cardId, playerIndex, position, stat);
      break;
    case PlayedAs::Nothing:
      throw std::logic_error("Unknown card identifier: " + std::to_string(cardId) + " cannot play card");
  }
}

}  // namespace battle
