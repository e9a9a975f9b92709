/*
 * Collects its facts anew whenever they are needed: the static functions look up the current
 * session and battle and return an empty text if there is none. EachFrame turns them into the two
 * labels, and Tapped prints them. BuildDebugOptions creates the plate and the hidden menu and
 * links both to the widget. The menu lines do not go through the widget but switch settings of the
 * engine's Resolution and DebugView directly.
 */
#include "devtools/debug_options.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "app/battles.h"
#include "app/kingdom_loader.h"
#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "core/format.h"
#include "devtools/debug_view.h"
#include "devtools/game_tracking_timer.h"
#include "engine/time/clock.h"
#include "engine/ui/canvas.h"
#include "engine/window/resolution.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/kit/parts.h"

std::string DebugOptions::PlayerID() {
  const Session* session = Session::Now();
  return session && session->player ? std::string(session->player->PublicProfileID) : "";
}

std::string DebugOptions::MatchGUID() {
  const IGameCoordinator* battle = IGameCoordinator::Now();
  return battle ? battle->MatchGUID() : "";
}

std::string DebugOptions::Timing() {
  GameSimulationContext* battle = IBattleMotion::Now() ? IBattleMotion::Now()->Context() : nullptr;
  if (!battle || !battle->gameRunning) return "";
  // The battle's simulation is used if it is a GameTrackingTimer already; otherwise one is made
  // from the battle.
  auto* timer = dynamic_cast<GameTrackingTimer*>(battle->lockstepSimulation);
  if (!timer) timer = battle->Make<GameTrackingTimer>(*battle);
  std::string text = "ms since";
  for (const auto& [what, then] : {std::pair("step", timer->lastSimulateTimestamp),
                                   {"turn", timer->lastLockstepTimestamp},
                                   {"confirmation", timer->lastConfirmTimestamp}})
    if (then > 0) text += Format(" {0} {1}", what, int((SecondsSinceStart() - then) * 1000));
  return text;
}

// The first loader with a measured time decides; until there is one, the text is empty and takes
// no line in the overlay.
static std::string LoadingTime(Engine& engine) {
  for (const Object* scene : engine.scenes.All())
    if (const Ref<KingdomLoader> loader = scene->FindBelow<KingdomLoader>(); loader && loader->loadingTime > 0)
      return Format("kingdoms loaded in {0:0.00} s", loader->loadingTime);
  return "";
}

void DebugOptions::EachFrame() {
  constexpr int Samples = 30, Slow = 10, Smooth = 29;
  constexpr float Newest = 0.1f;  // weight of the latest step in the moving average
  // A frame without a time step would distort the mean, and as the first one it would cause a
  // division by zero below.
  if (Time().unscaledStep <= 0) return;
  // The first step is taken over in full, as there is nothing to average with yet. Later ones
  // count for a tenth: after 0.020 s, a step of 0.030 s gives 0.021 s.
  smoothStep += (Time().unscaledStep - smoothStep) * (smoothStep > 0 ? Newest : 1);
  // Runs from 1 to 30 and then starts again at 1. At 1, the line below replaces the average with
  // the current rate, so no older frames weigh on it; up to 30, it is the plain mean of the frames
  // since then.
  samples = samples % Samples + 1;
  average += (1 / smoothStep - average) / float(samples);
  // The label is only renewed when the whole number changes, so the milliseconds beside it are
  // those of that moment. As shown starts at -1, the first rate is always written.
  if (const int now = int(std::floor(average)); std::exchange(shown, now) != now) {
    // Red up to 9, gold from 10 to 29, and the colour of a gain from 30 on.
    rate->color = now < Slow ? kit::tint::Red : now > Smooth ? kit::tint::Gain : kit::tint::Gold;
    rate->SetText(Format("{0} fps  {1:0.0} ms", now, double(smoothStep) * 1000));
  }
  std::string who = PlayerID();
  // A line break is put only between texts that are not empty, as the height below is counted from
  // the breaks: three lines give 26 + 15 * 3 = 71.
  for (const std::string& more : {MatchGUID(), LoadingTime(engine), Timing()})
    if (!more.empty()) who += (who.empty() ? "" : "\n") + more;
  rect.size = who.empty() ? Vec2{116, 24} : Vec2{262, 26 + 15 * float(1 + std::ranges::count(who, '\n'))};
  ids->SetText(who);
}

