#include "battle/spells/spell_cards.h"

#include <algorithm>
#include <stdexcept>

#include "battle/simulation/units/unit_factory.h"
#include "battle/spells/cards/boulder.h"
#include "battle/spells/cards/buff_spells.h"
#include "battle/spells/cards/chain_lightning.h"
#include "battle/spells/cards/frost_spells.h"
#include "battle/spells/cards/grow_spell.h"
#include "battle/spells/cards/healing_spells.h"
#include "battle/spells/cards/lingering_spells.h"
#include "battle/spells/cards/push_spells.h"
#include "battle/spells/cards/strike_spells.h"
#include "battle/spells/cards/summoning_spells.h"
#include "battle/spells/cards/transfer_spells.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

namespace {

struct SpellCard {
  int cardId;
  CardStat* (*makeCardStat)(GameSimulationContext&, const CardRule&, int playerIndex, int cardLevel);
  void (*cast)(GameSimulationContext&, int playerIndex, Vector2Fixed, const CardStat&);
};

template <class Card>
constexpr SpellCard Entry(int cardId) {
  using Stat = typename Card::Stat;
  return {cardId,
          [](GameSimulationContext& context, const CardRule& rule, int playerIndex, int cardLevel) -> CardStat* {
            return context.Make<Stat>(rule, playerIndex, cardLevel);
          },
          [](GameSimulationContext& context, int playerIndex, Vector2Fixed position, const CardStat& cardStat) {
            context.Make<Card>()->Initialize(context, playerIndex, position, dynamic_cast<const Stat&>(cardStat));
          }};
}

constexpr SpellCard spellCards[] = {
    Entry<FireballCard>(CardId::Fireball),
    Entry<ArcaneAegisCard>(CardId::ArcaneAegis),
    Entry<TidalWaveCard>(CardId::TidalWave),
    Entry<HasteCard>(CardId::Haste),
    Entry<GrowCard>(CardId::Grow),
    Entry<HoldTheLineCard>(CardId::HoldTheLine),
    Entry<ReinforceCard>(CardId::Reinforce),
    Entry<RecallCard>(CardId::Retreat),
    Entry<SludgeCard>(CardId::Sludge),
    Entry<ShieldBreakCard>(CardId::ShieldBreak),
    Entry<HealingRaySpell>(CardId::HealingRay),
    Entry<EnrageCard>(CardId::Enrage),
    Entry<ContagionCard>(CardId::Contagion),
    Entry<ColdsnapCard>(CardId::Coldsnap),
    Entry<ChainLightningCard>(CardId::ChainLightning),
    Entry<ArrowStormCard>(CardId::ArrowStorm),
    Entry<GravityWellCard>(CardId::GravityWell),
    Entry<WispCard>(CardId::Wisp),
    Entry<SpawnMultiUnitsCard>(CardId::Ninjutsu),
    Entry<WallCard>(CardId::Wall),
    Entry<FireStormCard>(CardId::FireStorm),
    Entry<SpawnMultiUnitsCard>(CardId::BramblePatch),
    Entry<PortalCard>(CardId::Portal),
    Entry<BlizzardCard>(CardId::Blizzard),
    Entry<ProtectionCard>(CardId::Protection),
    Entry<SpawnMultiUnitsCard>(CardId::Landmines),
    Entry<HealingCircleCard>(CardId::HealingCircle),
    Entry<BoulderCard>(CardId::Boulder),
    Entry<SpawnMultiUnitsCard>(CardId::Gorgonzola),
    Entry<UnsummonCard>(CardId::Unsummon),
    Entry<RepulsionCard>(CardId::Repulsion),
};

const SpellCard* Find(int cardId) {
  const auto* found = std::ranges::find(spellCards, cardId, &SpellCard::cardId);
  return found == std::end(spellCards) ? nullptr : found;
}

}  // namespace

CardStat* SpellCards::MakeCardStat(GameSimulationContext& context, const CardRule& rule, int playerIndex,
                                   int cardLevel) {
  const SpellCard* card = Find(rule.CardId);
  return card ? card->makeCardStat(context, rule, playerIndex, cardLevel) : nullptr;
}

void SpellCards::CastSpell(GameSimulationContext& context, int cardId, int playerIndex, Vector2Fixed position,
                           const CardStat& cardStat) {
  const SpellCard* card = Find(cardId);
  if (!card) throw std::runtime_error("Unknown card identifier " + std::to_string(cardId) + " cannot play spell");
  card->cast(context, playerIndex, position, cardStat);
}

}  // namespace battle
