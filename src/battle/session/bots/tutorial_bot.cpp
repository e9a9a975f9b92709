/*
 * Plays a scripted opponent for the tutorial. The constructor arranges both hands and writes a
 * plan of timed actions; the first ThinkFrame weakens or destroys the blue buildings, and after
 * that the plan repeats without end. Actions added through AddOneShotAction take precedence, and
 * the plan goes on only when their queue is empty. Both share nextActionMilliseconds as the time
 * of the next step.
 */
#include "battle/session/bots/tutorial_bot.h"

#include <algorithm>

#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/game_constants.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/game_time_frame_handler.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/cards.h"

namespace battle {
namespace {

constexpr size_t SpellsInLesson = 9;

std::vector<int> IdsOf(const std::vector<PublicCard>& cards) {
  std::vector<int> ids;
  for (const PublicCard& card : cards) ids.push_back(card.CardId);
  return ids;
}

// Puts the troops that the lessons mention into fixed slots, and fills the remaining slots with others.
std::vector<int> TroopsForLesson(const std::vector<int>& deck) {
  constexpr int taught[] = {CardId::Swordsman, CardId::Archer, CardId::Werewolf, CardId::Ballista};
  // Zero marks an empty slot. If the deck has no Werewolf, slot 2 gets the first card from others;
  // surplus cards are dropped, and a slot stays 0 if others run out.
  std::vector<int> troops(std::size(taught)), others;
  for (const int card : deck)
    if (const auto place = std::ranges::find(taught, card); place != std::end(taught))
      troops[size_t(place - taught)] = card;
    else if (card)
      others.push_back(card);
  for (int& troop : troops)
    if (!troop && !others.empty()) troop = others.front(), others.erase(others.begin());
  return troops;
}

std::vector<int> SpellsForLesson(const std::vector<int>& deck, int taught, size_t place) {
  std::vector<int> spells;
  for (const int card : deck)
    if (card && card != taught) spells.push_back(card);
  // The taught card was left out above, so it appears exactly once, even if the deck lacks it.
  // With one other card, place 2 becomes 1. Trimming to nine cuts at the end and leaves a card at
  // place 0 or 2 alone.
  spells.insert(spells.begin() + std::ptrdiff_t(std::min(place, spells.size())), taught);
  if (spells.size() > SpellsInLesson) spells.resize(SpellsInLesson);
  return spells;
}

}  // namespace

TutorialBot::TutorialBot(GameSimulationContext& context, ICommandForwarder& commandForwarder, int tutorialIndex,
                         core::Random rng)
    : BotBase(context, commandForwarder, rng), tutorialIndex(tutorialIndex) {
  AdjustDecksAndRules();
}

void TutorialBot::AdjustDecksAndRules() {
  const PublicDeck &own = context.playerProfiles[size_t(pindex)].ActiveDeck, &human = HumanPlayerProfile().ActiveDeck;
  const std::vector<int> troops = TroopsForLesson(IdsOf(human.TroopCards)), spells = IdsOf(human.SpellCards);
  context.deckDealer->SetHandForTutorial(pindex, IdsOf(own.TroopCards), IdsOf(own.SpellCards));
  using enum BotBase::NextActionType;
  if (tutorialIndex == 0) {
    context.gameTimeFrameHandler->OverrideGameTimeLimitForTutorial();
    for (IKingdomBonus* bonus : context.kingdomBonusFrameHandlers)
      if (bonus) bonus->CancelKingdomBonusForTutorial();
    context.deckDealer->SetHandForTutorial(eindex, troops, SpellsForLesson(spells, CardId::Fireball, 0));
    // The time of an entry is the wait before it: the second troop follows right after the first,
    // then 20 seconds pass.
    plan = {{20000, Warrior, 0}, {0, Warrior, 1}};
  } else {
    context.deckDealer->SetHandForTutorial(eindex, troops, SpellsForLesson(spells, CardId::OrcThrasher, 2));
    // Draw(3) is evaluated here, once, so every round plays the same hand slot.
    plan = {{20000, Warrior, 0}, {0, Warrior, 1}, {20000, Warrior, 0}, {0, Warrior, 3}, {0, Card, Draw(3)}};
  }
}

void TutorialBot::Halve(Unit& unit) {
  // The maximum must come first, since the heal sets health to it.
  unit.numbers.maxHealth.SubtractMultiplier(500);
  unit.unitLife->HealToMaxHealth(unit);  // lowers it; damage would not affect a unit that has just been spawned
}

void TutorialBot::ApplyDamage() {
  appliedDamage = true;
  Halve(*context.blueCastleUnit);
  if (tutorialIndex == 0) {
    Unit& fore = *context.blueForeTowerUnit;
    fore.unitLife->TakeDamage(fore, fore.unitLife->currentLife());
  } else {
    Halve(*context.blueForeTowerUnit);
    // The callback holds this, so the subscription must end before the bot does.
    spawning = context.unitFactory->OnUnitSpawned.Subscribe([this](Unit& unit) {
      if (unit.playerIndex() == pindex && IsTitan(unit)) Halve(unit);
    });
  }
  Halve(*context.blueBackTowerUnit);
}

void TutorialBot::AddOneShotAction(NextActionType type, int index, Vector2Fixed position, int milliseconds) {
  // Later entries keep only their own delay, which starts when the entry before them has run.
  if (oneShots.empty()) nextActionMilliseconds = milliseconds + context.GameTimeMilliseconds();
  oneShots.push_back({milliseconds, type, index, position});
}

void TutorialBot::Run(const PlannedAction& action) {
  switch (action.type) {
    case NextActionType::Warrior:
      return commandForwarder.PlayerActionSpawnUnit(action.index);
    case NextActionType::Card:
      return commandForwarder.PlayerActionPlayCard(action.index, action.position);
    case NextActionType::PauseAI:
      pauseTutorialAI = true;
      break;
    case NextActionType::UnpauseAI:
      pauseTutorialAI = false;
  }
}

void TutorialBot::ThinkFrame() {
  if (!appliedDamage) ApplyDamage();
  const int64_t now = Frame() * GameConstants::GameFrameTurnLength;
  if (!oneShots.empty() && now > nextActionMilliseconds) {
    Run(oneShots.front());
    oneShots.pop_front();
    // After the last queued action, the plan's current wait starts afresh.
    nextActionMilliseconds = now + (oneShots.empty() ? plan[planned].milliseconds : oneShots.front().milliseconds);
  }
  // A wait of 0 still means a later frame, because now must exceed the time that was set.
  if (pauseTutorialAI || Frame() < delayUntilFirstAction || !oneShots.empty() || now <= nextActionMilliseconds) return;
  Run(plan[planned]);
  planned = (planned + 1) % plan.size();
  nextActionMilliseconds = now + plan[planned].milliseconds;
}

}  // namespace battle
