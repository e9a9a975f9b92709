/*
 * Plays a match as one of the two players, one step per frame. ThinkFrame first looks for fallen
 * towers and a nearly lost castle, then works on the pending action: PickNextAction settles type,
 * slot and mana goal, later frames wait for the mana, and then the troop is sent or PlayCard looks
 * up a target by the card's style. The choice stays in the nextAction members between frames; a
 * nextActionIndex of -1 asks for a new one. Emotes run beside this through emoteAI, which hands
 * them back by LoadNextEmote.
 */
#include "battle/session/bots/tolvark_bot.h"

#include <algorithm>

#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/combat/unit_attack.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

constexpr int FrameMs = GameConstants::GameFrameTurnLength;

// Cards that affect an area. They are not worth playing against a building.
bool IsAreaCard(int cardId) {
  static constexpr int cards[] = {CardId::Blizzard,    CardId::BramblePatch, CardId::Coldsnap,
                                  CardId::Contagion,   CardId::GravityWell,  CardId::Landmines,
                                  CardId::ShieldBreak, CardId::Sludge,       CardId::TidalWave};
  return std::find(std::begin(cards), std::end(cards), cardId) != std::end(cards);
}

bool Is(const Unit& unit, UnitId::Id id) { return unit.unitStats().unitId == id; }

}  // namespace

// BotBase is built before emoteAI, so rng can already supply its seed. Emotes then draw from a
// generator of their own.
TolvarkBotImplementation::TolvarkBotImplementation(GameSimulationContext& context, ICommandForwarder& commandForwarder,
                                                   core::Random random)
    : BotBase(context, commandForwarder, random), emoteAI(*this, core::Random(rng.Bits())) {
  constexpr int WinsUntilRespected = 5, WaitForEach = 1500;
  nextActionSimulationFrame = (Draw(2500) + 1500) / FrameMs;
  millisecondExtraWaitRange = Max(9 - DisplayTier(), 1) * 100;
  // Two wins give a handicap of 3 and thus 4500 ms more between actions; from five wins on, both
  // are 0.
  handicap = Max(WinsUntilRespected - HumanPlayerProfile().Wins, 0);
  millisecondHandicapWait = handicap * WaitForEach;
  waitsForNewcomer = HumanPlayerProfile().Wins == 0;
}

// Waits until the player has played a card, or has had enough time to read them.
void TolvarkBotImplementation::WaitForNewcomer() {
  constexpr int64_t LongestWait = 20000 / FrameMs;
  // A drop in mana since the last check shows that something was paid for. newcomersMana starts at
  // 0, so the first check has nothing to compare with and cannot end the wait this way.
  const int64_t before = std::exchange(newcomersMana, context.manaManager->playerMana(eindex));
  if (Frame() >= LongestWait || newcomersMana < before) waitsForNewcomer = false;
}

void TolvarkBotImplementation::EmoteReceived(int playerIndex, int emoteIndex) {
  if (playerIndex != pindex) emoteAI.OnEmoteEvent(EmoteEvent::EmoteReceived, emoteIndex);
}

void TolvarkBotImplementation::LoadNextEmote(int ndx, int64_t targetFrame) {
  // There is room for one emote: a new one replaces an earlier one that has not been sent.
  loadedEmoteIndex = ndx;
  nextEmoteSimulationFrame = targetFrame;
}

void TolvarkBotImplementation::ThinkFrame() {
  CheckBuildingState();
  if (waitsForNewcomer) WaitForNewcomer();
  if (Frame() >= nextActionSimulationFrame && !waitsForNewcomer) {
    if (nextActionIndex == -1) PickNextAction();
    if (Mana() >= nextActionManaNeeded) {
      const bool warrior = nextActionType == NextActionType::Warrior;
      if (warrior) commandForwarder.PlayerActionSpawnUnit(nextActionIndex);
      if (warrior || PlayCard()) {
        const int wait = warrior ? millisecondWaitAfterSpawningUnit : millisecondWaitAfterCastingSpell;
        // At tier 5 against a player with three wins, a troop is followed by a pause of 0 to 399 +
        // 3000 + 200 ms.
        nextActionSimulationFrame =
            Frame() + (Draw(millisecondExtraWaitRange) + millisecondHandicapWait + wait) / FrameMs;
      }
      // Also reached when the card had no target. The action frame is then unchanged, so a new
      // choice can follow in the next frame.
      nextActionIndex = -1;
      return;
    }
  }
  if (loadedEmoteIndex >= 0 && Frame() >= nextEmoteSimulationFrame) {
    context.networkMessenger->SendEmoteMessage(context.lockstepSimulation->LockStepTurnID(), loadedEmoteIndex);
    loadedEmoteIndex = -1;
  }
}

