/*
 * Provides automatic players that decide, frame by frame, which troop, card or rune to play, and
 * finds them by name. Tapper holds the shared loop: it rests, then tries the rune, then a card
 * once enough waves have gone out, and otherwise sends troops. The derived classes replace single
 * steps of this loop: Waster the choice of cards, Aimer cards and rune, and Answerer, built on
 * Aimer, the choice of troops. Their actions go through the command forwarder, and a step that
 * returns true ends the turn, even if it merely saves mana.
 */
#include "players.h"

#include <algorithm>
#include <array>

#include "battle/session/bots/tolvark_bot.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/runes.h"
#include "shared_data/rules/battle_ruleset.h"

namespace {

using namespace battle;

// Must keep the order of the enum Strategy, as positions and enum values are converted into each
// other: "aims" is at position 3, like Strategy::Aims.
constexpr const char* Names[] = {"bot", "taps", "single", "aims", "wastes", "answers"};

// Plays a card about once per second. Players who also use spells do so only after every second wave of troops, as
// spells need troops to support.
class Tapper : public BotBase {
 public:
  // The number of troop slots to take turns with; it must be at least 1, as it is used as a
  // divisor. The initial rest keeps the player from acting in its very first frame.
  Tapper(GameSimulationContext& context, ICommandForwarder& forwarder, core::Random random, int kinds)
      : BotBase(context, forwarder, random), kinds(kinds) {
    Rest();
  }

 protected:
  // After a card waves is 0, so the next two actions are troops; then PlayFromHand is asked on
  // each turn until it plays something. If it declines, troops go out and waves rises to 3 and
  // beyond, which keeps the card step open.
  void ThinkFrame() override {
    if (Frame() < nextActionSimulationFrame || PlayRune()) return;
    if (waves < WavesForCard || !PlayFromHand()) SendTroops();
  }
  // These return true if they played a card or the rune, or are saving mana for it.
  virtual bool PlayFromHand() { return false; }
  virtual bool PlayRune() { return false; }
  // The turn passes on only after a troop was sent. An expensive troop is thus waited for rather
  // than skipped.
  virtual void SendTroops() {
    if (Send(next % kinds)) ++next;
  }

  // Without enough mana there is no rest either, so the next frame tries again.
  bool Send(int slot) {
    if (Mana() < ManaNeededForCard(UnitInSlot(slot))) return false;
    commandForwarder.PlayerActionSpawnUnit(slot);
    ++waves;
    Rest();
    return true;
  }
  // If the mana is short, waves stays as it is and the next frame chooses again, perhaps another
  // card or place. The position may lie outside the playable area, as it is restricted before it
  // is sent.
  void Play(int slot, Vector2Fixed position) {
    if (Mana() < ManaNeededForCard(CardInSlot(slot))) return;
    commandForwarder.PlayerActionPlayCard(
        slot, context.cardFactory->RestrictCardToPlayableBounds(CardInSlot(slot), pindex, position));
    waves = 0;
    Rest();
  }
  void Rest() { nextActionSimulationFrame = Frame() + Draw(10, 30); }

  static constexpr int WavesForCard = 2;
  int waves = 0;  // since the last card

  const std::vector<Unit*>& Units(int player) const { return context.unitTracker->activePlayerUnits[size_t(player)]; }
  int64_t Forward() const { return pindex == 1 ? -1 : 1; }  // the direction along y toward the enemy
  // The unit's remaining value, in thousandths of mana.
  int64_t Worth(const Unit& unit) const {
    // The life fraction runs up to 1000, and the division cancels it, so the rule's Mana must
    // itself be in thousandths: 4000 at a fraction of 500 gives 2000.
    return context.ruleset->GetUnitRule(unit.unitStats().unitId)->Mana * unit.unitLife->currentLifeFraction() / 1000;
  }

 private:
  const int kinds;
  int next = 0;
};

// Plays whatever is in the first slot of the hand. While the mana is short it still returns true,
// so no troops compete for the mana, and each frame draws a new random place.
class Waster final : public Tapper {
  using Tapper::Tapper;
  bool PlayFromHand() override {
    constexpr int HalfWidth = 7500, HalfLength = 55000;
    Play(0, {Draw(-HalfWidth, HalfWidth), Draw(-HalfLength, HalfLength)});
    return true;
  }
};

// Plays each card, and a rune, only when it is effective.
class Aimer : public Tapper {
 public:
  using Tapper::Tapper;

 private:
  struct Chance {
    // Stays 0 if there is nothing to do, which is below what any card requires.
    int64_t worth = 0;  // value of all units that the card affects, in thousandths of mana
    Vector2Fixed position;
  };
  // A card must affect at least three times its cost, and never just a few small units.
  static int64_t Wanted(int manaCost) { return std::max(3000 * manaCost, 8000); }

