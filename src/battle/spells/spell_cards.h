// Finds the spell and the stats class for a card. The table in spell_cards.cpp lists all spell cards.
#pragma once

#include "battle/simulation/context/extensions.h"

namespace battle {

class SpellCards final : public ISpellCards {
 public:
  CardStat* MakeCardStat(GameSimulationContext& context, const CardRule& rule, int playerIndex, int cardLevel) override;
};

}  // namespace battle