bool TolvarkBotImplementation::PlayCard() {
  nextActionCardId = CardInSlot(nextActionIndex);  // the hand may have changed in the meantime
  const CardRule* card = context.ruleset->GetCardRule(nextActionCardId);
  const SpellTarget target = card ? FindTarget(*card) : SpellTarget();
  if (!target.targetUnit) return false;
  // At tier 5 the error is 4, so the card lands up to 1600 off along the field and up to 400 to
  // the side. From tier 8 on, it is 400 and 100.
  const int error = Max(9 - DisplayTier(), 1);
  const int along = Draw(800 * error) - 400 * error;
  const Vector2Fixed miss(Draw(200 * error) - 100 * error, along);
  commandForwarder.PlayerActionPlayCard(nextActionIndex, context.cardFactory->RestrictCardToPlayableBounds(
                                                             nextActionCardId, pindex, target.position + miss));
  return true;
}

void TolvarkBotImplementation::PickNextAction() {
  constexpr int Draws = 6;
  constexpr float UnitsEnough = 10;
  // With 4 units, crowd is 0.4: about 60% of draws give a troop at once, and the rest are split
  // evenly between troop and card. From 10 units on, it is about half and half.
  const float crowd = static_cast<float>(context.unitTracker->activePlayerUnitCount[pindex]) / UnitsEnough;
  for (int i = 0; i < Draws; ++i) {
    // The cast relies on Warrior and Card being the first two values of NextActionType.
    nextActionType = rng.Real() > crowd ? NextActionType::Warrior : static_cast<NextActionType>(Draw(2));
    const bool warrior = nextActionType == NextActionType::Warrior;
    nextActionIndex = Draw(warrior ? GameConstants::unitsInDeck : GameConstants::cardsInHand);
    if (warrior) PassOverTitans();
    nextActionCardId = warrior ? UnitInSlot(nextActionIndex) : CardInSlot(nextActionIndex);
    if (!warrior && !AcceptCard(nextActionCardId)) continue;
    // In lower tiers, the bot often saves more mana than it needs.
    nextActionManaNeeded = Max(ManaNeededForCard(nextActionCardId), Draw(Max(12 - DisplayTier(), 3)));
    // At tier 2 the draw is 0 to 9, so a card that costs 3 can wait for 9 mana; from tier 9 on,
    // the draw is at most 2.
    return;
  }
}

void TolvarkBotImplementation::PassOverTitans() {
  if (LivingTitans(pindex) < context.ruleset->MatchRuleset.MaxBotTitans) return;
  const auto sendsTitan = [&](int slot) {
    const CardRule* card = context.ruleset->GetCardRule(UnitInSlot(slot));
    const UnitRule* unit = card ? context.ruleset->GetUnitRule(card->SpawnsUnit) : nullptr;
    return unit && unit->Stats.Or("isTitan", 0, 0) > 0;
  };
  // Goes round the slots at most once, so a deck made up of titans ends at the slot it started
  // from.
  for (int passed = 0; passed < GameConstants::unitsInDeck && sendsTitan(nextActionIndex); ++passed)
    nextActionIndex = (nextActionIndex + 1) % GameConstants::unitsInDeck;
}

bool TolvarkBotImplementation::AcceptCard(int cardId) {
  if (cardId == CardId::TitanKiller && LivingTitans(eindex) == 0) return false;
  const CardRule* card = context.ruleset->GetCardRule(cardId);
  // An unknown card passes here and later fails in PlayCard for lack of a target.
  return !card || card->Rarity != Rarity::Titan || !HoldsBackTitan(LivingTitans(pindex));
}

bool TolvarkBotImplementation::HoldsBackTitan(int titansOnField) {
  // Handicap 5 holds back every titan card, 2 does so once a titan is on the field, and 1 once
  // there are two. Handicap 0 ends up in the default case and holds back none.
  switch (handicap) {
    case 1:
      return titansOnField >= 2;
    case 2:
      return titansOnField >= 1;
    case 3:
      return titansOnField >= 1 && Draw(100) >= 26;
    case 4:
      return titansOnField >= 1 && Draw(100) >= 51;
    case 5:
      return true;
    default:
      return false;
  }
}

const std::vector<Unit*>& TolvarkBotImplementation::Units(int playerIndex) const {
  return context.unitTracker->activePlayerUnits[playerIndex];
}

