/*
 * Runs battles of bots, a battle against one bot or a crowd that is kept full, in a window or off
 * screen for pictures, sound and timing. The command line or a Prepare function fills Options, and
 * OpenBattle registers a scene that makes a new BotBattle whenever it is loaded. The options are
 * shared between these battles, so a key can change them and reload the scene to apply them. A
 * battle is set up completely before the kingdoms load; after that, EachFrame passes on the
 * commands turn by turn. Off screen, time moves only through explicit calls of Frame and Step.
 */
#include "programs/workbench/watch_battle.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <sstream>

#include "app/game_ui.h"
#include "app/kingdom_loader.h"
#include "app/sound/audio_manager.h"
#include "art/kingdoms.h"
#include "art/skin/skin.h"
#include "art/sounds/sounds.h"
#include "battle/coordinators/game_coordinator.h"
#include "battle/presentation/battle_view.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/units/unit_visualizer.h"
#include "battle/session/battle_log.h"
#include "battle/session/bots/tolvark_bot.h"
#include "battle/session/drawn_players.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/units/unit_death.h"
#include "battle/simulation/units/unit_factory.h"
#include "catalogue/cards.h"
#include "catalogue/catalogue.h"
#include "catalogue/units.h"
#include "core/assets.h"
#include "core/command_line.h"
#include "core/files.h"
#include "core/format.h"
#include "devtools/debug_options.h"
#include "devtools/mock_gameplay_ui.h"
#include "devtools/mock_spell_visuals.h"
#include "engine/draw/particles.h"
#include "engine/object/scenes.h"
#include "engine/sound/recording.h"
#include "engine/sound/speaker.h"
#include "engine/text/typesetter.h"
#include "engine/ui/canvas.h"
#include "engine/ui/interface.h"
#include "engine/window/client.h"
#include "programs/workbench/unit_readout.h"
#include "session/session.h"
#include "shared_data/json.h"
#include "ui/kit/parts.h"

namespace {

constexpr const char* Usage =
    R"(workbench battle [--seed N] [--kingdoms 3,4] [--from 0|1] [--look Z] [--crowd N [--of Archer,Boar] [--spells]]
             [--calm] [--at SECONDS] [--cards Fireball,Hydra [--place X,Z]] [--plain-spells] [--fall] [--tell STATS]
             [--picture FILE [--count N] [--every SECONDS]] [--measure [--scroll]] [--size 720x1280]
             [--listen FILE [--seconds N] [--music NAME]]

Opens a window, except with --picture, --measure or --listen.
  --kingdoms      the numbers of both kingdoms, from 0 to 4
  --from          the player whose view is shown; --look moves the camera to this place along the lane
  --crowd         keeps this many units fighting; --of chooses their kinds, --spells adds a constant rain of spells
  --calm          no bots
  --at            seconds into the battle, before anything below happens
  --cards         both sides play these cards, whatever they cost; --place is seen from each side's own end of the lane
  --plain-spells  shows the area of each spell instead of its effect
  --fall          destroys player 1's castle
  --tell          writes values over each unit, such as unitLife-currentLife,numbers-attack-duration; N changes the format
  --picture       saves --count pictures side by side, taken at intervals of --every seconds
  --measure       measures the time that pictures take; --scroll moves the camera meanwhile
  --listen        records the sound as a WAV file, with this --music, and reports its loudness
)";

constexpr const char* Scene = "Battle";

constexpr const char* Crowd = "Swordsman,Archer,ShieldKnight,Sorcerer,Boar,Armadillo,Healer,Werewolf,Dragonling";

// crowd counts both sides together, and titans come on top of it. bodies must not be empty while
// crowd is above 0, because reinforcements are picked from it. play gives the side from to a
// person; interactive turns on the keys and lets one battle follow another.
struct Options {
  int seed = 1, from = 0, crowd = 0, titans = 0;
  int middle = 0;  // position of the crowd and its spells along the lane
  std::array<int, 2> kingdoms{3, 4};
  std::vector<int> bodies;  // unit ids of the crowd
  bool spells = false, calm = false, play = false, interactive = false;
  bool particles = true, plainSpells = false;  // plainSpells: shapes instead of effects
  std::vector<int> stats = {};                 // values shown above each unit
};

