// What the tutorial needs in a player's record: free slots in the deck for the titans that it hands out, and everything
// that a player who skips it gets anyway.
#pragma once

struct MetaRuleset;
struct Player;

void BeginLessons(Player& player, const MetaRuleset& rules);
void OfferTitan(Player& player, bool paysForIt);  // in the shop; `paysForIt`: with enough gold to buy it
void EndLessons(Player& player, const MetaRuleset& rules);
