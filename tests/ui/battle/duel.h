// A battle against a trainer with the whole battle screen, off screen and on a clock driven by the test.
#pragma once

#include "battle/coordinators/trainer_game_coordinator.h"
#include "battle/presentation/battle_view.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "engine/ui/label.h"
#include "tests/app/offline_client.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"

// Members of the battle are reached through the small accessors below, which look them up anew at
// each call. Time passes only through Frame and Run, or through helpers that call them.
struct Duel : OfflineClient {
  Ref<TrainerGameCoordinator> battle;

  // The order matters: the factory needs its builder before it makes the interface, and the fight
  // and its kind are set before the battle scene is made.
  explicit Duel(const std::function<void(PlayerProfile&)>& change = {}, bool hasLands = false) {
    if (hasLands) AddBattleGrounds(engine);
    engine.Use<UIFactory>().gameplayUI = BuildGameplayUI;
    engine.Use<UIFactory>().FactoryGameUI();  // in the menu's scene, which stays loaded
    PlayerProfile player = Session().GetPlayerProfile();
    // Alters a copy of the profile, which must happen before the fight is set up from it.
    if (change) change(player);
    TrainerGameCoordinator::SetupTrainerFight(player, 0);
    Session().battle.kind = BattleKind::Trainer;
    Object& scene = engine.scenes.Open("Battle");
    engine.scenes.SetActive(scene);
    battle = scene.Make([hasLands](Site at) {
      BuildBattleView(at);
      const Ref<TrainerGameCoordinator> made = at.AddComponent<TrainerGameCoordinator>();
      if (hasLands) made->kingdomLoader = at.AddComponent<KingdomLoader>();
      return made;
    });
    Run(6);  // until the gates are open
  }
  GameplayUI::Parts& Parts() { return GameplayUI::Now()->parts; }
  GameSimulationContext& Battle() { return *battle->Context(); }
  CardUI& Card(size_t index) { return *Parts().hand->cards[index]; }

  // Takes thousandths, so 10000 is 10 mana. Whole points are spent first, then the difference to
  // the remaining fraction is added: from 3400 to 500, it spends 3 and adds 500 - 400 = 100. The
  // difference may be negative.
  void SetMana(int milli) {
    ManaManager& mana = *Battle().manaManager;
    mana.SpendMana(0, int(mana.playerMana(0)));
    mana.AddMilliMana(0, milli - int(mana.currentPlayerMilliMana(0)));
    Frame();
  }
  // Unless the battle ends before that.
  void SkipTo(double second) {
    while (Battle().gameRunning && Seconds() < second) Run(0.05);
  }
  // The simulation has 20 frames a second, so frame 100 is second 5.
  double Seconds() { return double(Battle().lockstepSimulation->SimulationFrame()) / 20; }
  // For tests that wait long enough for a castle to fall, which would end the battle.
  void ProtectCastles() {
    for (battle::Unit* castle : {Battle().redCastleUnit, Battle().blueCastleUnit}) castle->unitLife->SetDeathImmune();
  }

  // ---- What the player sees of a part of the screen: what was drawn there last
  void ForEachDrawn(const Rect& part, const std::function<void(const DrawItem&)>& visit) {
    // Applies to the product of both alphas: 0.5 * 0.5 = 0.25 counts as unseen.
    constexpr float Visible = 0.3f;
    for (const Canvas* canvas : engine.interface.Canvases())
      for (const DrawItem& item : canvas->Drawn())
        if (item.alpha * (item.still ? item.still->alpha : 1) > Visible && item.widget->rect.IsBelow(part)) visit(item);
  }
  bool Sees(const Rect& part) {
    bool seen = false;
    ForEachDrawn(part, [&](const DrawItem& item) { seen |= item.label || (item.image && item.image->color.a > 0); });
    return seen;
  }
  // Joins the texts in the order they were drawn, with a space between them, and leaves out empty
  // ones.
  std::string Reads(const Rect& part) {
    std::string text;
    ForEachDrawn(part, [&](const DrawItem& item) {
      if (item.label && !item.label->Text().empty()) text += (text.empty() ? "" : " ") + item.label->Text();
    });
    return text;
  }
  bool Sees(const Widget& part) { return Sees(part.rect); }
  std::string Reads(const Widget& part) { return Reads(part.rect); }

  Vec2 MiddleOf(const Widget& widget) { return widget.rect.ToScreen() * widget.rect.Area().Center(); }
  void Tap(Vec2 at) {
    // Press and release each get a frame of their own, so that the interface sees the finger down
    // before it is lifted.
    engine.interface.pointer.Press(at), Frame();
    engine.interface.pointer.Release(at), Frame();
  }
  void Tap(const Widget& widget) { Tap(MiddleOf(widget)); }
  // A drag only starts after a few pixels.
  void Drag(Vec2 from, Vec2 to, double seconds) {
    Pointer& pointer = engine.interface.pointer;
    pointer.Press(from), Frame();
    // Sixty moves for each second, at least one. The last has a share of 1 and ends exactly at the
    // target, so the release adds no movement.
    const int steps = std::max(1, int(seconds * 60));
    for (int i = 1; i <= steps; ++i) pointer.Move(Mix(from, to, float(i) / float(steps))), Frame();
    pointer.Release(to), Frame();
  }
};