const char* OnOff(bool on) { return on ? "on" : "off"; }

class BotBattle final : public GameCoordinator {
 public:
  // Members are initialized in the order of their declaration: options is bound while of still
  // holds the object, then kept takes over the ownership. If kept were declared first, of would
  // already be empty here.
  explicit BotBattle(std::shared_ptr<Options> of) : options(*of), kept(std::move(of)) {}

  // Loads the same scene again, so leaving a battle begins the next one with the current options.
  void LeaveBattle() override { engine.scenes.LoadAlone(Scene); }
  void KingdomsLoaded() override {
    GameCoordinator::KingdomsLoaded();
    StartBattle();
  }

  // Plays the card for both sides, each as seen from its own end.
  void Play(int cardId, Vec2 place) {
    for (const int player : {0, 1}) {
      // Whole units become thousandths, and both axes are mirrored for player 1: {-4.5, 3} is
      // (-4500, 3000) for player 0 and (4500, -3000) for player 1.
      const float way = player == 0 ? 1000 : -1000;
      PlayAt(cardId, player, Vector2Fixed(int64_t(place.x * way), int64_t(place.y * way)));
    }
  }
  void DestroyBuilding(battle::Unit& building) { building.unitDeath->HandleDeath(building); }
  void PlayAt(int cardId, int player, Vector2Fixed at) {
    // Makes and plays the card directly, past the hand and the command queue. The id has to exist
    // in the rules, as the result of the search is used unchecked.
    Context()->cardFactory->AddCard(player, *rules.GetCardRule(cardId), 5).Play(*Context(), at);
  }

 private:
  void BeforeFirstFrame() override {
    // Some tools run without a session, and then there is nothing to tell.
    if (Session* session = Session::Now())
      session->battle.kind = options.play ? BattleKind::Trainer : BattleKind::Replay;
    std::string problem;
    if (!core::ReadInto(rules, core::ReadFile(core::AssetPath("rules/battle.json")).value_or(""), problem))
      throw std::runtime_error(problem);
    rules.FillOutRuleStats();
    // One generator draws both players in turn, so a seed always gives the same pair, and player 1
    // depends on what was drawn for player 0.
    core::Random random(uint64_t(options.seed));
    BattleLog log;
    log.gameSeed = uint32_t(options.seed);
    for (size_t i = 0; i < 2; ++i) log.header.players[i] = DrawPlayer(rules, random, options.kingdoms[i], 5, "");
    // If this fails there is no battle to set up, and EachFrame finds nothing to do.
    if (!BuildBattle({.ruleset = rules, .log = log, .networkMessenger = messenger, .blue = options.from})) return;
    GameSimulationContext& context = *Context();
    // The same queue that the forwarders of the bots and the person get. EachFrame empties it once
    // a turn.
    context.commandQueue = &queue;
    if (options.crowd > 0) {
      for (const int body : options.bodies) {
        // Registers what the crowd's units summon, for both sides and with the same values as in
        // spawn below. 0 means that a kind summons nothing.
        const int summoned = rules.GetUnitRule(body)->SpawnsUnit;
        for (int player = 0; player < 2 && summoned != 0; ++player)
          context.unitFactory->AddUnitStat(summoned, player, 4, 0);  // a phantom's grave looks for them
      }
    }
    for (int player = 0; player < 2 && !options.calm; ++player) {
      // The person takes the place of this side's bot.
      if (options.play && player == options.from) continue;
      // seed * 2 + player gives each bot its own sequence: seed 1 gives 2 and 3, seed 2 gives 4
      // and 5.
      auto* forwarder = context.Make<LocalCommandForwarder>(context, player, queue);
      auto* bot = context.Make<TolvarkBotImplementation>(context, *forwarder,
                                                         core::Random(uint64_t(options.seed * 2 + player)));
      // Wraps the simulation that is there already. With two bots, the second one's wrapper holds
      // the first one's, so both take part in every step.
      context.lockstepSimulation = context.Make<BotLockstepSimulation>(*context.lockstepSimulation, *bot);
    }
    ICommandForwarder* person =
        options.play ? context.Make<LocalCommandForwarder>(context, options.from, queue) : nullptr;
    // Someone who only looks on gets the watcher, a forwarder that is not connected to the queue.
    ShowBattle(person ? *person : watcher, options.from);
    if (!options.stats.empty()) engine.scenes.Active().Make(BuildUnitReadout, context, options.stats);
    // Has to happen before the battle starts, so that the first spell already uses it.
    if (options.plainSpells)
      context.spellVisualizerFactory = engine.scenes.Active().AddComponent<MockSpellVisualizerFactory>().Get();
    // Last, as KingdomsLoaded starts the battle and needs everything above.
    LoadKingdoms();
  }

