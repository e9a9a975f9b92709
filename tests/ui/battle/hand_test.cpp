/*
 * Plays cards, troops and runes through the real battle screen, by finger and by game pad. A test
 * first sets the mana, then acts on the screen, lets time pass and compares what the screen shows
 * with what the simulation holds. The two differ on purpose for a while: the screen responds at
 * once, and the battle follows later or refuses. Waits between the steps are therefore part of the
 * checks.
 */
#include "battle/presentation/camera/camera_control.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "catalogue/runes.h"
#include "core/texts.h"
#include "engine/window/pads.h"
#include "shared_data/rules/battle_ruleset.h"
#include "tests/battle/presentation/senses.h"
#include "tests/ui/battle/duel.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/spawn_unit_button.h"

namespace {

// The middle of a screen of 720 by 1280.
constexpr Vec2 OnLane{360, 640};

TEST(HandCard, ReleaseDecidesBetweenPlayAndPuttingBack) {
  const struct {
    const char* what;
    double seconds;
    // Relative to the middle of the card, with y pointing up.
    Vec2 way;
    bool plays;
  } cases[] = {{"a flick", 0.1, {0, 30}, false},
               {"a quick drag", 0.1, {0, 400}, true},
               {"a slow one, not far", 0.6, {0, 45}, false},  // still over the tray
               {"dropped on the tray", 1, {200, -40}, false},
               {"swung out of the window beside the tray", 1, {500, 60}, false},
               {"swung out of the window beside the lane", 1, {500, 500}, true},
               {"carried above the horizon", 1, {0, 2600}, false},
               {"carried to the lane", 1, {60, 500}, true}};
  Duel duel;
  for (const auto& c : cases) {
    // An earlier case may have spent mana, and a lack of it would also keep the card from being
    // played.
    duel.SetMana(10000);
    CardUI& card = duel.Card(1);
    const Vec2 from = duel.MiddleOf(card);
    duel.Drag(from, from + c.way, c.seconds);
    EXPECT_EQ(card.isPlaying, c.plays) << c.what;
    EXPECT_EQ(duel.Parts().hand->DisplayedCardIndex, -1) << c.what;
    // Long enough for the card to be replaced or put back, so that the next case finds a complete
    // hand.
    duel.Run(3);
    EXPECT_FALSE(card.isPlaying) << c.what;
  }
}

TEST(HandCard, OnlyTheTrayAndTheWindowsEdgePutItBackIfTheTrayIsBesideTheLane) {
  const struct {
    const char* where;
    // Positions on the screen this time, not distances from the card.
    Vec2 at;
    bool plays;
  } cases[] = {{"before one's own gate", {640, 40}, true},
               {"below the window's edge", {640, -20}, false},
               {"the tray", {1100, 60}, false}};
  Duel duel;
  // The layout has to follow the new size before the position of a card is asked for.
  duel.engine.interface.screen.size = {1280, 720}, duel.Run(0.1);
  for (const auto& c : cases) {
    duel.SetMana(10000);
    duel.Drag(duel.MiddleOf(duel.Card(1)), c.at, 0.5);
    EXPECT_EQ(duel.Card(1).isPlaying, c.plays) << c.where;
    duel.Run(3);
  }
}

TEST(HandCard, RespondsImmediatelyAndTheBattleFollows) {
  Duel duel;
  duel.SetMana(10000);
  CardUI& card = duel.Card(0);
  // Remembered now, because the same card object shows another card once this one is played.
  const int id = card.face.card.id, cost = card.face.card.mana;
  // Ends with the card chosen, which the tap on the lane needs.
  for (const bool chosen : {true, false, true}) {  // a second tap puts it back
    duel.Tap(card);
    EXPECT_EQ(card.isStaged && duel.Sees(*card.glow) && duel.Sees(*duel.Card(1).dim), chosen);
  }
  duel.Tap(OnLane);
  EXPECT_TRUE(card.isPlaying);
  // The screen subtracts the cost at once, while the simulation still has the old card in the
  // slot.
  EXPECT_EQ(duel.Parts().mana->currentManaText->Text(), std::to_string(10 - cost));
  EXPECT_EQ(duel.Battle().deckDealer->GetCardInSlot(0, 0), id) << "the battle has not played it yet";
  duel.Run(2);
  EXPECT_FALSE(card.isPlaying);
  EXPECT_NE(card.face.card.id, id);
  EXPECT_EQ(card.face.card.id, duel.Battle().deckDealer->GetCardInSlot(0, 0));
}

TEST(HandCard, ShowsARaisedLevelInGold) {
  for (const bool raised : {true, false}) {
    Duel duel([&](PlayerProfile& player) { player.ActiveDeck.SpellsBoosted = raised; });
    // Counts the golden labels on the card: one with the raised level, none without.
    int golden = 0;
    duel.ForEachDrawn(duel.Card(0).rect,
                      [&](const DrawItem& item) { golden += item.label && item.label->color == kit::tint::Gold; });
    EXPECT_EQ(golden, int(raised));
  }
}

TEST(HandCard, ShowsWhereItGoesUntilItIsThere) {
  Duel duel;
  GameSimulationContext& battle = duel.Battle();
  std::vector<int> troops;
  for (int i = 0; i < GameConstants::unitsInDeck; ++i) troops.push_back(battle.deckDealer->GetUnitInSlot(0, i));
  // A fixed hand, so that the first card is known to be a troop with a name to check. The troops
  // stay as they were.
  battle.deckDealer->SetHandForTutorial(0, troops,
                                        {CardId::OrcThrasher, CardId::Fireball, CardId::Haste, CardId::ArrowStorm});
  battle::Unit& tower = *battle.blueForeTowerUnit;
  // Damage equal to its whole remaining life fells the tower. That moves the border of the area
  // for playing cards, which is looked up below for a tower count of 1.
  tower.unitLife->TakeUnresistableDamage(tower, tower.unitLife->currentLife());
  duel.SetMana(10000);
  const TolvarkCameraControl& eye = *TolvarkCameraControl::Seeing();
  // Looks far ahead, so that the finger points beyond the border.
  TolvarkCameraControl::Seeing()->SetChaseObjectPosition({0, 0, 35}), duel.Run(2);
  const Impressions& now = duel.engine.Use<Senses>().now;
  // A thing that is not there gets a place far behind the lane, which no check below accepts.
  const auto placeOf = [&](const char* thing) { return now.Where(thing).value_or(Vec3{0, 0, -1000}).z; };

  const Vec2 from = duel.MiddleOf(duel.Card(0)), to{360, 900};
  Pointer& finger = duel.engine.interface.pointer;
  finger.Press(from), duel.Frame();
  for (int i = 1; i <= 10; ++i) finger.Move(Mix(from, to, float(i) / 10)), duel.Frame();
  duel.Run(0.1);
  EXPECT_EQ(duel.Reads(*duel.Parts().hand->aimLabel), "Orc Thrasher 6");
  EXPECT_TRUE(now.Sees("Zone") && now.Sees("Casting")) << now;
  // The ruleset counts in thousandths of the units of the scene.
  const float border = float(battle.ruleset->MatchRuleset.FieldSpawnMaximumZByTowerCount.at(1)) / 1000;
  EXPECT_NEAR(placeOf("Banner"), border, 1);
  // While held, the ring stays under the finger, and only the banner marks the border.
  EXPECT_GT(placeOf("Ring"), border + 1) << "the finger is too far ahead";
  // Taken before the release, since the camera then moves back towards the place where the card is
  // played.
  const float before = eye.place.position.z;
  finger.Release(to), duel.Run(0.3);
  EXPECT_TRUE(duel.Card(0).isPlaying);
  EXPECT_TRUE(duel.Sees(*duel.Parts().hand->previewCardUI));
  EXPECT_FALSE(now.Sees("Zone"));
  EXPECT_NEAR(placeOf("Ring"), border, 0.5f) << "it slides to the nearest allowed place";
  duel.Run(2);
  EXPECT_FALSE(now.Sees("Ring"));
  EXPECT_TRUE(now.Sees("OrcThrasher"));
  EXPECT_LT(eye.place.position.z, before - 5) << "the camera follows";
}

// Its picture shrinks there for half a second.
TEST(HandCard, LeavesItsPlaceOnTheLaneToTheNextTouch) {
  Duel duel;
  for (const int card : {0, 1}) {
    duel.SetMana(10000);
    duel.Tap(duel.Card(size_t(card))), duel.Tap(OnLane);
    EXPECT_TRUE(duel.Card(size_t(card)).isPlaying) << card;
  }
  const float before = TolvarkCameraControl::Seeing()->place.position.z;
  // Starts on the very spot where both cards were dropped. If their pictures still caught the
  // touch, the camera would not move.
  duel.Drag(OnLane, OnLane - Vec2{0, 300}, 0.2);
  EXPECT_GT(TolvarkCameraControl::Seeing()->place.position.z, before + 3);
}

TEST(HandCard, ComesBackIfTheBattleRejectsIt) {
  Duel duel;
  duel.SetMana(10000);
  CardUI& card = duel.Card(0);
  const int id = card.face.card.id;
  duel.Tap(card), duel.Tap(OnLane);
  // Takes the mana from the simulation after the screen has accepted the card, so that the battle
  // has to refuse it.
  duel.Battle().manaManager->SpendMana(0, 10);
  duel.Run(0.5);
  // The screen does not give up at once, since an answer may still come. Only later does the same
  // card return to its slot.
  EXPECT_TRUE(card.isPlaying);
  duel.Run(4);
  EXPECT_FALSE(card.isPlaying);
  EXPECT_EQ(card.face.card.id, id);
}

TEST(HandCard, ScrollsTheLaneWhileHeldAtTheEdges) {
  Duel duel;
  const auto eye = [] { return TolvarkCameraControl::Seeing()->place.position.z; };
  const float home = eye();
  Pointer& finger = duel.engine.interface.pointer;
  finger.Press(duel.MiddleOf(duel.Card(1))), duel.Frame();
  // Held 40 below the upper edge of the screen, which scrolls ahead; 40 above the lower edge
  // scrolls back.
  finger.Move({360, 1240}), duel.Run(1);
  const float ahead = eye();
  EXPECT_GT(ahead, home + 8);
  finger.Move({360, 40}), duel.Run(1);
  EXPECT_LT(eye(), ahead);
  finger.Release({360, 40}), duel.Frame();
  EXPECT_FALSE(duel.Card(1).isStaged) << "it was dropped on the tray";
}

TEST(HandCard, WaitsForItsMana) {
  Duel duel;
  duel.SetMana(500);
  CardUI& card = duel.Card(2);
  duel.Tap(card), duel.Tap(OnLane);
  EXPECT_TRUE(card.isStaged) << "it stays selected";
  duel.Run(0.2);
  EXPECT_EQ(duel.Reads(*duel.Parts().mana->lowMana), Localised("NotEnoughMana"));
  // The border marks the cost on a bar of 10 mana: a card for 4 ends at 0.4 of its width.
  EXPECT_EQ(duel.Parts().mana->lowManaBorder->rect.anchorMax.x, float(card.face.card.mana) / 10);
  duel.SetMana(10000);
  // The card is still selected, so a second tap on the lane is enough.
  duel.Tap(OnLane);
  EXPECT_TRUE(card.isPlaying);
  EXPECT_EQ(duel.Parts().mana->lowMana->alpha, 0);
}

TEST(GamePad, SelectsAimsAndPlays) {
  Duel duel;
  duel.SetMana(10000);
  Pads& pads = duel.engine.Use<Pads>();
  Pads::Pad& pad = pads.pads[1];  // any of them
  const auto press = [&](PadButton button) { pads.Report(1, button, true), duel.Frame(), duel.Frame(); };
  // Counts the visible images on the card. Compared with the count before a pad was there, it
  // tells whether the sign of a button is shown.
  const auto signs = [&] {
    const auto shown = [](const Ref<Image>& image) { return image->object.ActiveInScene(); };
    return std::ranges::count_if(duel.Card(1).rect.FindAllBelow<Image>(), shown);
  };
  const auto without = signs();
  // A pad with a name counts as connected.
  pad.name = "Any", duel.Frame();
  EXPECT_GT(signs(), without) << "the card shows its button";
  duel.Session().battle.kind = BattleKind::Replay, duel.Battle().gameRunning = false, duel.Frame();
  EXPECT_EQ(signs(), without) << "nor before a replay begins";
  // Put back, as the buttons below are meant to play in a running battle.
  duel.Session().battle.kind = BattleKind::Trainer, duel.Battle().gameRunning = true;
  press(PadButton::Up);
  EXPECT_TRUE(duel.Card(1).isStaged);
  press(PadButton::LeftShoulder);
  EXPECT_FALSE(duel.Card(1).isStaged);
  press(PadButton::Left);
  const auto lane = [] { return TolvarkCameraControl::Seeing()->place.position.z; };
  const auto aim = [&] { return duel.Parts().hand->aimLabel->ScreenPosition(); };
  // Multiplying by the direction lets the same limits serve both ways.
  for (const float way : {1, -1}) {  // up and to the right, and back
    const Vec2 start = aim();
    // The y axis of a stick points down, so a negative value aims up. The aim moves first, and
    // only once it has reached the edge does the lane scroll.
    pad.axes = {way / 2, -way}, duel.Run(0.3);
    EXPECT_GT((aim().x - start.x) * way, 20);
    EXPECT_GT((aim().y - start.y) * way, 40);
    const float before = lane();
    duel.Run(1.5);
    EXPECT_GT((lane() - before) * way, 3) << "at the edge, it scrolls the lane";
  }
  press(PadButton::RightShoulder);
  EXPECT_TRUE(duel.Card(0).isPlaying);
  press(PadButton::West);
  EXPECT_TRUE(duel.Parts().spawnButtons[0]->portraitDarken->object.Active());
  // Chooses a card again, so that the aim is visible when the battle is removed.
  press(PadButton::Up);
  EXPECT_TRUE(duel.Parts().hand->aimLabel->Active());
  GameplayUI::Now()->OnContextRemoved();
  EXPECT_FALSE(duel.Parts().hand->aimLabel->Active()) << "or the next battle would begin with it";
}

TEST(GamePad, ScrollsAsFastAsItsStickIsPushed) {
  Duel duel;
  const auto scrolled = [&](float x, float y) {
    TolvarkCameraControl& eye = *TolvarkCameraControl::Seeing();
    // Starts each measurement from the same place, with the camera at rest.
    eye.SetChaseObjectPosition({}), duel.Run(3);
    const float before = eye.place.position.z;
    duel.engine.Use<Pads>().pads[0].axes = {x, -y}, duel.Run(1);
    // Lets go and waits, so that the way it still glides is included.
    duel.engine.Use<Pads>().pads[0].axes = {}, duel.Run(2);
    return eye.place.position.z - before;
  };
  const float most = scrolled(0, 1);
  EXPECT_GT(most, 10);
  // The speed follows the push, within limits: if a full push scrolls 16, this one has to scroll
  // back between 6 and 10.
  EXPECT_NEAR(scrolled(0, -0.6f), -most / 2, most / 8);
  EXPECT_NEAR(scrolled(0.9f, 0.2f), 0, 0.1f) << "sideways";
}

TEST(GamePad, AimsAtTheLaneInAnyWindow) {
  for (const Vec2 size : {Vec2{720, 1280}, {1280, 720}}) {
    Duel duel;
    duel.engine.interface.screen.size = size;
    Pads& pads = duel.engine.Use<Pads>();
    pads.Report(0, PadButton::Left, true), duel.Frame();
    // Distance from the middle, in heights of the window, so that the same numbers hold for an
    // upright and a wide one.
    const auto aim = [&] { return (duel.Parts().hand->aimLabel->ScreenPosition().x - size.x / 2) / size.y; };
    pads.pads[0].axes = {1}, duel.Run(0.3);
    EXPECT_NEAR(aim(), 0.12f, 0.02f) << size.x;
    duel.Run(2);
    // The aim stops there: 320 of the 360 pixels to the side of an upright window, 180 of 640 in a
    // wide one.
    EXPECT_NEAR(aim(), 0.25f, 0.03f) << size.x;
  }
}

// The same button plays cards, and may be pressed once too often.
TEST(GamePad, DoesNotSpendTheRuneWithACard) {
  Duel duel([](PlayerProfile& player) { player.ActiveDeck.RuneId = RuneId::Reinforce; });
  // A castle falling during the wait would end the battle before the rune can be played.
  duel.ProtectCastles();
  duel.SkipTo(duel.Battle().ruleset->MatchRuleset.StartRunePlayableTime / 1000 + 0.2);
  duel.SetMana(10000);
  const auto press = [&](PadButton button) { duel.engine.Use<Pads>().Report(0, button, true), duel.Run(0.2); };
  // Lets a second pass before it looks, since the simulation plays the rune later than the button
  // is pressed.
  const auto runeIsSpent = [&] { return duel.Run(1), duel.Battle().runeFactory->runePlayed[0]; };
  press(PadButton::Left);
  // The first press plays the chosen card. The other two come too soon and must not reach the
  // rune.
  for (int i = 0; i < 3; ++i) press(PadButton::RightShoulder);
  EXPECT_TRUE(duel.Card(0).isPlaying);
  EXPECT_FALSE(runeIsSpent());
  duel.SetMana(10000);
  // With no card chosen and some time gone by, the same button now does play the rune.
  press(PadButton::RightShoulder);
  EXPECT_TRUE(runeIsSpent());
}

TEST(TroopButton, SendsATroopOnlyIfThereIsEnoughMana) {
  Duel duel;
  SpawnUnitButton& button = *duel.Parts().spawnButtons[0];
  const auto units = [&] { return duel.Battle().unitTracker->activePlayerUnits[0].size(); };
  const size_t before = units();
  duel.SetMana(0);
  duel.Tap(button);
  duel.Run(2);
  EXPECT_EQ(units(), before);
  duel.SetMana(10000);
  duel.Tap(button);
  // The portrait darkens at the tap and is light again once the troop has been sent.
  EXPECT_TRUE(button.portraitDarken->object.Active());
  bool flashed = false;
  // The flash is short, so it is looked for in steps of 0.05 over two seconds instead of once at
  // the end.
  for (int i = 0; i < 40; ++i) duel.Run(0.05), flashed |= duel.Sees(*button.successFlash);
  EXPECT_TRUE(flashed);
  EXPECT_GT(units(), before);
  EXPECT_FALSE(button.portraitDarken->object.Active());
}

TEST(TroopButton, CanBeEmpty) {
  Duel duel([](PlayerProfile& player) { player.ActiveDeck.TroopCards[1] = {}; });
  // ASSERT, since without a seat of one's own the taps below would prove nothing.
  ASSERT_TRUE(GameplayUI::Now()->OwnSeat());
  duel.SetMana(10000);
  // Tapping the empty slot must do no harm: the button after it still has to work.
  duel.Tap(*duel.Parts().spawnButtons[1]);
  duel.Tap(*duel.Parts().spawnButtons[2]);
  EXPECT_TRUE(duel.Parts().spawnButtons[2]->portraitDarken->object.Active());
}

}  // namespace
