// The player's mana: ten crystals and a number. It excludes mana for cards that have been sent, although the battle
// deducts that some frames later.
#pragma once

#include <vector>

#include "app/parts/animated.h"
#include "ui/battle/seat.h"

class ManaCrystal final : public Widget {
 public:
  Ref<Image> gem;
  PictureRef whole, growing;
  void Show(float part);

 private:
  float shown = -1;
};

class ManaBar final : public Widget {
 public:
  void Bind();
  void UpdateManaUI(const Seat& seat);  // once a frame
  void ShowLowManaWarning(int requiredMana);
  void HideLowManaWarning();  // also hidden automatically, once there is enough

  // Made by the layout.
  std::vector<Ref<ManaCrystal>> crystals;
  Ref<Rect> total;  // the number's disc: boosts fly there, and it jumps when the number changes
  Ref<Label> currentManaText;
  Ref<Fade> full;  // a glow, and a light that runs along the crystals
  Ref<UISlider> shine;
  Ref<Rect> speedBoost;     // there is a mana tower
  Ref<Fade> lowMana;        // the words
  Ref<Fade> lowManaBorder;  // round as many crystals as it takes
  Ref<Rect> flights;        // over all else: where mana flies
  Ref<Rect> opponentMana;   // where that of the opponent flies

 private:
  void ShowBoosts(const Seat& seat);
  static constexpr int NothingLacks = 1 << 20;
  int lastMana = -1, lacking = NothingLacks;
  int64_t boostsShownInFrame = -1;
  Tween jump, warning, border;
};

// A crystal flies over the screen to where its mana is counted.
void ShowManaBoostEffect(Rect& over, Vec2 fromScreen, const Ref<Rect>& target, double delay);

Ref<ManaBar> BuildManaBar(Site tray);