  void EachFrame() override {
    GameCoordinator::EachFrame();
    // Tested before gameRunning, so that the next battle begins even if that flag is off by then.
    // Off screen a finished battle simply stays.
    if (Context() && Context()->gameComplete && options.interactive) return LeaveBattle();  // the next one begins
    if (!Context() || !Context()->gameRunning) return;
    ISimulationManager& driver = *Context()->simulationManager;
    // Each turn of the lockstep needs one command from the other side, even if nobody did
    // anything. turnsGiven stays one ahead of the current turn once that is delivered, so further
    // frames of the same turn send nothing.
    if (turnsGiven == driver.LockStepTurnID) ++turnsGiven, driver.OtherPlayerSentCommand(queue.TakeCommand(), 0, 0);
    // With an empty lane this still has to run while only the crowd plays, as it also removes
    // units that are no longer wanted.
    if (options.crowd > 0 || options.titans > 0 || OnlyCrowd()) KeepCrowded();
    if (options.interactive) HandleKeys();
  }

  void HandleKeys() {
    constexpr int More = 10, Most = 200, MostTitans = 4, Farthest = 38000;
    const Keys& keys = engine.interface.keys;
    // Differences of two truth values are -1, 0 or 1, so one press adds or removes ten units, from
    // 0 to 200.
    options.crowd = std::clamp(options.crowd + More * (keys.WentDown(Key::Up) - keys.WentDown(Key::Down)), 0, Most);
    if (keys.WentDown(Key::Letter, 'S')) options.spells = !options.spells;
    if (keys.WentDown(Key::Letter, 'Z')) options.titans = (options.titans + 1) % (MostTitans + 1);
    const int way = keys.WentDown(Key::Letter, 'D') - keys.WentDown(Key::Letter, 'A');
    // Moves by 19000, which makes five places from -38000 to 38000.
    options.middle = std::clamp(options.middle + way * Farthest / 2, -Farthest, Farthest);
    if (keys.WentDown(Key::Letter, 'M')) {  // switches between a full and an empty lane
      // True as long as something is missing. With 80 units but no titans, M fills up; with
      // everything there, it empties the lane and begins a new battle.
      const bool all = options.crowd < 80 || options.titans < MostTitans || !options.spells;
      options.crowd = all ? 80 : 0, options.titans = all ? MostTitans : 0, options.spells = all;
      if (!all) return LeaveBattle();
    }
    if (keys.WentDown(Key::Letter, 'H'))
      for (const auto& body : engine.scenes.Active().FindAllBelow<UnitVisualizer>()) body->PauseAnimationForSeconds(2);
    if (keys.WentDown(Key::Letter, 'P')) options.particles = !options.particles;
    // Done in every frame and not just after P, so that particles which appear later are hidden
    // too.
    for (Particles* particles : engine.Use<World>().particles) particles->shown = options.particles;
    if (keys.WentDown(Key::Letter, 'G')) doPositionSmoothing = !doPositionSmoothing;
    // Left belongs to the side whose view is shown, Right to the other. Players are drawn with
    // their kingdoms at the start of a battle, so a change needs a new one.
    for (const int player : {0, 1})
      if (keys.WentDown(player == options.from ? Key::Left : Key::Right)) {
        options.kingdoms[size_t(player)] = (options.kingdoms[size_t(player)] + 1) % art::KingdomCount;
        return LeaveBattle();
      }
    // Made at the first use and placed in the scene, so it disappears with the battle, and the
    // next one makes its own.
    if (!words)
      words = engine.scenes.Active().Make([](Site at) -> Ref<Label> {
        auto canvas = at.Add<Canvas>("Words", {}, Vec2{720, 1280});
        return kit::AddText(canvas, kit::FromTop({0, 50}, {690, 60}), "", kit::Lines(kit::Words(17)));
      });
    words->SetText(Format(
        "Up, Down: {0} units   Z: {1} titans   S: spells {2}   M: everything or nothing\n"
        "A, D: move the crowd   P: particles {3}   H: pause animations   G: smooth movement {4}\n"
        "Left, Right: change the near or the far kingdom",
        options.crowd, options.titans, OnOff(options.spells), OnOff(options.particles), OnOff(doPositionSmoothing)));
  }

