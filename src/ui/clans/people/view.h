// Shows a player or a clan of which only the id is known, once the server has answered.
#pragma once

#include "engine/object/engine.h"
#include "session/gains.h"

void ViewProfile(Component& from, const std::string& publicProfileId);
// `looksRound`: leads on to other clans, if there is any need.
void ViewClan(Component& from, const std::string& clanId, std::function<void()> looksRound = nullptr);

struct Views final : Room {
  explicit Views(Engine&) {}
  int asked = 0;
};
// After several taps only the latest is shown, and nothing if the player has left the page.
template <class Seen>
Got<Seen> IfStillWanted(Component& from, Got<Seen> show) {
  const int& asked = ++from.engine.Use<Views>().asked;
  return from.WhileAlive([&asked, number = asked, show = std::move(show)](const Seen& seen) {
    if (number == asked) show(seen);
  });
}
