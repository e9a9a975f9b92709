/*
 * Runs the client and its servers in one process, so that a test can tap, read the screen and then
 * look into the server's records. GameServers holds the realm and the faults that a test prepares
 * for web calls; Game adds the client and serves the realm after each frame, for as much time as
 * the frame took. Taps search the object tree by name or text and test whether a touch would
 * arrive, while checks of texts read what the canvases have drawn. A test prepares accounts first,
 * then calls Start or Launch, and the destructor reports unforgiven errors and unheard sounds.
 */
#include "tests/flows/game.h"

#include <ranges>

#include "app/game_master.h"
#include "app/parts/scroll_locks.h"
#include "app/splash_loading_ui.h"
#include "art/sounds/sounds.h"
#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "core/split.h"
#include "engine/ui/label.h"
#include "engine/ui/scroll_view.h"
#include "programs/skarnfall/client.h"
#include "servers/days.h"
#include "tests/wait_for_thread.h"
#include "ui/kit/popup.h"
#include "ui/menu/main_menu_ui.h"
#include "ui/rewards/chests/chest_popup_ui.h"
#include "webapi/daily_requests.h"
#include "webapi/web_api_request.h"

namespace {

constexpr double Patience = 5, Animations = 0.6, PingInterval = 30;  // seconds

bool Has(const std::vector<std::string>& path, const std::string& word) {
  return std::ranges::find(path, word) != path.end();
}

bool IsCalled(const Object& object, const std::string& thing) {
  const Ref<Label> label = object.Find<Label>();
  return object.name == thing || (label && label->Text() == thing);
}

// Parents come before their children, and the search goes on below an object that fits, so nested
// ones are all found. An inactive object hides everything under it.
void Collect(const Object& object, const std::function<bool(const Object&)>& fits, std::vector<const Object*>& found) {
  if (!object.Active()) return;
  if (fits(object)) found.push_back(&object);
  for (size_t i = 0; i < object.ChildCount(); ++i) Collect(*object.Child(i), fits, found);
}

// Active rectangles with this name or text, wherever they are.
std::vector<const Rect*> AllCalled(Driver& player, const std::string& thing, const std::string& within) {
  const auto named = [](const std::string& name) { return [&name](const Object& o) { return IsCalled(o, name); }; };
  std::vector<const Object*> roots, found;
  for (const Object* scene : player.Scenes())
    within.empty() ? roots.push_back(scene) : Collect(*scene, named(within), roots);
  // Each root is searched by itself, and if it holds nothing the search widens to its parent, and
  // so on up. A root whose own name is the given one never widens, so Tap("Duel", "Buttons") stays
  // inside an object named Buttons.
  for (const Object* root : roots) {
    const size_t before = found.size();
    // A text stands for the nearest object around it that contains the thing, such as its row.
    do Collect(*root, named(thing), found);
    while (found.size() == before && root->name != within && (root = root->Parent()));
  }
  std::vector<const Rect*> rects;
  for (const Object* object : found)
    if (const Rect* rect = const_cast<Object*>(object)->AsRect()) rects.push_back(rect);
  return rects;
}

const Object* Pressable(const Object* from) {
  for (; from; from = from->Parent())
    if (from->Find<IPressable>()) return from;
  return nullptr;
}

// Whether a touch in its middle reaches it, or the button that it is part of.
bool Receives(const Rect& rect) {
  const Interface& interface = rect.engine.interface;
  const Vec2 middle = rect.ScreenMiddle();
  const Rect* hit = Box{{}, interface.screen.size}.Contains(middle) ? interface.Hit(middle) : nullptr;
  if (!hit) return false;
  // The touch may land on another part of the same button, such as its icon. A scroll view does
  // not count as that button, or any entry of a list would seem to receive the touches of its
  // neighbours.
  const Object* button = Pressable(&rect);
  return hit->IsBelow(rect) || (button && button == Pressable(hit) && !button->Find<ScrollView>());
}

// Texts on the screen, from front to back. One is covered if something in front of it takes the touches there.
void ForEachText(const Interface& interface, bool alsoCovered, const std::function<void(const std::string&)>& visit) {
  // Fills up as the walk goes from front to back, so it holds just what lies in front of the
  // current text. With alsoCovered it stays empty, and then nothing counts as covered.
  std::vector<const DrawItem*> inFront;
  const std::vector<Canvas*> canvases = interface.Canvases();
  for (const Canvas* canvas : canvases | std::views::reverse)
    for (const DrawItem& item : canvas->Drawn() | std::views::reverse) {
      if (item.label && item.alpha > 0 && (!item.still || item.still->alpha > 0) && !item.label->Text().empty()) {
        const Vec2 middle = item.place * item.area.Center();
        const auto covers = [&](const DrawItem* other) {
          return other->clip.Contains(middle) && other->area.Contains(other->place.Inverse(middle));
        };
        if (item.clip.Contains(middle) && Box{{}, interface.screen.size}.Contains(middle) &&
            std::ranges::none_of(inFront, covers))
          visit(item.label->Text());
      } else if (!alsoCovered && item.touchable && item.image) {
        inFront.push_back(&item);
      }
    }
}

bool HasText(const Object& object) {
  const Ref<Label> label = object.Find<Label>();
  return label && !label->Text().empty();
}

// The texts and models in the smallest object that shows more than this text.
std::string RowOf(const Object& text) {
  std::vector<const Object*> texts, parts;
  const Object* row = &text;
  // Each step up counts the texts afresh, until at least two are in reach or the top is. A price
  // alone in its frame thus climbs on to the row that also has a name.
  for (; texts.size() < 2 && row->Parent(); Collect(*row, HasText, texts)) row = row->Parent(), texts.clear();
  const auto model = [](const Object& object) {
    const Ref<Image> image = object.Find<Image>();
    return image ? std::dynamic_pointer_cast<const Portrait>(image->picture) : nullptr;
  };
  Collect(
      *row, [&](const Object& object) { return HasText(object) || model(object); }, parts);
  std::string all;
  for (const Object* part : parts)
    all += " " + (HasText(*part) ? part->Find<Label>()->Text() : "[" + model(*part)->name + "]");
  // Drops the leading space. The minimum is for an empty string, on which substr(1) would throw.
  return all.substr(std::min<size_t>(all.size(), 1));
}

}  // namespace