  bool OnlyCrowd() const { return options.interactive && options.calm; }  // no cards are played

  // Replaces the fallen and, if no cards are played, removes units that are no longer wanted.
  void KeepCrowded() {
    static constexpr int Titans[] = {UnitId::TolvarkGolem, UnitId::Hydra, UnitId::OrcThrasher, UnitId::WindElemental};
    // Counts and refills twice a second of game time; the first time is at once, as
    // nextReinforcements begins at 0.
    if (Time().game < nextReinforcements) return;
    nextReinforcements = Time().game + 0.5;
    std::array<int, 2> living{};
    int titans = 0;
    std::vector<battle::Unit*> surplus;
    Context()->lockstepSimulation->Process([&](ILockstepSimulant* simulant) {
      battle::Unit* unit = AsUnit(simulant);
      if (!unit || !unit->Alive || IsBuilding(*unit)) return;
      // Counts first and compares then: with a crowd of 30, the sixteenth unit of a side is too
      // many. Titans are counted for both sides together.
      const bool isWanted =
          IsTitan(*unit) ? ++titans <= options.titans : ++living[size_t(unit->playerIndex())] <= options.crowd / 2;
      if (!isWanted) surplus.push_back(unit);
    });
    // Done after the walk over the simulants, so that a death cannot change what is being walked.
    // With cards in play nobody is removed, because the surplus may have come from cards.
    if (OnlyCrowd())
      for (battle::Unit* unit : surplus) unit->unitDeath->HandleDeath(*unit);
    const auto spawn = [&](int player, int body) {
      UnitFactory& units = *Context()->unitFactory;
      // Player 0 starts on the negative side of the middle, player 1 on the positive, 3 to 22
      // units away, so the two groups walk toward each other.
      const int way = player == 0 ? -1 : 1;
      const int along = options.middle + way * chance.Whole(3000, 22000);
      units.SpawnUnitOnFieldUnrestricted(player, units.GetUnitStatForSpawn(body, player, 4, 0),
                                         Vector2Fixed(chance.Whole(-8000, 8000), along));
    };
    for (int player = 0; player < 2; ++player)
      for (int& i = living[size_t(player)]; i < options.crowd / 2; ++i)
        spawn(player, options.bodies[size_t(chance.Whole(0, int(options.bodies.size())))]);
    // The number of living titans chooses both side and kind: with none, player 0 gets a golem;
    // with one, player 1 gets a hydra.
    for (; titans < options.titans; ++titans) spawn(titans % 2, Titans[size_t(titans) % std::size(Titans)]);
    if (!options.spells) return;
    static constexpr int Spells[] = {
        CardId::Fireball, CardId::HealingCircle,  CardId::Coldsnap, CardId::Protection, CardId::ArrowStorm,
        CardId::Enrage,   CardId::ChainLightning, CardId::Haste,    CardId::Blizzard,   CardId::Contagion};
    // One spell per call, in the order of the list. spellsCast is already increased when the
    // player is chosen, so the first goes to player 1. As the list has ten entries, an even
    // number, each kind stays with the same player.
    const int card = Spells[spellsCast++ % std::size(Spells)];
    const int along = options.middle + chance.Whole(-9000, 9000);
    PlayAt(card, spellsCast % 2, Vector2Fixed(chance.Whole(-5000, 5000), along));
  }

