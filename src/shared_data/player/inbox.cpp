/*
 * Adds, replaces, finds and prunes the entries of a player's inbox. A method for adding first
 * removes the earlier entries that the new one replaces, if its type has such a rule, then builds
 * the entry and hands it to Add, which gives it an id, appends it and prunes if the inbox has
 * grown too long. Awards that arrive as JSON text go through Attach before that. The vector keeps
 * the order of arrival, and both the pruning for space and the replacement of direct messages
 * depend on it.
 */
#include "shared_data/player/inbox.h"

#include <algorithm>

#include "core/log.h"
#include "core/record.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

using Type = InboxEntryType;

// Empty or unreadable text leaves the entry without chests and cards; the message itself is still
// added, with its other awards.
void Attach(std::string_view chestandcards, PlayerInboxEntry& entry) {
  if (chestandcards.empty()) return;
  Read<ChestAndCardAwards> awards(chestandcards);
  if (!awards) return LogError("The awards of an inbox entry can't be read: " + awards.Problem());
  entry.ChestAwards = awards->ChestAwards;
  entry.ChestAwardTiers = awards->ChestAwardTiers;
  entry.CardAwards = awards->CardAwards;
  entry.CardAwardQuantities = awards->CardAwardQuantities;
}

// These types are exempt from the age limit, and RemoveOldEntries doesn't remove them for space
// either. AddCustomerServiceMessage relies on that to return its new entry.
bool NeverExpires(Type type) {
  return type == Type::CustomerServiceMessage || type == Type::PrestigeAward || type == Type::DailyLoginBonus;
}

PlayerInboxEntry FromClan(Type type, DateTime created, const std::string& clanName, const std::string& clanID,
                          const std::string& playerName, const std::string& playerId, const std::string& heading,
                          const std::string& text) {
  // The id is left out because Add assigns it. Designated initializers have to follow the order of
  // the members in PlayerInboxEntry.
  return {.EntryType = type,
          .Created = created,
          .UserHeading = heading,
          .UserText = text,
          .PlayerPublicProfileID = playerId,
          .PlayerName = playerName,
          .ClanID = clanID,
          .ClanName = clanName};
}

}  // namespace

std::string ChestAndCardAwards::ToString() const { return WriteJson(*this); }

void PlayerInbox::Add(PlayerInboxEntry entry) {
  entry.id = ThreadSafeRandom::GetRandom().Guid();
  entries.push_back(std::move(entry));
  // The new entry is already in the list, so the eleventh one triggers pruning and can itself be
  // pruned.
  if (entries.size() > size_t(InboxEntryLimit)) RemoveOldEntries();
}

void PlayerInbox::AddRequestJoinClan(DateTime messageTime, const std::string& playerName,
                                     const std::string& requesterPublicProfileID) {
  // Removing comes before adding, or the new request would match the test too. A player who asks
  // again thus has one request, with the newer time.
  RemoveEntries([&](const PlayerInboxEntry& old) {
    return old.EntryType == Type::JoinClanRequest && old.PlayerPublicProfileID == requesterPublicProfileID;
  });
  Add({.EntryType = Type::JoinClanRequest,
       .Created = messageTime,
       .PlayerPublicProfileID = requesterPublicProfileID,
       .PlayerName = playerName});
}

void PlayerInbox::AddClanInvite(DateTime messageTime, const std::string& clanName, const std::string& clanID,
                                const std::string& playerName, const std::string& requesterPublicProfileID) {
  // One invite is kept per clan, whoever sent it.
  RemoveEntries([&](const PlayerInboxEntry& old) { return old.EntryType == Type::ClanInvite && old.ClanID == clanID; });
  Add({.EntryType = Type::ClanInvite,
       .Created = messageTime,
       .PlayerPublicProfileID = requesterPublicProfileID,
       .PlayerName = playerName,
       .ClanID = clanID,
       .ClanName = clanName});
}

void PlayerInbox::AddClanMessage(DateTime messageTime, const std::string& clanName, const std::string& clanID,
                                 const std::string& playerName, const std::string& playerId,
                                 const std::string& messageHeader, const std::string& messageBody) {
  // A new message replaces the clan's previous one, even if another member wrote that.
  RemoveEntries(
      [&](const PlayerInboxEntry& old) { return old.EntryType == Type::ClanMessage && old.ClanID == clanID; });
  Add(FromClan(Type::ClanMessage, messageTime, clanName, clanID, playerName, playerId, messageHeader, messageBody));
}

void PlayerInbox::AddClanMessageDirect(DateTime messageTime, const std::string& clanName, const std::string& clanID,
                                       const std::string& playerName, const std::string& playerId,
                                       const std::string& messageHeader, const std::string& messageBody) {
  // With the message added below, at most three remain for each pair of clan and sender.
  constexpr int OlderOnesKept = 2;
  RemoveExcessEntries(
      [&](const PlayerInboxEntry& old) {
        return old.EntryType == Type::ClanMessageDirect && old.ClanID == clanID &&
               old.PlayerPublicProfileID == playerId;
      },
      OlderOnesKept);
  Add(FromClan(Type::ClanMessageDirect, messageTime, clanName, clanID, playerName, playerId, messageHeader,
               messageBody));
}

void PlayerInbox::AddKickedNotification(DateTime messageTime, const std::string& kickedByName,
                                        const std::string& clanName) {
  Add({.EntryType = Type::KickNotification,
       .Created = messageTime,
       .UserHeading = "KickNotification",
       .PlayerName = kickedByName,
       .ClanName = clanName});
}

