/*
 * Works out how long the player must wait before donating or requesting cards. NoteCurrentClan
 * records the time of a change of clan in the device's store, and the waits are calculated from
 * that record, so it has to run before they are read.
 */
#include "ui/clans/hall/donations.h"

#include <algorithm>

#include "app/ui_string_utils.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/donation_rules.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// The player's id is part of the key, so accounts on the same device keep separate records.
std::string StoreKey(const char* what) { return std::string(what) + ":" + std::string(Mine().PublicProfileID); }

void NoteArrival(DateTime when) { Session::Now()->TheStore().Set(StoreKey("LatestClanJoinTime2"), when.Text("u")); }

// An invalid time, or one far in the future because the clock was wrong, is replaced by yesterday.
DateTime ArrivalInClan() {
  const Session& session = *Session::Now();
  const std::string known = session.TheStore().GetText(StoreKey("LatestClanJoinTime2"));
  if (known.empty()) return {};
  const std::optional<DateTime> arrival = DateTime::Read(known);
  const DateTime now = session.ClientTimeUTC();
  // A time 20 hours ahead is still accepted, one three days ahead is not. The replacement is
  // stored, so that the wait runs down from a fixed moment instead of starting anew with each
  // call.
  if (arrival && *arrival - now < TimeSpan::Days(1)) return *arrival;
  NoteArrival(now - TimeSpan::Days(1));
  return now - TimeSpan::Days(1);
}

}  // namespace

void donations::NoteCurrentClan() {
  const Session& session = *Session::Now();
  const std::string& clan = session.player->ClanID;
  // If no clan has been noted yet, the current one serves as the default, so the first visit does
  // not count as a change.
  if (session.TheStore().GetText(StoreKey("PreviousDisplayedClanId"), clan) != clan) {
    NoteArrival(session.ClientTimeUTC());
    session.TheStore().Set("ClanHubRank", -1);  // it was the previous clan's
  }
  session.TheStore().Set(StoreKey("PreviousDisplayedClanId"), clan);
}

TimeSpan donations::UntilMayDonate() {
  const Session& session = *Session::Now();
  const TimeSpan rest = TimeSpan::Hours(session.metaRuleset->clanRuleset.ClanChangeDonationCooldown);
  return ArrivalInClan() + rest - session.ClientTimeUTC();
}

TimeSpan donations::UntilMayRequest() {
  const Session& session = *Session::Now();
  // The longer wait decides: with 2 hours left after a request and 5 after joining, the result is
  // 5 hours.
  return std::max(session.player->NextDonationRequestTime - session.ClientTimeUTC(), UntilMayDonate());
}

int donations::MostRequested(Rarity rarity) {
  const Session& session = *Session::Now();
  const ClanRuleset& rules = session.metaRuleset->clanRuleset;
  return ValueAt(DonationRuleFor(rarity, rules).mostAskedByTier, session.player->PlayerProgress.Tier);
}

std::string donations::InWords(TimeSpan wait) { return UIStringUtils::TimeStringForSeconds(wait, true, true); }
