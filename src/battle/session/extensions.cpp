#include "battle/session/extensions.h"

#include "battle/spells/spells.h"
#include "battle/titans/special_abilities.h"

namespace battle {

BattleExtensions AllBattleExtensions() {
  BattleExtensions extensions;
  AddSpells(extensions);
  AddSpecialAbilities(extensions);
  return extensions;
}

}  // namespace battle
