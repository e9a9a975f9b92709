/*
 * Loads three scenes one after another, the middle ground and then the two kingdoms, and moves the
 * loading screen's bar as it goes. The last scene is held until both players have been shown long
 * enough and, in a relay battle, until the gates are shut. Each kingdom's asset tracker is handed
 * to the battle's coordinator, which is told when all is done.
 */
#include "app/kingdom_loader.h"

#include "app/loading_ui.h"
#include "session/session.h"

void KingdomLoader::LoadKingdoms(int firstKingdom, int secondKingdom) {
  loadingKingdoms = true;
  Start(Load(firstKingdom, secondKingdom));
}

Routine KingdomLoader::Load(int firstKingdom, int secondKingdom) {
  // Both players are shown for at least this many seconds.
  constexpr double LeastForRelay = 5, LeastForTrainer = 1;
  const double begun = Time().Real();
  LoadingUI* const screen = LoadingUI::Now();
  const std::string names[] = {scene::MiddleGround, scene::Kingdom(firstKingdom), scene::Kingdom(secondKingdom)};
  const bool relay = Session::Now() && Session::Now()->battle.Online();
  for (int i = 0; i < 3; ++i) {
    if (screen) screen->ShowLoadPercent(0.25f * float(i + 1));
    co_await NextFrame();  // draws the progress before the next blocking step
    const std::shared_ptr<SceneLoading> loading = engine.scenes.Load(names[i]);
    if (i == 2 && screen) {
      loading->held = true;
      // Counted from the start of the whole load: if 3 seconds have already passed here, a relay
      // battle waits 2 more.
      const double least = relay ? LeastForRelay : LeastForTrainer;
      co_await Until([this, begun, least] { return Time().Real() - begun >= least; });
    }
    if (i == 2 && relay && screen) {
      screen->ShowLoadPercent(1);
      screen->StartGateClosingAnimation();
      const auto shut = [screen] { return !screen || screen->loadingDelayFinished; };
      co_await Until(shut);
    }
    loading->held = false;
    const auto done = [loading] { return loading->done; };
    co_await Until(done);
    scenes.push_back(loading->scene);
    IGameCoordinator* const battle = IGameCoordinator::Now();
    // The middle ground has no player; scene 1 belongs to player 0 and scene 2 to player 1.
    if (i == 0 || !battle || !loading->scene) continue;
    const Ref<IKingdomAssetTracker> tracker = loading->scene->FindBelow<IKingdomAssetTracker>();
    battle->kingdomAssetTrackers[size_t(i - 1)] = tracker;
    if (tracker) tracker->Initialize(i - 1);
  }
  if (screen && !relay) screen->EndGameGatesClosing();
  Tell(&IGameCoordinator::KingdomsLoaded);
  loadingTime = Time().Real() - begun;
  loadingKingdoms = false;
}

Routine KingdomLoader::UnloadKingdoms() {
  // A scene that is still loading is not in the list yet and would be left behind.
  co_await Until([this] { return !loadingKingdoms; });
  for (const Ref<Object>& scene : std::exchange(scenes, {}))
    if (scene) scene->Destroy();
}
