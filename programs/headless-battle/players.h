// Reference opponents: simple ways of playing that never change, so that rules can be measured against them.
#pragma once

#include <optional>
#include <string_view>

#include "battle/session/bots/bot.h"

enum class Way {
  Bot,      // the game's own bot
  Taps,     // sends troops in turn, as soon as they are affordable, and plays nothing else
  Single,   // always sends the first troop
  Aims,     // sends troops in turn, but also plays each spell at a suitable moment
  Wastes,   // sends troops in turn, but also plays spells anywhere, as soon as they are affordable
  Answers,  // aims, and waits for what comes: sends the troop that is best against it, strikes back with a full purse
};

std::optional<Way> WayNamed(std::string_view name);  // "taps"
const char* NameOf(Way way);

battle::IBot* MakeBot(Way way, battle::GameSimulationContext& context, battle::ICommandForwarder& forwarder,
                      core::Random random);
