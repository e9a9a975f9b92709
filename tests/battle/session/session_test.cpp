/*
 * Simulates battles to check logs and replays, the forwarding of player actions, and the decisions
 * and emotes of bots. Stage sets up a battle that a test advances frame by frame, while
 * GameReplayer and Witness run one from a BattleLog. Bots act through a command forwarder:
 * LocalCommandForwarder puts their actions into a queue, from which the test takes and counts
 * them, and NullCommandForwarder serves tests that look at the bot itself. Many results depend on
 * chance, so tests fix the seeds and often try several.
 */
#include <gtest/gtest.h>

#include "battle/session/bots/tolvark_bot.h"
#include "battle/session/bots/tutorial_bot.h"
#include "battle/session/extensions.h"
#include "battle/session/game_replayer.h"
#include "battle/session/witness.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/cards.h"
#include "catalogue/units.h"
#include "core/assets.h"
#include "core/files.h"
#include "core/fixed_seed.h"
#include "shared_data/json.h"
#include "shared_data/rules/meta_ruleset.h"

namespace battle {
namespace {

// Reads the rules anew for each caller, who may therefore change them freely. FillOutRuleStats has
// to follow the parsing, before a battle uses the rules.
BattleRuleset Rules() {
  const std::string text = ReadFile(AssetPath("rules/battle.json")).value();
  BattleRuleset rules = *Read<BattleRuleset>(text);
  rules.FillOutRuleStats();
  return rules;
}

// The order of the cards matters, because actions name a slot: troop slot 0 is the Swordsman and
// slot 2 the Dragonling. The default of 99 wins makes bots play at full speed; few wins make them
// wait or act less often.
PlayerProfile Fighter(int tier = 17, int wins = 99) {
  PlayerProfile player;
  player.Tier = tier;
  player.Wins = wins;
  for (const int card : {CardId::Swordsman, CardId::Archer, CardId::Dragonling, CardId::Minotaur})
    player.ActiveDeck.TroopCards.push_back({card, 3});
  for (const int card : {CardId::Fireball, CardId::Haste, CardId::HealingRay, CardId::AttackTower, CardId::Reinforce,
                         CardId::Enrage, CardId::ManaTower, CardId::TolvarkGolem})
    player.ActiveDeck.SpellCards.push_back({card, 3});
  return player;
}

// A battle that is ready to run.
struct Stage {
  // The context keeps pointers to the rules and the messenger, so both are declared before it and
  // are destroyed after it. A test can still change the rules here, and the battle will see it.
  BattleRuleset rules = Rules();
  SideBySideNetworkMessenger messenger;
  GameSimulationContext context;
  MergedCommandQueue queue;

