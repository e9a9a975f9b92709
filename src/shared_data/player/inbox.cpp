#include "shared_data/player/inbox.h"

#include <algorithm>

#include "core/log.h"
#include "core/record.h"
#include "shared_data/rules/constants.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

using Type = InboxEntryType;

PlayerInboxEntry Entry(Type type, DateTime created) {
  PlayerInboxEntry entry;
  entry.EntryType = type;
  entry.Created = created;
  return entry;
}

void Attach(std::string_view chestandcards, PlayerInboxEntry& entry) {
  if (chestandcards.empty()) return;
  Read<ChestAndCardAwards> awards(chestandcards);
  if (!awards) return LogError("The awards of an inbox entry can't be read: " + awards.Problem());
  entry.ChestAwards = awards->ChestAwards;
  entry.ChestAwardTiers = awards->ChestAwardTiers;
  entry.CardAwards = awards->CardAwards;
  entry.CardAwardQuantities = awards->CardAwardQuantites;
}

bool NeverAges(Type type) {
  return type == Type::CustomerServiceMessage || type == Type::PrestigeAward || type == Type::DailyLoginBonus;
}

PlayerInboxEntry FromClan(Type type, DateTime created, std::string clanName, std::string clanID, std::string playerName,
                          std::string playerId, std::string heading, std::string text) {
  PlayerInboxEntry entry = Entry(type, created);
  entry.ClanName = std::move(clanName);
  entry.ClanID = std::move(clanID);
  entry.PlayerName = std::move(playerName);
  entry.PlayerPublicProfileID = std::move(playerId);
  entry.UserHeading = std::move(heading);
  entry.UserText = std::move(text);
  return entry;
}

}  // namespace

std::string ChestAndCardAwards::ToString() const { return WriteJson(*this); }

void PlayerInbox::Add(PlayerInboxEntry entry) {
  entry.id = ThreadSafeRandom::GetRandom().Guid();
  entries.push_back(std::move(entry));
  if (entries.size() > size_t(InboxEntryLimit)) RemoveOldEntries();
}

void PlayerInbox::AddRequestJoinClan(DateTime messageTime, std::string playerName,
                                     std::string requesterPublicProfileID) {
  RemoveEntries([&](const PlayerInboxEntry& old) {
    return old.EntryType == Type::JoinClanRequest && old.PlayerPublicProfileID == requesterPublicProfileID;
  });
  PlayerInboxEntry entry = Entry(Type::JoinClanRequest, messageTime);
  entry.PlayerName = std::move(playerName);
  entry.PlayerPublicProfileID = std::move(requesterPublicProfileID);
  Add(std::move(entry));
}

void PlayerInbox::AddClanInvite(DateTime messageTime, std::string clanName, std::string clanID, std::string playerName,
                                std::string requesterPublicProfileID) {
  RemoveEntries([&](const PlayerInboxEntry& old) { return old.EntryType == Type::ClanInvite && old.ClanID == clanID; });
  PlayerInboxEntry entry = Entry(Type::ClanInvite, messageTime);
  entry.ClanName = std::move(clanName);
  entry.ClanID = std::move(clanID);
  entry.PlayerName = std::move(playerName);
  entry.PlayerPublicProfileID = std::move(requesterPublicProfileID);
  Add(std::move(entry));
}

void PlayerInbox::AddClanMessage(DateTime messageTime, std::string clanName, std::string clanID, std::string playerName,
                                 std::string playerId, std::string messageHeader, std::string messageBody) {
  RemoveEntries(
      [&](const PlayerInboxEntry& old) { return old.EntryType == Type::ClanMessage && old.ClanID == clanID; });
  Add(FromClan(Type::ClanMessage, messageTime, std::move(clanName), std::move(clanID), std::move(playerName),
               std::move(playerId), std::move(messageHeader), std::move(messageBody)));
}

void PlayerInbox::AddClanMessageDirect(DateTime messageTime, std::string clanName, std::string clanID,
                                       std::string playerName, std::string playerId, std::string messageHeader,
                                       std::string messageBody) {
  constexpr int OlderOnesKept = 2;
  RemoveExcessEntries(
      [&](const PlayerInboxEntry& old) {
        return old.EntryType == Type::ClanMessageDirect && old.ClanID == clanID &&
               old.PlayerPublicProfileID == playerId;
      },
      OlderOnesKept);
  Add(FromClan(Type::ClanMessageDirect, messageTime, std::move(clanName), std::move(clanID), std::move(playerName),
               std::move(playerId), std::move(messageHeader), std::move(messageBody)));
}

