// Tools for developers; see the list below. Without orders a tool opens in a window; with orders it runs off screen and
// follows them (programs/walk/orders.h):
//
//   workbench two-players
//   workbench two-players "wait 8" "hold Q" "hold W 0.3" "hold F" "picture played.png"
#include <cstdio>
#include <cstring>
#include <exception>

#include "app/client_settings.h"
#include "app/game_ui.h"
#include "app/local_player_model_coordinator.h"
#include "art/skin/skin.h"
#include "devtools/debug_options.h"
#include "devtools/splat_map_painter.h"
#include "devtools/two_players.h"
#include "devtools/unit_parade.h"
#include "engine/object/scenes.h"
#include "engine/sound/speaker.h"
#include "engine/text/typesetter.h"
#include "programs/skarnfall/client.h"
#include "programs/walk/orders.h"
#include "programs/workbench/grid.h"
#include "programs/workbench/kingdom.h"
#include "programs/workbench/try_censor.h"
#include "programs/workbench/watch_battle.h"
#include "servers/home_realm.h"
#include "session/session.h"

namespace {

// Takes the place of the menu, and opens the tool's scene as soon as the session exists.
class InsteadOfMenu final : public Component, public IGameUI {
 public:
  // Set right after the component is made, before InitializeMenuUI reads it.
  std::string scene;
  Routine InitializeMenuUI() override {
    engine.scenes.LoadAlone(scene);
    co_return;
  }
};

void PrepareTwoPlayers(Client& client) {
  PrepareSkarnfall(client, "");
  client.engine.scenes.Register(TwoPlayersScene, BuildTwoPlayers);
  // Set after PrepareSkarnfall, so that this choice is the one in force when a menu is needed.
  client.engine.Use<UIFactory>().mainMenuUI = [](Site at) -> Ref<IGameUI> {
    const Ref<InsteadOfMenu> first = at.AddComponent<InsteadOfMenu>();
    first->scene = TwoPlayersScene;
    return first;
  };
}

// The realm has to outlive this function, as the client goes on using it while it runs; an
// ordinary local object would be gone on return.
void PrepareGame(Client& client) {
  // Ends after the client, but before the static objects that its thread uses.
  thread_local HomeRealm home(HomeFolder("skarnfall-workbench"));
  TakeHome(client, home);
  client.engine.Use<ClientSettings>().developerKeys = true;
  PrepareSkarnfall(client, home.PlayerFolder());
  client.engine.scenes.Lasting().Make(BuildDebugOptions);
}

// Gives the player all cards as soon as the player's data is loaded.
class GivesAllCards final : public Component {
  // Asks again in each frame, because the session and its player appear only some time after the
  // start. The cast is unchecked: it holds only while the coordinator is the local one.
  void EachFrame() override {
    if (!Session::Now() || !Session::Now()->player) return;
    static_cast<LocalPlayerModelCoordinator&>(*PlayerModelCoordinator::Now()).AddAllCards();
    // Removes the component together with its object, so the cards are given once.
    object.Destroy();
  }
};

void PrepareAllCards(Client& client) {
  PrepareSkarnfall(client, "");
  // Kept apart from any scene, as the wait for the player can last beyond a change of scene.
  client.engine.scenes.Lasting().Make([](Site at) { at.Add("All cards", {}).AddComponent<GivesAllCards>(); });
}

// Build is a template argument and not a captured value, so each tool gets a plain function whose
// address fits Tool::prepare. The fonts come first, since Build may make text, and the scene has
// to be registered before it is loaded.
template <void (*Build)(Site)>
void PrepareScene(Client& client) {
  skin::AddFonts(client.drawer.typesetter.fonts);
  client.engine.scenes.Register("Tool", Build);
  client.engine.scenes.LoadAlone("Tool");
  client.engine.scenes.Lasting().Make(BuildDebugOptions);
}

// One row makes a tool available by name and also puts it into the help text. The size serves both
// the window and the run off screen. prepare runs once, when the client exists but before it runs.
struct Tool {
  const char *name, *what;
  Vec2 size;
  void (*prepare)(Client&);
} constexpr Tools[] = {
    {"two-players", "a battle between two people at one keyboard, or with game pads", {1440, 1280}, PrepareTwoPlayers},
    {"bare-battle", "a battle against a bot, without a session or the real screen", {720, 1280}, PrepareBareBattle},
    {"crowd", "the cost of drawing a battle: any number of units, spells, any two kingdoms", {720, 1280}, PrepareCrowd},
    {"units",
     "one unit controlled by keys, or up to 400 of a kind, and their cost",
     {720, 1280},
     PrepareScene<BuildUnitParade>},
    {"kingdom", "one kingdom by itself: intact, damaged and in ruins", {720, 1280}, PrepareScene<BuildKingdomPreview>},
    {"paint", "painting ground, paths and leaves", {720, 1280}, PrepareScene<BuildSplatMapPainter>},
    {"grid",
     "crowds that avoid each other, and which units a cone and a rectangle hit",
     {720, 1280},
     PrepareScene<BuildGrid>},
    {"all-cards", "the game without servers, for a player who has every card", {720, 1280}, PrepareAllCards},
    {"game",
     "the game, with an overlay that shows frame rate, player and match; U hides the interface, B the health bars, "
     "and K announces the newest card",
     {720, 1280},
     PrepareGame},
};

// With orders, the driver owns the client and their result becomes the exit code. Without them,
// the window runs until it is closed, and only then are the speakers opened here.
int Open(const Tool& tool, const std::vector<std::string>& orders) {
  if (!orders.empty()) {
    Driver player(tool.size);
    tool.prepare(player.client);
    return FollowOrders(player, orders);
  }
  Client client({.title = std::string("Workbench: ") + tool.name, .size = tool.size});
  client.engine.Use<Sounds>().Open();
  tool.prepare(client);
  client.Run();
  return 0;
}

}  // namespace

int main(int count, char** words) try {
  // The first test also guards the second and the loop below: without arguments there is no
  // words[1] to compare.
  const bool asks = count == 1 || std::strcmp(words[count - 1], "--help") == 0;
  // Orders begin after the tool's name: for grid "wait 1" they are the single text "wait 1".
  for (const Tool& tool : Tools)
    if (!asks && std::strcmp(words[1], tool.name) == 0) return Open(tool, {words + 2, words + count});
  // Not in the table, as it reads options instead of orders. Shifting by one makes "battle" take
  // the place of the program's name, and --help still gets through to it.
  if (count > 1 && std::strcmp(words[1], "battle") == 0) return WatchBattle(count - 1, words + 1);
  // Without a text this does not apply, and the help below is printed with the exit code 2.
  if (count > 2 && std::strcmp(words[1], "censor") == 0) return TryCensor({words + 2, words + count});
  std::puts("workbench TOOL [ORDERS]    opens a window; with orders it runs off screen and follows them: walk --help");
  std::puts("  battle        a battle between bots, with any cards and crowds, measured or recorded: battle --help");
  std::puts("  censor        how others would read a text; with * or ? in it, what a new entry of the list would mask");
  for (const Tool& tool : Tools) std::printf("  %-14s%s\n", tool.name, tool.what);
  // Asking for help is a success; an unknown tool is an error.
  return asks ? 0 : 2;
} catch (const std::exception& problem) {
  // Errors from the tools, such as unknown names of units, end here as one line of text and the
  // exit code 2.
  return std::fprintf(stderr, "%s\n", problem.what()), 2;
}
