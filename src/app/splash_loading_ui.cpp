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
  parts.canvas->rect.SetActive(true);
  parts.bar->have = loadPercent;
  // One figure after the other gets its paint.
  for (size_t i = 0; i < parts.figures.size(); ++i)
    parts.figures[i]->material = loadPercent * float(parts.figures.size()) > float(i) ? "" : "grey";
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
  std::erase_if(asyncLoads, [](const std::shared_ptr<SceneLoading>& load) { return load->done; });
  if (asyncLoads.empty() && !stayActive) DoneInitialLoad();
}
