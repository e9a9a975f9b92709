// The player's mana: ten crystals and a number. It excludes mana for cards that have been sent, although the battle
// deducts that some frames later.
#pragma once

#include <optional>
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
  void UpdateManaUI(const Seat& seat);  // call once per frame
  void ShowLowManaWarning(int cost);
  void HideLowManaWarning();  // also hidden automatically, once there is enough

  // Set by the layout.
  std::vector<Ref<ManaCrystal>> crystals;
  Ref<Rect> total;  // the disc with the number; boosts fly there, and it jumps when the number changes
  Ref<Label> currentManaText;
  Ref<Fade> full;  // a glow and a light running along the crystals, shown when the mana is full
  Ref<UISlider> shine;
  Ref<Rect> speedBoost;     // shown while the player has a mana tower
  Ref<Fade> lowMana;        // the warning text
  Ref<Fade> lowManaBorder;  // surrounds as many crystals as the card costs
  Ref<Rect> flights;        // parent of flying crystals, above everything else
  Ref<Rect> opponentMana;   // where the opponent's crystals fly

 private:
  void ShowBoosts(const Seat& seat);
  int lastMana = -1;
  std::optional<int> requiredMana;  // while the warning is shown
  int64_t boostsShownInFrame = -1;
  Tween warning, border;
};

// Shows a crystal that flies across the screen to the mana display.
void ShowManaBoostEffect(Rect& over, Vec2 fromScreen, const Ref<Rect>& target, double delay);

Ref<ManaBar> BuildManaBar(Site tray);
