/*
 * Stages a battle between two people who share one screen, each with one half. BuildTwoPlayers
 * creates the coordinator, the battle view, the input manager and a battle screen per player.
 * Before the first frame, TwoPlayers draws both profiles, hands out the cameras and starts the
 * battle. From then on each LocalPlayer feeds the input of its player into the steering of that
 * player's screen and applies the test shortcuts directly to the simulation.
 */
#include "devtools/two_players.h"

#include <algorithm>

#include "app/loading_ui.h"
#include "app/parts/victory_reward_ui.h"
#include "battle/coordinators/local_game_coordinator.h"
#include "battle/presentation/battle_view.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/camera/minimap_camera.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/presentation/kingdoms/lane_map.h"
#include "battle/session/drawn_players.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/runes.h"
#include "devtools/game_input_manager.h"
#include "session/session.h"
#include "ui/battle/emote_ui.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"
#include "ui/battle/rune_activation_ui.h"
#include "ui/battle/spawn_unit_button.h"
#include "ui/battle/steering.h"

namespace {

// Indexed by player, so the two sides fight with different runes.
constexpr int Runes[] = {RuneId::Reinforce, RuneId::Overgrowth};

// Half of the screen, as fractions.
Box Half(int player) { return {{0.5f * float(player), 0}, {0.5f * float(player + 1), 1}}; }

// Shows the key that plays an element. Hidden if the player has a game pad, for which the battle screen has its own
// icons.
class KeyHint final : public Widget {
 public:
  InputKey key = {};
  int player = 0;
  Ref<Label> label;
  Ref<Fade> fade;

 private:
  // Name and visibility are looked up in each frame, because a pad can be assigned to the player
  // in the middle of a battle.
  void EachFrame() override {
    const GameInputManager& input = *GameInputManager::Now();
    fade->alpha = input.HasPad(player) ? 0 : 1;
    label->SetText(input.NameOf(key, player));
    if (input.GetKey(key, player)) label->color = kit::tint::Gain;  // shows that the key was recognised
    if (input.GetKeyUp(key, player)) label->color = kit::tint::Gold;
  }
};

// Shows whether the player uses the keyboard or a game pad.
class InputIcon final : public Widget {
 public:
  int player = 0;
  Ref<Image> picture;

 private:
  void EachFrame() override {
    picture->picture = kit::Token(GameInputManager::Now()->HasPad(player) ? "Game pad" : "Keyboard");
  }
};

// The width is chosen once, from the name at creation: "Q" gets 34 and "Enter" gets 64. The text
// itself is left empty here and filled in by KeyHint.
void AddKeyHint(Rect& thing, const Anchor& corner, InputKey key, int player) {
  thing.Make([&](Site at) {
    const float width = GameInputManager::Now()->NameOf(key, player).size() > 1 ? 64 : 34;
    auto plate = kit::AddPlate(at, kit::OnCorner(corner, {width, 32}), kit::Flat(kit::tint::Ink, 10));
    const Ref<KeyHint> hint = plate.AddComponent<KeyHint>();
    hint->key = key, hint->player = player;
    hint->fade = plate.AddComponent<Fade>(1.0f, false);
    hint->label = kit::AddText(plate, kit::All(3), "", kit::Title(21, kit::tint::Gold));
  });
}

// Applies a player's input to that player's battle screen.
class LocalPlayer final : public Component {
 public:
  int player = 0;
  Ref<GameplayUI> screen;

 private:
  // Connects the steering to ReadInput and labels the buttons. It needs player and screen, which
  // BuildTwoPlayers sets right after adding the component.
  void BeforeFirstFrame() override {
    GameplayUI::Parts& parts = screen->parts;
    parts.steering->readInput = [this] { return ReadInput(); };
    for (int i = 0; i < int(parts.spawnButtons.size()); ++i)
      AddKeyHint(parts.spawnButtons[size_t(i)]->rect, Anchor::TopLeft, Nth(InputKey::SpawnUnit1, i), player);
    for (int i = 0; i < int(parts.hand->cards.size()); ++i)
      AddKeyHint(parts.hand->cards[size_t(i)]->rect, Anchor::Top, Nth(InputKey::SelectCard1, i), player);
    AddKeyHint(*parts.runes[1]->contentRoot, Anchor::Top, InputKey::PlayCard, player);
    parts.inGame->Make([this](Site at) {
      const auto name = [this](InputKey key) { return GameInputManager::Now()->NameOf(key, player); };
      std::string keys;
      // MoveCameraUp stands for all four directions, since NameOf gives one name for the whole
      // group, such as "Arrows" or "Stick". The text is put together once, unlike the icon below
      // it, which follows a change of pad.
      for (const auto& [key, does] : {std::pair(InputKey::MoveCameraUp, "aim"),
                                      {InputKey::PlayCard, "play"},
                                      {InputKey::CancelCardActivation, "cancel"},
                                      {InputKey::FullManaCheat, "full mana"},
                                      {InputKey::MulliganHandCheat, "new hand"},
                                      {InputKey::IncreaseUnitDamageCheat, "damage x2"},
                                      {InputKey::IncreaseGameSpeedCheat, "speed"},
                                      {InputKey::EndGameCheat, "win"}})
        keys += name(key) + "  " + does + "\n";
      auto legend = kit::AddPlate(at, {.anchor = Anchor::TopLeft, .size = {122, 170}, .position = {4, -284}},
                                  kit::Flat(kit::tint::Ink.WithAlpha(0.5f), 8));
      kit::AddText(legend, kit::All(6), keys, kit::Lines(kit::Left(kit::Words(14))));
      auto icon = kit::AddPicture(legend, kit::OnCorner(Anchor::BottomRight, {48, 48}, {-28, 26}), {});
      const Ref<InputIcon> input = icon.AddComponent<InputIcon>();
      input->player = player, input->picture = icon;
    });
  }

