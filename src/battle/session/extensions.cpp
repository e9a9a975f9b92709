#include "battle/session/extensions.h"

#include "battle/spells/kingdom_bonus.h"
#include "battle/spells/runes.h"
#include "battle/spells/spell_cards.h"
#include "battle/spells/unit_effects.h"
#include "battle/titans/special_abilities.h"

namespace battle {

BattleExtensions AllBattleExtensions() {
  static UnitEffects effects;
  static SpecialAbilities specialAbilities;
  static SpellCards spellCards;
  static KingdomBonuses kingdomBonuses;
  static TolvarkRuneImplementation runes;
  return {&effects, &specialAbilities, &spellCards, &kingdomBonuses, &runes};
}

}  // namespace battle
