// What the tutorial needs of a player's record: free places in his deck for the titans that it hands out, and what he
// has all the same if he does without it.
#pragma once

struct MetaRuleset;
struct Player;

void BeginLessons(Player& player, const MetaRuleset& rules);
void OfferTitan(Player& player, bool paysForIt);  // in the shop, and gold for it if he has too little
void EndLessons(Player& player, const MetaRuleset& rules);
