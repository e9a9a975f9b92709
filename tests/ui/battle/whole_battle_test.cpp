// Plays a whole battle, and holds everything that the screen says against what the battle knows.
#include <cmath>

#include "battle/presentation/kingdoms/lane_map.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/catalogue.h"
#include "catalogue/runes.h"
#include "core/format.h"
#include "core/texts.h"
#include "engine/sound/speaker.h"
#include "shared_data/rules/battle_ruleset.h"
#include "tests/ui/battle/duel.h"
#include "ui/battle/battle_clock.h"
#include "ui/battle/building_state_ui.h"
#include "ui/battle/kingdom_benefit_ui.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/opponent_plays.h"
#include "ui/battle/rune_activation_ui.h"
#include "ui/battle/spawn_unit_button.h"

namespace {

using Words = std::map<std::string, std::string>;  // what each part of the screen says

// Whole minutes and seconds, each padded to two digits, so 125 gives "02:05".
std::string Clock(int seconds) { return Format("{0:00}:{1:00}", seconds / 60, seconds % 60); }
// Rounds to the nearest whole percent, so that a bar's fill and the battle's own figure may differ
// slightly and still compare equal: 0.746 and 0.75 both give "75%".
std::string Percent(float part) { return Format("{0}%", int(std::lround(part * 100))); }

// Describes one moment twice under the same keys: Drawn() reads it off the widgets, Known() works
// it out from the battle. The two maps are compared as a whole, so a key that only one of them
// writes is a failure too. A new part of the screen therefore needs an entry in both.
struct WholeBattle : Duel {
  // Names of the sounds that have begun at any time in the battle. Repeats collapse, so it tells
  // whether a sound was heard, not how often.
  std::set<std::string> heard;
  Subscription hearing =
      engine.Use<Sounds>().began.Subscribe([this](const Sounds::Heard& sound) { heard.insert(sound.name); });

  WholeBattle()
      : Duel(
            [](PlayerProfile& player) {
              player.ActiveDeck.RuneId = RuneId::Reinforce, player.ActiveDeck.RuneLevel = 1;
              Session::Now()->TheEngine().Use<Sounds>().OpenMuted();
            },
            true) {
    ProtectCastles();
    // Back towers that cannot die help to keep the score level until the test fells both fore
    // towers itself.
    for (battle::Unit* tower : {Battle().redBackTowerUnit, Battle().blueBackTowerUnit})
      tower->unitLife->SetDeathImmune();
  }
  const MatchRuleset& Rules() { return Battle().ruleset->MatchRuleset; }
  // Keeps the fraction, which the partly filled crystal and the comparison with a card's cost both
  // need.
  float Mana() {
    return Battle().manaManager->GetPlayerManaFloat(0) - Battle().manaManager->GetPlayerSpentManaFloat(0);
  }

  // The opponent's latest card and troop are shown for some three seconds.
  struct Play {
    // Far enough in the past that, before the first play, the age is above every limit below and
    // the place has to be empty.
    double second = -100;
    std::string words;
    int slot = 0;
  };
  Play card, troop;
  // Only the latest play of player 1, the opponent, is kept; a newer one overwrites it and
  // restarts its age.
  Subscription cards = Battle().deckDealer->CardPlayed.Subscribe([this](int player, int id, int) {
    if (player == 1) card = {Seconds(), CardOf(1, id)};
  });
  // A troop is shown by its level alone, and its slot decides where to look for it.
  Subscription troops = Battle().deckDealer->UnitPlayed.Subscribe([this](int player, int id, int slot) {
    if (player == 1) troop = {Seconds(), std::to_string(LevelOf(1, id)), slot};
  });
  // From 0.2 to 2.4 seconds after a play its words must be on the screen, and from 3.5 seconds its
  // place must be empty. In between either is accepted. A card played at second 10 must be there
  // at 10.5, 11, 11.5 and 12, may be there at 12.5 and 13, and must be gone at 13.5, unless
  // another was played meanwhile.
  void CheckOpponentsPlays() {
    const auto check = [&](const Play& play, const Rect& place) {
      const double age = Seconds() - play.second;
      const bool isShown = Reads(place).find(play.words) != std::string::npos;
      EXPECT_TRUE(isShown || age < 0.2 || age > 2.4) << play.words << ", " << age;
      EXPECT_TRUE(Reads(place).empty() || age < 3.5) << Reads(place);
    };
    check(card, *Parts().opponentCardContainer);
    check(troop, *Parts().opponentSpawnDisplayUI->unitCardPositions[size_t(troop.slot)]);
  }

