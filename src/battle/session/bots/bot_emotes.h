// Decides when a bot shows an emote: occasionally, and up to a limit that is drawn at random for each battle.
#pragma once

#include <span>

#include "core/random.h"
#include "shared_data/rules/enums.h"

namespace battle {

class BotBase;

class BotEmoteAI {
 public:
  static constexpr int maxEmoteLimit = 10;
  static constexpr int baseEmoteUseChance = 50;             // in thousandths
  static constexpr int64_t responseSilenceDuration = 9000;  // this and the next three are in milliseconds
  static constexpr int millisecondWaitAfterPressingEmote = 500;
  static constexpr int millisecondRandomWaitEmote = 4500;
  static constexpr int millisecondRandomWaitEmoteBegin = 4250;

  BotEmoteAI(BotBase& bot, core::Random random);  // emotes are sent through the bot

  void OnEmoteEvent(EmoteEvent event, int eventId = 0);

 private:
  bool WantsEmote() { return random.Whole(0, 1000) < baseEmoteUseChance; }
  void Pick(std::span<const EmoteEmotion> emotes);

  BotBase& botAI;
  core::Random random;
  int emoteLimit = 0;
  int emotesUsed = 0;
  bool doMatchBegunEmote = false;
  bool doMatchEndEmote = false;
};

}  // namespace battle
