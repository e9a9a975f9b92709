// What is seen from the first picture until the menu stands: the title, and five figures that get their paint one after
// the other. It lives beside all scenes, and comes back when the client restarts.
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
    std::vector<Ref<Image>> figures;
  } parts;

 private:
  void WhenCreated() override;
  void EachFrame() override;
  std::vector<std::shared_ptr<SceneLoading>> asyncLoads;
  float shownPart = 0;
  Tween going;
};

Ref<SplashLoadingUI> BuildSplash(Site at);