// ---- The servers

GameServers::GameServers(const GameSetup& setup)
    : time(DateTime(2027, 1, 12, 0, 0, 0, DateTime::Zone::Utc) + setup.timeOfDay, setup.seed),
      realm(serverEngine, {.teaches = setup.teaches}) {
  serverEngine.clock.realSource = SecondsSinceStart;
  // The client's requests pass through Answer, where faults apply and calls are counted; Call goes
  // straight to realm.web and does neither.
  line.emplace(serverEngine, 0, [this](const HttpServer::Request& request) { return Answer(request); });
  realm.clanLife.pace = 1e6;  // the townsfolk keep quiet
  // Wraps the relay's own factory to remember each witness by match. The relay owns them and this
  // map only points to them, so an entry must not be used once its witness is gone.
  realm.relay.makeWitness = [this, make = realm.relay.makeWitness](const BattleRelayServer::Match& match) {
    std::unique_ptr<battle::Witness> witness = make(match);
    witnesses[match.guid] = witness.get();
    return witness;
  };
  RealmState& state = realm.state;
  // A season of 30 days is moved back by 29.
  if (setup.seasonEndsTonight)
    state.calendar.seasonBegan = state.calendar.seasonBegan - TimeSpan::Days(state.seasonDays - 1);
  Serve(0);
  if (!setup.teaches) Record().DisplayName = "Wren", Record().currentActiveTutorial = Tutorial::None;
}