void DebugOptions::Tapped(const Touch&) {
  std::printf("%s\nplayer %s\nmatch %s\n%s\n", rate->Text().c_str(), PlayerID().c_str(), MatchGUID().c_str(),
              Timing().c_str());
  if (auto* online = BattleRelayGameCoordinator::Now()) {
    std::printf("%s\n", online->Connector().Report().c_str());
    online->ForceMaximumMatchMakingRange();
  }
  // Without this, the lines could stay in the buffer when the output goes to a file or pipe.
  std::fflush(stdout);
  choices->SetActive(!choices->Active());
}

static void AddChoices(Site at) {
  constexpr float High = 34;
  const FreeCameraConfig& c = at->engine.Use<DebugView>().freeCameraConfig;
  // Lists the keys in groups for moving, turning and height, by default "IJKL UOTV YB". It is put
  // together once, so later changes of the configuration do not show in the menu.
  const std::string flies{c.moveCameraUpKey,  c.moveCameraLeftKey, c.moveCameraDownKey, c.moveCameraRightKey, ' ',
                          c.rotateCamera1Key, c.rotateCamera2Key,  c.rotateCamera3Key,  c.rotateCamera4Key,   ' ',
                          c.raiseCameraKey,   c.lowerCameraKey};
  float top = 0;
  // The given function switches a setting and returns whether it is now on, which decides the
  // colour of the line. The colour follows taps only, not changes made elsewhere.
  const auto add = [&](const std::string& text, std::function<bool(Engine&)> change) {
    auto line = kit::AddPlate(at, {.anchor = Anchor::AcrossTop, .size = {0, High - 2}, .position = {0, -top}},
                              kit::Flat(kit::tint::Ink.WithAlpha(0.85f), 6), true);
    const Ref<Label> label = kit::AddText(line, kit::All({10, 6, 0, 0}), text, kit::Left(kit::Words(17)));
    const Ref<Button> button = line.AddComponent<Button>();
    button->Listen(button->clicked, [label, change = std::move(change)] {
      label->color = change(label->engine) ? kit::tint::Gain : kit::tint::Cream;
    });
    top += High;
  };
  add("Half resolution", [](Engine& engine) {
    float& part = engine.Use<Resolution>().part;
    // Switches between 1 and 0.5: from 1 it goes to 0.5 and returns true, from 0.5 back to 1 and
    // returns false.
    return (part = part < 1 ? 1 : 0.5f) < 1;
  });
  add("No animation", [](Engine& engine) {
    bool& on = engine.Use<DebugView>().noSkin;
    return on = !on;
  });
  add("Free camera: " + flies, [](Engine& engine) {
    bool& on = engine.Use<DebugView>().freeCamera;
    return on = !on;
  });
}

Ref<DebugOptions> BuildDebugOptions(Site lasting) {
  constexpr int OverAll = 200;
  auto canvas = lasting.Add<Canvas>("Debug options", {}, Vec2{720, 1280}, OverAll);
  auto plate = kit::AddPlate(canvas, {.anchor = Anchor::Left, .size = {262, 56}, .position = {2, 220}},
                             kit::Flat(kit::tint::Ink.WithAlpha(0.7f), 6), true);
  const Ref<DebugOptions> options = plate.AddComponent<DebugOptions>();
  // Both labels must be set before the first frame of the widget, as EachFrame uses them without a
  // check.
  options->rate = kit::AddText(plate, {.anchor = Anchor::AcrossTop, .size = {-12, 20}}, "", kit::Left(kit::Words(15)));
  options->ids = kit::AddText(plate, {.fill = true, .inset = {6, 6, 20, 2}}, "", kit::Lines(kit::Left(kit::Words(12))));
  auto choices = canvas.Add("Choices", {.anchor = Anchor::Left, .size = {262, 200}, .position = {2, 80}});
  AddChoices(choices);
  choices->SetActive(false);
  options->choices = Ref<Object>(*choices);
  return options;
}
