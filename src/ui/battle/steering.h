// Playing without touching the screen: the keys 1 to 4 send troops, and a game pad can do everything. While a pad is
// connected, its buttons are shown on what they play.
#pragma once

#include <functional>
#include <vector>

#include "engine/ui/rect.h"

class GameplayUI;

class Steering final : public Component {
 public:
  struct Input {
    int troop = -1, card = -1;  // pressed in this frame; -1 if none
    Vec2 way;                   // moves the aim or, if no card is selected, the camera
    bool plays = false;         // plays the selected card, or else the rune
    bool putsBack = false;
    bool byPad = false;  // a game pad is connected
  };
  explicit Steering(Ref<GameplayUI> screen) : screen(std::move(screen)) {}
  std::function<Input()> readInput = [this] { return OwnKeysAndPad(); };

 private:
  void EachFrame() override;
  Input OwnKeysAndPad() const;
  void ShowSigns(bool shown);
  void Move(const Input& now);

  Ref<GameplayUI> screen;
  std::vector<Ref<Rect>> signs;
  bool signsShown = false;
  Vec2 aim{0.5f, 0.6f};  // in fractions of the lane's part of the view
  int aimed = -1;        // index of the card whose aim it moves; -1 if none
  double lastCard = 0;   // when one was last selected, in unscaled time
};
