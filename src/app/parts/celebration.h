// A screen that celebrates something: the bench under its lamp covers the menu, whose pages stay where they are until
// it closes. Open it like a popup. Its contents go on a sheet of 720 x 1280, or 1420 x 800 on a wide screen:
//
//   Ref<Celebration> BuildCardOfTheDay(Site at) {
//     auto celebration = AddCelebration(at);
//     AddFullCard(celebration, Middle({0, 60}, {372, 536}), card, level);
//     AddContinueButton(celebration, Localised("Continue"));
//     return celebration;
//   }
//   kit::OpenPopup(engine, BuildCardOfTheDay);
#pragma once

#include "core/only_one.h"
#include "ui/kit/popup.h"
#include "ui/kit/stage.h"

class Celebration final : public Widget, public OnlyOne<Celebration> {
 public:
  Event<> closed;        // raised at once, before the screen has faded out
  bool closable = true;  // by the back key and the button
  Tween presentation;    // while it plays, a tap skips to its end
  void GoOn();           // skips to the end of the presentation; after that, closes the screen
  void Close();
  bool Closing() const { return closing; }

  Ref<kit::Stage> stage;
  Ref<Fade> fade;  // fades the whole screen
  Ref<kit::BackKey> back;
  bool hasMusic = false;

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  int lock = 0;
  bool closing = false;
};

Built<Celebration> AddCelebration(Site at, std::string_view music = {});  // `music` replaces the menu's
void MovePrizeAside(kit::Stage& stage);  // on a wide screen the prize is on the left, with the text beside it
Built<kit::PushButton> AddContinueButton(Built<Celebration>& celebration,
                                         const std::string& text);  // the button that continues