  Words Drawn() {
    GameplayUI::Parts& parts = Parts();
    Words words;
    for (const Ref<ManaCrystal>& crystal : parts.mana->crystals) {
      // A hidden gem counts as size 0. Full size gives "#", anything smaller "+", and none ".",
      // the same signs that Known() derives from the mana.
      const float size = Sees(*crystal->gem) ? crystal->gem->rect.scale.x : 0;
      words["crystals"] += size >= 1 ? "#" : size > 0 ? "+" : ".";
    }
    words["mana"] = Reads(*parts.mana);
    words["full"] = Sees(*parts.mana->full) ? "yes" : "no";
    for (int i = 0; i < GameConstants::cardsInHand; ++i) words["card " + std::to_string(i)] = Playable(Card(size_t(i)));
    for (size_t i = 0; i < parts.spawnButtons.size(); ++i)
      words["troop " + std::to_string(i)] = Playable(*parts.spawnButtons[i]);
    words["opponent"] = Reads(*parts.buildings->opponentPlate);
    words["clock"] = Reads(*parts.timer);
    words["time"] = Percent(parts.timer->bar->fill);
    words["rune"] = Reads(*parts.runes[1]);
    // The screen's pairs are indexed by this bool, so the player's side is 1. The battle counts
    // the other way: the player is 0 and the opponent 1.
    for (const bool own : {true, false}) {
      const std::string whose = own ? "own " : "opponent's ";
      const BuildingStateUI::Side& side = parts.buildings->sides[own];
      words[whose + "points"] = Reads(*side.points);
      words[whose + "castle"] = Percent(side.castle->fill);
      for (const Ref<Image>& blip : side.blips) words[whose + "buildings"] += Percent(blip->fill) + " ";
      for (const Ref<Image>& health : KingdomMinimapVisualizer::Of(own ? 0 : 1)->healthFractions)
        words[whose + "map"] += Percent(health->fill) + " ";
      words[whose + "kingdom"] = Sees(*parts.kingdomBenefits[own]) ? "yes" : "no";
    }
    return words;
  }

  // Works out what the widgets ought to say from the battle's state and rules, without asking a
  // widget. Keys, order and spacing have to match Drawn() exactly.
  Words Known() {
    GameSimulationContext& battle = Battle();
    Words words;
    const float mana = Mana();
    // With 3.4 mana the first three crystals are full, the fourth is begun and six are empty:
    // "###+......".
    for (int i = 0; i < 10; ++i) words["crystals"] += mana >= float(i + 1) ? "#" : mana > float(i) ? "+" : ".";
    words["mana"] = std::to_string(int(mana));
    words["full"] = mana >= 10 ? "yes" : "no";
    for (int i = 0; i < GameConstants::cardsInHand; ++i) {
      const int id = battle.deckDealer->GetCardInSlot(0, i);
      words["card " + std::to_string(i)] = CardOf(0, id) + WaitsFor(id);
    }
    for (int i = 0; i < GameConstants::unitsInDeck; ++i) {
      const int id = battle.deckDealer->GetUnitInSlot(0, i);
      words["troop " + std::to_string(i)] =
          Format("{0} {1}", battle.cardFactory->GetCardManaCost(id, 0), LevelOf(0, id)) + WaitsFor(id);
    }
    const PlayerProfile& opponent = battle.playerProfiles[1];
    words["opponent"] = Format("{0} {1}", opponent.DisplayLevel(), opponent.GetDisplayName());
    // The rules count in milliseconds, the screen in seconds.
    const int limit = Rules().TimeLimit / 1000, more = Rules().OvertimeTimeLimit / 1000;
    const bool isOvertime = Seconds() > limit;
    // The clock drops the fraction and runs on to the end of overtime, while the bar starts again
    // from zero. With limits of 180 and 60 seconds, second 195 gives "00:45" and 15 / 60, which is
    // "25%".
    words["clock"] = Clock(int(limit + (isOvertime ? more : 0) - Seconds()));
    words["time"] = Percent(float(isOvertime ? (Seconds() - limit) / more : Seconds() / limit));
    words["rune"] = Rune();
    for (const bool own : {true, false}) {
      const std::string whose = own ? "own " : "opponent's ";
      // Castle, back tower, fore tower: the order in which the screen's blips and map bars are
      // read, and the castle has to be first for buildings[0] below.
      const std::array<battle::Unit*, 3> red{battle.redCastleUnit, battle.redBackTowerUnit, battle.redForeTowerUnit},
          blue{battle.blueCastleUnit, battle.blueBackTowerUnit, battle.blueForeTowerUnit};
      const auto& buildings = own ? red : blue;
      // Life comes in thousandths. A dead unit counts as 0, whatever fraction its handler still
      // holds.
      const auto life = [](const battle::Unit& unit) {
        return unit.Alive ? float(unit.unitLife->currentLifeFraction()) / 1000 : 0;
      };
      words[whose + "points"] = std::to_string(battle.playerDestructionPoints[own ? 0 : 1]);
      words[whose + "castle"] = Percent(life(*buildings[0]));
      for (const battle::Unit* unit : buildings) words[whose + "map"] += Percent(life(*unit)) + " ";
      // A blip knows three steps only: a building with 80% of its life gives "100%", one with 40%
      // gives "50%", a fallen one "0%".
      for (const battle::Unit* unit : buildings)
        words[whose + "buildings"] += Percent(life(*unit) >= 0.75f ? 1 : life(*unit) > 0 ? 0.5f : 0) + " ";
      words[whose + "kingdom"] = battle.kingdomBonusFrameHandlers[own ? 0 : 1]->remainingBonusTimeMs > 0 ? "yes" : "no";
    }
    return words;
  }

