// When a bot shows an emote: now and then, within a budget that is drawn at the start of each battle.
#pragma once

#include <span>

#include "core/random.h"
#include "shared_data/rules/enums.h"

namespace battle {

class BotBase;

class BotEmoteAI {
 public:
  static constexpr int maxEmoteLimit = 10;
  static constexpr int baseEmoteUseChance = 50;             // per mille
  static constexpr int64_t responseSilenceDuration = 9000;  // milliseconds, as the next three
  static constexpr int millisecondWaitAfterPressingEmote = 500;
  static constexpr int millisecondRandomWaitEmote = 4500;
  static constexpr int millisecondRandomWaitEmoteBegin = 4250;

  BotEmoteAI(BotBase& bot, core::Random random);  // emotes go out through the bot

  void OnEmoteEvent(EmoteEvent event, int eventId = 0);

 private:
  bool Feels() { return random.Whole(0, 1000) < baseEmoteUseChance; }
  void Pick(std::span<const EmoteEmotion> emotes);

  BotBase& botAI;
  core::Random random;
  int emoteLimit = 0;
  int emotesUsed = 0;
  bool doMatchBegunEmote = false;
  bool doMatchEndEmote = false;
};

}  // namespace battle