  Options& options;  // kept from one battle to the next
  std::shared_ptr<Options> kept;
  BattleRuleset rules;
  SideBySideNetworkMessenger messenger;
  MergedCommandQueue queue;
  NullCommandForwarder watcher{0};
  // The same start for each battle, so that the crowd's random choices repeat when a battle is run
  // again in the same way.
  core::Random chance{7};
  int turnsGiven = 0;
  size_t spellsCast = 0;
  double nextReinforcements = 0;
  Ref<Label> words;
};

// Converts names such as "Archer,Boar" to their places in the list of known ones.
std::vector<int> Numbers(const std::string& list, std::span<const std::string_view> known) {
  constexpr std::string_view None = "None";  // the id 0
  std::istringstream names(list);
  std::vector<int> numbers;
  // An empty list gives no numbers. The place in known is taken as the id, so known has to be in
  // the order of the ids.
  for (std::string name; std::getline(names, name, ',');) {
    const auto place = std::ranges::find(known, name);
    // None is in the list of names only to fill the place 0, so it is refused like an unknown name
    // and left out of the message.
    if (place == known.end() || name == None) {
      std::string all;
      for (const std::string_view other : known)
        if (other != None) all += " " + std::string(other);
      throw std::runtime_error("unknown: " + name + "; these are available:" + all);
    }
    numbers.push_back(int(place - known.begin()));
  }
  return numbers;
}

void Measure(Client& client, bool scrolls) {
  constexpr int Pictures = 200, WarmUp = 40;
  std::vector<double> pictures, work;
  std::clock_t processors = 0;
  for (int i = 0; i < Pictures + WarmUp; ++i) {
    // Begins with the first counted picture, so the sum covers exactly the 200 that it is divided
    // by.
    if (i == WarmUp) processors = std::clock();
    // Goes to the other end of the lane every 60 pictures: -45 at 0, 45 at 60, -45 at 120. The
    // camera is then moving during much of the measurement.
    if (TolvarkCameraControl* eye = TolvarkCameraControl::Seeing(); scrolls && eye && i % 60 == 0)
      eye->SetChaseObjectPosition({0, 0, i % 120 ? 45.0f : -45.0f});
    const double begun = SecondsSinceStart();
    client.Step(1.0 / 60);
    // Part of the measured time, so that drawing which is still under way counts as well.
    client.drawer.Finish();
    if (i < WarmUp) continue;
    pictures.push_back((SecondsSinceStart() - begun) * 1000);
    work.push_back((client.lastWork + client.drawer.LastCost().ownWork) * 1000);
  }
  const double busy = double(std::clock() - processors) / CLOCKS_PER_SEC / Pictures * 1000;
  for (auto* list : {&pictures, &work}) std::sort(list->begin(), list->end());
  const Drawer::Cost cost = client.drawer.LastCost();
  // The lists are sorted by now. Of 200 pictures, number 100 is the middle one, and number 180 is
  // where the slowest tenth begins.
  std::printf(
      "a picture: best %.1f ms, middle %.1f ms, slowest of ten %.1f ms; own work: middle %.2f ms, slowest of ten "
      "%.2f ms\nall processors together: %.1f ms a picture, also on a busy machine\n%d triangles, %d calls, %d "
      "pieces of the interface\n",
      pictures[0], pictures[pictures.size() / 2], pictures[pictures.size() * 9 / 10], work[work.size() / 2],
      work[work.size() * 9 / 10], busy, cost.triangles, cost.calls, cost.pieces);
}

