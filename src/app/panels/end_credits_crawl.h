// The credits: who and what made the game, and everybody who appears in it. They scroll by themselves and close at the
// end; a finger can push them on or hold them back.
#pragma once

#include "ui/kit/popup.h"

class EndCreditsCrawl final : public Widget, public IDraggable {
 public:
  double disallowExitForSeconds = 3;
  float Speed = 70;  // units a second

  Ref<kit::Popup> popup;
  Ref<Rect> credits, cross;  // the text that scrolls within this widget; the button that closes it
  void ExitCredits();        // ignored during the first seconds, as a tap may be accidental

 private:
  void BeforeFirstFrame() override;
  void EachFrame() override;
  void DragBegan(const Touch&) override { held = true; }
  void Dragged(const Touch& touch) override;
  void DragEnded(const Touch&) override { held = false; }
  double allowExitTime = 0;
  bool held = false;
};

Ref<kit::Popup> BuildCredits(Site at);
