/*
 * Turns a card rule into a stats object that can also cast the card's spell. MakeCardStat searches
 * a table for the card id and calls the factory stored there, which builds a Castable for the
 * matching spell class. When the card is played later, Play makes a new spell object and hands it
 * the stats. The stats are therefore made once per call of MakeCardStat, the spell once per cast.
 */
#include "battle/spells/spell_cards.h"

#include "battle/simulation/context/game_simulation_context.h"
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
#include "catalogue/cards.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {

namespace {

// The stats of a card that also know how to cast its spell.
template <class Card>
struct Castable final : Card::Stat {
  using Stat = typename Card::Stat;
  using Stat::Stat;
  // The spell receives a reference to these stats instead of a copy, so they must live as long as
  // the spell uses them. State that belongs to one cast goes in the Card object, since this method
  // is const and the stats are shared by repeated casts.
  void Play(GameSimulationContext& context, Vector2Fixed position) const override {
    // The base class depends on the template parameter, so `playerIndex` is only found through
    // `this->`.
    context.Make<Card>()->Initialize(context, this->playerIndex, position, *this);
  }
};

// Gives each spell class a plain function with the same signature, which is what lets the table
// hold them as function pointers.
template <class Card>
CardStat* Make(GameSimulationContext& context, const CardRule& rule, int playerIndex, int cardLevel) {
  return context.Make<Castable<Card>>(rule, playerIndex, cardLevel);
}

// One class can serve several cards, as SpawnMultiUnitsCard does for Ninjutsu and Landmines; their
// rules then make the difference. A new spell needs an entry here.
constexpr struct {
  CardId::Id card;
  CardStat* (*makeStat)(GameSimulationContext&, const CardRule&, int playerIndex, int cardLevel);
} spellCards[] = {
    {CardId::Fireball, Make<FireballCard>},
    {CardId::ArcaneAegis, Make<ArcaneAegisCard>},
    {CardId::TidalWave, Make<TidalWaveCard>},
    {CardId::Haste, Make<HasteCard>},
    {CardId::Grow, Make<GrowCard>},
    {CardId::HoldTheLine, Make<HoldTheLineCard>},
    {CardId::Reinforce, Make<ReinforceCard>},
    {CardId::Retreat, Make<RecallCard>},
    {CardId::Sludge, Make<SludgeCard>},
    {CardId::ShieldBreak, Make<ShieldBreakCard>},
    {CardId::HealingRay, Make<HealingRaySpell>},
    {CardId::Enrage, Make<EnrageCard>},
    {CardId::Contagion, Make<ContagionCard>},
    {CardId::Coldsnap, Make<ColdsnapCard>},
    {CardId::ChainLightning, Make<ChainLightningCard>},
    {CardId::ArrowStorm, Make<ArrowStormCard>},
    {CardId::GravityWell, Make<GravityWellCard>},
    {CardId::Wisp, Make<WispCard>},
    {CardId::Ninjutsu, Make<SpawnMultiUnitsCard>},
    {CardId::Wall, Make<WallCard>},
    {CardId::FireStorm, Make<FireStormCard>},
    {CardId::BramblePatch, Make<SpawnMultiUnitsCard>},
    {CardId::Portal, Make<PortalCard>},
    {CardId::Blizzard, Make<BlizzardCard>},
    {CardId::Protection, Make<ProtectionCard>},
    {CardId::Landmines, Make<SpawnMultiUnitsCard>},
    {CardId::HealingCircle, Make<HealingCircleCard>},
    {CardId::Boulder, Make<BoulderCard>},
    {CardId::Gorgonzola, Make<SpawnMultiUnitsCard>},
    {CardId::Unsummon, Make<UnsummonCard>},
    {CardId::RepulsionStorm, Make<RepulsionCard>},
};

}  // namespace

CardStat* SpellCards::MakeCardStat(GameSimulationContext& context, const CardRule& rule, int playerIndex,
                                   int cardLevel) {
  // The first match wins, so a second entry for the same card would have no effect.
  for (const auto& spell : spellCards)
    if (spell.card == rule.CardId) return spell.makeStat(context, rule, playerIndex, cardLevel);
  // A card that is not in the table yields null, which the caller has to expect.
  return nullptr;
}

}  // namespace battle
