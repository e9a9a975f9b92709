// Shown from the first frame until the menu is ready: the title and, if it takes longer, five figures that are painted
// one after the other. It is independent of all scenes, and returns when the client restarts.
#pragma once

#include "core/only_one.h"
#include "engine/object/scenes.h"
#include "ui/kit/values.h"

class SplashLoadingUI final : public Widget, public OnlyOne<SplashLoadingUI> {
 public:
  void ShowInitialLoad(float loadPercent);  // from 0 to 1; shows it
  void DoneInitialLoad();
  void Say(const std::string& text) { parts.words->SetText(text); }  // why the start takes so long
  bool Shown() const;
  bool tempHide = false;  // while a question is asked
  std::string_view stoppedBy;  // the model shown in the alert that keeps the client from starting; empty: there is none

  struct Parts {
    Ref<Canvas> canvas;
    Ref<Fade> fade;
    Ref<Rect> title;
    Ref<kit::Meter> bar;  // with the percent on it
    Ref<Label> words;     // under it
    Ref<Rect> stage;      // for the figures
    std::vector<Ref<Image>> figures;
  } parts;

 private:
  void EachFrame() override;
  double shownSince = 0;
  Tween fadingOut;
};

// The maker's logo, once per run. A menu that is ready does not wait for it.
class SplashAnimation final : public Widget, public OnlyOne<SplashAnimation> {
 public:
  Ref<Fade> logo;
  bool IsAnimating() const { return playing.Playing(); }

 private:
  void BeforeFirstFrame() override;
  Tween playing;
};

Ref<SplashLoadingUI> BuildSplash(Site at);
std::vector<Ref<Image>> BuildSplashFigures(Site stage);
