// What the tutorial needs of a player's record: free places in his deck for the titans that it hands out, and what he
// has all the same if he does without it.
#pragma once

struct MetaRuleset;
struct Player;

void BeginLessons(Player& player, const MetaRuleset& rules);
void OfferTitan(Player& player);  // in the shop, at a price that he can pay
void EndLessons(Player& player, const MetaRuleset& rules);