  // Compares the whole hand and picks the most valuable chance, not the first sufficient one; on a
  // tie the earlier slot stays. If the pick is too expensive for now, true is returned all the
  // same to save for it, and the next frame judges the field afresh.
  bool PlayFromHand() override {
    int best = -1;
    Chance chance;
    for (int slot = 0; slot < GameConstants::cardsInHand; ++slot) {
      const CardRule* card = context.ruleset->GetCardRule(CardInSlot(slot));
      if (!card) continue;
      const Chance found = Find(*card);
      // A card for 2 mana needs 8000, as 3 * 2000 would be less than the minimum; one for 4 mana
      // needs 12000.
      if (found.worth >= Wanted(card->ManaCost) && found.worth > chance.worth) best = slot, chance = found;
    }
    if (best >= 0) Play(best, chance.position);
    return best >= 0;
  }

  // Sends the rune at most once in a battle, and only within the time window of the match. True
  // while the mana is short holds back cards and troops, so that the mana can build up.
  bool PlayRune() override {
    const int id = context.playerProfiles[size_t(pindex)].ActiveDeck.RuneId;
    const RuneRule* rune = context.ruleset->GetRuneRule(id);
    const MatchRuleset& match = context.ruleset->MatchRuleset;
    const int64_t now = context.GameTimeMilliseconds();
    if (!rune || runeSent || now < match.StartRunePlayableTime || now > match.EndRunePlayableTime) return false;
    const std::optional<int64_t> reached = ReachedBy(*rune);
    // A reach of 0 means that the rune would be wasted now; no value at all means that reach
    // cannot judge it, and the purse decides instead.
    if (reached && *reached < Wanted(rune->ManaCost)) return false;
    constexpr int FullPurse = 9;
    // A rune for 3 mana is sent at 3 if its reach is sufficient, but at 9 if it has none to
    // measure.
    if (Mana() < (reached ? rune->ManaCost : std::max(rune->ManaCost, FullPurse))) return true;
    commandForwarder.PlayerActionPlayRune();
    runeSent = true;
    // After EmpowerSpells a card may follow at once, to profit from it; after other runes two
    // waves of troops come first.
    waves = id == RuneId::EmpowerSpells ? WavesForCard : 0;
    Rest();
    return true;
  }

  // The value of all units that the rune would affect now. None if it helps those that follow, which takes a full
  // purse.
  std::optional<int64_t> ReachedBy(const RuneRule& rune) const {
    const auto sum = [&](int player, const auto& counts) {
      int64_t worth = 0;
      for (const Unit* unit : Units(player))
        if (unit->Alive && !IsBuilding(*unit) && counts(*unit)) worth += Worth(*unit);
      return worth;
    };
    const auto fights = [&](const Unit& unit) { return Fights(unit); };
    switch (rune.RuneId) {
      case RuneId::Shield:
      case RuneId::ArcaneBulwark:
        return sum(pindex, fights);
      case RuneId::Kraken:
      case RuneId::Avalanche:
      case RuneId::Confusion:
        return sum(eindex, fights);
      case RuneId::Overgrowth:
        // Multiplying by Forward makes the test the same for both sides: for player 1, an enemy at
        // y -45000 counts as 45000, deep in the enemy's half.
        return sum(eindex, [&](const Unit& unit) { return Forward() * unit.Position.Y > 40000; });
      case RuneId::GoAway:
        return sum(eindex, [&](const Unit& unit) {
          return Vector2Fixed::Distance(MyCastle().Position, unit.Position) < rune.Stats.At("splashRadius", 0);
        });
      case RuneId::Reinforce:
      case RuneId::Fortify:
        // Counts enemies close to one of the player's own towers or the castle. An enemy near two
        // of them still counts once.
        return sum(eindex, [&](const Unit& unit) {
          const std::vector<Unit*>& own = Units(pindex);
          return std::any_of(own.begin(), own.end(), [&](const Unit* building) {
            constexpr int64_t Near = 10000;
            const LifeStat& life = *building->unitStats().lifeStat;
            return (life.isCastle || life.isTower) &&
                   Vector2Fixed::Distance(building->Position, unit.Position) < Near + building->RadiusFixed;
          });
        });
      default:
        return std::nullopt;
    }
  }

  // A stat that the card lacks reads as 0, so the results also serve as yes or no.
  static int64_t Stat(const CardRule& card, const char* key) { return card.Stats.Or(key, 0, 0); }

