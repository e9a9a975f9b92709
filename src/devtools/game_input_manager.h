// Input of two players on one device: a shared keyboard and up to four game pads. At first, player 0 has the second pad
// and player 1 the first. Back with the left shoulder button assigns a pad to player 0, with the right one to player 1.
#pragma once

#include <array>
#include <bitset>

#include "core/only_one.h"
#include "engine/object/component.h"
#include "engine/ui/interface.h"
#include "engine/window/pads.h"

enum class InputKey {
  SpawnUnit1,
  SpawnUnit2,
  SpawnUnit3,
  SpawnUnit4,
  SelectCard1,
  SelectCard2,
  SelectCard3,
  PlayCard,
  CancelCardActivation,
  MoveCameraUp,
  MoveCameraDown,
  MoveCameraLeft,
  MoveCameraRight,
  FullManaCheat,
  MulliganHandCheat,
  IncreaseUnitDamageCheat,
  IncreaseGameSpeedCheat,
  EndGameCheat,
  Max
};

struct PlayerInputConfig {
  struct Binding {
    Key key = Key::Place;
    char letter = 0;  // if the key is Key::Place
    PadButton button = PadButton::Count;
    PadAxis axis = PadAxis::Count;
    float direction = 0;  // the sign of the axis that counts as pressed
  };
  std::array<Binding, size_t(InputKey::Max)> bindings;
};

class GameInputManager final : public Component, public OnlyOne<GameInputManager> {
 public:
  std::array<PlayerInputConfig, 2> configs = TwoAtOneKeyboard();
  std::array<size_t, 2> controllers{1, 0};  // pad index per player

  bool GetKeyDown(InputKey key, int player) const;  // pressed in this frame
  bool GetKey(InputKey key, int player) const { return held[size_t(player)][size_t(key)]; }
  bool GetKeyUp(InputKey key, int player) const { return !GetKey(key, player) && before[size_t(player)][size_t(key)]; }
  float GetAxis(InputKey key, int player) const;  // from 0 to 1

  bool HasPad(int player) const { return !PadOf(player).name.empty(); }
  std::string NameOf(InputKey key, int player) const;  // name of the key or, if the player has a pad, of its button

 private:
  static std::array<PlayerInputConfig, 2> TwoAtOneKeyboard();
  void EachFrame() override;
  const Pads::Pad& PadOf(int player) const { return engine.Use<Pads>().pads[controllers[size_t(player)]]; }
  const PlayerInputConfig::Binding& Bound(InputKey key, int player) const {
    return configs[size_t(player)].bindings[size_t(key)];
  }

  std::array<std::bitset<size_t(InputKey::Max)>, 2> held, before;  // in this frame and the previous one
};
