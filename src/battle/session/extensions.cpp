#include "battle/session/extensions.h"

#include "battle/spells/kingdom_bonus.h"
#include "battle/spells/runes.h"
#include "battle/spells/spell_cards.h"
#include "battle/spells/unit_effects.h"
#if __has_include("battle/titans/special_abilities.h")
#include "battle/titans/special_abilities.h"
#else
namespace battle {
class SpecialAbilities final : public ISpecialAbilities {  // until that room is there, special units are plain ones
  void CreateUnitSpecialStat(GameSimulationContext&, UnitStats&, const UnitRule&) override {}
  void CreateUnitSpecial(Unit&, const UnitRule&, UnitStats&) override {}
  IFindTarget* CreateHealerFinder(Unit&) override { return nullptr; }
};
}  // namespace battle
#endif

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
