// Shows a player or a clan of which only the id is known, once the server has answered.
#pragma once

#include "engine/object/engine.h"
#include "session/gains.h"
#include "ui/kit/page.h"

void ViewProfile(Component& from, const std::string& publicProfileId);
// `browse` opens the list of clans; without it there is no button for that.
void ViewClan(Component& from, const std::string& clanId, std::function<void()> browse = nullptr);

struct Views final : Room {
  explicit Views(Engine&) {}
  int asked = 0;
};
// After several taps only the reply to the latest is shown, and none if the player has left the page.
template <class Seen>
Got<Seen> IfStillWanted(Component& from, Got<Seen> show) {
  const int& asked = ++from.engine.Use<Views>().asked;
  return from.WhileAlive([&from, &asked, number = asked, show = std::move(show)](const Seen& seen) {
    if (number == asked && from.Active() && kit::IsOnSeenPage(from.object)) show(seen);
  });
}