void GameServers::Serve(double seconds) {
  time.Pass(seconds);
  // Runs after the clock has passed midnight but before the realm is processed in this round. The
  // hook is emptied before it is called, so it runs once even if it serves the realm itself.
  if (atMidnight && DateTime::UtcNow().Date() != realm.state.calendar.day) std::exchange(atMidnight, nullptr)();
  serverEngine.Frame(seconds);
  line->Process();
  realm.Process();
}

void GameServers::RunServers(double seconds) {
  constexpr double Step = 0.1;
  // Rounds up to whole steps: 0.25 seconds become three of them, 0.3 in all.
  for (; seconds > 0; seconds -= Step) Serve(Step);
}

void GameServers::FellCastles(battle::GameSimulationContext& battle, Ending ending) {
  const int own = battle.playerProfiles[0].PlayerProfileID == Record().PublicProfileID ? 0 : 1;
  // An ending that is neither Victory nor Defeat passes both conditions and fells both castles.
  if (ending != Ending::Victory) battle.CastleDestroyed(own);
  if (ending != Ending::Defeat) battle.CastleDestroyed(1 - own);
}

void GameServers::DecideBattle(Ending ending) {
  const BattleRelayServer::Outcome outcome = realm.relay.OutcomeOf(Me().matchGUID);
  if (!outcome.begun || outcome.result) throw std::runtime_error("the player has no running battle");
  FellCastles(witnesses.at(Me().matchGUID)->Context(), ending);
}

void GameServers::SetLevel(int displayLevel) {
  // Goes up one point at a time, so the level is reached with the least experience, and a player
  // already above it is left alone. The limit ends the loop if the level cannot be reached.
  for (int i = 0; Record().DisplayLevel() < displayLevel && i < 1'000'000; ++i)
    Record().AddExperience(realm.state.meta, 1);
}

Account& GameServers::AddPerson(const std::string& name) {
  Account& person = realm.state.AccountOf(name + "'s device");
  person.player->DisplayName = name, person.player->currentActiveTutorial = Tutorial::None;
  person.player->AddExperience(realm.state.meta, Record().PlayerProgress.CumulativeExperience);
  person.player->Stats.LastLogin = DateTime::UtcNow();
  person.sessionToken = SecretGuid(), person.lastCall = SecondsSinceStart();
  return person;
}

Account& GameServers::Person(const std::string& name) {
  for (const auto& [id, account] : realm.state.accounts)
    if (!account->bot && account->player->DisplayName == name) return *account;
  throw std::runtime_error("there is nobody called " + name);
}

Clan& GameServers::PutInClan(ClanRank rank) {
  const ClanRuleset& rules = realm.state.meta.clanRuleset;
  // Comes before AddPerson, which gives newcomers the experience the player has at that moment;
  // this way Ben and Cleo also reach the level.
  SetLevel(SharedConstants::MinClanPlayerLevel + 1);
  Account &ben = AddPerson("Ben"), &cleo = AddPerson("Cleo");
  ben.player->PlayerProgress.Gold += rules.creationGoldCost;
  Call(ben, "clans/createclan/$",
       {{"clanName", "Testers"},
        {"icon", "1"},
        {"background", "1"},
        {"border", "1"},
        {"minTier", "0"},
        {"locationType", "International"},
        {"recruitment", "Public"},
        {"inactiveDaysAutoKick", "0"},
        {"inactiveDaysAutoDemote", "0"}});
  Clan& clan = realm.state.clans.at(ben.player->ClanID);
  for (Account* member : {&cleo, &Me()}) Call(*member, "clans/joinclan/" + std::string(clan.id) + "/$");
  // The rank is written directly instead of being earned. Ben founded the clan, so he steps down
  // if the player is to lead it.
  clan.Members[Record().PublicProfileID] = rank;
  if (rank == ClanRank::Leader) clan.Members[ben.player->PublicProfileID] = ClanRank::Member;
  return clan;
}

