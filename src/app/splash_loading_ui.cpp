#include "app/splash_loading_ui.h"

#include <algorithm>

#include "engine/ui/motions.h"

void SplashLoadingUI::WhenCreated() { instance = *this; }

bool SplashLoadingUI::Shown() const { return parts.canvas->rect.Active(); }

void SplashLoadingUI::ShowInitialLoad(float loadPercent, const std::string&) {
  if (tempHide) return;
  going.Kill();
  stayActive = true;
  parts.fade->alpha = 1, parts.fade->touchable = true;
  if (!Shown()) shownSince = Time().unscaled;
  parts.canvas->rect.SetActive(true);
  parts.bar->have = loadPercent;
}

void SplashLoadingUI::DoneInitialLoad() {
  stayActive = false;
  if (!Shown() || going.Playing()) return;
  parts.fade->touchable = false;
  going = Play(FadeTo(parts.fade, 0, 0.2).RealTime().WhenDone([this] { parts.canvas->rect.SetActive(false); }));
}

void SplashLoadingUI::EachFrame() {
  if (!Shown()) return;
  if (tempHide) return parts.canvas->rect.SetActive(false);
  constexpr double Quick = 0.7;  // a start of that length needs no entertainment
  if (parts.figures.empty() && Time().unscaled > shownSince + Quick)
    parts.figures = parts.stage->Make(BuildSplashFigures);
  for (size_t i = 0; i < parts.figures.size(); ++i)
    parts.figures[i]->material = parts.bar->have * float(parts.figures.size()) > float(i) ? "" : "grey";
  std::erase_if(asyncLoads, [](const std::shared_ptr<SceneLoading>& load) { return load->done; });
  if (asyncLoads.empty() && !stayActive) DoneInitialLoad();
}
