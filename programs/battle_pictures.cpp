// Plays a battle against a trainer off screen, and saves a picture of every state of the battle screen.
#include <cstdio>
#include <stdexcept>

#include "app/game_master.h"
#include "app/player_model_coordinator.h"
#include "app/screens.h"
#include "battle/coordinators/trainer_game_coordinator.h"
#include "battle/simulation/cards/rune_factory.h"
#include "battle/simulation/context/mana_manager.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/runes.h"
#include "core/command_line.h"
#include "engine/window/driver.h"
#include "engine/window/in_picture.h"
#include "programs/skarnfall/client.h"
#include "replies/reward_payloads.h"
#include "ui/battle/building_state_ui.h"
#include "ui/battle/end_game_ui.h"
#include "ui/battle/exit_controls.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/kingdom_benefit_ui.h"
#include "ui/battle/opponent_plays.h"
#include "ui/battle/rune_activation_ui.h"

namespace {

struct Show : Driver {
  Show(const std::string& folder, Vec2 size) : Driver(size), folder(folder) { PrepareSkarnfall(client, ""); }
  std::string folder;
  void Save(const std::string& name) {
    // Three steps of zero seconds let the client update before the picture is taken, without
    // moving the script's time on.
    for (int i = 0; i < 3; ++i) client.Step(0);
    WriteResult(folder + "/" + name + ".png", WritePng(Picture()));
    std::printf("%s: %s\n", name.c_str(), InPicture(client.engine).c_str());
  }
  GameSimulationContext& Battle() { return *GameCoordinator::Now()->Context(); }
  // Runs the battle up to this time without drawing.
  void SkipTo(double second) {
    // Counts 20 simulation frames a second from the start of the battle, so SkipTo(32) stops at
    // frame 640, and a time already passed skips nothing. The loop also ends with the battle, as
    // the frame might then never be reached.
    while (Battle().gameRunning && Battle().lockstepSimulation->SimulationFrame() < int64_t(second * 20))
      client.engine.Frame(0.1);
    Run(0.2);
  }
  void SetMana(int milli) {
    ManaManager& mana = *Battle().manaManager;
    // Spends what player 0 has, cut to a whole number, before adding the new amount. That amount
    // is in thousandths: 7400 adds 7.4 mana.
    mana.SpendMana(0, int(mana.playerMana(0)));
    mana.AddMilliMana(0, milli);
    Run(0.3);
  }
  void WatchReplay(BattleLog log) {
    // Changes only this function's copy of the log. At 20 frames a second, 4000 frames are 200
    // seconds.
    log.lastSimulationFrame = 4000;
    GameMaster::Now()->OnReplayLogDownloaded(log, 0);
    const auto runs = [] {
      const GameCoordinator* replay = GameCoordinator::Now();
      return replay && replay->Context() && replay->Context()->gameRunning;
    };
    WaitFor(runs, 20);
    SkipTo(32);
  }
  // Turns the centre of the widget's own area into a point on the screen, where the tap goes.
  void TapOn(const Widget& widget) { Tap(widget.rect.ToScreen() * widget.rect.Area().Center()); }
  Vec2 Size() { return client.engine.interface.screen.size; }
};

// Runs one fixed script: menu, battle, end screens, rewards, and a replay of the same battle. Each
// step starts from the screen that the one before has left, so a step that is moved or given
// another length changes the pictures after it. Without a menu or a battle screen the script
// throws; the later waits just go on when their time is up.
void Play(Show& show) {
  if (!show.WaitFor([] { return IMainMenu::Now() && GameMaster::Now()->ReadyToJoinBattle(); }, 10))
    throw std::runtime_error("the menu has not appeared");
  show.Run(0.5);
  Session::Now()->selectedRuneId = RuneId::Reinforce;
  GameMaster::Now()->PlayTrainer(0);
  show.Save("loading");
  if (!show.WaitFor([] { return GameplayUI::Now() && GameplayUI::Now()->OwnSeat(); }, 10))
    throw std::runtime_error("the battle has not begun");
  show.WaitFor([&] { return show.Battle().redCastleUnit != nullptr; }, 10);
  PlayerProfile& rival = show.Battle().playerProfiles[1];
  rival.ClanName = "Order of the Last Lantern", rival.ClanIcon = rival.ClanBorder = 3, rival.CountryCode = "DK";
  // Comes after the change to the opponent's profile, so that the buildings are bound to the new
  // clan and country.
  GameplayUI::Now()->parts.buildings->Bind(GameplayUI::Now()->OwnSeat());
  show.Run(0.8), show.Save("gates-closed");
  show.Run(1.6), show.Save("gates-count");
  show.WaitFor([&] { return show.Battle().gameRunning; }, 10);
  show.Run(1), show.Save("start");
  // Keeps all buildings standing until the end screens are due.
  for (battle::Unit* building :
       {show.Battle().redCastleUnit, show.Battle().blueCastleUnit, show.Battle().redForeTowerUnit,
        show.Battle().redBackTowerUnit, show.Battle().blueForeTowerUnit, show.Battle().blueBackTowerUnit})
    building->unitLife->SetDeathImmune();
  const Vec2 size = show.Size();
  show.SetMana(600), show.Save("little-mana");
  show.Tap("Card 1"), show.Run(0.4), show.Save("card-chosen");
  show.Tap(Vec2{size.x * 0.5f, size.y * 0.5f}), show.Run(0.4), show.Save("too-dear");
  show.Tap("Card 1"), show.Run(1);
  show.SetMana(7400), show.Save("ready");
  // Drags three cards in turn onto the field. The first two are carried back and released over the
  // tray, so they stay in the hand for the next steps; the third is released over the field, which
  // ends the loop.
  for (int card = 0; card < 3; ++card) {
    const Vec2 from = show.Place("Card " + std::to_string(card));
    show.Press(from);
    // Moves in 20 steps of a sixtieth of a second, a third of a second in all. On a screen of 720
    // by 1280 the drag ends at 324, 704.
    for (int i = 1; i <= 20; ++i)
      show.client.engine.interface.pointer.Move(Mix(from, Vec2{size.x * 0.45f, size.y * 0.55f}, float(i) / 20)),
          show.Run(1.0 / 60);
    show.Run(0.3), show.Save("drag-" + std::to_string(card));
    if (card == 2) {
      show.Release({size.x * 0.45f, size.y * 0.55f});
      show.Run(0.1), show.Save("sent");
      show.Run(0.3), show.Save("sent-later");
      show.Run(1.5), show.Save("played");
      break;
    }
    for (int i = 1; i <= 10; ++i)
      show.client.engine.interface.pointer.Move(
          Mix(Vec2{size.x * 0.45f, size.y * 0.55f}, show.Place("Tray"), float(i) / 10)),
          show.Run(1.0 / 60);
    if (card == 0) show.Run(0.2), show.Save("put-back");
    show.Release(show.Place("Tray")), show.Run(0.4);
  }
  show.Tap("Troop 1"), show.Run(0.1), show.Save("troop-sent");
  show.Tap("Show emotes"), show.Run(0.4), show.Save("emotes");
  show.Tap("Emote 1"), show.Run(0.2), show.Tap("Show emotes"), show.Run(0.3), show.Tap("Emote 4"), show.Run(0.2);
  GameplayUI::Now()->ShowEmote(false, 10), show.Run(0.5), show.Save("bubbles");
  // Calls the handler directly, without a real loss of connection. ClearText takes the message
  // away again once the kingdom picture is saved.
  GameplayUI::Now()->parts.connection->OnOpponentDisconnect();
  show.TapOn(*GameplayUI::Now()->parts.kingdomBenefits[1]), show.Run(0.5), show.Save("kingdom");
  GameplayUI::Now()->parts.connection->ClearText();
  show.SkipTo(30), show.SetMana(8000), show.Save("rune-ready");
  show.SkipTo(39), show.Save("kingdom-ends");
  GameplayUI::Now()->CastleDamaged(0), show.Run(0.2), show.Save("castle-hit");
  show.SetMana(10000), show.Run(0.5), show.Save("full");
  const MatchRuleset& rules = show.Battle().ruleset->MatchRuleset;
  // The rules give times in thousandths of a second, and SkipTo takes seconds. The pictures below
  // are set 8 seconds before this limit, then 0.8 and 12 seconds after it.
  const int limit = rules.TimeLimit / 1000;
  show.SkipTo(rules.EndGameStartTime / 1000 + 0.5), show.Save("last-minute");
  show.SkipTo(limit - 8), show.Save("last-seconds");
  show.TapOn(*GameplayUI::Now()->parts.runes[1]), show.Run(0.5), show.Save("rune-open");
  show.TapOn(*GameplayUI::Now()->parts.runes[1]->useButton), show.Run(1), show.Save("rune-strikes");
  show.Run(2), show.TapOn(*GameplayUI::Now()->parts.runes[1]), show.Run(0.5), show.Save("rune-active");
  show.SkipTo(limit + 0.8), show.Save("overtime");
  show.SkipTo(limit + 12), show.Save("rune-used");
  // Copies the log while the trainer's battle is still the current one, for the replay at the end.
  // The cast is not checked: it relies on PlayTrainer having started this battle.
  const BattleLog log = static_cast<TrainerGameCoordinator*>(IGameCoordinator::Now())->GetBattleLog();
  PlayerBattleRewardPayload reward;
  reward.VictoryPoints = 28, reward.GoldAward = 120, reward.DestructionPoints = 3,
  reward.Chest = ChestSlot{.Rarity = 2};
  // Shows an end screen without waiting for the battle to end that way. The winner is put back
  // afterwards; the destruction points are not, as each call sets them anew. A draw passes won as
  // false and so gets 1 and 2 points, like a defeat. The reward is captured by reference, so each
  // call shows what was last assigned to it.
  const auto end = [&](const char* name, bool won, WinningPlayer winner) {
    GameSimulationContext& battle = show.Battle();
    battle.playerDestructionPoints = {won ? 3 : 1, won ? 1 : 2};
    const WinningPlayer before = std::exchange(battle.winner, winner);
    GameplayUI::Now()->parts.inGame->SetActive(false);
    GameplayUI::Now()->EndGame(battle, won, 185, reward);
    show.Run(0.6), show.Save(std::string(name) + "-begins");
    show.Run(9), show.Save(name);
    battle.winner = before;
  };
  end("victory", true, WinningPlayer::Player0);
  // Emptying the reward first removes the chest left from the victory.
  reward = {}, reward.VictoryPoints = -12, reward.DestructionPoints = 1, reward.GoldAward = 40;
  end("defeat", false, WinningPlayer::Player1);
  reward = {};
  end("draw", false, WinningPlayer::Draw);
  reward.VictoryPoints = 28, reward.GoldAward = 120, reward.DestructionPoints = 3,
  reward.Chest = ChestSlot{.Rarity = 2};
  // Brings the victory screen back, as the next steps leave from it with "Continue". This saves
  // both victory pictures again under the same names.
  end("victory", true, WinningPlayer::Player0);
  show.Tap("Continue"), show.Run(0.45), show.Save("rewards-leave");
  show.WaitFor([] { return GameMaster::Now()->ReadyToJoinBattle(); }, 5);
  show.Run(0.6), show.Save("rewards-arrive");
  show.Run(3), show.Save("menu");
  ReplayControlUI& controls = *GameplayUI::Now()->parts.replayControls;
  show.WatchReplay(log), controls.menu->Open(), show.Run(0.5), show.Save("replay");
  controls.ChangeViewpointPlayer(), show.Run(0.5), show.Save("replay-other-side");
  // Breaks the replay off on purpose. The list of errors is cleared afterwards, since an entry in
  // it makes the program return 1.
  show.Battle().simulationManager->BadState("Player 1 has no card 93");
  show.errors.clear();
  show.Run(9), show.Save("broken-off");
}

}  // namespace

int main(int count, char** values) {
  const CommandLine words(
      count, values,
      "battle_pictures [FOLDER] [--size 720x1280]\n\n"
      "Plays a battle off screen, saves a picture of every state of the battle screen, and says what\n"
      "is in it.\n");
  words.LimitOthers(1);
  Show show(words.others.empty() ? "." : words.others[0], words.Pair("--size", Vec2{720, 1280}, PictureSides));
  try {
    Play(show);
  } catch (const std::exception& problem) {
    // An exception joins the errors gathered during the run, so both are printed and both set the
    // exit code.
    show.errors.emplace_back(problem.what());
  }
  for (const std::string& error : show.errors) std::printf("error: %s\n", error.c_str());
  return show.errors.empty() ? 0 : 1;
}
