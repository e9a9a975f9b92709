/*
 * Tests of the battle screen, run against a live battle simulation. The tests build a Duel, in
 * some cases with a callback that edits the player's profile or the session first. They then
 * change the simulation or press controls, let time pass with Run or SkipTo, and compare what
 * Reads and Sees find on the screen. Nothing advances between those calls, so the order of steps
 * and the seconds spent in helper lambdas are part of what is checked. The simulation numbers the
 * own player 0 and the opponent 1, while paired parts of the screen use 1 for the own side and 0
 * for the opponent's.
 */
#include "app/sprite_manager.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "battle/simulation/units/unit_factory.h"
#include "battle/spells/runes.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "catalogue/units.h"
#include "core/format.h"
#include "core/texts.h"
#include "replies/reward_payloads.h"
#include "replies/ruleset_payloads.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/constants.h"
#include "tests/battle/presentation/senses.h"
#include "tests/ui/battle/duel.h"
#include "ui/battle/battle_clock.h"
#include "ui/battle/building_state_ui.h"
#include "ui/battle/emote_ui.h"
#include "ui/battle/end_game_ui.h"
#include "ui/battle/exit_controls.h"
#include "ui/battle/game_gates.h"
#include "ui/battle/kingdom_benefit_ui.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/opponent_plays.h"
#include "ui/battle/rune_activation_ui.h"