  void EachFrame() override {
    // The shortcuts reach into the simulation, so they wait until the screen has a seat and the
    // game is running.
    if (screen->OwnSeat() && screen->OwnSeat().context->gameRunning) Cheat();
  }

  // Collects the input of one frame for the steering. Troops, cards and the two actions count just
  // in the frame of the press, while the direction lasts as long as it is held.
  Steering::Input ReadInput() const {
    const GameInputManager& input = *GameInputManager::Now();
    const auto way = [&](InputKey more, InputKey less) {
      // Opposite directions are subtracted, which gives a range from -1 to 1: 1 to the right and
      // 0.25 to the left make 0.75, and two held keys cancel out.
      return input.GetAxis(more, player) - input.GetAxis(less, player);
    };
    // Gives the lowest index pressed in this frame, or -1 for none. If two troop keys go down
    // together, the later slot is ignored.
    const auto oneOf = [&](InputKey first, int count) {
      for (int i = 0; i < count; ++i)
        if (Down(Nth(first, i))) return i;
      return -1;
    };
    return {.troop = oneOf(InputKey::SpawnUnit1, GameConstants::unitsInDeck),
            .card = oneOf(InputKey::SelectCard1, GameConstants::cardsInHand),
            .way = {way(InputKey::MoveCameraRight, InputKey::MoveCameraLeft),
                    way(InputKey::MoveCameraUp, InputKey::MoveCameraDown)},
            .plays = Down(InputKey::PlayCard),
            .putsBack = Down(InputKey::CancelCardActivation),
            .byPad = input.HasPad(player)};
  }

  // Shortcuts for testing: full mana and faster battles.
  void Cheat() {
    // Mana is added in thousandths, so 10000 is 10 mana. Speeds is the highest clock scale.
    constexpr int AllMana = 10000, Speeds = 4;
    GameSimulationContext& battle = *screen->OwnSeat().context;
    if (Down(InputKey::FullManaCheat)) battle.manaManager->AddMilliMana(player, AllMana);
    if (Down(InputKey::MulliganHandCheat))
      for (int i = 0; i < GameConstants::cardsInHand; ++i) {
        // The discard animation of a slot starts before the dealer is told that its card was
        // played. Going through the dealer directly means that no spell is cast.
        screen->parts.hand->cards[size_t(i)]->StartCardDiscardingAnimation();
        battle.deckDealer->CardWasPlayed(player, battle.deckDealer->GetCardInSlot(player, i));
      }
    // Doubles the stats in place, so the effect builds up: 100 becomes 200 and, at the next press,
    // 400. Troops whose unit has no damage stat are skipped.
    if (Down(InputKey::IncreaseUnitDamageCheat))
      for (const PublicCard& card : battle.playerProfiles[size_t(player)].ActiveDeck.TroopCards)
        if (auto* hits = battle.unitFactory->GetUnitStats(battle.ruleset->GetCardRule(card.CardId)->SpawnsUnit, player)
                             .damageStat)
          for (int64_t* damage : {&hits->damage, &hits->damageVsBuilding, &hits->damageVsTitan}) *damage *= 2;
    if (Down(InputKey::IncreaseGameSpeedCheat))
      engine.clock.scale = engine.clock.scale < Speeds ? engine.clock.scale * 2 : 1;
    if (Down(InputKey::EndGameCheat)) {
      // The castle that falls is the opponent's: player 0 destroys castle 1. This is reported
      // before the simulation is ended as a completed game.
      battle.CastleDestroyed(1 - player);
      battle.EndGameSimulation(BattleCompletedReason::GameComplete);
    }
  }

