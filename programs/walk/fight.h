// Plays a battle automatically, with a very simple strategy.
#pragma once

#include "engine/window/driver.h"
#include "ui/battle/gameplay_ui.h"
#include "ui/battle/hand_ui.h"
#include "ui/kit/notices.h"

inline bool BattleRuns() { return GameplayUI::Now() && GameplayUI::Now()->OwnSeat(); }

// Plays the troops in turn, and sometimes drags a card onto the lane. Returns false if there was not enough mana.
inline bool PlaySomething(Driver& player) {
  const GameplayUI& screen = *GameplayUI::Now();
  constexpr double Turn = 5;  // seconds
  const int turn = int(player.client.engine.clock.unscaled / Turn);
  if (turn % 5 == 4)
    for (const Ref<CardUI>& card : screen.parts.hand->cards)
      if (card->isPlayable && !card->isPlaying) {
        player.Drag(player.Place(card->object.name), {360, 560}, 0.3);
        return card->isPlaying;
      }
  const float before = screen.OwnSeat().SpendableMana();
  player.Tap("Troop " + std::to_string(turn % 5 % 4));
  return screen.OwnSeat() && screen.OwnSeat().SpendableMana() < before;
}

// The guide that points at something now, if there is one.
inline Ref<kit::Guide> ShownGuide(Driver& player) {
  for (const Object* scene : player.Scenes())
    for (const Ref<kit::Guide>& guide : scene->FindAllBelow<kit::Guide>())
      if (guide->target && guide->Active() && guide->fade->touchable) return guide;
  return {};
}

// Taps what the tutorial's guide points at, and returns its name. Without a guide, does the next obvious thing.
inline std::string FollowGuide(Driver& player) {
  if (const Ref<kit::Guide> guide = ShownGuide(player)) {
    const std::string name = guide->target->name;
    player.Tap(guide->target->ScreenMiddle());
    return name;
  }
  if (player.Seen("Login")) {
    // The button disappears while the name is sent, and once it is accepted.
    if (player.Seen("OK")) player.Type("Wren");
    if (player.Seen("OK")) player.Tap("OK");
    return "";
  }
  for (const char* button : {"Continue", "Troop 0"})
    if (player.Seen(button)) return player.Tap(button), "";
  return player.Tap(player.client.engine.interface.screen.size * 0.5f), "";
}