  // Aims at where the unit will be when a delayed card strikes. Velocity is per second: 2000 along
  // y and a delay of 1500 ms add 3000.
  Vector2Fixed Later(const Unit& unit, int64_t milliseconds) const {
    const Vector2Fixed soon = ExtrapolateUnitPosition(unit);
    return {soon.X + unit.Velocity.X * milliseconds / 1000, soon.Y + unit.Velocity.Y * milliseconds / 1000};
  }

  // The circle that covers the highest value, centred on one of the units that count.
  template <class Counts>
  Chance Ring(const CardRule& card, int player, const Counts& counts) const {
    // A card without a radius, or with a tiny one, still gets 2000, so that neighbours of the
    // centre can count.
    const int64_t radius = std::max<int64_t>(Stat(card, "spellRadius"), 2000), delay = Stat(card, "impactDelay");
    const bool unit = card.SpawnsUnit != 0;
    const bool air = unit || Stat(card, "affectsFlyingUnits"), titans = unit || Stat(card, "canTargetTitans");
    std::vector<std::pair<Vector2Fixed, int64_t>> crowd;
    for (const Unit* one : Units(player)) {
      const bool flies = one->avoidanceSearchFlags & ObjectFlags::InAir;
      // Cards that bring a unit may target flyers and titans; spells need the matching stat. Units
      // that counts values at 0 are left out, also as centres.
      if (one->Alive && !IsBuilding(*one) && (air || !flies) && (titans || !IsTitan(*one)))
        if (const int64_t worth = counts(*one)) crowd.push_back({Later(*one, delay), worth});
    }
    Chance best;
    // Tries each unit as the centre. With a radius of 2000 and three units of 3000 each at y 0,
    // 1500 and 3000, the middle one covers 9000 and the outer ones 6000.
    for (const auto& [center, unused] : crowd) {
      int64_t worth = 0;
      for (const auto& [position, each] : crowd)
        if (Vector2Fixed::Distance(center, position) <= radius) worth += each;
      if (worth > best.worth) best = {worth, center};
    }
    return best;
  }

  // The opponents include buildings, so a unit that attacks a tower counts as fighting too. It
  // works for units of either side, as the enemy is derived from the unit's own player.
  bool Fights(const Unit& unit) const {
    constexpr int64_t Near = 7000;
    const std::vector<Unit*>& enemies = Units(1 - unit.playerIndex());
    return std::any_of(enemies.begin(), enemies.end(), [&](const Unit* enemy) {
      return enemy->Alive && Vector2Fixed::Distance(enemy->Position, unit.Position) <= Near + enemy->RadiusFixed;
    });
  }

  // How far the foremost unit of a player has advanced, measured from that player's castle; negative until it crosses
  // the middle.
  int64_t Foremost(int player) const {
    // The starting value is also the result for a player without living units. It is negative, so
    // callers see it as not having crossed the middle.
    int64_t foremost = -int64_t{GameConstants::enableAvoidanceY};
    const int64_t forward = player == pindex ? Forward() : -Forward();
    for (const Unit* unit : Units(player))
      if (unit->Alive && !IsBuilding(*unit)) foremost = std::max(foremost, forward * unit->Position.Y);
    return foremost;
  }

  // Cards judged by a crowd return its value. Those with a fixed place return exactly the wanted
  // value when they are useful, which is enough to be played but yields to any better chance.
  Chance Find(const CardRule& card) const {
    const int64_t paid = Wanted(card.ManaCost);
    const Vector2Fixed home(0, -Forward() * 25000);   // between the player's own towers
    const Vector2Fixed ahead(0, -Forward() * 14000);  // in front of the towers
    // Other cards are only useful during a fight.
    const bool hurts = Stat(card, "damage") || Stat(card, "damagePerTick") || card.SpawnsUnit;
    const auto crowd = [&] {
      return Ring(card, eindex, [&](const Unit& unit) { return hurts || Fights(unit) ? Worth(unit) : 0; });
    };
    switch (card.Style) {
      case CardStyle::Hurt:
        return crowd();
      case CardStyle::Heal:
        // Amounts to twice the mana value of the lost life: a unit of 4000 at a fraction of 250
        // has a worth of 1000, and 2 * 1000 * 750 / 250 gives 6000. The lower limit of 1 avoids a
        // division by zero.
        return Ring(card, pindex, [&](const Unit& unit) {
          const int64_t left = unit.unitLife->currentLifeFraction();
          return Fights(unit) ? 2 * Worth(unit) * (1000 - left) / std::max<int64_t>(left, 1) : 0;
        });
      case CardStyle::Buff:
        return Ring(card, pindex, [&](const Unit& unit) { return Fights(unit) ? Worth(unit) : 0; });
      case CardStyle::Titan:  // it joins the next wave from there; farther forward, it would fight alone
        return {paid, home};
      case CardStyle::BuffBuilding:
        for (const Unit* unit : Units(pindex))
          if (unit->Alive && IsBuilding(*unit) && unit->unitLife->currentLifeFraction() < 700 && Fights(*unit))
            return {paid, unit->Position};
        return {};
      case CardStyle::BuildingSafe:
        return {paid, MyCastle().Position};
      case CardStyle::BuildingAttack:
        if (card.SpawnsUnit) return {paid, home};
        if (Stat(card, "canTargetEnemies")) return crowd();
        // Foremost counts along the player's direction, and Forward turns it back into a
        // coordinate: 12000 for player 1 becomes y -12000.
        return {paid, {0, Forward() * Foremost(pindex)}};
      case CardStyle::BuildingDefend:
        // Waits until an enemy has crossed the middle. Buildings that send out units themselves
        // then stand back between the towers, others in front.
        if (Foremost(eindex) <= 0) return {};
        return {paid, context.ruleset->GetUnitRule(card.SpawnsUnit)->SpawnsUnit ? home : ahead};
    }
    return {};
  }