HttpServer::Reply GameServers::Call(Account& person, const std::string& path,
                                    decltype(HttpServer::Request::form) form) {
  // An account without a session, such as the player's before the client starts, borrows a token
  // for this one call and is left without one again.
  const bool visits = person.sessionToken.empty();
  if (visits) person.sessionToken = SecretGuid();
  // The members are initialised in this order, so the form is tested for being empty before it is
  // moved away.
  HttpServer::Request request{.method = form.empty() ? "GET" : "POST", .target = path, .form = std::move(form)};
  // "player/$/joinfriendlybattle/0" becomes four words, the second of which is the person's
  // session token.
  for (const std::string_view word : Split(path, '/'))
    request.path.emplace_back(word == "$" ? person.sessionToken : word);
  const HttpServer::Reply reply = realm.web.Answer(request);
  if (visits) person.sessionToken.clear();
  return reply;
}

void GameServers::ChangeRules(const std::function<void(MetaRuleset&)>& change) {
  change(realm.state.meta);
  realm.state.metaText = {WriteJson(realm.state.meta), realm.state.metaText.hash + "1"};
}

void GameServers::ChangeBattleRules(const std::function<void(BattleRuleset&)>& change) {
  RealmState& state = realm.state;
  // The published text is read and changed apart from the server's own rules, so differences
  // between the two survive. The change is therefore called twice and must do the same each time.
  auto published = Read<BattleRuleset>(std::string_view(state.battleText.text));
  change(*published), change(state.battle);
  state.battleText = {WriteJson(*published), state.battleText.hash + "1"};
}

void GameServers::ChangeChallenges(const std::function<void(ChallengesRuleset&)>& change) {
  change(realm.state.challenges);
  realm.state.challengeText = {WriteJson(realm.state.challenges), realm.state.challengeText.hash + "1"};
}

void GameServers::Delay(const std::string& endpoint, double seconds, int times) {
  // The third value tells whether the server still does the work. Delay and Lose let it act and
  // only hold up or swallow the answer; Drop, Fail and Reply leave the realm untouched.
  faults.push_back({endpoint, times, true, {.afterSeconds = seconds}});
}
void GameServers::Lose(const std::string& endpoint, int times) {
  faults.push_back({endpoint, times, true, {.manner = HttpServer::Manner::Never}});
}
void GameServers::Drop(const std::string& endpoint, int times) {
  faults.push_back({endpoint, times, false, {.manner = HttpServer::Manner::Never}});
}
void GameServers::Fail(const std::string& endpoint, int status, int times) {
  faults.push_back({endpoint, times, false, {.status = status}});
}

void GameServers::Reply(const std::string& endpoint, const std::string& body) {
  faults.push_back({endpoint, 1, false, {.body = body}});
}

int GameServers::Calls(const std::string& endpoint) const {
  return int(std::ranges::count_if(calls, [&](const auto& path) { return Has(path, endpoint); }));
}

HttpServer::Reply GameServers::Answer(const HttpServer::Request& request) {
  calls.push_back(request.path);
  // Faults are used up in the order they were added. After Fail for two calls and then Delay for
  // one on the same endpoint, the first two calls fail, the third is late and the fourth is
  // normal.
  for (Fault& fault : faults)
    if (fault.times > 0 && Has(request.path, fault.endpoint)) {
      --fault.times;
      if (!fault.acts) return fault.reply;
      HttpServer::Reply reply = realm.web.Answer(request);
      reply.manner = fault.reply.manner, reply.afterSeconds = fault.reply.afterSeconds;
      return reply;
    }
  return realm.web.Answer(request);
}

// ---- Starting

