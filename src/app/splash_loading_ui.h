// What is seen from the first picture until the menu stands: the title, and if it takes longer, five figures that get
// their paint one after the other. It lives beside all scenes, and comes back when the client restarts.
#pragma once

#include "engine/object/scenes.h"
#include "ui/kit/values.h"
#include "webapi/shell.h"

class SplashLoadingUI final : public Widget, public ISplashLoadingUI {
 public:
  static inline Ref<SplashLoadingUI> instance;

  void ShowInitialLoad(float loadPercent, const std::string& step) override;  // from 0 to 1; shows it
  void DoneInitialLoad();
  void Watch(std::shared_ptr<SceneLoading> load) { asyncLoads.push_back(std::move(load)); }
  bool Shown() const;
  bool stayActive = false;  // though nothing loads
  bool tempHide = false;    // while a question is asked

  struct Parts {
    Ref<Canvas> canvas;
    Ref<Fade> fade;
    Ref<kit::Meter> bar;
    Ref<Rect> stage;  // for the figures
    std::vector<Ref<Image>> figures;
  } parts;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  std::vector<std::shared_ptr<SceneLoading>> asyncLoads;
  double shownSince = 0;
  Tween going;
};

Ref<SplashLoadingUI> BuildSplash(Site at);
std::vector<Ref<Image>> BuildSplashFigures(Site stage);
