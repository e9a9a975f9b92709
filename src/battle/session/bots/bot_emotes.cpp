/*
 * Turns battle events into occasional emotes that the bot sends later. The constructor draws the
 * limit for the battle and reserves places for the emotes at the start and end; the other events
 * pass a chance test and then go through Pick, which takes up a place until the limit is reached.
 * The chosen emote goes to the bot's LoadNextEmote together with the frame in which it is due.
 */
#include "battle/session/bots/bot_emotes.h"

#include <cmath>

#include "battle/session/bots/bot.h"
#include "battle/simulation/context/game_constants.h"

namespace battle {
namespace {

using enum EmoteEmotion;
constexpr EmoteEmotion happyEmotes[] = {Grin, Laugh, Tongue, ThumbsUp};
constexpr EmoteEmotion upsetEmotes[] = {Angry, Cry, Meh};
constexpr EmoteEmotion battleCompleteEmotes[] = {Cry, Grin, Laugh, ThumbsUp};

}  // namespace

BotEmoteAI::BotEmoteAI(BotBase& bot, core::Random random) : botAI(bot), random(random) {
  // Favours small limits: a limit of 1 is ten times as likely as one of 11.
  const double drawn = this->random.Whole(0, 66);
  // Draws of 0, 3 and 55 give limits of 11, 9 and 1; the ten draws from 56 to 65 give 0, so no
  // emote is planned.
  emoteLimit = maxEmoteLimit + 1 - static_cast<int>(std::ceil((std::sqrt(8 * drawn + 1) - 1) / 2));
  for (bool* planned : {&doMatchBegunEmote, &doMatchEndEmote})
    if (WantsEmote() && emotesUsed < emoteLimit) {
      *planned = true;
      ++emotesUsed;
    }
}

void BotEmoteAI::OnEmoteEvent(EmoteEvent event, int eventId) {
  const int64_t frame = botAI.Frame();
  switch (event) {
    case EmoteEvent::EmoteReceived:
      if (frame > responseSilenceDuration / GameConstants::GameFrameTurnLength && WantsEmote() && eventId >= 0 &&
          eventId <= static_cast<int>(Angry))
        Pick(happyEmotes);
      break;
    case EmoteEvent::LostOwnTower:
      if (WantsEmote()) Pick(upsetEmotes);
      break;
    case EmoteEvent::DestroyedEnemyTower:
      if (WantsEmote()) Pick(happyEmotes);
      break;
    case EmoteEvent::MatchBegin:
      if (doMatchBegunEmote)
        botAI.LoadNextEmote(static_cast<int>(ThumbsUp), frame + random.Whole(0, millisecondRandomWaitEmoteBegin) /
                                                                    GameConstants::GameFrameTurnLength);
      break;
    case EmoteEvent::MatchEnd:
      if (doMatchEndEmote) botAI.LoadNextEmote(static_cast<int>(battleCompleteEmotes[random.Whole(0, 4)]), frame + 1);
      break;
  }
}

void BotEmoteAI::Pick(std::span<const EmoteEmotion> emotes) {
  if (emotesUsed >= emoteLimit) return;
  ++emotesUsed;
  // The wait is 500 to 4999 ms, turned into frames below.
  const int wait = random.Whole(0, millisecondRandomWaitEmote) + millisecondWaitAfterPressingEmote;
  botAI.LoadNextEmote(static_cast<int>(emotes[random.Whole(0, static_cast<int>(emotes.size()))]),
                      botAI.Frame() + wait / GameConstants::GameFrameTurnLength);
}

}  // namespace battle
