/*
 * Plugs the spell systems into a battle by pointing its extensions at them.
 */
#include "battle/spells/spells.h"

#include "battle/spells/kingdom_bonus.h"
#include "battle/spells/runes.h"
#include "battle/spells/spell_cards.h"
#include "battle/spells/unit_effects.h"

namespace battle {

void AddSpells(BattleExtensions& extensions) {
  // Static objects outlive the pointers handed out below, and battles share them, so they should
  // hold no state of a single battle.
  static UnitEffects effects;
  static SpellCards spellCards;
  static KingdomBonuses kingdomBonuses;
  static TolvarkRuneImplementation runes;
  extensions.effects = &effects;
  extensions.spellCards = &spellCards;
  extensions.kingdomBonuses = &kingdomBonuses;
  extensions.runes = &runes;
}

}  // namespace battle