namespace {

// The server may send rules with cards and units that this client does not know.
TEST(NewerRules, ArePlayedWithPlaceholders) {
  constexpr int NewUnit = 900, NewTitan = 901, NewSpell = 902;
  int troop = 0;
  Duel duel([&](PlayerProfile& player) {
    const auto rules = std::make_shared<BattleRuleset>(*Session::Now()->battleRuleset);
    // The rule is taken by value, so the new id lands on a copy and the card it was made from
    // keeps its own.
    const auto add = [&](CardRule rule, int id) { rule.CardId = id, rules->Cards.push_back(rule); };
    add(*rules->GetCardRule(CardId::Hydra), NewTitan);
    add(*rules->GetCardRule(CardId::Fireball), NewSpell);
    troop = player.ActiveDeck.TroopCards[0].CardId;
    for (CardRule& card : rules->Cards) {
      // The troop keeps its card id and changes just the unit it spawns, so a known card leads to
      // an unknown unit. The loop appends to Units and not to Cards, so the reference to the card
      // stays valid.
      if (card.CardId != troop) continue;
      UnitRule unit = *rules->GetUnitRule(card.SpawnsUnit);
      // The old SpawnsUnit has to be looked up before this line overwrites it. Both the copied
      // unit rule and the card then carry 900, so the lookup by id still finds a match.
      unit.UnitId = card.SpawnsUnit = NewUnit;
      rules->Units.push_back(unit);
    }
    // The extended rules replace the session's while the Duel is still being built, so that the
    // battle starts with them.
    Session::Now()->battleRuleset = rules;
    player.ActiveDeck.SpellCards[0].CardId = NewTitan, player.ActiveDeck.SpellCards[1].CardId = NewSpell;
  });
  // A reference to the simulation's own list, so that its size is current after the cards are
  // played.
  const std::vector<battle::Unit*>& own = duel.Battle().unitTracker->activePlayerUnits[0];
  const size_t before = own.size();
  for (const int card : {NewSpell, NewTitan, troop})
    duel.Battle().cardFactory->GetCardStat(0, card).Play(duel.Battle(), {0, -30000});
  duel.Run(1);
  EXPECT_TRUE(duel.Battle().gameRunning);
  // At least two more units are needed, for the titan and the troop. With 3 units before, 4 would
  // fail and 5 would pass; the spell need not add one.
  EXPECT_GT(own.size(), before + 1);
}

TEST(BattleClock, FollowsTheBattleIntoOvertime) {
  Duel duel;
  for (battle::Unit* one :
       {duel.Battle().redCastleUnit, duel.Battle().redForeTowerUnit, duel.Battle().redBackTowerUnit})
    one->unitLife->SetDeathImmune();  // so that the score stays tied
  GameplayTimerUI& clock = *duel.Parts().timer;
  // Steps the battle up to a given second, at 20 simulation frames a second: until(60) runs until
  // frame 1200. A step of 0.05 seconds is one such frame, so it hardly overshoots. The extra Frame
  // lets the clock show the final state before its text is read. The battle cannot go back, so
  // calls need rising times.
  const auto until = [&](double second) {
    while (duel.Battle().lockstepSimulation->SimulationFrame() < int64_t(second * 20)) duel.Run(0.05);
    duel.Frame();
    return clock.gameTime->Text();
  };
  const MatchRuleset& rules = duel.Battle().ruleset->MatchRuleset;
  const int limit = rules.TimeLimit / 1000, overtime = rules.OvertimeTimeLimit / 1000;
  // With 125 seconds left the clock shows two minutes and five seconds, and the ribbon has not
  // come up yet.
  EXPECT_EQ(until(limit - 125), "02:05");
  EXPECT_FALSE(clock.ribbon->object.Active());
  until(rules.EndGameStartTime / 1000 + 1.1);
  EXPECT_EQ(duel.Reads(*clock.ribbon),
            Localised("SpeedUp") + " " + Localised("SecondsRemaining", limit - rules.EndGameStartTime / 1000));
  EXPECT_EQ(until(limit - 9), "00:09");
  // The colour warns in the last seconds, and must be back to cream once overtime has begun.
  EXPECT_NE(clock.gameTime->color, kit::tint::Cream);
  // One second into overtime the clock counts down from the new limit: an overtime of 120 seconds
  // would read 01:59.
  EXPECT_EQ(until(limit + 1), Format("{0:00}:{1:00}", (overtime - 1) / 60, (overtime - 1) % 60));
  EXPECT_EQ(duel.Reads(*clock.ribbon), Localised("Overtime") + " " + Localised("OvertimeLine", overtime));
  EXPECT_EQ(clock.gameTime->color, kit::tint::Cream);
}

// After a call, a restart or a change of sides, "120 seconds left" would be wrong.
TEST(BattleClock, AnnouncesNothingToThoseWhoComeLater) {
  Duel duel;
  const MatchRuleset& rules = duel.Battle().ruleset->MatchRuleset;
  duel.ProtectCastles();
  duel.SkipTo(rules.EndGameStartTime / 1000 + 1.5);
  // The ribbon has to be visible here, or its absence after the new Bind would prove nothing.
  EXPECT_TRUE(duel.Sees(*duel.Parts().timer->ribbon));
  // Binding the clock again stands for a viewer who joins now, when the moment of the announcement
  // has passed.
  duel.Parts().timer->Bind(GameplayUI::Now()->OwnSeat()), duel.Run(0.5);
  EXPECT_FALSE(duel.Sees(*duel.Parts().timer->ribbon));
}

TEST(Countdown, BonusAndRuneBlinkBeforeTheyEnd) {
  Duel duel([](PlayerProfile& player) {
    player.ActiveDeck.RuneId = RuneId::Reinforce, player.CurrentKingdom = int(KingdomId::Volcano);
  });
  duel.ProtectCastles();
  const MatchRuleset& rules = duel.Battle().ruleset->MatchRuleset;
  const KingdomBenefitUI& bonus = *duel.Parts().kingdomBenefits[1];
  const RuneActivationUI& rune = *duel.Parts().runes[1];
  const std::string kingdom = SpriteManager::KingdomName(duel.Battle().playerProfiles[0].CurrentKingdom);
  EXPECT_TRUE(duel.Reads(*bonus.description).find(kingdom) != std::string::npos)
      << "it introduces itself in the first battle";
  // The introduction is still open from the start, so it is closed first. Otherwise its old text
  // could be mistaken for a second introduction after the gates are removed.
  bonus.description->Retract(), duel.Run(1);
  GameplayUI::Now()->RemoveGameGates(), duel.Run(1);
  EXPECT_TRUE(duel.Reads(*bonus.description).empty()) << "but not in the next";
  // Samples the opacity ten times, 0.1 seconds apart, and calls it blinking if it once falls below
  // 0.8. The call itself uses up a second of the battle, which the check of the ring counts on.
  const auto blinks = [&](const Fade& thing) {
    float faintest = 1;
    for (int i = 0; i < 10; ++i) duel.Run(0.1), faintest = std::min(faintest, thing.alpha);
    return faintest < 0.8f;
  };
  // Both rows share one battle, so the end that comes first has to be in the first row.
  // ringSeconds is the time that a full ring stands for: the whole bonus period for the kingdom,
  // but 10 seconds for the rune.
  const struct {
    int end;
    const Fade& thing;
    const Image& ring;
    float ringSeconds;
  } cases[] = {{rules.StartGameEndTime, *bonus.blink, *bonus.ring, float(rules.StartGameEndTime) / 1000},
               {rules.EndRunePlayableTime, *rune.blink, *rune.ring, 10}};
  for (const auto& c : cases) {
    // The samples cover 13 to 12 seconds before the end, where nothing may blink yet, and below 8
    // to 7 seconds before it, where it must.
    duel.SkipTo(c.end / 1000 - 13);
    EXPECT_FALSE(blinks(c.thing)) << c.end;
    duel.SkipTo(c.end / 1000 - 8);
    EXPECT_TRUE(blinks(c.thing)) << c.end;
    // One second went by in blinks, so 7 of the 8 seconds are left. For the rune that is a fill of
    // 7 / 10 = 0.7.
    EXPECT_NEAR(c.ring.fill, 7 / c.ringSeconds, 0.03f) << c.end;
  }
}

// Used while the badge blinks, or after the bonus has ended.
TEST(KingdomBadge, KnowsOfTheRuneThatRenewsItsBonus) {
  // The value is subtracted from the end of the bonus: 5 is five seconds before it, with the badge
  // still there, and -5 is five seconds after it, with the badge gone.
  for (const int before : {5, -5}) {
    Duel duel([](PlayerProfile& player) { player.ActiveDeck.RuneId = RuneId::LongReign; });
    duel.ProtectCastles();
    const KingdomBenefitUI& badge = *duel.Parts().kingdomBenefits[1];
    duel.SkipTo(duel.Battle().ruleset->MatchRuleset.StartGameEndTime / 1000 - before);
    EXPECT_EQ(duel.Sees(badge), before > 0);
    duel.SetMana(10000);
    GameplayUI::Now()->PlayRune();
    duel.Run(3);
    const int left = duel.Battle().kingdomBonusFrameHandlers[0]->remainingBonusTimeMs;
    // The checks below need a long renewed bonus, because a badge near its end would rightly
    // blink. Hence the test stops here if 20 seconds or less remain.
    ASSERT_GT(left, 20000);
    for (int i = 0; i < 10; ++i, duel.Run(0.1)) EXPECT_EQ(badge.blink->alpha, 1) << before;
    EXPECT_TRUE(duel.Sees(badge)) << before;
    // The remaining time was read before the loop above spent a second. With 25000 ms left, the
    // skip ends 28 seconds after the reading, 3 seconds past the end of the bonus.
    duel.SkipTo(duel.Seconds() + left / 1000 + 2);
    EXPECT_FALSE(duel.Sees(badge)) << before;
  }
}

TEST(Gates, CountDownAndOpen) {
  // The profile is left alone; the callback serves to open the sound, muted, before the battle
  // starts, so that Senses can tell which sounds were played.
  Duel duel([](PlayerProfile&) { Session::Now()->TheEngine().Use<Sounds>().OpenMuted(); });
  const Senses& senses = duel.engine.Use<Senses>();
  GameGates& gates = *duel.Parts().gates;
  duel.Parts().emotes->Close();
  GameplayUI::Now()->StartGameGates();
  std::string words;
  // The text is read 0.5, 1.5, 2.5, 3.5 and 4.3 seconds after the start, in the middle of each
  // word rather than where one changes to the next.
  for (const double pause : {0.5, 1.0, 1.0, 1.0, 0.8}) {
    duel.Run(pause);
    words += duel.Reads(gates) + " ";
  }
  // At 4.3 seconds both gates have moved out by more than their own width, to opposite sides.
  EXPECT_LT(gates.leftGate->position.x, -gates.leftGate->Width());
  EXPECT_GT(gates.rightGate->position.x, gates.rightGate->Width());
  EXPECT_EQ(words, Localised("Get Ready") + " 3 2 1 " + Localised("GO") + " ");
  for (const char* sound : {"gatesSfx", "Countdown 3", "Countdown 0"}) EXPECT_TRUE(senses.lately.Hears(sound)) << sound;
  duel.Run(1);
  EXPECT_FALSE(duel.Sees(gates));

  // After 2.5 seconds, while the countdown still runs, the gate has covered about a quarter of its
  // width.
  GameplayUI::Now()->StartGameGates(), duel.Run(2.5);
  EXPECT_NEAR(gates.rightGate->position.x, gates.rightGate->Width() / 4, 20) << "they start slowly";
  // Starting again in the middle of the movement must put the gate back to exactly 0 and not carry
  // on from where it was.
  GameplayUI::Now()->StartGameGates(), duel.Run(0.5);
  EXPECT_EQ(gates.leftGate->position.x, 0) << "the next battle begins while they open";
}

TEST(ManaCrystals, FlyFromWhereTheyAreGained) {
  Duel duel;
  // Counts the crystals in the air at the moment of the call, so the pauses of 3 seconds are
  // needed to let earlier ones land before the next are counted.
  const auto flying = [&] { return duel.Parts().mana->flights->ChildCount(); };
  duel.Battle().manaManager->AddManaBoost(0, {0, 0});
  duel.Run(0.2);
  EXPECT_EQ(flying(), 1u);
  duel.Run(3);
  const std::pair<battle::Unit*, size_t> towers[] = {{duel.Battle().redBackTowerUnit, 3},
                                                     {duel.Battle().redForeTowerUnit, 2}};
  for (const auto& [tower, crystals] : towers) {
    // Damage equal to the current life destroys the tower. The own back tower is expected to
    // release 3 crystals and the fore tower 2.
    tower->unitLife->TakeUnresistableDamage(*tower, tower->unitLife->currentLife());
    duel.Run(0.2);
    EXPECT_EQ(flying(), crystals);
    duel.Run(3);
  }
  // Losing towers must not bring up the sign for faster mana; it takes a mana tower added for
  // player 0.
  EXPECT_FALSE(duel.Sees(*duel.Parts().mana->speedBoost));
  duel.Battle().manaManager->ManaTowerAdded(0);
  duel.Run(0.1);
  EXPECT_TRUE(duel.Sees(*duel.Parts().mana->speedBoost));
}

TEST(ConnectionNotice, StaysUntilTheOpponentIsBack) {
  Duel duel;
  PlayerConnectNotificationUI& notice = *duel.Parts().connection;
  // Twenty seconds is far longer than the notice of the return lasts, which shows that this one
  // does not time out by itself.
  duel.battle->onOpponentDisconnect.Raise(), duel.Run(20);
  EXPECT_EQ(duel.Reads(notice), Localised("OpponentDisconnected"));
  duel.battle->onOpponentReconnect.Raise(), duel.Run(1);
  EXPECT_EQ(duel.Reads(notice), Localised("OpponentReconnected"));
  // The good news, unlike the bad, goes away: it is there after 1 second and gone after 5.
  duel.Run(4);
  EXPECT_EQ(duel.Reads(notice), "");
}

TEST(Rune, CanBeUsedOnceAndAlwaysTellsWhatItDoes) {
  Duel duel([](PlayerProfile& player) { player.ActiveDeck.RuneId = RuneId::Reinforce; });
  RuneActivationUI& rune = *duel.Parts().runes[1];
  const double ready = duel.Battle().ruleset->MatchRuleset.StartRunePlayableTime / 1000;
  // Not a mere query: it taps the rune to open the description and spends half a second, then
  // looks for the benefit text in what is shown.
  const auto tells = [&] {
    duel.Tap(rune), duel.Run(0.5);
    return duel.Reads(*rune.description).find(rune.benefitDescription->Text()) != std::string::npos;
  };
  duel.SkipTo(ready - 1.5);
  EXPECT_TRUE(tells());
  duel.SetMana(10000);
  // The rune is still closed: 1.5 seconds before the time, less 0.5 in tells and 0.2 here, leaves
  // 0.8. Mana is plentiful, so the time is the one reason for the refusal.
  duel.Tap(*rune.useButton), duel.Run(0.2);
  EXPECT_TRUE(rune.description->IsOpen()) << "it is too early";
  duel.SkipTo(ready + 0.2);
  // Now the time is right and the mana is missing, so the press must be answered by the sign for
  // low mana.
  duel.SetMana(0);
  duel.Tap(*rune.useButton), duel.Run(0.3);
  EXPECT_TRUE(duel.Sees(*duel.Parts().mana->lowMana));
  duel.SetMana(10000);
  duel.Tap(rune), duel.Run(0.3), duel.Tap(*rune.useButton);
  EXPECT_FALSE(rune.description->IsOpen());
  duel.Run(0.9);
  // What follows is about a rune that has been played, so the test stops here if it was not.
  ASSERT_TRUE(duel.Battle().runeFactory->runePlayed[0]);
  const Rect* hit = duel.engine.interface.Hit(rune.contentRoot->ScreenMiddle());
  // Hit may find nothing at that point, which is fine too; it just must not find a part of the
  // rune.
  EXPECT_FALSE(hit && hit->IsBelow(rune.rect)) << "the stone flies over the lane, and must not cover it";
  duel.Run(2);
  EXPECT_TRUE(tells());
  EXPECT_FALSE(duel.Sees(*rune.useButton));
  duel.Run(15);
  EXPECT_EQ(duel.Reads(rune), Localised("RuneUsed"));
}

// Plays runes with a short effect and follows the badge from steady through blinking to used. The
// column of seconds is how long the effect lasts.
TEST(Rune, ComesAndGoesBeforeItBlinks) {
  const struct {
    int id;
    double seconds;
  } runes[] = {{RuneId::GoAway, 5}, {RuneId::Avalanche, 4}};
  for (const auto& [id, seconds] : runes) {
    Duel duel([&](PlayerProfile& player) { player.ActiveDeck.RuneId = id; });
    const RuneActivationUI& rune = *duel.Parts().runes[1];
    duel.SkipTo(duel.Battle().ruleset->MatchRuleset.StartRunePlayableTime / 1000 + 0.2);
    duel.SetMana(10000);
    // Played straight through the simulation, because the button is not the subject here.
    duel.Battle().runeFactory->PlayRune(0), duel.Run(0.2);
    // Returns the lowest opacity seen in the given time, and moves the battle on by that time.
    const auto faintest = [&](double until) {
      float alpha = 1;
      for (; until > 0; until -= 0.05) duel.Run(0.05), alpha = std::min(alpha, rune.blink->alpha);
      return alpha;
    };
    EXPECT_EQ(faintest(1.2), 1) << id;
    // For the rune of 5 seconds, 0.2 + 1.2 + 3.2 brings the battle to 4.6, shortly before the end.
    // The further second below passes it, at 5.6.
    EXPECT_LT(faintest(seconds - 1.8), 0.5f) << id;
    EXPECT_NE(duel.Reads(rune), Localised("RuneUsed")) << id;
    duel.Run(1);
    EXPECT_EQ(duel.Reads(rune), Localised("RuneUsed")) << id;
  }
}

TEST(Rune, OfTheOpponentIsNamedAndExplained) {
  Duel duel;
  GameSimulationContext& battle = duel.Battle();
  PlayerProfile& opponent = battle.playerProfiles[1];
  opponent.Level = 6, opponent.ActiveDeck.RuneId = RuneId::CallToArms, opponent.ActiveDeck.RuneLevel = 2;
  // The profile was changed after the battle had been built, so the factory has to read it again,
  // and the badge has to be bound again after that.
  battle.runeFactory->Initialize();
  RuneActivationUI& rune = *duel.Parts().runes[0];
  rune.Bind(GameplayUI::Now()->OwnSeat()), duel.Frame();
  // The opponent's rune stays hidden until runes become playable, so that it is not given away
  // early.
  EXPECT_FALSE(duel.Sees(*rune.contentRoot));
  duel.SkipTo(battle.ruleset->MatchRuleset.StartRunePlayableTime / 1000 + 1.5);
  EXPECT_TRUE(duel.Sees(*rune.contentRoot));
  const auto isStone = [stone = kit::Token("CallToArms rune")](const Ref<Image>& image) {
    return image->picture == stone;
  };
  EXPECT_TRUE(std::ranges::any_of(rune.contentRoot->FindAllBelow<Image>(), isStone));
  duel.Tap(rune), duel.Run(0.5);
  // The profile's Level of 6 appears as 7 in the text, while RuneLevel goes in unchanged as 2.
  const std::string tells =
      TolvarkRuneImplementation::GetRuneDescription(*battle.ruleset, 7, 2, RuneId::CallToArms, true);
  EXPECT_EQ(duel.Reads(*rune.description), Localised("RuneName_10") + " " + tells);
  // The opponent needs mana as well before PlayRune can succeed.
  battle.manaManager->AddMana(1, 10);
  battle.runeFactory->PlayRune(1);
  duel.Run(2.5);
  EXPECT_EQ(duel.Reads(*rune.nameplate), Localised("RuneName_10"));
}

TEST(Score, ShowsTheHealthOfBuildings) {
  Duel duel;
  battle::Unit& tower = *duel.Battle().redForeTowerUnit;
  const Ref<Image> blip = duel.Parts().buildings->sides[1].blips[2];
  EXPECT_EQ(blip->fill, 1);
  tower.unitLife->TakeUnresistableDamage(tower, tower.unitLife->currentLife() / 2);
  duel.Frame();
  EXPECT_EQ(blip->fill, 0.5f);
  // The life is read anew after the first blow, so this takes exactly what is left.
  tower.unitLife->TakeUnresistableDamage(tower, tower.unitLife->currentLife());
  duel.Run(0.2);
  EXPECT_EQ(blip->fill, 0);
  // The fall of an own tower counts for the opponent, whose side is 0.
  EXPECT_EQ(duel.Parts().buildings->sides[0].points->Text(), "1");
  battle::Unit& castle = *duel.Battle().blueCastleUnit;
  castle.unitLife->TakeUnresistableDamage(castle, castle.unitLife->currentLife() / 5);
  duel.Frame();
  EXPECT_NEAR(duel.Parts().buildings->sides[0].castle->fill, 0.8f, 0.01f);
}

TEST(Alarm, IsOnlyForTheOwnCastle) {
  Duel duel([](PlayerProfile&) { Session::Now()->TheEngine().Use<Sounds>().OpenMuted(); });
  const Senses& senses = duel.engine.Use<Senses>();
  // The opponent's castle comes first. In the other order the sound and the red frame of the own
  // alarm could still linger while silence is expected.
  for (battle::Unit* castle : {duel.Battle().blueCastleUnit, duel.Battle().redCastleUnit}) {
    castle->unitLife->TakeUnresistableDamage(*castle, 100);
    duel.Run(0.2);
    const bool isOwn = castle == duel.Battle().redCastleUnit;
    EXPECT_EQ(duel.Sees(*duel.Parts().castleDamageFrame), isOwn);
    EXPECT_EQ(senses.lately.Hears("Castle attacked"), isOwn) << senses.lately;
  }
}

TEST(Tray, IsBesideTheLaneIfThereIsRoom) {
  Duel duel;
  // The card's width at the initial window size, as the measure for the sizes below.
  const float width = duel.Card(0).rect.ToScreen().right.x;
  // Each row holds the window size, the expected growth of the card, and the x that its middle
  // must exceed. In the wide window the card is 1.7 times as large and lies right of 800; in the
  // tall one it keeps its size.
  for (const auto& [screen, larger, left] :
       {std::tuple{Vec2{1280, 720}, 1.7f, 800.0f}, {Vec2{720, 1280}, 1.0f, 0.0f}}) {
    duel.engine.interface.screen.size = screen;
    duel.Run(0.1);
    const Canvas& canvas = *duel.Parts().screen->FindAbove<Canvas>();
    // The canvas scales with the window, so its factor is multiplied in, and the rest is the
    // growth of the tray itself.
    EXPECT_NEAR(duel.Card(0).rect.ToScreen().right.x / width, larger * canvas.Scale(), 0.01f);
    EXPECT_GT(duel.MiddleOf(duel.Card(0)).x, left);
    EXPECT_TRUE(duel.Parts().hand->tray->IsUnder({screen.x + 50, 100})) << "beyond the window's edge";
  }
}

TEST(Emotes, AreLimitedAndCanBeMuted) {
  Duel duel;
  EmoteUI& emotes = *duel.Parts().emotes;
  const auto shown = [&](bool own) { return emotes.origins[own]->ChildCount(); };
  // Ids outside the known emotes, negative or huge, must be ignored, since they would otherwise
  // lead to a picture that does not exist.
  for (const int unknown : {-1, 11, 1 << 30}) emotes.ShowEmote(false, unknown);
  EXPECT_EQ(shown(false), 0u);
  // Six known emotes in a row exceed the limit, so the count must stop at MaxActiveEmotes.
  for (int i = 0; i < 6; ++i) emotes.ShowEmote(false, i);
  EXPECT_EQ(shown(false), EmoteUI::MaxActiveEmotes);
  duel.Run(5);
  EXPECT_EQ(shown(false), 0u);
  for (const int emote : {2, 9}) {
    bool isSeen = false;
    emotes.ShowEmote(true, emote), duel.Run(0.5);
    // Looks at what is really drawn, as a child without a picture would also be counted by shown.
    // Items without an image are skipped.
    duel.ForEachDrawn(*emotes.origins[true], [&](const DrawItem& item) {
      isSeen |= item.image && item.image->picture == kit::Token(SpriteManager::EmoteToken(emote));
    });
    EXPECT_TRUE(isSeen) << emote;
  }
  duel.Run(5);
  // Muting concerns the opponent's emotes; the own ones still appear. The 5 seconds before it
  // emptied both sides, so the counts start at zero.
  emotes.OnEmoteMutePress();
  emotes.ShowEmote(false, 1), emotes.ShowEmote(true, 1);
  EXPECT_EQ(shown(false), 0u);
  EXPECT_EQ(shown(true), 1u);
  emotes.Bind(GameplayUI::Now()->OwnSeat());
  emotes.ShowEmote(false, 1);
  EXPECT_EQ(shown(false), 1u) << "the next opponent is heard again";
}

TEST(Emotes, StayClosedWhileACardIsSelected) {
  Duel duel;
  duel.Tap(duel.Card(1));
  // The request is dropped and not kept for later: after the card is put back, it takes another
  // ToggleDisplay to open the emotes.
  duel.Parts().emotes->ToggleDisplay();
  EXPECT_FALSE(duel.Parts().emotes->IsOpen());
  duel.Run(0.3);
  duel.Tap(*duel.Parts().hand->cardCancelationButton);
  EXPECT_FALSE(duel.Card(1).isStaged);
  duel.Parts().emotes->ToggleDisplay();
  EXPECT_TRUE(duel.Parts().emotes->IsOpen());
}

// A short press asks for confirmation by a second one, and a hold of one second needs none. The
// second press comes a second after the first was released and still counts.
TEST(TrainerControls, LeaveAfterASecondPressOrALongOne) {
  const struct {
    double held;
    int presses;
    bool leaves;
  } cases[] = {{0.1, 1, false}, {0.1, 2, true}, {1, 1, true}};
  for (const auto& c : cases) {
    Duel duel;
    Keys& keys = duel.engine.interface.keys;
    for (int i = 0; i < c.presses; ++i) {
      keys.Press(Key::Back), duel.Run(c.held);
      keys.Release(Key::Back), duel.Run(1);
    }
    // Without a seat the player has left the battle.
    EXPECT_EQ(!GameplayUI::Now()->OwnSeat(), c.leaves) << c.held << ", " << c.presses;
  }
}

TEST(ReplayControls, DoNotChangeThePitchOfSounds) {
  Duel duel;
  Sounds& sounds = duel.engine.Use<Sounds>();
  duel.Parts().replayControls->SetSpeed(3);
  duel.Frame();
  const int before = sounds.PlayingNow();
  // One second of silence, as it holds Rate samples. At triple speed it would be over after a
  // third of a second, and so missing from the count after 0.8.
  sounds.PlayAt({}, std::make_shared<Sound>(Sound{"Second", std::vector<int16_t>(Sound::Rate)}));
  duel.Run(0.8);
  EXPECT_EQ(sounds.PlayingNow(), before + 1) << "it still lasts a second";
}

TEST(ReplayControls, FoldUnlessTheyAreBesideTheLane) {
  Duel duel;
  ReplayControlUI& controls = *duel.Parts().replayControls;
  controls.ShowControls(true), duel.Run(1);
  // Lets time pass first and then tells whether a speed button is visible, which means that the
  // controls are unfolded.
  const auto after = [&](double seconds) { return duel.Run(seconds), duel.Sees(*controls.speeds[1]); };
  EXPECT_FALSE(after(0));
  duel.Tap(*controls.toggle);
  EXPECT_TRUE(after(4));
  // By the next check 8 seconds have passed since the toggle but 4 since this tap, so the tap must
  // have restarted the delay. Two more seconds make 6, and the controls fold.
  duel.Tap(*controls.speeds[1]);
  EXPECT_TRUE(after(4)) << "the delay begins anew";
  EXPECT_FALSE(after(2));
  // The wide window has to come first: the controls stay unfolded there, and the tall window
  // starts from that state before it folds them.
  for (const auto& [screen, stay] : {std::pair{Vec2{1280, 720}, true}, {Vec2{720, 1280}, false}}) {
    duel.engine.interface.screen.size = screen;
    EXPECT_TRUE(after(1));
    EXPECT_EQ(after(20), stay);
    EXPECT_EQ(duel.Sees(*controls.toggle), !stay);
  }
}

TEST(ReplayControls, LeaveWithoutTheResult) {
  Duel duel;
  duel.Parts().replayControls->ExitReplay();
  // The castle falls after the exit, and this late result must not open the end screen.
  duel.Battle().CastleDestroyed(1);
  duel.Run(0.3);
  EXPECT_FALSE(duel.Parts().endGame->object.Active());
}

// ---- The end

TEST(EndScreen, LeadsBackToTheMenu) {
  Duel duel;
  battle::Unit& castle = *duel.Battle().blueCastleUnit;
  castle.unitLife->TakeUnresistableDamage(castle, castle.unitLife->currentLife());
  duel.Run(12);
  EXPECT_GT(TolvarkCameraControl::Seeing()->place.position.z, 10) << "the player sees it in ruins";
  EXPECT_NE(duel.Reads(*duel.Parts().endGame->rewardBoard).find("+30"), std::string::npos);
  EXPECT_LT(duel.Parts().emotes->toggle->rect.position.y, duel.Parts().endGame->closeButton->rect.position.y)
      << "it would cover the rewards";
  duel.Tap(*duel.Parts().endGame->closeButton);
  duel.Run(0.3);
  EXPECT_TRUE(VictoryRewardUI::Now()->Shown());
  duel.Run(4);
  EXPECT_TRUE(GameMaster::Now()->ReadyToJoinBattle());
  EXPECT_EQ(Mine().Stats.Wins, 1) << "also counted without a server";
  EXPECT_EQ(Mine().PlayerProgress.VictoryPoints, 30);
}

TEST(EndScreen, SaysWhyABattleWasAborted) {
  Duel duel;
  duel.errorsExpected = true;
  duel.Battle().simulationManager->BadState("no such card");
  duel.Run(9);
  EXPECT_EQ(duel.Parts().endGame->outcomeLabel->Text(), "Draw");
  EXPECT_TRUE(duel.Parts().errorText->object.ActiveInScene());
  EXPECT_EQ(duel.Parts().errorText->Text(), "no such card");
}

TEST(EndScreen, ShowsTheRewardsOfAWonLesson) {
  Duel duel;
  duel.Battle().CastleDestroyed(1);
  Session::Now()->guide.active = Tutorial::TutorialFirstMatch;
  EndGameUI& end = *duel.Parts().endGame;
  // The reward payload is empty, so the chest and the gold expected below must come from the
  // active lesson, which therefore has to be set first.
  end.Initialize({&duel.Battle()}, EndGameUI::WinState::Win, 90, {});
  duel.Run(9);
  EXPECT_EQ(end.Won().chestId, SharedConstants::TutorialOneChest);
  EXPECT_EQ(end.Won().shields, 0) << "there is no champion chest yet";
  EXPECT_TRUE(end.goldRewardGroup->Active());
  EXPECT_EQ(end.goldRewardAmount->Text(), std::to_string(SharedConstants::TutorialBattleGold));
}

TEST(EndScreen, AdvisesNoCardsToPlayersOfALentDeck) {
  Duel duel;
  const auto challenges = std::make_shared<CurrentChallengesPayload>();
  challenges->Challenges =
      std::vector<ChallengeRule>{{.Id = std::string("equal"), .overrideDecks = std::vector<ChallengeDeck>(1)}};
  // A challenge with a lent deck is prepared from the start but has no effect until battle.kind
  // says that this battle is one.
  duel.Session().currentChallenges = challenges;
  duel.Session().player->ChallengeState.id = "equal";
  battle::UnitFactory& units = *duel.Battle().unitFactory;
  // The enemy units give the advice something to answer: a card against the first, and a change of
  // deck against the titan.
  for (const int enemy : {UnitId::Dragonling, UnitId::TolvarkGolem})
    units.SpawnUnitOnFieldUnrestricted(1, units.GetUnitStatForSpawn(enemy, 1, 0, 0), {});
  // With mana left over, the hint about unspent mana could come before the ones wanted here.
  duel.SetMana(0);
  EXPECT_EQ(AdviceFor({&duel.Battle()}, "").leadsTo, "CARD:7");
  // The second argument names the hint given last, which is passed over in favour of the next that
  // fits.
  EXPECT_EQ(AdviceFor({&duel.Battle()}, "DefeatHintFlyers").leadsTo, "DECK") << "against the titan";
  // The same enemies now lead to the trainer, because a lent deck can be neither improved nor
  // changed.
  duel.Session().battle.kind = BattleKind::Challenge;
  EXPECT_EQ(AdviceFor({&duel.Battle()}, "").leadsTo, "TRAINER");
}

TEST(EndScreen, GivesAdviceIfNothingWasDestroyed) {
  Duel duel;
  EndGameUI& end = *duel.Parts().endGame;
  // Shows the end of a lost battle and returns the advice on it, or an empty text if the board or
  // the advice is hidden.
  const auto advice = [&](int mana, int towers) {
    duel.SetMana(mana);
    end.Initialize({&duel.Battle()}, EndGameUI::WinState::Loss, 90, {.DestructionPoints = towers});
    duel.Run(9);
    return end.rewardBoard->Active() && end.advice->Active() ? end.advice->FindBelow<Label>()->Text() : "";
  };
  EXPECT_EQ(advice(10000, 0), Localised("DefeatHintMana"));
  EXPECT_EQ(advice(10000, 0), Localised("DefeatHintWaves")) << "the first advice is not repeated";
  EXPECT_EQ(advice(0, 1), Localised("DefeatHintWaves")) << "new players always get advice";
  // With 100 games played the player is no longer new, and a destroyed tower is then enough to go
  // without advice.
  Session::Now()->player->Stats.TotalGames = 100;
  EXPECT_EQ(advice(0, 1), "");
  duel.SetMana(10000);
  // The empty payload means no destruction points, so even the experienced player gets advice, and
  // its button must set where to go next.
  end.Initialize({&duel.Battle()}, EndGameUI::WinState::Loss, 90, {});
  duel.Run(9);
  duel.Tap(*end.advice->FindBelow<kit::PushButton>());
  EXPECT_EQ(Session::Now()->battle.leadsTo, "TRAINER");
}

TEST(EndScreen, ShowsTheServersResult) {
  using enum EndGameUI::WinState;
  // Each row pairs the outcome seen by this client with the server's reward and the expected
  // words. In the second row the client saw a win, but the server takes 5 points, so the screen
  // says defeat. The third brings no gold, and a note on the daily limit takes its place.
  const struct {
    EndGameUI::WinState battle;
    BattleKind kind;
    PlayerBattleRewardPayload reward;
    const char *word, *gains;
    int ownShields = 0;
  } cases[] = {{Win,
                BattleKind::Relay,
                {.Chest = ChestSlot{.Rarity = 2}, .VictoryPoints = 28, .GoldAward = 120, .DestructionPoints = 3},
                "Victory!",
                "Silver Chest +28 120",
                3},
               {Win, BattleKind::Challenge, {.VictoryPoints = -5, .DestructionPoints = 1}, "Defeat", "-5", 1},
               {Win,
                BattleKind::Relay,
                {.VictoryPoints = 30, .DestructionPoints = 1},
                "Victory!",
                "+30 20 battles paid gold today. More tomorrow!",
                1},
               {Draw, BattleKind::Relay, {}, "Draw", ""},
               {Loss, BattleKind::Replay, {}, "Defeat", ""}};
  Duel duel;
  duel.Battle().gameRunning = false;  // or a fallen tower could end it meanwhile
  // The own 0 differs from the rewards' DestructionPoints, so the own shields can be right only if
  // they come from the server. The opponent's 2 come from here.
  duel.Battle().playerDestructionPoints = {0, 2};
  Session::Now()->player->Stats.TotalGames = 100;  // no advice
  EndGameUI& end = *duel.Parts().endGame;
  for (const auto& c : cases) {
    Session::Now()->battle.kind = c.kind;
    end.Initialize({&duel.Battle()}, c.battle, 185.7, c.reward);
    duel.Run(9);
    EXPECT_EQ(duel.Reads(*end.outcomeContainer), c.word);
    EXPECT_EQ(duel.Reads(*end.rewardBoard), c.gains);
    // 185.7 seconds are 3 minutes and 5 seconds, with the fraction dropped and not rounded up.
    EXPECT_EQ(duel.Reads(*end.gameTime), "03:05");
    // The stored state keeps the battle's own outcome, even where the word shown follows the
    // server.
    EXPECT_EQ(end.winState, c.battle);
    for (const bool own : {true, false}) {
      const auto& shields = end.sides[own].shields;
      const auto seen = std::ranges::count_if(shields, [&](const Ref<Rect>& one) { return duel.Sees(*one); });
      EXPECT_EQ(seen, own ? c.ownShields : 2) << c.word;
      EXPECT_NE(duel.Reads(*end.sides[own].plate).find(duel.Battle().playerProfiles[own ? 0 : 1].GetDisplayName()),
                std::string::npos);
    }
  }
}

}  // namespace