int TolvarkBotImplementation::LivingTitans(int playerIndex) const {
  const std::vector<Unit*>& units = Units(playerIndex);
  return static_cast<int>(
      std::count_if(units.begin(), units.end(), [](const Unit* unit) { return unit->Alive && IsTitan(*unit); }));
}

int TolvarkBotImplementation::SpawnX() {
  const int most = context.ruleset->MatchRuleset.FieldSpawnMaximumX;
  return Draw(-most, most);
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindTarget(const CardRule& card) {
  switch (card.Style) {
    case CardStyle::Heal:
      return FindUnitToHeal();
    case CardStyle::Buff:
      return FindUnitToSupercharge();
    case CardStyle::Titan:
      return FindTitanSpawnArea();
    case CardStyle::BuffBuilding:
      return FindBuildingToSupercharge();
    case CardStyle::BuildingAttack:
      return FindBuildingAttackArea();
    case CardStyle::BuildingDefend:
      return FindBuildingDefenseArea();
    case CardStyle::BuildingSafe:
      return FindBuildingSafeArea();
    default:
      return FindGoodTargetToHurt(card);
  }
}

// `wanted` returns a weight: how many times the unit is entered into the draw.
template <class Wanted>
TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::PickOf(int playerIndex, const Wanted& wanted) {
  // Weights of 1 and 2 give a list of three entries, so the second unit is chosen two times out of
  // three. A bool counts as 0 or 1, which makes a plain condition an even draw.
  Candidates.clear();
  for (Unit* unit : Units(playerIndex))
    if (unit->Alive) Candidates.insert(Candidates.end(), static_cast<size_t>(wanted(*unit)), unit);
  if (Candidates.empty()) return {};
  Unit* chosen = Candidates[Draw(static_cast<int>(Candidates.size()))];
  return {chosen, ExtrapolateUnitPosition(*chosen)};
}

template <class Wanted>
TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::PickOwnTroop(const Wanted& wanted) {
  const SpellTarget titan = PickOf(pindex, [&](Unit& u) { return !IsBuilding(u) && IsTitan(u) && wanted(u); });
  return titan.targetUnit ? titan : PickOf(pindex, [&](Unit& u) { return !IsBuilding(u) && wanted(u); });
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindUnitToHeal() {
  return PickOwnTroop([](Unit& unit) { return unit.unitLife->currentLifeFraction() <= 499; });
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindUnitToSupercharge() {
  return PickOwnTroop([](Unit& unit) { return unit.unitLife->currentLifeFraction() >= 251; });
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindBuildingToSupercharge() {
  SpellTarget target =
      PickOf(pindex, [](Unit& unit) { return IsBuilding(unit) && unit.unitLife->currentLifeFraction() <= 749; });
  if (target.targetUnit) target.position = target.targetUnit->Position;
  return target;
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindBuildingSafeArea() {
  if (MyTowerCount() < 1) return {};
  const int x = Draw(2) == 0 ? 10000 : 80000;  // outside the field; the position is later clamped to its edge
  // The castle only marks that a target exists, as PlayCard gives up on null; the position is what
  // counts. The other area searches do the same.
  return {&MyCastle(), {int64_t{x}, MyCastle().Position.Y}};
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindBuildingAttackArea() {
  const int64_t limit = context.ruleset->MatchRuleset.FieldSpawnMaximumZByTowerCount.at(EnemyTowerCount());
  int64_t nearest = limit;  // the position of the enemy unit that has advanced farthest into this half
  // Forward() turns y so that larger means closer to the enemy for both sides. For a blue bot, an
  // enemy at y = 3000 counts as -3000, and the last line turns it back. If no enemy has come
  // closer than the limit, there is no target.
  for (const Unit* unit : Units(eindex)) nearest = Min(nearest, Forward() * unit->Position.Y);
  if (nearest == limit) return {};
  return {&MyCastle(), {int64_t{SpawnX()}, Forward() * nearest}};
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindBuildingDefenseArea() {
  const bool red = pindex == 0;
  const Unit* tower = MyTowerCount() >= 2   ? (red ? context.redForeTowerUnit : context.blueForeTowerUnit)
                      : MyTowerCount() == 1 ? (red ? context.redBackTowerUnit : context.blueBackTowerUnit)
                                            : nullptr;
  // The front edge of the tower: for a blue bot, y = 9000 and a radius of 500 give 8500. Without
  // towers, a line on the bot's own side of y = 0 is used.
  const int64_t y = tower ? tower->Position.Y + Forward() * tower->RadiusFixed
                          : -Forward() * int64_t{GameConstants::enableAvoidanceY};
  return {&MyCastle(), {int64_t{SpawnX()}, y}};
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindTitanSpawnArea() {
  int64_t foremost = Forward() * MyCastle().Position.Y;
  for (const Unit* unit : Units(pindex)) foremost = Max(foremost, Forward() * unit->Position.Y);
  return {&MyCastle(), {int64_t{SpawnX()}, Forward() * foremost}};
}

TolvarkBotImplementation::SpellTarget TolvarkBotImplementation::FindGoodTargetToHurt(const CardRule& card) {
  const bool area = IsAreaCard(card.CardId);
  const std::vector<Unit*>& own = Units(pindex);
  const bool flies = std::any_of(own.begin(), own.end(), [](const Unit* unit) {
    return unit->Alive && (unit->avoidanceSearchFlags & ObjectFlags::InAir);
  });
  const auto victim = [](const Unit& unit) { return unit.doAvoidance ? unit.unitAttack->CurrentTarget() : nullptr; };

  SpellTarget target;
  // The || chain below is a list of priorities: it stops at the first step that finds a target. A
  // step that is not sought leaves target empty, as the earlier ones failed. An area card, for
  // example, starts with snipers.
  const auto found = [&](bool sought, const auto& wanted) {
    if (sought) target = PickOf(eindex, wanted);
    return target.targetUnit != nullptr;
  };
  if (found(!area, [](Unit& unit) { return Is(unit, UnitId::ManaTower); }) ||
      found(true, [](Unit& unit) { return Is(unit, UnitId::Sniper); }) ||
      found(true, [](Unit& unit) { return Is(unit, UnitId::Healer); }) ||
      found(!area && flies, [](Unit& unit) { return Is(unit, UnitId::AntiAirBuilding); }) ||
      found(true, [](Unit& unit) { return IsTitan(unit); }) ||
      found(context.unitTracker->activePlayerTitanCount[pindex] > 0,
            // Units that target a titan of the bot, with twice the weight if they are already attacking.
            [&](Unit& unit) {
              const Unit* hunted = victim(unit);
              if (!hunted || !IsTitan(*hunted) || IsBuilding(*hunted)) return 0;
              // The comparison relies on the order of AttackPhase: this phase and the later ones
              // count double.
              return unit.unitAttack->CurrentAttackPhase() >= AttackPhase::StartingAttack ? 2 : 1;
            }) ||
      found(true, [&](Unit& unit) {  // units that attack the bot's buildings
        const Unit* attacked = victim(unit);
        return !IsBuilding(unit) && attacked && IsBuilding(*attacked);
      }))
    return target;

  const std::vector<Unit*>& enemies = Units(eindex);
  if (enemies.empty()) return {};
  // A single draw: if three of five living enemies are buildings, the search fails three times in
  // five and the bot chooses another action.
  Unit* any = enemies[Draw(static_cast<int>(enemies.size()))];
  return any->Alive && !IsBuilding(*any) ? SpellTarget{any, ExtrapolateUnitPosition(*any)} : SpellTarget();
}

void TolvarkBotImplementation::CheckBuildingState() {
  if (!gameStartEmoteTrigger && Frame() >= gameStartEventDelay / FrameMs) {
    gameStartEmoteTrigger = true;
    emoteAI.OnEmoteEvent(EmoteEvent::MatchBegin);
  }
  std::array<const Unit*, 4> towers{context.redForeTowerUnit, context.redBackTowerUnit, context.blueForeTowerUnit,
                                    context.blueBackTowerUnit};
  // Puts the bot's own towers first, so that i < 2 means own and the flags in towerLossSeen fit
  // both sides.
  if (pindex == 1) std::rotate(towers.begin(), towers.begin() + 2, towers.end());
  for (size_t i = 0; i < towers.size(); ++i)
    if (!towerLossSeen[i] && !towers[i]->Alive) {
      // Without the flag, a fallen tower would be reported again in each frame.
      towerLossSeen[i] = true;
      emoteAI.OnEmoteEvent(i < 2 ? EmoteEvent::LostOwnTower : EmoteEvent::DestroyedEnemyTower);
    }
  if (!gameOverImminent && Min(context.redCastleUnit->unitLife->currentLifeFraction(),
                               context.blueCastleUnit->unitLife->currentLifeFraction()) < castleLossThreshhold) {
    gameOverImminent = true;
    emoteAI.OnEmoteEvent(EmoteEvent::MatchEnd);
  }
}

}  // namespace battle
