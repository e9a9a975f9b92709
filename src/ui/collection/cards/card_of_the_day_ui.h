// The card that has a few extra levels today. It is presented once a day, and whenever the player asks for it.
#pragma once

#include "app/parts/celebration.h"

namespace CardOfTheDay {

bool Open();         // today's is known, and the player's level is high enough
bool IsNew();        // the player has not seen today's card yet
bool ChangesSoon();  // too soon to present today's card
void Show(Engine& engine);

}  // namespace CardOfTheDay

// The vote for tomorrow's card, once a day.
namespace CardOfDayVoting {

bool Due();
void Show(Engine& engine);

}  // namespace CardOfDayVoting