Game::Game(const GameSetup& setup) : GameServers(setup), Driver(setup.screen) {
  step = 1.0 / 30;
  afterFrame = [this] { AfterFrame(); };
  client.engine.clock.realSource = SecondsSinceStart;
  ClientSettings& settings = client.engine.Use<ClientSettings>();
  settings.atHome = true;
  settings.servers = realm.web.Settings();
  settings.servers.APIUrl = line->Address() + "api/", settings.servers.statusUrl = line->Address() + "status.json",
  settings.servers.newsUrl = line->Address() + "news.json";
  WebAPIRequest::OverrideServerPathAPI(settings.servers.APIUrl);  // an earlier test may have changed it
  settings.Store().Set("DeviceIdentifier", Device);
  art::MakeSilentSounds();
  Sounds& sounds = client.engine.Use<Sounds>();
  sounds.OpenMuted();
  hearing = sounds.began.Subscribe([this](const Sounds::Heard& sound) { heard[sound.name] = sound; });
  Forgive("Exception establishing UDP socket");  // another test may use the port, and battles also work without it
}

Game::~Game() {
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  std::string missed;
  for (const std::string& sound : SoundsOfFlow(test.test_suite_name() + std::string(".") + test.name()))
    if (!heard.Find(sound)) missed += " " + sound;
  // A test that has already failed may have stopped before its sounds were due, so they are not
  // held against it as well.
  EXPECT_TRUE(missed.empty() || testing::Test::HasFailure()) << "not heard:" << missed;
  for (const std::string& error : errors)
    if (std::ranges::none_of(forgiven, [&](const std::string& part) { return error.find(part) != error.npos; }))
      ADD_FAILURE() << "logged: " << error;
  line.reset();  // or the client would wait for an answer to its farewell
  // The queue is static and would hand this test's requests to the next one.
  QueuedWebAPIRequest::queuedRequests.clear();
}

void Game::Forgive(const std::string& part) { forgiven.push_back(part); }

void Game::AfterFrame() {
  ForEachText(client.engine.interface, true, [this](const std::string& text) { said.insert(text); });
  // In a battle the relay thread runs before the servers, to send what the frame produced, and
  // again after them, to take in their answers. Once the battle is gone, a thread still held from
  // the last frame gets one more run and is then let go.
  const bool online = BattleRelayGameCoordinator::Now() != nullptr;
  if (online || relayThreadGoesOn) RunRelayThread(online);
  Serve(step);
  if (online) RunRelayThread(true);
}

// The relay's connection has a thread of its own. In a battle it runs only between frames, and to its end, so that it
// keeps step however busy the machine is.
void Game::RunRelayThread(bool thenRests) {
  constexpr int Rounds = 8;  // it reads its sockets between two actions, and connecting takes several
  NetworkThread& thread = client.engine.Use<NetworkThread>();
  // Destroying the promise ends the wait on its future, which frees the thread from its last rest.
  relayThreadGoesOn.reset();
  const std::shared_future<void> goesOn = relayThreadGoesOn.emplace().get_future();
  // Shared, because the thread may still be inside set_value when this function returns. After
  // that call the thread touches only its own copies, never the locals captured by reference.
  const auto done = std::make_shared<std::promise<void>>();
  const std::future<void> idle = done->get_future();
  int left = Rounds;
  const std::function<void(Network&)> round = [&, done, goesOn](Network&) {
    // Posts itself again instead of looping, so that the thread gets to its sockets in between.
    // With 8 rounds it does so seven times, and the eighth reports and rests.
    if (--left > 0) return thread.Post(round);
    done->set_value();
    goesOn.wait();
  };
  thread.Post(round);
  idle.wait();
  if (!thenRests) relayThreadGoesOn.reset();
}

void Game::WaitForStart() {
  // On a restart the old menu may still be there, so only a run begun after this point counts.
  const int before = Session::Runs();
  const auto started = [before] {
    return Session::Runs() > before && IMainMenu::Now() && !SplashLoadingUI::Now()->Shown();
  };
  if (!WaitFor(started, 60)) throw std::runtime_error("the game does not start\n" + Screen());
  Run(1);
}

void Game::Launch() {
  PrepareSkarnfall(client, "");
  WaitForStart();
}