// Uses simulated time, so that the result does not depend on the load of the machine.
int Listen(Client& client, const std::vector<float>& recorded, double seconds, const std::string& file) {
  // Skips what was recorded while the battle was set up and run forward, so only the requested
  // seconds count.
  const size_t from = recorded.size();
  for (; seconds > 0; seconds -= 1.0 / 60) client.engine.Frame(1.0 / 60);
  // Taken after the loop: the vector grows with each frame, and a span from before could point to
  // memory that it has given up.
  const std::span<const float> part = std::span(recorded).subspan(from);
  const Loudness loudness = LoudnessOf(part, 2, Sounds::RecordingRate);
  std::printf("%.1f LUFS, the loudest three seconds %.1f; highest peak %.1f dB\n", double(loudness.whole),
              double(loudness.loudest), double(loudness.peak));
  std::vector<int16_t> samples;
  // Peaks beyond 1 are cut off, as they would not fit into 16 bits: 1.2 becomes 32767.
  for (float s : part) samples.push_back(int16_t(std::clamp(s, -1.0f, 1.0f) * 32767));
  return core::WriteFile(file, WriteWav(samples, 2, Sounds::RecordingRate)) ? 0 : 1;
}

void OpenBattle(Engine& engine, const Options& options) {
  AddBattleGrounds(engine);
  // The copy is made once, at registration, and shared by all battles that this scene will hold. A
  // copy for each load would lose what the keys have changed.
  engine.scenes.Register(Scene, [kept = std::make_shared<Options>(options)](Site scene) {
    const Ref<BotBattle> battle = scene.AddComponent<BotBattle>(kept);
    battle->kingdomLoader = scene.AddComponent<KingdomLoader>();
    BuildBattleView(scene);
  });
  engine.scenes.LoadAlone(Scene);
}

}  // namespace

static void PrepareBattle(Client& client, const Options& options) {
  skin::AddFonts(client.drawer.typesetter.fonts);
  client.engine.scenes.Lasting().Make(BuildDebugOptions);
  OpenBattle(client.engine, options);
}

void PrepareCrowd(Client& client) {
  // calm together with interactive means that only the crowd plays, so KeepCrowded may also remove
  // units. It begins with 15 on each side.
  PrepareBattle(
      client,
      {.crowd = 30, .bodies = Numbers(Crowd, UnitId::Names()), .spells = true, .calm = true, .interactive = true});
}

void PrepareBareBattle(Client& client) {
  client.engine.Use<UIFactory>().gameplayUI = BuildMockGameplayUI;
  // The upper end is not included, so the largest seed is 2^30 - 1, and seed * 2 + 1 for the
  // second bot still fits into an int.
  PrepareBattle(client, {.seed = core::Random().Whole(0, 1 << 30), .play = true, .plainSpells = true});
}

