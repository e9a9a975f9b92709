// A player's public profile: what other players can see, and what a battle needs to know about each side.
#pragma once

#include "shared_data/player/cards.h"
#include "shared_data/player/seven_day_log.h"

// Holds a copy of a player's public data, either filled from a Player and the meta rules by the
// two-argument constructor or left at its defaults. The counters are plain values that do not
// follow later changes to the player, so a fresh profile has to be built to show them. Fields
// pairs each data member with a name for code that handles records generically. The display
// helpers work out what to show and leave the stored values as they are.
struct Player;

// The name of players who have not chosen one yet. NameToShow replaces it with a localised text.
inline constexpr std::string_view UnchosenName = "NewPlayer";
std::string NameToShow(const std::string& displayName);

struct PlayerProfile {
  PlayerProfile() = default;
  // Player is only taken by reference, so the forward declaration above is enough and this header
  // does not need player.h.
  PlayerProfile(const MetaRuleset& metaRules, const Player& player);

  OrNull<std::string> PlayerProfileID;
  OrNull<std::string> DisplayName;
  int CurrentKingdom = 0;
  int CurrentDeck = 0;
  int Level = 0;
  int Tier = 0;
  int VictoryPoints = 0;
  OrNull<PublicDeck> ActiveDeck;
  int Wins = 0;
  int Losses = 0;
  int WeeklyWins = 0;
  int AlltimeBattles = 0;
  int CardsFound = 0;
  int HighestVictoryPoints = 0;
  OrNull<std::string> PlayerIDHash;
  OrNull<std::string> ClanID;
  OrNull<std::string> ClanName;
  int ClanIcon = 0;
  int ClanBackground = 0;
  int ClanBorder = 0;
  int Donations = 0;
  int TotalRuneContribution = 0;
  int WeeklyDonations = 0;
  int BestSeasonRank = 0;
  int LastSeasonRank = 0;
  int PrestigePoints = 0;
  int BestTier = 0;
  OrNull<std::string> LastClientVersion;
  DateTime ProfileCreationTimestamp;
  DateTime LastLogin;
  DateTime NextWeeklyStatReset;
  DateTime NextClanChestReset;
  DateTime ClanJoinDate;
  OrNull<std::string> CountryCode;
  // Index 0 of its lists is the date in LastLog, which need not be today. If the last update was
  // two days ago, index 0 still holds the counts of that day until UpdateLogOffset shifts them.
  OrNull<SevenDayLog> WeeklyLog;

  PlayerProfile UnderNewIdentity() const;  // returns a copy that counts as a different player
  std::string GetDisplayName() const;
  // Levels are stored from 0 and shown from 1, so a stored 9 is displayed as 10. Never write the
  // result back to Level, or the player gains a level each time.
  int DisplayLevel() const { return Level + 1; }
  int DisplayTier() const { return Tier + 1; }
  std::string ToString() const;

  // Each string is written separately from the member pointer beside it, so renaming a member
  // leaves the external name unchanged. A new data member has to be added here by hand, or code
  // that walks the list will not see it.
  static constexpr auto Fields = FieldList(
      Field("PlayerProfileID", &PlayerProfile::PlayerProfileID), Field("DisplayName", &PlayerProfile::DisplayName),
      Field("CurrentKingdom", &PlayerProfile::CurrentKingdom), Field("CurrentDeck", &PlayerProfile::CurrentDeck),
      Field("Level", &PlayerProfile::Level), Field("Tier", &PlayerProfile::Tier),
      Field("VictoryPoints", &PlayerProfile::VictoryPoints), Field("ActiveDeck", &PlayerProfile::ActiveDeck),
      Field("Wins", &PlayerProfile::Wins), Field("Losses", &PlayerProfile::Losses),
      Field("WeeklyWins", &PlayerProfile::WeeklyWins), Field("AlltimeBattles", &PlayerProfile::AlltimeBattles),
      Field("CardsFound", &PlayerProfile::CardsFound),
      Field("HighestVictoryPoints", &PlayerProfile::HighestVictoryPoints),
      Field("PlayerIDHash", &PlayerProfile::PlayerIDHash), Field("ClanID", &PlayerProfile::ClanID),
      Field("ClanName", &PlayerProfile::ClanName), Field("ClanIcon", &PlayerProfile::ClanIcon),
      Field("ClanBackground", &PlayerProfile::ClanBackground), Field("ClanBorder", &PlayerProfile::ClanBorder),
      Field("Donations", &PlayerProfile::Donations),
      Field("TotalRuneContribution", &PlayerProfile::TotalRuneContribution),
      Field("WeeklyDonations", &PlayerProfile::WeeklyDonations),
      Field("BestSeasonRank", &PlayerProfile::BestSeasonRank), Field("LastSeasonRank", &PlayerProfile::LastSeasonRank),
      Field("PrestigePoints", &PlayerProfile::PrestigePoints), Field("BestTier", &PlayerProfile::BestTier),
      Field("LastClientVersion", &PlayerProfile::LastClientVersion),
      Field("ProfileCreationTimestamp", &PlayerProfile::ProfileCreationTimestamp),
      Field("LastLogin", &PlayerProfile::LastLogin), Field("NextWeeklyStatReset", &PlayerProfile::NextWeeklyStatReset),
      Field("NextClanChestReset", &PlayerProfile::NextClanChestReset),
      Field("ClanJoinDate", &PlayerProfile::ClanJoinDate), Field("CountryCode", &PlayerProfile::CountryCode),
      Field("WeeklyLog", &PlayerProfile::WeeklyLog));
};
