/*
 * Translates keys, pad buttons and stick axes into the actions of two players. EachFrame first
 * handles the reassignment of pads and then samples every action into bit sets, from which GetKey
 * and GetKeyUp answer. GetKeyDown and GetAxis ask the devices directly.
 */
#include "devtools/game_input_manager.h"

#include <algorithm>

// One row binds an action for both players: SpawnUnit1 is '1' for player 0 and '7' for player 1,
// and the West button on the pad of either. Rows are stored by their key, so their order is free.
std::array<PlayerInputConfig, 2> GameInputManager::TwoAtOneKeyboard() {
  struct Row {
    InputKey key;
    std::array<std::pair<Key, char>, 2> keys;
    PadButton button = PadButton::Count;
    PadAxis axis = PadAxis::Count;
    float direction = 0;
  };
  const auto letters = [](char first, char second) {
    return std::array{std::pair(Key::Place, first), std::pair(Key::Place, second)};
  };
  // Player 1 aims and plays with named keys, which have no letter. NameOf relies on that zero to
  // tell arrows from letters.
  const auto aim = [](char first, Key second) {
    return std::array{std::pair(Key::Place, first), std::pair(second, '\0')};
  };
  const Row rows[] = {
      {InputKey::SpawnUnit1, letters('1', '7'), PadButton::West},
      {InputKey::SpawnUnit2, letters('2', '8'), PadButton::North},
      {InputKey::SpawnUnit3, letters('3', '9'), PadButton::East},
      {InputKey::SpawnUnit4, letters('4', '0'), PadButton::South},
      {InputKey::SelectCard1, letters('Q', 'I'), PadButton::Left},
      {InputKey::SelectCard2, letters('E', 'O'), PadButton::Up},
      {InputKey::SelectCard3, letters('R', 'P'), PadButton::Right},
      {InputKey::PlayCard, aim('F', Key::Enter), PadButton::RightShoulder},
      {InputKey::CancelCardActivation, letters('X', 'L'), PadButton::LeftShoulder},
      {InputKey::MoveCameraUp, aim('W', Key::Up), PadButton::Count, PadAxis::LeftY, -1},
      {InputKey::MoveCameraDown, aim('S', Key::Down), PadButton::Count, PadAxis::LeftY, 1},
      {InputKey::MoveCameraLeft, aim('A', Key::Left), PadButton::Count, PadAxis::LeftX, -1},
      {InputKey::MoveCameraRight, aim('D', Key::Right), PadButton::Count, PadAxis::LeftX, 1},
      {InputKey::FullManaCheat, letters('T', 'Y')},
      {InputKey::MulliganHandCheat, letters('G', 'H')},
      {InputKey::IncreaseUnitDamageCheat, letters('V', 'N')},
      {InputKey::IncreaseGameSpeedCheat, letters('5', '6')},
      {InputKey::EndGameCheat, letters('-', '=')},
  };
  std::array<PlayerInputConfig, 2> configs;
  for (const Row& row : rows)
    for (size_t player = 0; player < 2; ++player)
      configs[player].bindings[size_t(row.key)] = {row.keys[player].first, row.keys[player].second, row.button,
                                                   row.axis, row.direction};
  return configs;
}

void GameInputManager::EachFrame() {
  const auto& pads = engine.Use<Pads>().pads;
  for (size_t i = 0; i < pads.size(); ++i) {
    // Back alone changes nothing. If two pads hold the same combination, the one with the higher
    // index wins.
    if (!pads[i].Held(PadButton::Back)) continue;
    if (pads[i].Held(PadButton::LeftShoulder)) controllers[0] = i;
    if (pads[i].Held(PadButton::RightShoulder)) controllers[1] = i;
  }
  // Must come before the new sampling, or GetKeyUp would compare the frame with itself and miss
  // releases.
  before = held;
  for (const int player : {0, 1})
    for (size_t key = 0; key < size_t(InputKey::Max); ++key) {
      const auto& bound = Bound(InputKey(key), player);
      // GetAxis covers the keyboard and the stick, so just the pad button is left to check.
      held[size_t(player)][key] =
          GetAxis(InputKey(key), player) > 0 || (bound.button != PadButton::Count && PadOf(player).Held(bound.button));
    }
}

bool GameInputManager::GetKeyDown(InputKey key, int player) const {
  const auto& bound = Bound(key, player);
  const Pads::Pad& pad = PadOf(player);
  const bool claims = pad.Held(PadButton::Back);  // the shoulder buttons then assign the pad
  return engine.interface.keys.WentDown(bound.key, bound.letter) ||
         (bound.button != PadButton::Count && !claims && pad.WentDown(bound.button));
}

// A held key counts as full deflection and beats the stick. Otherwise the sign picks the half of
// the axis: at -0.7 on LeftY, MoveCameraUp gives 0.7 and MoveCameraDown gives 0.
float GameInputManager::GetAxis(InputKey key, int player) const {
  const auto& bound = Bound(key, player);
  if (engine.interface.keys.Held(bound.key, bound.letter)) return 1;
  if (bound.axis == PadAxis::Count) return 0;
  return std::max(PadOf(player).Axis(bound.axis) * bound.direction, 0.0f);
}

// The table is indexed by PadButton and must keep its order. Actions on an axis get one name for
// the whole group of four directions.
std::string GameInputManager::NameOf(InputKey key, int player) const {
  static constexpr const char* OnPad[] = {"A", "B",  "X",  "Y",  "",     "",     "",     "",
                                          "",  "LB", "RB", "Up", "Down", "Left", "Right"};
  const auto& bound = Bound(key, player);
  if (HasPad(player) && bound.button != PadButton::Count) return OnPad[size_t(bound.button)];
  const auto& nameAt = engine.interface.keys.nameAt;
  if (bound.axis != PadAxis::Count)
    return HasPad(player) ? "Stick" : bound.letter ? nameAt('W') + nameAt('A') + nameAt('S') + nameAt('D') : "Arrows";
  return bound.key == Key::Enter ? "Enter" : nameAt(bound.letter);
}
