// Which spell and which record belong to a card. Every spell card has its line in the table of spell_cards.cpp.
#pragma once

#include "battle/simulation/context/extensions.h"

namespace battle {

class SpellCards final : public ISpellCards {
 public:
  CardStat* MakeCardStat(GameSimulationContext& context, const CardRule& rule, int playerIndex, int cardLevel) override;
};

}  // namespace battle
