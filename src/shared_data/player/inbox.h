// A player's inbox, oldest entry first. It is pruned whenever it grows beyond ten entries.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/enums.h"

struct MetaRuleset;

// One struct serves all entry types, so which fields are filled depends on EntryType. The methods
// of PlayerInbox set those that their type needs, and the rest keep their defaults.
struct PlayerInboxEntry {
  InboxEntryType EntryType = {};
  // RemoveOldEntries compares this with the current UTC time, so it has to be in UTC as well.
  DateTime Created;
  // Assigned by PlayerInbox::Add, which overwrites a value set before.
  OrNull<std::string> id;
  OrNull<std::string> UserHeading;  // text written by the sender, or a text key
  OrNull<std::string> UserText;
  // The other player: the one who asked, invited or wrote. Together with EntryType it decides
  // which join requests count as repeats, and with ClanID also which direct messages do.
  OrNull<std::string> PlayerPublicProfileID;
  OrNull<std::string> PlayerName;
  // Used to find earlier invites and messages of the same clan. Kick notifications carry only
  // ClanName.
  OrNull<std::string> ClanID;
  OrNull<std::string> ClanName;
  int ExperienceAward = 0;
  int GoldAward = 0;
  int GemAward = 0;
  int DustAward = 0;
  int RuneAward = 0;
  // A chest id and its tier share an index, as in AddPrestigeAwardMessage. The lists start empty
  // rather than null, so an entry without attachments still has lists to loop over.
  OrNull<std::vector<int>> ChestAwards = Empty;
  OrNull<std::vector<int>> ChestAwardTiers = Empty;
  OrNull<std::vector<int>> CardAwards = Empty;
  OrNull<std::vector<int>> CardAwardQuantities = Empty;
  // Set for login bonuses; the other types leave it at 0.
  int DayAward = 0;

  static constexpr auto Fields = FieldList(
      Field("EntryType", &PlayerInboxEntry::EntryType), Field("Created", &PlayerInboxEntry::Created),
      Field("id", &PlayerInboxEntry::id), Field("UserHeading", &PlayerInboxEntry::UserHeading),
      Field("UserText", &PlayerInboxEntry::UserText),
      Field("PlayerPublicProfileID", &PlayerInboxEntry::PlayerPublicProfileID),
      Field("PlayerName", &PlayerInboxEntry::PlayerName), Field("ClanID", &PlayerInboxEntry::ClanID),
      Field("ClanName", &PlayerInboxEntry::ClanName), Field("ExperienceAward", &PlayerInboxEntry::ExperienceAward),
      Field("GoldAward", &PlayerInboxEntry::GoldAward), Field("GemAward", &PlayerInboxEntry::GemAward),
      Field("DustAward", &PlayerInboxEntry::DustAward), Field("RuneAward", &PlayerInboxEntry::RuneAward),
      Field("ChestAwards", &PlayerInboxEntry::ChestAwards),
      Field("ChestAwardTiers", &PlayerInboxEntry::ChestAwardTiers), Field("CardAwards", &PlayerInboxEntry::CardAwards),
      Field("CardAwardQuantities", &PlayerInboxEntry::CardAwardQuantities),
      Field("DayAward", &PlayerInboxEntry::DayAward));
};

// The attachments of login bonuses and customer service messages, which are sent as JSON text.
struct ChestAndCardAwards {
  // Attach copies the four lists into the entry unchanged, replacing the empty ones there.
  OrNull<std::vector<int>> ChestAwards;
  OrNull<std::vector<int>> ChestAwardTiers;
  OrNull<std::vector<int>> CardAwards;
  OrNull<std::vector<int>> CardAwardQuantities;

  std::string ToString() const;

  static constexpr auto Fields = FieldList(Field("ChestAwards", &ChestAndCardAwards::ChestAwards),
                                           Field("ChestAwardTiers", &ChestAndCardAwards::ChestAwardTiers),
                                           Field("CardAwards", &ChestAndCardAwards::CardAwards),
                                           Field("CardAwardQuantites", &ChestAndCardAwards::CardAwardQuantities));
};

// Entries come in through one method per type, which fills in the fields, drops repeats where the
// type has a rule for them, and ends in the private Add.
struct PlayerInbox {
  using Test = std::function<bool(const PlayerInboxEntry&)>;

  OrNull<std::vector<PlayerInboxEntry>> entries = Empty;

  // Going past this starts a pruning pass. It is not a hard cap, since only join requests and
  // invites are removed for space.
  static constexpr int InboxEntryLimit = 10;
  // Applied only when a pruning pass runs, so an old entry can stay longer in an inbox that
  // doesn't grow past the limit.
  static constexpr int DaysToKeepInboxMessages = 7;

  void AddRequestJoinClan(DateTime messageTime, const std::string& playerName,
                          const std::string& requesterPublicProfileID);
  void AddClanInvite(DateTime messageTime, const std::string& clanName, const std::string& clanID,
                     const std::string& playerName, const std::string& requesterPublicProfileID);
  void AddClanMessage(DateTime messageTime, const std::string& clanName, const std::string& clanID,
                      const std::string& playerName, const std::string& playerId, const std::string& messageHeader,
                      const std::string& messageBody);
  void AddClanMessageDirect(DateTime messageTime, const std::string& clanName, const std::string& clanID,
                            const std::string& playerName, const std::string& playerId,
                            const std::string& messageHeader, const std::string& messageBody);
  void AddKickedNotification(DateTime messageTime, const std::string& kickedByName, const std::string& clanName);
  // The returned reference is valid until the inbox changes.
  PlayerInboxEntry& AddCustomerServiceMessage(DateTime messageTime, const std::string& messageHeader,
                                              const std::string& messageBody, int experienceAward, int goldAward,
                                              int gemAward, std::string_view chestandcards, int dustAward,
                                              int runeAward);
  void AddPrestigeAwardMessage(const MetaRuleset& rules, DateTime messageTime, int prestigeTierLevel);
  void AddDailyLoginBonusMessage(const MetaRuleset& rules, DateTime messageTime, int goldAward, int gemAward,
                                 std::string_view chestandcards, int dustAward, int runeAward, int dayAward);

  void RemoveByID(std::string_view messageID);
  // Returns null if no entry has the id. The pointer leads into entries, so adding or removing an
  // entry can leave it dangling.
  const PlayerInboxEntry* GetEntry(std::string_view messageID) const;
  void ClearInboxWhenLeavingClan();
  bool HasPrestigeEntriesNearDate(DateTime date) const;
  const PlayerInboxEntry* GetLoginEntryToday(DateTime now) const;

  void RemoveEntries(const Test& matching);
  void RemoveExcessEntries(const Test& matching, int entriesToKeep);  // keeps the newest ones
  void RemoveOldEntries();

  static constexpr auto Fields = FieldList(Field("entries", &PlayerInbox::entries));

 private:
  // Private, so that the typed methods above are the way in and each new entry gets an id and the
  // size check.
  void Add(PlayerInboxEntry entry);
};
