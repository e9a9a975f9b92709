#include "app/splash_loading_ui.h"

#include <algorithm>

#include "app/game_master.h"
#include "engine/ui/motions.h"

bool SplashLoadingUI::Shown() const { return parts.canvas->rect.Active(); }

void SplashLoadingUI::ShowInitialLoad(float loadPercent) {
  if (tempHide) return;
  fadingOut.Kill();
  parts.fade->alpha = 1, parts.fade->touchable = true;
  if (!Shown()) shownSince = Time().unscaled;
  parts.canvas->rect.SetActive(true);
  const bool startsAgain = loadPercent < parts.bar->have;
  parts.bar->have = loadPercent;
  if (startsAgain) parts.bar->ShowAtOnce();
}

void SplashLoadingUI::DoneInitialLoad() {
  if (!Shown() || fadingOut.Playing()) return;
  parts.fade->touchable = false;
  fadingOut = Play(FadeTo(parts.fade, 0, 0.2).RealTime().WhenDone([this] { parts.canvas->rect.SetActive(false); }));
}

void SplashLoadingUI::EachFrame() {
  if (!Shown()) return;
  if (tempHide) return parts.canvas->rect.SetActive(false);
  for (const Ref<Rect>& part : {parts.title, parts.stage, Ref<Rect>(parts.bar->rect)})
    part->SetActive(stoppedBy.empty());
  constexpr double Quick = 0.7;  // seconds; a shorter start shows no figures
  if (parts.figures.empty() && Time().unscaled > shownSince + Quick && !SplashAnimation::Now()->IsAnimating())
    parts.figures = parts.stage->Make(BuildSplashFigures);
  for (size_t i = 0; i < parts.figures.size(); ++i)
    parts.figures[i]->material = parts.bar->have * float(parts.figures.size()) > float(i) ? "" : "grey";
}

void SplashAnimation::BeforeFirstFrame() {
  if (GameMaster::hasAlreadyStartedUp) return object.SetActive(false);
  // With servers on this device, or none, the menu is ready before the logo would normally appear, so it appears at
  // once. It still waits for the second frame, since rendering its picture would delay the first.
  const ClientSettings& settings = engine.Use<ClientSettings>();
  const bool hurried = settings.Offline() || settings.atHome;
  const Ref<Object> mark(logo->object);
  mark->SetActive(false);
  playing = Play(Motion()
                     .Pause(hurried ? 0.01 : 0.25)
                     .Call([mark] { mark->SetActive(true); })
                     .Then(FadeTo(logo, 1, hurried ? 0 : 0.25))
                     .Pause(1)
                     .Then(FadeTo(logo, 0, 0.25))
                     .RealTime()
                     .WhenDone([mark] { mark->SetActive(false); }));
}