  bool runeSent = false;
};

// Inherits cards and rune from Aimer, and replaces the fixed turn of troops by a choice that fits
// the attackers.
class Answerer final : public Aimer {
  using Aimer::Aimer;

  void SendTroops() override {
    constexpr int FullPurse = 9;
    int64_t small = 0, large = 0, flying = 0;  // value of the units on the player's own half
    for (const Unit* unit : Units(eindex)) {
      // Enemies that have not crossed the middle are no threat yet. Of the rest, flyers are
      // counted apart whatever their size.
      if (!unit->Alive || IsBuilding(*unit) || Forward() * unit->Position.Y > 0) continue;
      constexpr int Small = 1500;
      const int64_t worth = Worth(*unit);
      (unit->avoidanceSearchFlags & ObjectFlags::InAir ? flying : worth < Small ? small : large) += worth;
    }
    int64_t own = 0;
    for (const Unit* unit : Units(pindex))
      if (!IsBuilding(*unit) && Forward() * unit->Position.Y < 0) own += Worth(*unit);
    const int64_t threat = small + large + flying;
    // While the defenders on the own half match the threat, mana is saved until the purse holds 9;
    // then an attack starts even without a threat.
    if (threat <= own && Mana() < FullPurse) return;

    int best = 0;
    int64_t most = -1;
    for (int slot = 0; slot < GameConstants::unitsInDeck; ++slot) {
      const CardRule& card = *context.ruleset->GetCardRule(UnitInSlot(slot));
      const UnitRule& unit = *context.ruleset->GetUnitRule(card.SpawnsUnit);
      const auto has = [&](const char* key) { return unit.Stats.Or(key, 0, 0) > 0; };
      const bool blast = has("splashRadius") || has("projectileSplashRadius");
      // With 4000 small and 3000 large, a troop with splash scores 8000 + 3000 and a group without
      // it 4000 + 6000, before the random part. That part varies the choice among similar troops,
      // and decides alone if there is no threat.
      const int64_t good = (has("canAttackFlying") ? 2 * flying : 0) + (blast ? 2 * small : small) +
                           (card.Stats.Or("spawnCount", 0, 1) > 1 ? 2 * large : large) + Draw(500);
      if (good > most) best = slot, most = good;
    }
    // If this troop is too expensive, nothing is sent, and the next frame scores all troops again.
    Send(best);
  }
};

}  // namespace

std::optional<Strategy> StrategyNamed(std::string_view name) {
  const auto found = std::find(std::begin(Names), std::end(Names), name);
  return found == std::end(Names) ? std::nullopt : std::optional(Strategy(found - std::begin(Names)));
}

const char* NameOf(Strategy strategy) { return Names[int(strategy)]; }

// The troop players differ just in the number of slots: Single is a Tapper with one. Strategy::Bot
// takes the default branch.
battle::IBot* MakeBot(Strategy strategy, GameSimulationContext& context, ICommandForwarder& forwarder,
                      core::Random random) {
  constexpr int All = GameConstants::unitsInDeck;
  switch (strategy) {
    case Strategy::Taps:
      return context.Make<Tapper>(context, forwarder, random, All);
    case Strategy::Single:
      return context.Make<Tapper>(context, forwarder, random, 1);
    case Strategy::Aims:
      return context.Make<Aimer>(context, forwarder, random, All);
    case Strategy::Wastes:
      return context.Make<Waster>(context, forwarder, random, All);
    case Strategy::Answers:
      return context.Make<Answerer>(context, forwarder, random, All);
    default:
      return context.Make<TolvarkBotImplementation>(context, forwarder, random);
  }
}
