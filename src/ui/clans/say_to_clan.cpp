/*
 * Hands a message to the clan chat and, on refusal, picks the notice by whether the chat is
 * available at all.
 */
#include "ui/clans/say_to_clan.h"

#include "app/player_model_coordinator.h"
#include "core/texts.h"
#include "ui/kit/notices.h"

bool SayToClan(Engine& engine, const ClanMessage& message) {
  PlayerModelCoordinator& player = *PlayerModelCoordinator::Now();
  if (player.SendClanMessage(message)) return true;
  kit::Say(engine, Localised(player.ClanChatIsAvailable() ? "MessageTooLong" : "ClanChatNotConnected"));
  return false;
}
