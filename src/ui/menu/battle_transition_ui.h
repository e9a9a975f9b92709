// The transition from the menu into a battle and back: a shield with two swords flies out of the battle button, bursts
// in the middle, and reveals the loading screen. It is also the curtain between scenes.
#pragma once

#include "app/screens.h"
#include "engine/time/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/image.h"
#include "ui/kit/popup.h"

class BattleTransitionUI final : public Widget, public IBattleTransitionUI {
 public:
  static BattleTransitionUI* Now() { return static_cast<BattleTransitionUI*>(IBattleTransitionUI::Now()); }
  bool Shown() const { return mainCanvas->shown; }
  // From a place on the screen. Returns how many seconds to wait before the battle is loaded.
  double TransitionToLoading(Vec2 battleButtonPosition, bool fromRuneUI);
  void FadeToBlack() override;
  void Cover() override;
  void FadeOut() override;
  void HideUI() override;

  // Made by the layout.
  Ref<Canvas> mainCanvas;
  Ref<Fade> dimmer, shieldLook;
  Ref<Rect> shieldSwordRoot, shield, swordLeft, swordRight;
  Ref<Image> burst;
  Ref<kit::BackKey> back;

 private:
  void WhenCreated() override;
  void WhenDestroyed() override;
  void Show(bool withShield);
  Tween playing;
};

Ref<BattleTransitionUI> BuildBattleTransition(Site scene);
