// The tutorial on the server. Progress only moves forwards, and whoever gets past a lesson, even by skipping it, has
// exactly what playing it gives.
#pragma once

struct MetaRuleset;
struct Player;

void BeginLessons(Player& player, const MetaRuleset& rules);  // frees slots in the deck for the titans that they give