void Game::Start() { Launch(), CloseAll(); }

void Game::Restart() {
  GameMaster::Now()->TryARestart();
  WaitForStart();
}

bool Game::MenuIsFree() {
  const auto* menu = dynamic_cast<MainMenuUI*>(IMainMenu::Now());
  return menu && menu->arrivals && menu->arrivals->AllSeen() && menu->arrivals->NothingShows() &&
         GameMaster::Now()->ReadyToJoinBattle();
}

void Game::CloseAll() {
  // Each round gives the menu a second to become free, then makes one move: the first button of
  // the list that can be tapped, else a tap on an open chest, else Back.
  for (int i = 0; i < 60; ++i) {
    if (WaitFor([this] { return MenuIsFree(); }, 1)) {
      Run(Animations);
      if (IMainMenu::Now()->currentTierPage != kit::Tab::Battle) Tap("Battle", "Footer");
      return;
    }
    const auto buttons = {"Collect", "Continue", "No vote", "OK", "Keep"};
    const auto button = std::ranges::find_if(buttons, [this](const char* name) { return CanTap(name); });
    if (button != buttons.end())
      Tap(*button);
    else if (ChestPopupUI::Now()->IsDisplayed())
      Tap(client.engine.interface.screen.size / 2), Run(Animations);
    else
      Back();
  }
  throw std::runtime_error("the menu stays covered\n" + Screen());
}

void Game::Sync() {
  ProcessActionQueueWebRequest::Send(false, 0);
  Run(Animations);
}

// ---- What the player does

const Rect* Game::Find(const std::string& thing, const std::string& within) {
  for (const Rect* rect : AllCalled(*this, thing, within))
    if (Receives(*rect)) return rect;
  return nullptr;
}

bool Game::ScrollTowards(const std::string& thing, const std::string& within) {
  for (const Rect* rect : AllCalled(*this, thing, within)) {
    const Ref<ScrollView> view = rect->FindAbove<ScrollView>();
    if (!view || !view->down || !Receives(view->rect)) continue;
    const float way = view->rect.ScreenMiddle().y - rect->ScreenMiddle().y;
    // The distance is in pixels of the screen and the content moves in units of its view: 300
    // pixels at a scale of 2 are 150 units. The next line keeps the view from going past its ends.
    view->content->position.y += way / view->rect.ToScreen().up.y;
    view->SetPosition({view->Position().x, std::clamp(view->Position().y, 0.0f, 1.0f)});
    return true;
  }
  return false;
}

Vec2 Game::Reach(const std::string& thing, const std::string& within) {
  // Looks before it scrolls, so a thing within reach is not moved. A scroll costs its animation
  // too: at 30 frames a second that is about 0.63 seconds a try, or eight tries within the
  // patience.
  for (double waited = 0; waited < Patience; waited += step, Run(step)) {
    if (const Rect* rect = Find(thing, within)) return rect->ScreenMiddle();
    if (ScrollTowards(thing, within)) Run(Animations), waited += Animations;
  }
  throw std::runtime_error(thing + " cannot be tapped\n" + Screen());
}

void Game::Tap(const std::string& thing, const std::string& within) { Tap(Reach(thing, within)), Run(Animations); }

void Game::Back() { PressKey(Key::Back), Run(Animations); }

// ---- Online battles

void Game::CloseRuneNews() {
  while (WaitFor([this] { return bool(kit::TopPopup(client.engine)); }, 1)) Run(Animations), Back();
}

void Game::WaitForBattle() {
  const auto runs = [] {
    const IGameCoordinator* battle = IGameCoordinator::Now();
    return battle && battle->State() == CoordinatorState::Battling && battle->ReadyToDisplayBattle();
  };
  if (!PassUntil(runs, 90)) throw std::runtime_error("no battle begins\n" + Screen());
}

