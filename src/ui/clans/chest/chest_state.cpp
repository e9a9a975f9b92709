/*
 * Computes a fresh snapshot from the session's clan, player and rules; nothing is kept between
 * calls, so callers ask again whenever they redraw.
 */
#include "ui/clans/chest/chest_state.h"

#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/meta_ruleset.h"

ChestState ChestState::Now() {
  const Session& session = *Session::Now();
  const Clan* clan = session.playerClan.get();
  const ClanRuleset& rules = session.metaRuleset->clanRuleset;
  // Without a clan or chest levels, the defaults mean that there is no chest to take part in.
  if (!clan || rules.clanChestProgress.empty()) return {};
  const Player& player = *session.player;
  const DateTime now = session.ClientTimeUTC(), begun = clan->CurrentChestPeriodStartTime();
  ChestState state;
  for (const auto& [member, shields] : clan->ClanChestProgress) state.shields += shields;
  state.takesPart = clan->CreationDate < begun;
  state.ready = state.takesPart && clan->IsClanChestReady(rules, now) &&
                player.LastClanChestOpenPeriod < clan->ChestNextResetTime && player.ClanJoinDate < begun;
  state.isFilling = now < clan->ChestEndTime;
  state.playerCounts = player.ClanJoinDate <= begun;
  state.takesShields = clan->CanDonateToClanChest(rules, now, player.ClanJoinDate);
  // Can be zero or negative once the reset time has passed and the clan data is still that of the
  // old period.
  state.left = (state.isFilling ? clan->ChestEndTime : clan->ChestNextResetTime) - now;
  state.levels = int(rules.clanChestProgress.size());
  state.level = rules.GetClanChestDisplayLevel(state.shields);
  // At the top there is no next level, so the bar is shown full: with a last threshold of 500, 620
  // shields still read as 500 of 500.
  const bool atTop = state.level == state.levels;
  state.need = atTop ? rules.clanChestProgress.back() : rules.GetCurrentLevelShieldMax(state.shields);
  state.have = atTop ? state.need : rules.GetCurrentLevelShieldProgress(state.shields);
  return state;
}