void PlayerInbox::AddKickedNotification(DateTime messageTime, std::string kickedByName, std::string clanName) {
  PlayerInboxEntry entry = Entry(Type::KickNotification, messageTime);
  entry.PlayerName = std::move(kickedByName);
  entry.ClanName = std::move(clanName);
  entry.UserHeading = "KickNotification";
  Add(std::move(entry));
}

PlayerInboxEntry& PlayerInbox::AddCustomerServiceMessage(DateTime messageTime, std::string messageHeader,
                                                         std::string messageBody, int experienceAward, int goldAward,
                                                         int gemAward, std::string_view chestandcards, int dustAward,
                                                         int runeAward) {
  PlayerInboxEntry entry = Entry(Type::CustomerServiceMessage, messageTime);
  entry.UserHeading = std::move(messageHeader);
  entry.UserText = std::move(messageBody);
  entry.ExperienceAward = experienceAward;
  entry.GoldAward = goldAward;
  entry.GemAward = gemAward;
  entry.DustAward = dustAward;
  entry.RuneAward = runeAward;
  Attach(chestandcards, entry);
  Add(std::move(entry));
  return entries.back();  // such messages are never pruned
}

void PlayerInbox::AddPrestigeAwardMesage(const MetaRuleset& rules, DateTime messageTime, int prestigeTierLevel) {
  PlayerInboxEntry entry = Entry(Type::PrestigeAward, messageTime);
  entry.ChestAwards.push_back(rules.GetChestIDByName("Prestige"));
  entry.ChestAwardTiers.push_back(prestigeTierLevel);
  Add(std::move(entry));
}

void PlayerInbox::AddDailyLoginBonusMessage(const MetaRuleset&, DateTime messageTime, int goldAward, int gemAward,
                                            std::string_view chestandcards, int dustAward, int runeAward,
                                            int dayAward) {
  PlayerInboxEntry entry = Entry(Type::DailyLoginBonus, messageTime);
  entry.UserHeading = "LoginBonusHeader";
  entry.UserText = "LoginBonusBody";
  entry.GoldAward = goldAward;
  entry.GemAward = gemAward;
  entry.DustAward = dustAward;
  entry.RuneAward = runeAward;
  entry.DayAward = dayAward;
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

void PlayerInbox::ClearInboxWhenLeavingClan() {
  RemoveEntries([](const PlayerInboxEntry& entry) {
    return entry.EntryType == Type::JoinClanRequest || entry.EntryType == Type::ClanMessage ||
           entry.EntryType == Type::ClanMessageDirect;
  });
}

bool PlayerInbox::HasPrestigeEntriesNearDate(DateTime date) const {
  return std::any_of(entries.begin(), entries.end(), [&](const PlayerInboxEntry& entry) {
    return entry.EntryType == Type::PrestigeAward && entry.Created >= date - TimeSpan::Days(1);
  });
}

const PlayerInboxEntry* PlayerInbox::GetLoginEntryToday(DateTime now) const {
  for (const PlayerInboxEntry& entry : entries)
    if (entry.EntryType == Type::DailyLoginBonus && entry.Created.Date() == now.Date()) return &entry;
  return nullptr;
}

void PlayerInbox::RemoveEntries(const Test& matching) { std::erase_if(entries, matching); }

void PlayerInbox::RemoveExcessEntries(const Test& matching, int entriesToKeep) {
  for (size_t i = entries.size(); i-- > 0;)
    if (matching(entries[i]) && entriesToKeep-- <= 0) entries.erase(entries.begin() + ptrdiff_t(i));
}

void PlayerInbox::RemoveOldEntries() {
  const DateTime cutoff = DateTime::UtcNow() - TimeSpan::Days(DaysToKeepInboxMessages);
  RemoveEntries([&](const PlayerInboxEntry& entry) { return entry.Created < cutoff && !NeverAges(entry.EntryType); });
  size_t excess = entries.size() - std::min(entries.size(), size_t(InboxEntryLimit));
  RemoveEntries([&](const PlayerInboxEntry& entry) {
    const bool goes = excess && (entry.EntryType == Type::JoinClanRequest || entry.EntryType == Type::ClanInvite);
    excess -= goes;
    return goes;
  });
}
