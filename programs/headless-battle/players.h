// Reference opponents with simple, fixed strategies, used to measure changes of the rules.
#pragma once

#include <optional>
#include <string_view>

#include "battle/session/bots/bot.h"

enum class Strategy {
  Bot,      // the game's own bot
  Taps,     // plays each troop in turn as soon as it is affordable, and nothing else
  Single,   // always plays the first troop
  Aims,     // like Taps, but also plays each spell at a suitable moment
  Wastes,   // like Taps, but also plays spells anywhere as soon as they are affordable
  Answers,  // like Aims, but counters the enemy's troops with the best match, and attacks when its mana is full
};

std::optional<Strategy> StrategyNamed(std::string_view name);  // e.g. "taps"
const char* NameOf(Strategy strategy);

battle::IBot* MakeBot(Strategy strategy, battle::GameSimulationContext& context, battle::ICommandForwarder& forwarder,
                      core::Random random);