void Game::EndBattle(Ending ending) {
  WaitForBattle();
  DecideBattle(ending);
  WaitFor(
      [this] { return realm.relay.OutcomeOf(Me().matchGUID).result.has_value(); });  // the server always knows first
  // The client simulates the battle itself, so the same castles must fall there as on the server.
  FellCastles(*BattleRelayGameCoordinator::Now()->Context(), ending);
  if (!PassUntil([this] { return CanTap("Continue"); }, 60))
    throw std::runtime_error("the battle does not end\n" + Screen());
  Run(Animations);
}

// ---- What the player sees

bool Game::CanTap(const std::string& thing, const std::string& within) { return Find(thing, within) != nullptr; }

bool Game::Says(const std::string& part) {
  bool found = false;
  ForEachText(client.engine.interface, false, [&](const std::string& text) { found |= text.find(part) != text.npos; });
  return found;
}

testing::AssertionResult Game::Shows(const std::string& part, double seconds) {
  // Success carries the screen too, so that an EXPECT_FALSE can print it.
  if (WaitFor([&] { return Says(part); }, seconds)) return testing::AssertionSuccess() << Screen();
  return testing::AssertionFailure() << Screen();
}

testing::AssertionResult Game::ShowsRow(const std::string& row) {
  std::vector<const Object*> texts;
  for (const Object* scene : Scenes()) Collect(*scene, HasText, texts);
  std::set<std::string> all;
  for (const Object* text : texts) {
    const float x = const_cast<Object*>(text)->AsRect()->ScreenMiddle().x;
    // Only the sides are checked, so rows scrolled out above or below still count.
    if (x >= 0 && x <= client.engine.interface.screen.size.x) all.insert(RowOf(*text));  // not on another page
  }
  if (all.contains(row)) return testing::AssertionSuccess();
  auto failure = testing::AssertionFailure() << "nothing shows " << row << ", only";
  // Leaves out texts that stand for whole pages: for a row of 80 bytes, those of 160 or more.
  for (const std::string& other : all)
    if (other.size() < 2 * row.size()) failure << "\n  " << other;
  return failure;
}

bool Game::Said(const std::string& part) const {
  return std::ranges::any_of(said, [&](const std::string& text) { return text.find(part) != text.npos; });
}

std::string Game::Screen() {
  std::string texts, names;
  // Texts arrive from front to back and are put in front of the earlier ones, so the list reads
  // from back to front.
  ForEachText(client.engine.interface, false, [&](const std::string& text) { texts = " \"" + text + "\"" + texts; });
  std::vector<const Object*> buttons;
  const auto isButton = [](const Object& object) {
    const Rect* rect = const_cast<Object&>(object).AsRect();
    return rect && Pressable(rect) == rect && Receives(*rect);
  };
  for (const Object* scene : Scenes()) Collect(*scene, isButton, buttons);
  for (const Object* button : buttons) names += " [" + button->name + "]";
  return "the screen says:" + texts + "\ncan be tapped:" + names;
}

// ---- Time

void Game::Pass(double seconds) {
  // Longer frames make long waits cheap: 30 seconds take 120 frames instead of 900.
  const double usual = std::exchange(step, 0.25);
  Run(seconds);
  step = usual;
}

bool Game::PassUntil(const std::function<bool()>& condition, double seconds) {
  const double usual = std::exchange(step, 0.25);
  const bool met = WaitFor(condition, seconds);
  step = usual;
  return met;
}

void Game::PassMidnight() {
  const DateTime now = DateTime::UtcNow();
  // At 22:00 this is 7200 seconds to midnight and 35 more, so that a ping can follow and be
  // answered.
  Pass(double((now.Date() + TimeSpan::Days(1) - now).ticks) / TimeSpan::Second + PingInterval + Patience);
}

void Game::Suspend(double seconds) {
  client.engine.TellPaused(true);
  // Only the servers live through this time; the client draws no frame until it is told to go on.
  RunServers(seconds);
  client.engine.TellPaused(false);
  Run(step);
}