  // Relies on the keys of a group following each other in InputKey: the third after SelectCard1,
  // at index 2, is SelectCard3. A new key must not be put between them.
  static InputKey Nth(InputKey first, int index) { return InputKey(int(first) + index); }
  bool Down(InputKey key) const { return GameInputManager::Now()->GetKeyDown(key, player); }
};

// Prepares both sides once before the first frame, and afterwards keeps markers, castles, light
// and shadows fit for two views.
class TwoPlayers final : public Component {
 public:
  Ref<LocalGameCoordinator> battle;

 private:
  void BeforeFirstFrame() override {
    const Session& session = *Session::Now();
    core::Random random;
    // The speed shortcut changes the clock of the engine, so a new battle sets it back to normal.
    engine.clock.scale = 1;
    IBattleView::Now()->LookFrom(0);
    for (int player : {0, 1}) {
      LocalGameCoordinator::Side& side = battle->sides[size_t(player)];
      side.profile = DrawPlayer(*session.battleRuleset, random, random.Whole(0, art::KingdomCount), 5,
                                player == 0 ? "Left" : "Right");
      side.profile.ActiveDeck.RuneId = Runes[player];
      // Both camera rigs must exist by now, as they are looked up by player index without a check.
      TolvarkCameraControl& rig = *TolvarkCameraControl::tolvarkCameras[size_t(player)];
      rig.AssignPlayerIndex(player);
      rig.gameplayUI = side.screen;
      rig.theCamera->part = Half(player);
      // The position is a fraction of the player's half, so both small maps sit at the same spot
      // within their halves.
      engine.scenes.Active().Make(BuildMinimapCamera, player, Half(player).At({0.006f, 0.27f}), 0.34f);
      side.camera = rig.theCamera;
    }
    // Needs both profiles, so it has to follow the loop.
    LoadingUI::Now()->DisplayOpponent({battle->sides[0].profile, battle->sides[1].profile}, 0);
    // Comes last, when both sides have their profile, screen and camera.
    battle->StartBattle();
  }

  // Each half shows only its player's markers, and that player's castle from behind.
  void EachFrame() override {
    for (const int player : {0, 1}) {
      // The kingdom or its castle may not be there yet, so both are checked in each frame.
      if (const auto* land = KingdomAssetTracker::Of(player); land && land->castle) land->castle->SeenFrom(player);
      // The unchecked cast holds because BuildTwoPlayers gives each side a GameplayUI.
      const auto& screen = static_cast<const GameplayUI&>(*battle->sides[size_t(player)].screen);
      // Goes through the markers in each frame, so those that are added later get the layer of
      // their player too.
      if (const Ref<FieldMarks>& marks = screen.parts.hand->marks)
        for (const Ref<Drawn>& mark : marks->object.FindAllBelow<Drawn>())
          mark->layer = engine.Use<World>().LayerNamed(TolvarkCameraControl::OwnLayer(player));
    }
  }

  // Both players can look anywhere, so the whole lane needs light and shadows.
  void EachFrameLate() override {
    // The light pool gets a radius of 3 * 75 = 225 around the origin, and the shadows reach 75
    // from there.
    constexpr float LaneEnd = 75;
    World& world = engine.Use<World>();
    world.light.pool = {}, world.light.poolRadius = 3 * LaneEnd;
    world.shadowMiddle = {}, world.shadowReach.y = LaneEnd;
  }
};

}  // namespace

// Puts the scene together without starting the battle; TwoPlayers does that before its first
// frame, when the screens set below are in place.
void BuildTwoPlayers(Site scene) {
  const Ref<LocalGameCoordinator> battle = scene.AddComponent<LocalGameCoordinator>();
  battle->kingdomLoader = scene.AddComponent<KingdomLoader>();
  battle->sceneName = TwoPlayersScene;
  BuildBattleView(scene)->laneMap->object.SetActive(false);  // each player has a small map instead
  // KeyHint, InputIcon and LocalPlayer all reach this through Now(), so it must exist before they
  // run.
  scene.AddComponent<GameInputManager>();
  scene.AddComponent<TwoPlayers>()->battle = battle;
  for (const int player : {0, 1}) {
    // Casting to a reference throws if the built screen is of another type, so a wrong screen
    // shows up here and not later.
    const Ref<GameplayUI> screen(dynamic_cast<GameplayUI&>(*scene->Make(BuildGameplayUI)));
    // The canvas above each of these two widgets is limited to the player's half. Without this, a
    // screen would spread over both halves.
    for (const Widget* seen :
         {static_cast<Widget*>(screen.Get()), static_cast<Widget*>(screen->parts.victoryReward.Get())})
      seen->object.FindAbove<Canvas>()->part = Half(player);
    const Ref<LocalPlayer> local = scene.AddComponent<LocalPlayer>();
    local->player = player, local->screen = screen;
    battle->sides[size_t(player)].screen = screen;
  }
}
