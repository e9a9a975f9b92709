/*
 * Assembles a client from its parts: callbacks go into the shared ClientSettings, screen builders
 * into UIFactory, and each kind of battle becomes a registered scene, before the client is
 * started. TakeHome fills the same settings with callbacks into a local realm. These callbacks
 * keep references to the client and the realm, so both must live as long as the callbacks may be
 * called. MakeFirstModels runs beside all this on its own thread.
 */
#include "programs/skarnfall/client.h"

#include <cstdlib>

#include "app/boot.h"
#include "app/client_settings.h"
#include "app/game_ui.h"
#include "art/models.h"
#include "art/skin/skin.h"
#include "battle/coordinators/battle_relay_status_display.h"
#include "battle/coordinators/battle_setup.h"
#include "battle/presentation/battle_view.h"
#include "core/split.h"
#include "engine/draw/quality.h"
#include "engine/text/typesetter.h"
#include "servers/home_realm.h"
#include "tutorial/tutorial_ui.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/menu/main_menu_ui.h"

// Each coordinator type yields a plain function of a Site, which can be registered as a scene
// without a wrapper.
template <class Coordinator>
static void BuildSeenBattle(Site scene) {
  BuildBattleScene<Coordinator>(scene);
  BuildBattleView(scene);
}

static void AddBattles(Engine& engine) {
  engine.Use<BattleSetup>();
  Scenes& scenes = engine.scenes;
  scenes.Register(scene::TrainerBattle, BuildSeenBattle<TrainerGameCoordinator>);
  // Needs a lambda because this battle alone adds a third step, the display of the relay's status.
  scenes.Register(scene::RelayBattle, [](Site scene) {
    BuildSeenBattle<BattleRelayGameCoordinator>(scene);
    BuildBattleRelayStatus(scene);
  });
  scenes.Register(scene::Replay, BuildSeenBattle<ReplayGameCoordinator>);
  AddBattleGrounds(engine);
}

std::string HomeFolder(const std::string& program) {
  // An empty XDG_DATA_HOME counts as unset. With /data there and the program "skarnfall", the
  // result is "/data/skarnfall/".
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/" + program + "/";
  const char* home = std::getenv("HOME");
  return std::string(home ? home : ".") + "/.local/share/" + program + "/";
}

std::future<void> MakeFirstModels() {
  // Static, so the thread can read it without a capture after this function has returned. Names
  // contain spaces, so only commas separate them.
  static constexpr std::string_view Names =
      "Swords,Hourglass,Makers mark,Magic chest,Woodlands tower,Sword,Armour,Swordsman,Cup,Coin,Sign Plus,Gem,"
      "Stall,Cards,Banner,Table,Paint pot,Brush,Cloud,Lamp,Healer,Archer,Boar,Dragonling,Timber chest,"
      "Rune points,Sign Gear,Sign Letter,Crown of laurels,AncientRuins island,Column,Rock,Flowers,Pond,"
      "AncientRuins castle,Fence,Champion chest,Crown,Face Grin,Face Laugh,Face Tongue,Face Thumb,Face Wink,"
      "Face Cool,Face Sleepy,Face Meh,Face Shock,Face Cry,Face Angry,Tower shield,Castle shield,Desert island,"
      "Desert castle,OrcBerserker,Sign Left,Sign Right,Tier 1,Sign Play,Sign Fast,Sign Cross,Sign Leave,Sign Swap,"
      "Sign Pause,Volcano island,Volcano castle,Woodlands island,Woodlands castle,Necropolis island,Necropolis castle,"
      "Gem pile,Dust,Padlock,Coin sack,Timber chest open,Coin pile,Gilded chest,Wild card 0,Wild card 1,Wild card 2,"
      "Wild card 3,Wild card 4,Comet,Pyre,Cinder,Volcano plinth,ShieldKnight,Quiver,Pine,Woodlands plinth,OrcThrasher,"
      "AncientRuins plinth,Cross,AttackTower,Boot,Wings,Ice,Spiral,Dark ball,Pebbles";
  // The explicit policy demands a real thread; the default one may put the work off until somebody
  // asks for the result.
  return std::async(std::launch::async, [] {
    for (const std::string_view name : Split(Names, ','))
      if (art::HasModel(name)) art::ModelOf(name);
  });
}

void TakeHome(Client& client, HomeRealm& home) {
  ClientSettings& settings = client.engine.Use<ClientSettings>();
  settings.atHome = true;
  settings.canSave = [&] { return home.CanSave(); };
  // Each call replaces both the servers and the problem, so that the two describe the same moment.
  settings.findServers = [&] {
    settings.servers = home.Servers();
    settings.problem = home.Problem();
  };
}

void PrepareSkarnfall(Client& client, const std::string& dataFolder) {
  skin::AddFonts(client.drawer.typesetter.fonts);
  ClientSettings& settings = client.engine.Use<ClientSettings>();
  settings.dataFolder = dataFolder;
  settings.quit = [&client] { client.Quit(); };
  settings.openAddress = [&client](const std::string& address) { client.window.OpenAddress(address); };
  settings.keyboardShown = [&client] { return client.window.KeyboardShown(); };
  // Every level above 0 gives the default quality; 0 and below give the low one.
  settings.setQuality = [&client](int level) { client.drawer.quality = level > 0 ? Quality{} : Quality::Low(); };
  UIFactory& factory = client.engine.Use<UIFactory>();
  factory.mainMenuUI = BuildMainMenu;
  factory.gameplayUI = BuildGameplayUI;
  factory.tutorialUI = BuildTutorial;
  AddBattles(client.engine);
  // Comes last, so that settings, builders and scenes are in place when the client starts.
  StartClient(client.engine);
}
