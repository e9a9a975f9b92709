/*
 * Plays short battles to check the rules of a match: equal results from equal input, rejection of
 * unusable rules, the end of the battle, its final speed-up, and the handling of mana, decks,
 * cards and runes. Changes to rules or player profiles are made on a SmallBattle before Start,
 * which works from them; after that the tests run frames or call a manager directly. A frame lasts
 * 50 ms, so expected values follow from the rates in the rules. Played cards and runes show up in
 * the mana, the units, the frame hash or the recorded calls.
 */
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "catalogue/cards.h"
#include "tests/battle/simulation/small_battle.h"

namespace battle {
namespace {

TEST(Battle, IsDeterministic) {
  SmallBattle one, other;
  for (SmallBattle* battle : {&one, &other}) battle->Start();
  // Cards are played in frames 3, 153, 303 and 453, by players 0, 1, 0 and 1. Comparing the hashes
  // after each frame stops the test at the first difference.
  for (int frame = 0; frame < 600; ++frame) {
    for (SmallBattle* battle : {&one, &other}) {
      if (frame % 150 == 3) battle->context.cardFactory->PlayCard(SmallBattle::Troop, frame / 150 % 2, {0, 0});
      battle->Run(1);
    }
    ASSERT_EQ(one.context.lockstepSimulation->frameHashValue(), other.context.lockstepSimulation->frameHashValue());
  }
}

// Each case but the first damages one thing between construction and Start, and Start itself must
// throw. No frame is run, so even keywords that would clash only in a fight or at a death have to
// be found beforehand.
TEST(Battle, IsRejectedIfItCannotBePlayed) {
  struct {
    const char* what;
    void (*breakIt)(SmallBattle&);
    const char* says;
  } cases[] = {
      {"valid rules", [](SmallBattle&) {}, ""},
      {"a missing value", [](SmallBattle& battle) { battle.Rule(SmallBattle::Footman).Stats.erase("turnSpeed"); },
       "Unit 5: No stat \"turnSpeed\""},
      {"a level beyond the lists", [](SmallBattle& battle) { battle.context.playerProfiles[1].Level = 20; },
       "Unit 21: No stat \"radius\" at level 20"},
      {"a unit without a rule", [](SmallBattle& battle) { battle.rules.Cards[0].SpawnsUnit = 99; },
       "Unit 99 has no rule"},
      {"a card without a rule",
       [](SmallBattle& battle) { battle.context.playerProfiles[0].ActiveDeck.TroopCards[0].CardId = 3; },
       "Card 3 has no rule"},
      {"an unknown formation", [](SmallBattle& battle) { battle.rules.Cards[0].Stats["spawnPattern"] = {9}; },
       "Card 1: spawnPattern"},
      {"mismatched keywords, detected in the first fight",
       [](SmallBattle& battle) { battle.Rule(SmallBattle::Footman).Components.Attack = "Projectile"; },
       "Unit 5: its Attack \"Projectile\" does not fit its other keywords"},
      {"mismatched keywords, detected at a tower",
       [](SmallBattle& battle) { battle.Rule(SmallBattle::Footman).Components.Attack = "SimpleAndBuilding"; },
       "Unit 5: its Damage \"\" does not fit its other keywords"},
      {"mismatched keywords, detected at the end",
       [](SmallBattle& battle) { battle.Rule(SmallBattle::Footman).Components.Death = "Damage"; },
       "Unit 5: its Death \"Damage\" does not fit its other keywords"},
  };
  for (const auto& c : cases) {
    SmallBattle battle;
    c.breakIt(battle);
    std::string problem;
    try {
      battle.Start();
    } catch (const std::exception& fault) {
      problem = fault.what();
    }
    // The table holds just the start of each message, so a longer text passes.
    EXPECT_EQ(problem.substr(0, std::string(c.says).size()), c.says) << c.what << ": " << problem;
    // The game may be running only if Start threw nothing.
    EXPECT_EQ(problem.empty(), battle.context.gameRunning) << c.what;
  }
}

// The limits of 1000 and 500 ms amount to 20 frames and 10 more of overtime, hence 20 and 30 in
// the table. Three points end the battle at once. Points belong to the player who scored them, so
// {0, 3} is a win for player 1.
TEST(Battle, EndsByPointsOrTime) {
  struct {
    const char* what;
    std::array<int, 2> points;
    int frames;
    WinningPlayer winner;
  } cases[] = {
      {"a castle lost", {0, 3}, 1, WinningPlayer::Player1},
      {"both castles in one frame", {3, 3}, 1, WinningPlayer::Draw},
      {"ahead when time is up", {1, 0}, 20, WinningPlayer::Player0},
      {"nobody ahead: overtime", {1, 1}, 30, WinningPlayer::Draw},
  };
  for (const auto& c : cases) {
    SmallBattle battle;
    battle.rules.MatchRuleset.TimeLimit = 1000;
    battle.rules.MatchRuleset.OvertimeTimeLimit = 500;
    battle.Start().context.playerDestructionPoints = c.points;
    // One frame less than needed must leave the battle open, which pins its end to the exact
    // frame.
    battle.Run(c.frames - 1);
    EXPECT_FALSE(battle.context.gameComplete) << c.what;
    battle.Run(1);
    EXPECT_TRUE(battle.context.gameComplete) << c.what;
    EXPECT_EQ(battle.context.GetCompletionInfo().winner, c.winner) << c.what;
    EXPECT_EQ(battle.completions, 1) << c.what;
  }
}

TEST(Battle, SpeedsUpTowardsItsEnd) {
  SmallBattle battle;
  battle.rules.MatchRuleset.EndGameStartTime = 1000;
  battle.rules.MatchRuleset.TimeLimit = 4000;  // three steps of 200, in frames 40, 60 and 80
  battle.Start();
  // The castle serves as a gauge: its movementSpeed of 2000 is raised like that of other units,
  // although its Move is "None".
  const auto speed = [&] { return int{battle.context.redCastleUnit->numbers.movementSpeed}; };
  battle.Run(39);
  EXPECT_EQ(speed(), 2000);
  battle.Run(1);
  EXPECT_EQ(speed(), 2400);
  // A unit spawned after the first step starts at the raised speed and still receives the later
  // steps. With all three, 600 thousandths, its attack takes 1000 / 1.6 = 625 ms.
  const Unit& late = battle.Spawn(0, SmallBattle::Footman, {0, 0});
  EXPECT_EQ(late.numbers.movementSpeed, 2400);
  battle.Run(60);
  EXPECT_EQ(speed(), 3200);
  EXPECT_EQ(late.numbers.attack.duration, 625);
}

TEST(Mana, GrowsUpToALimitAndIsSpent) {
  SmallBattle battle;
  ManaManager& mana = *battle.Start().context.manaManager;
  battle.Run(1);
  // 400 per second give 20 in a frame of 50 ms.
  EXPECT_EQ(mana.currentPlayerMilliMana(0), 5020);
  mana.ManaTowerAdded(0);
  mana.ManaTowerAdded(0);  // a second mana tower has no effect
  battle.Run(1);
  // With one mana tower, 530 per second give 26.5 in a frame, cut to 26.
  EXPECT_EQ(mana.currentPlayerMilliMana(0), 5046);
  // A refused payment takes nothing: the 5 mana paid next leave 46 of the 5046.
  EXPECT_FALSE(mana.SpendMana(0, 6));
  EXPECT_TRUE(mana.SpendMana(0, 5));
  EXPECT_EQ(mana.currentPlayerMilliMana(0), 46);
  mana.AddMana(0, 20);
  EXPECT_EQ(mana.playerMana(0), 10);
  // Players are numbered 0 and 1, so there is nobody to receive this.
  EXPECT_FALSE(mana.AddMana(2, 1));

  // The 4 mana are recorded together with the number 2. Once actions 8 and 2 have been executed,
  // the pending amount is back at exactly 0.
  mana.RecordPendingSpentMana(0, 4, 2);
  EXPECT_EQ(mana.playerSpentMana(0), 4);
  mana.ActionExecuted(0, 8);
  mana.ActionExecuted(0, 2);
  EXPECT_EQ(mana.playerSpentMana(0), 0);
}

TEST(Deck, PlayedSpellsGoToTheBottom) {
  SmallBattle battle;
  battle.Start();
  DeckDealer& dealer = *battle.context.deckDealer;
  std::string events;
  const auto tell = [&](const char* what) {
    return [&events, what](int player, int card, int slot) {
      events += what + std::to_string(player) + ' ' + std::to_string(card) + ' ' + std::to_string(slot) + ';';
    };
  };
  // The handlers write to events by reference, so it is declared first and outlives the
  // subscriptions.
  const Subscription subscriptions[] = {dealer.CardPlayed.Subscribe(tell("left ")),
                                        dealer.CardEnteredHand.Subscribe(tell("came ")),
                                        dealer.UnitPlayed.Subscribe(tell("unit "))};
  // The first three spells, 10 to 12, form the hand, while 13 and 14 wait. Playing 11 brings 13
  // into slot 1 and puts 11 behind 14. Playing 10 then draws 14, and playing 12 draws 11 into slot
  // 2. Playing unit 3 causes no draw.
  dealer.SetHandForTutorial(1, {1, 2, 3, 4}, {10, 11, 12, 13, 14});
  dealer.CardWasPlayed(1, 11);
  dealer.CardWasPlayed(1, 3);
  EXPECT_EQ(events, "left 1 11 1;came 1 13 1;unit 1 3 2;");
  dealer.CardWasPlayed(1, 10);
  dealer.CardWasPlayed(1, 12);
  EXPECT_EQ(dealer.GetCardInSlot(1, 2), 11);

  dealer.SetHandForTutorial(0, {1, 2, 3, 4}, {10, 11, 12});  // nothing can replace a played spell
  EXPECT_THROW(dealer.CardWasPlayed(0, 11), std::logic_error);
  // Units need no replacement, so this one can still be played.
  dealer.CardWasPlayed(0, 3);
}

TEST(Deck, CanHaveEmptyTroopSlots) {
  SmallBattle battle;
  // The default card leaves slot 0 empty; Troop must stay in slot 1 and not move up.
  battle.context.playerProfiles[0].ActiveDeck.TroopCards = std::vector<PublicCard>{{}, {SmallBattle::Troop, 0}};
  battle.Start();
  EXPECT_EQ(battle.context.deckDealer->GetUnitInSlot(0, 0), CardId::None);
  EXPECT_EQ(battle.context.deckDealer->GetUnitInSlot(0, 1), SmallBattle::Troop);
}

TEST(Cards, AreCheckedPaidForAndPlacedWithinBounds) {
  SmallBattle battle;
  battle.Start();
  CardFactory& cards = *battle.context.cardFactory;
  // Taken before mana is spent, so the comparison below also shows that spending alone does not
  // change the hash.
  const uint64_t before = battle.context.lockstepSimulation->frameHashValue();
  battle.context.manaManager->SpendMana(0, 3);
  cards.PlayCard(SmallBattle::Spell, 0, {0, 0});  // too expensive
  EXPECT_EQ(battle.standIns.TakeCalls(), "");
  EXPECT_EQ(battle.context.lockstepSimulation->frameHashValue(), before);
  // The 2 mana left pay for exactly this card. It changes the hash at once, without a frame being
  // run.
  cards.PlayCard(SmallBattle::Troop, 0, {0, 0});
  EXPECT_EQ(battle.context.manaManager->playerMana(0), 0);
  EXPECT_NE(battle.context.lockstepSimulation->frameHashValue(), before);

  // Player 0 plays towards positive Y, and player 1 is mirrored. A TowerLimited card may go as far
  // as the entry for the number of enemy towers standing: 18000 with two, 30000 with one.
  struct {
    const char* what;
    int card, player;
    Vector2Fixed aim, lands;
  } cases[] = {
      {"anywhere on the field", SmallBattle::Troop, 0, {20000, -90000}, {10000, -80000}},
      {"too far ahead", SmallBattle::Spell, 0, {9500, 60000}, {9000, 18000}},
      {"too far ahead for blue", SmallBattle::Spell, 1, {0, -60000}, {0, -18000}},
      {"too far back", SmallBattle::Spell, 1, {0, 60000}, {0, 58000}},
  };
  for (const auto& c : cases) EXPECT_EQ(cards.RestrictCardToPlayableBounds(c.card, c.player, c.aim), c.lands) << c.what;
  // Player 1 also gets mana for the loss: with one tower left, entry 1 of TowerDestroyedManaBoost
  // adds 1 to the 5.
  battle.context.TowerDestroyed(1);
  EXPECT_EQ(cards.RestrictCardToPlayableBounds(SmallBattle::Spell, 0, {0, 60000}), (Vector2Fixed{0, 30000}));
  EXPECT_EQ(battle.context.manaManager->playerMana(1), 6);
}

// Two cards override their Bounds: ManaTower is held to 18000 despite Anywhere, and Tentacle lands
// at 50000 despite TowerLimited. For another id, here Warlock + 1, the rule decides.
TEST(Cards, PlaceUnitsInTheOwnAreaOrAnywhere) {
  SmallBattle battle;
  battle.Start();
  const struct {
    int card;
    CardBounds bounds;
    int64_t lands;
  } cases[] = {{CardId::ManaTower, CardBounds::Anywhere, 18000},
               {CardId::Tentacle, CardBounds::TowerLimited, 50000},
               {CardId::Warlock + 1, CardBounds::Anywhere, 50000},
               {CardId::Warlock + 1, CardBounds::TowerLimited, 18000}};
  for (const auto& c : cases) {
    CardRule rule;
    rule.CardId = c.card;
    rule.SpawnsUnit = SmallBattle::Footman;
    rule.Bounds = c.bounds;
    battle.context.cardFactory->AddCard(0, rule, 0).Play(battle.context, {0, 50000});
    EXPECT_EQ(battle.context.unitTracker->activePlayerUnits[0].back()->Position.Y, c.lands) << c.card;
  }
}

TEST(Runes, CanBePlayedOnceWithinTheirTimeWindow) {
  SmallBattle battle;
  RuneRule& rune = battle.rules.CreateRuneRule(4);
  rune.ManaCost = 1;
  rune.Stats["displayDuration"] = {200};
  battle.rules.MatchRuleset.StartRunePlayableTime = 100;
  battle.rules.CreateRuneRule(5);  // has no displayDuration
  battle.context.playerProfiles[0].ActiveDeck.RuneId = 5;
  battle.context.playerProfiles[1].ActiveDeck.RuneId = 4;
  battle.context.playerProfiles[1].ActiveDeck.RuneLevel = 3;
  RuneFactory& runes = *battle.Start().context.runeFactory;
  // After 50 ms the rune is refused, as StartRunePlayableTime is 100. After 100 ms it is accepted
  // once, and the repeated call neither activates it nor costs mana: 5040 - 1000 = 4040, which
  // playerMana gives as 4.
  battle.Run(1);
  runes.PlayRune(1);
  EXPECT_EQ(battle.standIns.TakeCalls(), "");
  battle.Run(1);
  runes.PlayRune(1);
  runes.PlayRune(1);
  EXPECT_EQ(battle.standIns.TakeCalls(), "rune 1 4 3;");
  EXPECT_EQ(battle.context.manaManager->playerMana(1), 4);
  EXPECT_EQ(runes.runeActivationMsRemaining[1], 200);
  // Four frames use up the 200 ms of displayDuration.
  battle.Run(4);
  EXPECT_EQ(runes.runeActivationMsRemaining[1], 0);
  EXPECT_EQ(battle.context.GetCompletionInfo().playerUsedRune, (std::vector{false, true}));
  // The lack of a displayDuration does not prevent a rune from being played.
  runes.PlayRune(0);
  EXPECT_EQ(battle.standIns.TakeCalls(), "rune 0 5 0;");
}

}  // namespace
}  // namespace battle
