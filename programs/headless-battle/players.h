// Reference opponents: simple ways of playing that never change, so that rules can be measured against them.
#pragma once

#include <optional>
#include <string_view>

#include "battle/session/bots/bot.h"

enum class Way {
  Bot,      // the game's own bot
  Taps,     // sends his troops in turn, as soon as he can pay, and plays nothing else
  Single,   // taps the first of his troops alone
  Aims,     // taps, but plays a card of his hand at the moment that it is made for
  Wastes,   // taps, but throws the cards of his hand anywhere as soon as he can pay
  Answers,  // aims, and waits for what comes: sends the troop that is best against it, strikes back with a full purse
};

std::optional<Way> WayNamed(std::string_view name);  // "taps"
const char* NameOf(Way way);

battle::IBot* MakeBot(Way way, battle::GameSimulationContext& context, battle::ICommandForwarder& forwarder,
                      core::Random random);
