#include "ui/menu/main_menu_ui.h"

// In this order: new cards, the season that has ended, the card of the day, the vote for the next one, the offer of the
// launch, the gift of the day.
std::vector<Arrivals::Greeting> MainMenuUI::Greetings() { return {}; }