 private:
  // "Fireball 4 3", and how much of its mana is missing
  std::string Playable(const Widget& card) {
    const Ref<kit::Playable> face = card.rect.FindBelow<kit::Playable>();
    // Known() never expects an empty text for a card or troop, so a missing or hidden face fails
    // the comparison.
    if (!face || !Sees(*face)) return "";
    return Reads(*face) + (Sees(*face->shade) ? " waits" : "");
  }
  // Looks through the spells, then the troops, and adds one to the boosted level for display. 0
  // means that the deck has no such card.
  int LevelOf(int player, int id) {
    const PublicDeck& deck = Battle().playerProfiles[size_t(player)].ActiveDeck;
    for (const std::vector<PublicCard>* cards : {&deck.SpellCards, &deck.TroopCards})
      for (const PublicCard& card : *cards)
        if (card.CardId == id) return Battle().GetCardBoostedLevel(player, id, card.Level) + 1;
    return 0;
  }
  std::string CardOf(int player, int id) {
    return Format("{0} {1} {2}", Localised(std::string(CardId::NameOf(id)) + "_Name"),
                  Battle().cardFactory->GetCardManaCost(id, player), LevelOf(player, id));
  }
  // Exactly enough mana does not wait: for a cost of 4, 3.99 waits and 4 does not.
  std::string WaitsFor(int id) { return Mana() < float(Battle().cardFactory->GetCardManaCost(id, 0)) ? " waits" : ""; }
  // The player never uses it. While it is there, the stone shows its cost.
  std::string Rune() {
    // Counts down to the start, then shows the word until the last ten seconds, which count down
    // to the end. Seconds are rounded up here, unlike on the battle's clock. Were it playable from
    // 60 to 120, second 29.5 would show "0:31", second 90 the word and second 112.3 "0:08". Once
    // missed, it has no cost.
    const double from = Rules().StartRunePlayableTime / 1000, to = Rules().EndRunePlayableTime / 1000;
    const std::string cost = Format(" {0}", Battle().ruleset->GetRuneRule(RuneId::Reinforce)->ManaCost);
    if (Seconds() > to) return Localised("RuneMissed");
    const int left = int(std::ceil((Seconds() < from ? from : to) - Seconds()));
    const bool counts = Seconds() < from || left <= 10;
    return (counts ? Format("{0}:{1:00}", left / 60, left % 60) : Localised("Rune")) + cost;
  }
};

// Plays in turns of 2.5 seconds and compares screen and battle after each. The loop stops at the
// first failure, since one wrong part would otherwise be reported again on every later turn.
TEST(WholeBattle, IsWhatTheScreenSays) {
  WholeBattle battle;
  const int end = (battle.Rules().TimeLimit + battle.Rules().OvertimeTimeLimit) / 1000 - 2;
  int turn = 0;
  while (battle.Battle().gameRunning && battle.Seconds() < end && !HasFailure()) {
    // Turns 4, 8, 12 and 16 tap troop buttons 1, 2, 3 and 0; turns 2, 6 and 10 tap cards 0, 1 and
    // 2 and then the field. Odd turns only watch.
    switch (++turn % 4) {
      case 0:
        battle.Tap(*battle.Parts().spawnButtons[size_t(turn / 4 % 4)]);
        break;
      case 2:
        battle.Tap(battle.Card(size_t(turn / 4 % 3))), battle.Tap({360, 640});
        break;
    }
    if (turn == 5) battle.SetMana(10000);
    if (turn == 60)  // the score is tied, so there is overtime
      for (battle::Unit* tower : {battle.Battle().redForeTowerUnit, battle.Battle().blueForeTowerUnit})
        tower->unitLife->TakeUnresistableDamage(*tower, tower->unitLife->currentLife());
    // Five steps of half a second, because an opponent's play can come and go between two
    // comparisons of the whole screen.
    for (double waited = 0; waited < 2.5; waited += 0.5) battle.Run(0.5), battle.CheckOpponentsPlays();
    battle.engine.Frame(0);  // the screen shows the battle as it was before the frame
    EXPECT_EQ(battle.Drawn(), battle.Known()) << battle.Seconds();
  }
  // The battle is ended by hand as the player's win, which the victory sounds in the list below
  // depend on.
  battle.Battle().CastleDestroyed(1);
  battle.Battle().EndGameSimulation(BattleCompletedReason::GameComplete);
  battle.Run(12);
  for (const char* sound :
       {"inGameMusic last minute", "drawCardSfx", "stageCardSfx", "playCardSfx", "unstageCardSfx", "playedSfx",
        "unitSpawnSuccessSfx", "Low mana", "Mana full", "runeAvailableSound", "Last minute", "Overtime", "Countdown 7",
        "endGameSound", "towerShieldBlueSound", "victorySound", "victoryCheer"})
    EXPECT_TRUE(battle.heard.contains(sound)) << sound;
}

}  // namespace