PlayerInboxEntry& PlayerInbox::AddCustomerServiceMessage(DateTime messageTime, const std::string& messageHeader,
                                                         const std::string& messageBody, int experienceAward,
                                                         int goldAward, int gemAward, std::string_view chestandcards,
                                                         int dustAward, int runeAward) {
  PlayerInboxEntry entry{.EntryType = Type::CustomerServiceMessage,
                         .Created = messageTime,
                         .UserHeading = messageHeader,
                         .UserText = messageBody,
                         .ExperienceAward = experienceAward,
                         .GoldAward = goldAward,
                         .GemAward = gemAward,
                         .DustAward = dustAward,
                         .RuneAward = runeAward};
  // This has to happen before Add, which takes the entry over by move.
  Attach(chestandcards, entry);
  Add(std::move(entry));
  return entries.back();  // still the last entry, because messages of this type are never pruned
}

void PlayerInbox::AddPrestigeAwardMessage(const MetaRuleset& rules, DateTime messageTime, int prestigeTierLevel) {
  Add({.EntryType = Type::PrestigeAward,
       .Created = messageTime,
       .ChestAwards = std::vector{rules.GetChestIDByName("Prestige")},
       .ChestAwardTiers = std::vector{prestigeTierLevel}});
}

// Doesn't look for an earlier bonus of the same day; GetLoginEntryToday answers that question.
void PlayerInbox::AddDailyLoginBonusMessage(const MetaRuleset&, DateTime messageTime, int goldAward, int gemAward,
                                            std::string_view chestandcards, int dustAward, int runeAward,
                                            int dayAward) {
  PlayerInboxEntry entry{.EntryType = Type::DailyLoginBonus,
                         .Created = messageTime,
                         .UserHeading = "LoginBonusHeader",
                         .UserText = "LoginBonusBody",
                         .GoldAward = goldAward,
                         .GemAward = gemAward,
                         .DustAward = dustAward,
                         .RuneAward = runeAward,
                         .DayAward = dayAward};
  Attach(chestandcards, entry);
  Add(std::move(entry));
}

void PlayerInbox::RemoveByID(std::string_view messageID) {
  RemoveEntries([&](const PlayerInboxEntry& entry) { return entry.id == messageID; });
}

const PlayerInboxEntry* PlayerInbox::GetEntry(std::string_view messageID) const {
  const auto found = std::find_if(entries.begin(), entries.end(), [&](const auto& e) { return e.id == messageID; });
  return found == entries.end() ? nullptr : &*found;
}

// Invites and kick notifications stay, so a player who was removed can still read who did it.
void PlayerInbox::ClearInboxWhenLeavingClan() {
  RemoveEntries([](const PlayerInboxEntry& entry) {
    return entry.EntryType == Type::JoinClanRequest || entry.EntryType == Type::ClanMessage ||
           entry.EntryType == Type::ClanMessageDirect;
  });
}

bool PlayerInbox::HasPrestigeEntriesNearDate(DateTime date) const {
  return std::any_of(entries.begin(), entries.end(), [&](const PlayerInboxEntry& entry) {
    // There is no upper bound, so entries created after the date count as well as those from up to
    // 24 hours before it.
    return entry.EntryType == Type::PrestigeAward && entry.Created >= date - TimeSpan::Days(1);
  });
}

// Compares calendar days, not a span of 24 hours: an entry from 23:59 no longer counts at 00:01.
// If several match, the one added first is returned.
const PlayerInboxEntry* PlayerInbox::GetLoginEntryToday(DateTime now) const {
  for (const PlayerInboxEntry& entry : entries)
    if (entry.EntryType == Type::DailyLoginBonus && entry.Created.Date() == now.Date()) return &entry;
  return nullptr;
}

void PlayerInbox::RemoveEntries(const Test& matching) { std::erase_if(entries, matching); }

void PlayerInbox::RemoveExcessEntries(const Test& matching, int entriesToKeep) {
  // Walks from the newest entry to the oldest, so erasing doesn't shift an index still to be
  // visited. The counter drops only on a match: with 2 to keep and matches at 1, 4, 6 and 8, those
  // at 8 and 6 stay, and those at 4 and 1 go.
  for (size_t i = entries.size(); i-- > 0;)
    if (matching(entries[i]) && entriesToKeep-- <= 0) entries.erase(entries.begin() + ptrdiff_t(i));
}

// Age comes before space, so that expired entries make room before a recent request or invite is
// given up.
void PlayerInbox::RemoveOldEntries() {
  const DateTime cutoff = DateTime::UtcNow() - TimeSpan::Days(DaysToKeepInboxMessages);
  RemoveEntries(
      [&](const PlayerInboxEntry& entry) { return entry.Created < cutoff && !NeverExpires(entry.EntryType); });
  // Taking the smaller value keeps the unsigned subtraction from wrapping: 8 entries give 8 - 8 =
  // 0, and 12 give 12 - 10 = 2.
  size_t excess = entries.size() - std::min(entries.size(), size_t(InboxEntryLimit));
  // Removes the oldest join requests and invites until the excess is used up. The count is
  // captured by reference, so it carries over from one entry to the next. If too few match, the
  // inbox stays above the limit.
  RemoveEntries([&](const PlayerInboxEntry& entry) {
    const bool goes = excess && (entry.EntryType == Type::JoinClanRequest || entry.EntryType == Type::ClanInvite);
    excess -= goes;
    return goes;
  });
}
