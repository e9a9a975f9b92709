/*
 * Chooses one piece of advice from the opponent's units that are alive on the field, the player's
 * mana and the deck in use. AdviceFor lists the hints in order of priority and takes the first
 * whose condition holds and whose key differs from the last one.
 */
#include "ui/battle/defeat_hint.h"

#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "core/texts.h"
#include "replies/ruleset_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"

namespace {

// In some challenges, both players fight with the same lent deck.
bool IsDeckLent() {
  const Session& session = *Session::Now();
  const ChallengeRule* rule = session.battle.kind == BattleKind::Challenge && session.currentChallenges
                                  ? session.currentChallenges->FindChallenge(session.player->ChallengeState.id)
                                  : nullptr;
  return rule && !rule->overrideDecks.empty();
}

}  // namespace

DefeatHint AdviceFor(const Seat& seat, std::string_view last) {
  constexpr float NearlyFull = 9;
  constexpr int Crowd = 8;
  int flyers = 0, titans = 0, all = 0;
  for (const battle::Unit* enemy : seat.context->unitTracker->activePlayerUnits[size_t(seat.Side(false))]) {
    // Buildings and dead units are not counted; a flying titan counts in all three numbers.
    if (!enemy->Alive || IsBuilding(*enemy)) continue;
    ++all, titans += IsTitan(*enemy);
    flyers += (enemy->avoidanceSearchFlags & battle::ObjectFlags::InAir) != 0;
  }
  const bool lent = IsDeckLent();
  const std::string train = Localised("Trainer"), trainer = "TRAINER";
  const auto card = [](int id) { return "CARD:" + std::to_string(id); };
  const struct {
    bool holds;
    // With 9 mana and flyers on the field, the mana advice wins, or the flyers' if mana was the
    // last.
    DefeatHint hint;
  } hints[] = {{seat.Mana() >= NearlyFull, {"DefeatHintMana", train, trainer}},
               {flyers > 0 && !lent, {"DefeatHintFlyers", Localised("Archer_Name"), card(CardId::Archer)}},
               {titans > 0, {"DefeatHintTitan", Localised("Decks"), "DECK"}},
               {all >= Crowd, {"DefeatHintCrowd", Localised("ArrowStorm_Name"), card(CardId::ArrowStorm)}},
               {true, {"DefeatHintWaves", train, trainer}}};
  // With a lent deck the text stays, but the button leads to the trainer.
  for (const auto& [holds, hint] : hints)
    if (holds && hint.key != last) return lent ? DefeatHint{hint.key, train, trainer} : hint;
  // Reached only if the general advice was the last and nothing else holds; it is then repeated.
  return hints[std::size(hints) - 1].hint;
}