int WatchBattle(int count, char** values) {
  const CommandLine words(count, values, Usage,
                          {"--spells", "--calm", "--fall", "--measure", "--scroll", "--plain-spells"});
  words.LimitOthers(0);
  Options options{.seed = words.Number("--seed", 1),
                  .from = words.Number("--from", 0, {0, 1}),
                  .crowd = words.Number("--crowd", 0, {0}),
                  .kingdoms = words.Pair("--kingdoms", std::array{3, 4}, {0, art::KingdomCount - 1}),
                  .bodies = Numbers(words.Text("--of", Crowd), UnitId::Names()),
                  .spells = words.Has("--spells"),
                  .calm = words.Has("--calm"),
                  .plainSpells = words.Has("--plain-spells"),
                  .stats = Numbers(words.Text("--tell"), FloatingStats())};
  const std::vector<int> cards = Numbers(words.Text("--cards"), CardId::Names());
  const std::string picture = words.Text("--picture"), recording = words.Text("--listen");
  const std::string music = words.Text("--music", "inGameMusic");
  // Checked before the client is made, so a wrong name does not open a window first.
  if (art::SoundsIn(music).empty()) words.Refuse("--music: there is no " + music);
  const bool offscreen = !picture.empty() || words.Has("--measure") || !recording.empty();
  const Vec2 size = words.Pair("--size", Vec2{720, 1280}, PictureSides);
  const int moments = words.Number("--count", 1, {1, 100});

  std::vector<float> recorded;  // declared first, as the client writes to it until it is destroyed
  Client client({.title = "Tolvark: Skarnfall", .size = size, .offscreen = offscreen});
  skin::AddFonts(client.drawer.typesetter.fonts);
  // Without a real clock, time advances only by the steps given below, however long a picture
  // takes.
  if (offscreen) client.engine.clock.realSource = {};
  // A recording writes into the vector, a window uses the speakers, and pictures or measurements
  // without a recording have no sound at all.
  if (recording.empty() ? !offscreen && client.engine.Use<Sounds>().Open()
                        : client.engine.Use<Sounds>().OpenFor(recorded)) {
    art::PrepareSounds({music});
    client.engine.scenes.Lasting().Make([](Site at) { at.Add("Sound", {}).AddComponent<AudioManager>(); });
    AudioManager::Now()->PlayNewMusic(music);
  }
  // Has to be set before OpenBattle, which copies the options.
  options.interactive = !offscreen;
  OpenBattle(client.engine, options);
  if (!offscreen) client.engine.scenes.Lasting().Make(BuildDebugOptions);
  if (!offscreen) return client.Run(), 0;

  // Runs in steps of a sixtieth of a second. Zero or a negative time does nothing, which covers an
  // --at below 0.2.
  const auto run = [&](double seconds) {
    for (; seconds > 0; seconds -= 1.0 / 60) client.engine.Frame(1.0 / 60);
  };
  // Gives the scene time to load, so that there is a camera to move. The 0.2 seconds are taken off
  // again below, as --at counts from the start.
  run(0.2);
  if (words.Has("--look") && TolvarkCameraControl::Seeing())
    TolvarkCameraControl::Seeing()->SetChaseObjectPosition({0, 0, words.Number("--look", 0.0f)});
  run(words.Number("--at", 5.0) - 0.2);
  const Vec2 place = words.Pair("--place", Vec2{-4.5f, 0});
  for (const int card : cards) client.engine.scenes.Active().FindBelow<BotBattle>()->Play(card, place);
  if (!recording.empty()) return Listen(client, recorded, words.Number("--seconds", 60.0), recording);
  // Does not end the run: with --picture as well, the pictures follow after the measurement.
  if (words.Has("--measure")) Measure(client, words.Has("--scroll"));
  if (picture.empty()) return 0;

  // Right before the pictures, so --every decides how far the collapse has come in the first one.
  if (words.Has("--fall")) {
    BotBattle& battle = *client.engine.scenes.Active().FindBelow<BotBattle>();
    battle.DestroyBuilding(*battle.Context()->blueCastleUnit);
  }

  Bitmap strip{int(size.x) * moments, int(size.y), {}};
  strip.pixels.resize(size_t(strip.width) * size_t(strip.height) * 4);
  for (int i = 0; i < moments; ++i) {
    // The wait comes before each picture, also the first: --at 5 --every 1 --count 3 shows the
    // seconds 6, 7 and 8.
    run(words.Number("--every", 0.0));
    // Steps of 0 draw again without moving the battle on.
    for (int k = 0; k < 8; ++k) client.Step(0);  // until static objects are drawn with antialiasing
    const Bitmap moment = client.drawer.Picture();
    // Copies row by row, as the rows of the strip are longer. With three pictures 720 wide, row 2
    // of the second one begins at pixel 2 * 2160 + 720 = 5040, times 4 bytes.
    for (int y = 0; y < moment.height; ++y)
      std::copy_n(moment.At(0, y), moment.width * 4, &strip.pixels[size_t(y * strip.width + i * moment.width) * 4]);
  }
  return core::WriteFile(picture, WritePng(strip)) ? 0 : 1;
}