  // The ruleset, profiles and extensions must be in the context before it is initialized.
  // StartGame is left to the tests, since some check what happens without it.
  explicit Stage(const PlayerProfile& red = Fighter(), const PlayerProfile& blue = Fighter(), int boostedCard = 0) {
    context.boostedCard = boostedCard;
    context.extensions = AllBattleExtensions();
    context.ruleset = &rules;
    context.playerProfiles = {red, blue};
    context.InitializeSimulationContext({.networkMessenger = &messenger, .randomSeed = 7});
    context.CreateCastlesAndTowers();
  }
  void Run(int frames) {
    for (int i = 0; i < frames; ++i) context.lockstepSimulation->SimulateOneFrame();
  }
};

// An empty object parses but can't be played, and an empty log is written with its default values.
// A header with three players is rejected, as a battle has two.
TEST(BattleLog, ToleratesMissingFields) {
  Read<BattleLog> empty("{}");
  ASSERT_TRUE(empty);
  EXPECT_FALSE(empty->IsPlayable());
  const std::string text = BattleLog().ToString();
  EXPECT_TRUE(text.starts_with(R"({"logVersion":1,"header":{"headerVersion":0,)")) << text;
  EXPECT_NE(text.find(R"("lockstepFrameActions":[],"lastSimulationFrame":0,"playerConnectionEvents":null)"),
            std::string::npos);
  EXPECT_FALSE(Read<BattleLog>(R"({"header":{"players":[{},{},{}]}})"));
}

TEST(GameReplayer, ReplaysABotBattleFromItsLog) {
  BattleRuleset rules = Rules();
  BattleLog log;
  log.gameSeed = 5;
  log.header.players = std::array{Fighter(), Fighter()};
  log.header.matchBracket = "trainer";
  GameReplayer first, again, other;
  const auto complain = [](std::string_view problem) { ADD_FAILURE() << problem; };
  first.PlayBotVsBotGame(log, rules, 1, complain);
  // There is one hash more than there are frames, and a turn lasts 8 frames: 801 hashes would mean
  // 800 frames and 100 logged turns.
  EXPECT_EQ(log.lockstepFrameActions.size(), (first.frameHashes.size() - 1) / 8);
  EXPECT_EQ(first.completionInfo.completedReason, BattleCompletedReason::GameComplete);

  // No bots take part here. The logged actions, after a trip through text, must be enough to
  // reproduce each hash.
  ASSERT_TRUE(again.ReplayGame(*Read<BattleLog>(log.ToString()), rules, false, complain));
  EXPECT_EQ(again.frameHashes, first.frameHashes);

  // With another bracket and just the actions of turn 2, the battle must differ from the first
  // hash on.
  log.header.matchBracket = "friendly";
  log.lockstepFrameActions = {{2, log.lockstepFrameActions[2].frameActions}};
  other.ReplayGame(log, rules, false, complain);
  EXPECT_NE(other.frameHashes[0], first.frameHashes[0]);

  log.header.players[1].CurrentKingdom = 9;
  EXPECT_FALSE(other.ReplayGame(log, rules));

  // The kingdom from the step above is still wrong, yet the problem reported is the ruleset
  // version.
  log.rulesetId = "older";
  std::string problem;
  EXPECT_FALSE(other.ReplayGame(log, rules, false, [&](std::string_view text) { problem = text; }));
  EXPECT_EQ(problem,
            "Log file asked for battle ruleset version older, but provided ruleset version is " + rules.RulesetVersion);
}

// Such an action must not raise an error. That would end the battle in a draw, which a losing player could exploit.
TEST(GameReplayer, IgnoresImpossibleActions) {
  BattleRuleset rules = Rules();
  BattleLog log;
  log.rulesetId = rules.RulesetVersion;
  log.header.players = std::array{Fighter(), Fighter()};
  log.lockstepFrameActions = {{1, {{.targetSimulationFrame = 20, .actionId = 2, .actionNumber = CardId::Swordsman}}}};
  GameReplayer honest, cheated;
  ASSERT_TRUE(honest.ReplayGame(log, rules));
  for (const GameAction& action : {GameAction{.playerId = 1, .actionNumber = CardId::Hydra},
                                   GameAction{.playerId = 2, .actionNumber = CardId::Swordsman},
                                   GameAction{.playerId = -1, .actionType = ActionType::PlayRune}})
    log.lockstepFrameActions[0].frameActions.push_back(action);
  ASSERT_TRUE(cheated.ReplayGame(log, rules, false, [](std::string_view problem) { ADD_FAILURE() << problem; }));
  EXPECT_EQ(cheated.frameHashes, honest.frameHashes);
}

TEST(CommandForwarder, NumbersActionsByPlayerDuringTheBattle) {
  Stage stage;
  LocalCommandForwarder red(stage.context, 0, stage.queue), blue(stage.context, 1, stage.queue);
  // Dropped, because the battle hasn't started. TakeCommand still returns a command, just without
  // actions.
  red.PlayerActionSpawnUnit(0);
  EXPECT_TRUE(stage.queue.TakeCommand()->gameActions.empty());
  stage.context.StartGame();
  blue.PlayerActionPlayCard(1, {5, 6});
  red.PlayerActionSpawnUnit(2);
  red.PlayerActionPlayRune();
  const std::vector<GameAction> actions = stage.queue.TakeCommand()->gameActions;
  ASSERT_EQ(actions.size(), 3u);
  // Both players share the queue but not the numbers: the first action of player 0 gets 2, that of
  // player 1 gets 3. The queue keeps the order of the calls, so blue comes first.
  EXPECT_EQ(actions[0].actionId, 3);
  EXPECT_EQ(actions[0].actionPositionY, 6);
  // No frame has run yet, so the target frame equals the offset itself.
  EXPECT_EQ(actions[0].targetSimulationFrame, stage.context.gameActionFrameOffset);
  EXPECT_EQ(actions[1].actionId, 2);
  EXPECT_EQ(actions[1].actionNumber, CardId::Dragonling);
  EXPECT_EQ(actions[2].actionType, ActionType::PlayRune);
  // The mana counts as spent as soon as the action is forwarded, though no frame has executed it.
  EXPECT_EQ(stage.context.manaManager->playerSpentMana(0), 4);
  EXPECT_TRUE(stage.queue.TakeCommand()->gameActions.empty());
}

class Counter final : public BotBase {
 public:
  using BotBase::BotBase;
  int thoughts = 0;
  void ThinkFrame() override { ++thoughts; }
};

// Levels are stored one below the displayed level. If the card needed level 5, other with 4 would
// have reached it and newcomer with 3 would not.
TEST(CardOfTheDay, IsStrongerForPlayersWhoHaveReachedItsLevel) {
  PlayerProfile newcomer = Fighter(), other = Fighter();
  other.Level = Rules().MatchRuleset.CardOfTheDayMinPlayerDisplayLevel - 1, newcomer.Level = other.Level - 1;
  Stage stage(newcomer, other, CardId::Swordsman);
  // Plays the card and runs 40 frames, which gives its units time to appear; the last one born
  // sets the result. The subscription ends with the call, so later units don't write to a variable
  // that is gone.
  const auto healthOf = [&](int player, int card) {
    int64_t health = 0;
    const Subscription born =
        stage.context.unitFactory->OnUnitSpawned.Subscribe([&](Unit& unit) { health = unit.numbers.maxHealth; });
    stage.context.cardFactory->PlayCard(card, player, {});
    stage.Run(40);
    return health;
  };
  EXPECT_GT(healthOf(1, CardId::Swordsman), healthOf(0, CardId::Swordsman));
  stage.Run(400);
  // The Archer isn't the card of the day, so the difference in level must not matter.
  EXPECT_EQ(healthOf(1, CardId::Archer), healthOf(0, CardId::Archer));
}

// The simulation wrapper makes the bot think as part of the frame. The extra call to Think falls
// into the same frame and must not count again.
TEST(Bot, ThinksOnceInEachFrame) {
  Stage stage;
  NullCommandForwarder nobody(1);
  Counter bot(stage.context, nobody);
  BotLockstepSimulation simulation(*stage.context.lockstepSimulation, bot);
  simulation.SimulateOneFrame();
  bot.Think();
  EXPECT_EQ(bot.thoughts, 1);
  EXPECT_EQ(bot.Mana(), 5);
  // Pending mana is already missing from what the bot believes it has: 5 - 3 = 2. Otherwise it
  // could spend the same mana twice before its action is executed.
  stage.context.manaManager->RecordPendingSpentMana(1, 3, 3);
  EXPECT_EQ(bot.Mana(), 2);
  EXPECT_EQ(&bot.MyCastle(), stage.context.blueCastleUnit);
}

// Kind opens up the handicap and the decision to the test. Level 0 accepts even 9 titans, level 1
// holds back from the second count on, level 2 as soon as there is one, and level 5 even when
// there is none.
TEST(TolvarkBot, HoldsBackTitansAgainstWeakPlayers) {
  struct Kind final : TolvarkBotImplementation {
    using TolvarkBotImplementation::TolvarkBotImplementation;
    bool Shuns(int level, int titans) {
      handicap = level;
      return HoldsBackTitan(titans);
    }
  };
  Stage stage;
  NullCommandForwarder nobody(1);
  Kind bot(stage.context, nobody);
  struct {
    int level, titans;
    bool shuns;
  } cases[] = {{0, 9, false}, {1, 1, false}, {1, 2, true}, {2, 0, false}, {2, 1, true}, {4, 0, false}, {5, 0, true}};
  for (const auto& c : cases) EXPECT_EQ(bot.Shuns(c.level, c.titans), c.shuns) << c.level << " " << c.titans;
}

// The bot plays for player 0, whose half has negative Y. Spells return a unit as target, or none
// if nothing suits them, while titans and buildings return a position.
TEST(TolvarkBot, ChoosesTargetsByCardStyle) {
  Stage stage;
  NullCommandForwarder nobody(0);
  TolvarkBotImplementation bot(stage.context, nobody, core::Random(1));
  stage.Run(1);
  const auto style = [&](CardStyle style) {
    CardRule card;
    card.Style = style;
    return bot.FindTarget(card);
  };
  EXPECT_FALSE(style(CardStyle::Heal).targetUnit);
  EXPECT_FALSE(style(CardStyle::Buff).targetUnit);
  EXPECT_FALSE(style(CardStyle::BuffBuilding).targetUnit);
  EXPECT_FALSE(style(CardStyle::Hurt).targetUnit);            // castles and towers are not valid targets
  EXPECT_FALSE(style(CardStyle::BuildingAttack).targetUnit);  // no enemies in the bot's half
  EXPECT_EQ(style(CardStyle::Titan).position.Y, -20000);
  EXPECT_GT(style(CardStyle::BuildingDefend).position.Y, -20000);
  EXPECT_EQ(style(CardStyle::BuildingSafe).position.Y, -70000);
  // Without towers, the defensive building moves back from beyond -20000 to -58000, closer to the
  // bot's own end.
  stage.context.redTowerCount = 0;
  EXPECT_FALSE(style(CardStyle::BuildingSafe).targetUnit);
  EXPECT_EQ(style(CardStyle::BuildingDefend).position.Y, -58000);

  UnitFactory& units = *stage.context.unitFactory;
  // Belongs to the bot's own side. As the one friendly troop on the field, it is the sole
  // candidate for healing and buffs.
  Unit& troop = units.SpawnUnitOnFieldUnrestricted(0, units.GetUnitStatForSpawn(UnitId::Swordsman, 0, 0, 0), {0, 0});
  troop.doAvoidance = true;  // it has arrived
  EXPECT_FALSE(style(CardStyle::Heal).targetUnit) << "it is unharmed";
  EXPECT_EQ(style(CardStyle::Buff).targetUnit, &troop);
  // Takes four fifths of its life, say 800 of 1000. That makes it worth healing, but too weak to
  // be worth a buff.
  troop.unitLife->TakeUnresistableDamage(troop, troop.unitLife->currentLife() * 4 / 5);
  EXPECT_EQ(style(CardStyle::Heal).targetUnit, &troop);
  EXPECT_FALSE(style(CardStyle::Buff).targetUnit) << "it is nearly dead";
}

// Turns the Swordsman into a titan by adding the stat to the rules, so that the bot has one in its
// deck. With a limit of 0 it must not play it, and with 1 it must do so in at least one of the ten
// battles.
TEST(TolvarkBot, RespectsTheTitanLimit) {
  for (const int most : {0, 1}) {
    size_t troops = 0, titans = 0;
    for (uint64_t seed = 1; seed <= 10; ++seed) {
      Stage stage;
      // Works after the stage was built, because the context points to these rules.
      stage.rules.MatchRuleset.MaxBotTitans = most;
      for (UnitRule& rule : stage.rules.Units)
        if (rule.UnitId == UnitId::Swordsman) rule.Stats["isTitan"] = {1};
      stage.context.StartGame();
      LocalCommandForwarder forwarder(stage.context, 1, stage.queue);
      TolvarkBotImplementation bot(stage.context, forwarder, core::Random(seed));
      BotLockstepSimulation simulation(*stage.context.lockstepSimulation, bot);
      for (int frame = 0; frame < 400; ++frame) simulation.SimulateOneFrame();
      // Nothing took commands during the 400 frames, so this one holds all actions of the bot.
      // They were queued but not executed.
      const auto command = stage.queue.TakeCommand();
      for (const GameAction& action : command->gameActions)
        ++troops, titans += action.actionNumber == CardId::Swordsman;
    }
    // Shows that the bot did play, so that the absence of titans means something.
    EXPECT_GT(troops, 10u);
    EXPECT_EQ(titans > 0, most > 0);
  }
}

// How often a bot acts against a player who has won so many battles, and plays something after so many seconds.
size_t ActionsAgainst(int wins, int playsAfter, int seconds) {
  constexpr int Second = 1000 / GameConstants::GameFrameTurnLength;
  Stage stage(Fighter(0, wins));
  stage.context.StartGame();
  LocalCommandForwarder forwarder(stage.context, 1, stage.queue);
  TolvarkBotImplementation bot(stage.context, forwarder, core::Random(1));
  BotLockstepSimulation simulation(*stage.context.lockstepSimulation, bot);
  size_t actions = 0;
  for (int frame = 0; frame < seconds * Second; ++frame) {
    if (frame == playsAfter * Second) stage.context.manaManager->SpendMana(0, 3);
    simulation.SimulateOneFrame();
    actions += stage.queue.TakeCommand()->gameActions.size();
    // The actions are taken from the queue and not executed, so their mana would stay reserved and
    // the bot would soon seem to have none. Clearing it lets the bot go on.
    stage.context.manaManager->ClearPendingSpentMana();
  }
  return actions;
}

// A player without wins gets time to begin: the bot must stay quiet for 19 seconds, but must have
// acted by 35. If the player spends mana after 2 seconds, the bot acts within 12, as it does
// against a player with one win.
TEST(TolvarkBot, LetsNewPlayersMakeTheFirstMove) {
  struct {
    const char* what;
    int wins, playsAfter, seconds;
    bool acts;
  } cases[] = {{"does not wait for experienced players", 1, 99, 12, true},
               {"waits for a new player", 0, 99, 19, false},
               {"but not forever", 0, 99, 35, true},
               {"the new player has acted", 0, 2, 12, true}};
  for (const auto& c : cases) EXPECT_EQ(ActionsAgainst(c.wins, c.playsAfter, c.seconds) > 0, c.acts) << c.what;
}

// The opponent spends mana in the first frame, so waiting for a first move plays no part. What
// remains is the bot's pace over 60 seconds, which must rise with 1, 3 and 99 wins.
TEST(TolvarkBot, IsSlowerAgainstBeginners) {
  const size_t beginner = ActionsAgainst(1, 0, 60), learner = ActionsAgainst(3, 0, 60),
               expert = ActionsAgainst(99, 0, 60);
  EXPECT_LT(beginner, learner);
  EXPECT_LT(learner, expert);
}

// Spawns its first troop whenever it can afford it, and does nothing else.
class Beginner final : public BotBase {
  using BotBase::BotBase;
  void ThinkFrame() override {
    if (Frame() % 20 == 0 && Mana() >= ManaNeededForCard(UnitInSlot(0))) commandForwarder.PlayerActionSpawnUnit(0);
  }
};

// Lets a Beginner fight the bot of each of the two tutorial lessons, with the lesson's profile on
// both sides. Until its release the bot may field just the unit it was asked for; afterwards it
// plays by itself, and must still lose.
TEST(TutorialBot, FollowsTheLessonAndLosesToABeginner) {
  constexpr int Second = 1000 / GameConstants::GameFrameTurnLength, Asked = 5, Released = 15;
  BattleRuleset rules = Rules();
  const MetaRuleset meta = *Read<MetaRuleset>(ReadFile(AssetPath("rules/meta.json")).value());
  for (const int lesson : {0, 1}) {
    BattleLog log;
    log.header.players[0] = log.header.players[1] = meta.TutorialProfiles[size_t(lesson)];
    GameReplayer battle;
    battle.makeBots[0] = [](GameSimulationContext& context, ICommandForwarder& forwarder, core::Random random) {
      return context.Make<Beginner>(context, forwarder, random);
    };
    battle.makeBots[1] = [&](GameSimulationContext& context, ICommandForwarder& forwarder, core::Random random) {
      auto* bot = context.Make<TutorialBot>(context, forwarder, lesson, random);
      // The delays are in milliseconds and add up, each counting from the action before: 5
      // seconds, then 10 more until the release at 15, then 20 more until the card.
      bot->AddOneShotAction(TutorialBot::NextActionType::Warrior, 1, {}, Asked * 1000);
      bot->AddOneShotAction(TutorialBot::NextActionType::UnpauseAI, 0, {}, (Released - Asked) * 1000);
      bot->AddOneShotAction(TutorialBot::NextActionType::Card, 0, {0, 30000}, 20000);  // a titan in the second lesson
      return bot;
    };
    std::set<int> before, after;  // the units it has spawned before and after its release
    // Runs for each frame and sorts the bot's units by the time at which they are seen. Buildings
    // are left out, because the castle and the towers stand from the start.
    battle.frameRun = [&](const GameSimulationContext& context) {
      const int64_t frame = context.lockstepSimulation->SimulationFrame();
      for (const Unit* unit : context.unitTracker->activePlayerUnits[1]) {
        if (!IsBuilding(*unit)) (frame < Released * Second ? before : after).insert(unit->unitStats().unitId);
        EXPECT_LE(unit->unitLife->currentLifeFraction(), 1000) << unit->unitStats().unitId;
        // The unit's health in thousandths of what its stats give. In the second lesson, titans
        // must have half: 600 of 1200 gives 500, and rounding may bring it slightly below, hence
        // the range.
        const int64_t part = unit->numbers.maxHealth * 1000 / unit->unitStats().lifeStat->maxHealth;
        EXPECT_TRUE(lesson == 0 || !IsTitan(*unit) || (part > 490 && part <= 500)) << part;
      }
    };
    battle.PlayBotVsBotGame(log, rules, 1, [](std::string_view problem) { ADD_FAILURE() << problem; });
    EXPECT_EQ(before, std::set<int>{UnitId::Archer}) << lesson;
    EXPECT_TRUE(after.contains(UnitId::Swordsman)) << lesson;
    EXPECT_EQ(battle.completionInfo.winner, WinningPlayer::Player0) << lesson;
  }
}

// What bots say is left to chance, which must be the same in each run.
struct BotEmotes : testing::Test {
  // Set before the body of the test creates its bots, and removed in the destructor so that other
  // tests in the same process aren't affected.
  BotEmotes() { core::fixedSeeds.emplace(1); }
  ~BotEmotes() override { core::fixedSeeds.reset(); }
};

// Few bots say anything, so there are many short battles.
TEST_F(BotEmotes, GreetAndMournTowers) {
  constexpr uint32_t Battles = 100;
  constexpr int Greeting = 15, Mourning = 25;  // turns
  const BattleRuleset rules = Rules();
  std::set<EmoteEmotion> first, later;
  for (uint32_t seed = 1; seed <= Battles; ++seed) {
    BattleLog log;
    log.header.players = std::array{Fighter(), Fighter()};
    log.gameSeed = seed;
    Witness witness(log, rules);
    int turn = 0;
    // Reads the loop's turn by reference, so an emote is sorted by the turn in which it is heard.
    const auto hear = [&](int emote) { (turn < Greeting ? first : later).insert(EmoteEmotion(emote)); };
    for (const int seat : {0, 1}) witness.Seat(seat, {.act = [](const GameAction&) {}, .emote = hear});
    for (; turn < Greeting + Mourning; ++turn) {
      Unit& tower = *witness.Context().redForeTowerUnit;
      if (turn == Greeting) tower.unitLife->TakeDamage(tower, tower.unitLife->currentLife());
      witness.RunTurn({});
    }
  }
  EXPECT_EQ(first, std::set{EmoteEmotion::ThumbsUp});
  EXPECT_TRUE(later.contains(EmoteEmotion::Angry) || later.contains(EmoteEmotion::Cry) ||
              later.contains(EmoteEmotion::Meh));
}

// Player 0 grins ten times in each turn from 25 to 44, which makes 200 greetings in each of ten
// battles. A single friendly answer in all of them is enough, since most chances to answer may
// pass unused.
TEST_F(BotEmotes, AnswerGreetings) {
  constexpr int Quiet = 24, Turns = 45;  // at first, bots don't answer
  const BattleRuleset rules = Rules();
  std::set<EmoteEmotion> answers;
  for (uint32_t seed = 1; seed <= 10; ++seed) {
    BattleLog log;
    log.header.players = std::array{Fighter(), Fighter()};
    log.gameSeed = seed;
    Witness witness(log, rules);
    witness.Seat(1,
                 {.act = [](const GameAction&) {}, .emote = [&](int emote) { answers.insert(EmoteEmotion(emote)); }});
    for (int turn = 0; turn < Turns; ++turn) {
      for (int i = 0; turn > Quiet && i < 10; ++i) witness.RecordEmote(0, int(EmoteEmotion::Grin));
      witness.RunTurn({});
    }
  }
  EXPECT_TRUE(answers.contains(EmoteEmotion::Grin) || answers.contains(EmoteEmotion::Laugh));
}

// The limit applies to the whole battle, and is low for most bots.
TEST_F(BotEmotes, RespectTheirLimit) {
  Stage stage;
  NullCommandForwarder nobody(0);
  // Stands in for the bot and counts the emotes it is told to show. Each has to be scheduled at
  // least 10 frames ahead, so that it doesn't look instant.
  class Listener final : public BotBase {
   public:
    using BotBase::BotBase;
    int emotes = 0;
    void LoadNextEmote(int, int64_t targetFrame) override {
      EXPECT_GE(targetFrame, Frame() + 10);
      ++emotes;
    }
  };
  int silent = 0;
  for (uint64_t seed = 0; seed < 40; ++seed) {
    Listener bot(stage.context, nobody);
    BotEmoteAI emotes(bot, core::Random(seed));
    // No frame runs in between, so the 2000 events all fall into the same moment of the battle.
    // However many there are, a bot may not exceed 11 emotes.
    for (int i = 0; i < 2000; ++i) emotes.OnEmoteEvent(EmoteEvent::DestroyedEnemyTower);
    EXPECT_LE(bot.emotes, 11);
    silent += bot.emotes == 0;
    // An emote from the opponent must not get around the limit. It comes after the silent bots
    // were counted, so an answer doesn't change that number.
    emotes.OnEmoteEvent(EmoteEvent::EmoteReceived, 1);
    EXPECT_LE(bot.emotes, 11);
  }
  // Of the 40 bots, at least one must have stayed silent, but fewer than half of them.
  EXPECT_GT(silent, 0);
  EXPECT_LT(silent, 20);
}

}  // namespace
}  // namespace battle
