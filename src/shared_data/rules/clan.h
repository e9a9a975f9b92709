// A clan as described by the server, and the rules for all clans. Members are identified by their public profile ids.
#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/datetime.h"
#include "core/or_null.h"
#include "shared_data/rules/clan_message.h"
#include "shared_data/rules/constants.h"

struct Player;

// Settings for card requests and donations come in groups of five, one member for each rarity, and
// DonationRuleFor picks the matching member from each group. A change to one group usually
// concerns that function and the Fields list too. The methods deal only with the clan chest and
// depend on nothing but clanChestProgress and the total passed in.
struct ClanRuleset {
  int creationGoldCost = 0;
  int maxMembers = 0;
  int ClanChestDurationMinutes = 0;
  // The lists by tier start with 18 zeros, one for each game tier, so a limit is 0 until rules are
  // loaded.
  OrNull<std::vector<int>> commonCardRequestLimitByTier = ForEachTier();
  OrNull<std::vector<int>> uncommonCardRequestLimitByTier = ForEachTier();
  OrNull<std::vector<int>> rareCardRequestLimitByTier = ForEachTier();
  OrNull<std::vector<int>> titanCardRequestLimitByTier = ForEachTier();
  OrNull<std::vector<int>> heroicCardRequestLimitByTier = ForEachTier();
  // Rewards are counted for each donated card, not for a whole request.
  int commonCardDonationExperienceReward = 0;
  int uncommonCardDonationExperienceReward = 0;
  int rareCardDonationExperienceReward = 0;
  int titanCardDonationExperienceReward = 0;
  int heroicCardDonationExperienceReward = 0;
  int commonCardDonationGoldReward = 0;
  int uncommonCardDonationGoldReward = 0;
  int rareCardDonationGoldReward = 0;
  int titanCardDonationGoldReward = 0;
  int heroicCardDonationGoldReward = 0;
  // Hours that must pass between two requests, separately for each rarity.
  int commonDonationHours = 0;
  int uncommonDonationHours = 0;
  int rareDonationHours = 0;
  int titanDonationHours = 0;
  int heroicDonationHours = 0;
  OrNull<std::vector<int>> donationLimitByTier = ForEachTier();  // gold per day
  int ClanChangeDonationCooldown = 0;                            // in hours
  int DonationTrackingResetDayOfWeek = 0;                        // weekdays start with Sunday as 0
  // Clan derives the start of its chest period from its own ChestNextResetTime, not from this day.
  int ClanChestResetDayOfWeek = 0;
  // Compared with the current weekday, and only while WeeklyHeroicDonations is true.
  int HeroicDonationDayOfWeek = 0;
  // When false, heroic cards cannot be requested on any day, whatever HeroicDonationDayOfWeek
  // says.
  bool WeeklyHeroicDonations = false;
  // These are increments, not running totals: 10, 20 and 30 put the levels at 10, 30 and 60
  // shields. The level search stops at the first sum that is too high, so it relies on steps that
  // are not negative.
  OrNull<std::vector<int>> clanChestProgress;  // shields needed to get from one chest level to the next

  // Counts from 0, so the result can serve as an index only after checking for -1.
  int GetClanChestLevel(int totalShields) const;  // -1 if no level has been reached yet
  // The sum of all steps, which is the total that fills the chest and the cap for donations.
  int GetMaxShields() const;
  // Shifts the level so that 0 means nothing reached yet. The same number is the index in
  // clanChestProgress of the step being worked on, which both methods below rely on.
  int GetClanChestDisplayLevel(int totalShields) const { return GetClanChestLevel(totalShields) + 1; }
  // Counts from the last level reached, not from zero. At the highest level it gives the shields
  // beyond the maximum, which is 0 for a chest that is exactly full.
  int GetCurrentLevelShieldProgress(int totalShields) const;
  // The size of the current step, not the shields still missing: with steps of 10, 20 and 30, a
  // total of 35 gives 30.
  int GetCurrentLevelShieldMax(int totalShields) const;  // -1 at the highest level

  // Pairs each name with its member. A new setting needs an entry here as well, or code that goes
  // through Fields will pass it by.
  static constexpr auto Fields = FieldList(
      Field("creationGoldCost", &ClanRuleset::creationGoldCost), Field("maxMembers", &ClanRuleset::maxMembers),
      Field("ClanChestDurationMinutes", &ClanRuleset::ClanChestDurationMinutes),
      Field("commonCardRequestLimitByTier", &ClanRuleset::commonCardRequestLimitByTier),
      Field("uncommonCardRequestLimitByTier", &ClanRuleset::uncommonCardRequestLimitByTier),
      Field("rareCardRequestLimitByTier", &ClanRuleset::rareCardRequestLimitByTier),
      Field("titanCardRequestLimitByTier", &ClanRuleset::titanCardRequestLimitByTier),
      Field("heroicCardRequestLimitByTier", &ClanRuleset::heroicCardRequestLimitByTier),
      Field("commonCardDonationExperienceReward", &ClanRuleset::commonCardDonationExperienceReward),
      Field("uncommonCardDonationExperienceReward", &ClanRuleset::uncommonCardDonationExperienceReward),
      Field("rareCardDonationExperienceReward", &ClanRuleset::rareCardDonationExperienceReward),
      Field("titanCardDonationExperienceReward", &ClanRuleset::titanCardDonationExperienceReward),
      Field("heroicCardDonationExperienceReward", &ClanRuleset::heroicCardDonationExperienceReward),
      Field("commonCardDonationGoldReward", &ClanRuleset::commonCardDonationGoldReward),
      Field("uncommonCardDonationGoldReward", &ClanRuleset::uncommonCardDonationGoldReward),
      Field("rareCardDonationGoldReward", &ClanRuleset::rareCardDonationGoldReward),
      Field("titanCardDonationGoldReward", &ClanRuleset::titanCardDonationGoldReward),
      Field("heroicCardDonationGoldReward", &ClanRuleset::heroicCardDonationGoldReward),
      Field("commonDonationHours", &ClanRuleset::commonDonationHours),
      Field("uncommonDonationHours", &ClanRuleset::uncommonDonationHours),
      Field("rareDonationHours", &ClanRuleset::rareDonationHours),
      Field("titanDonationHours", &ClanRuleset::titanDonationHours),
      Field("heroicDonationHours", &ClanRuleset::heroicDonationHours),
      Field("donationLimitByTier", &ClanRuleset::donationLimitByTier),
      Field("ClanChangeDonationCooldown", &ClanRuleset::ClanChangeDonationCooldown),
      Field("DonationTrackingResetDayOfWeek", &ClanRuleset::DonationTrackingResetDayOfWeek),
      Field("ClanChestResetDayOfWeek", &ClanRuleset::ClanChestResetDayOfWeek),
      Field("HeroicDonationDayOfWeek", &ClanRuleset::HeroicDonationDayOfWeek),
      Field("WeeklyHeroicDonations", &ClanRuleset::WeeklyHeroicDonations),
      Field("clanChestProgress", &ClanRuleset::clanChestProgress));

 private:
  // The parentheses matter: with braces this would be a list holding the single value 18 instead
  // of 18 zeros.
  static std::vector<int> ForEachTier() { return std::vector<int>(size_t(SharedConstants::MaxGameTier)); }
};

struct MemberData {
  OrNull<std::string> PublicProfileId;
  OrNull<std::string> DonationRequestId;
  DateTime DonationExpireTime;

  static constexpr auto Fields = FieldList(Field("PublicProfileId", &MemberData::PublicProfileId),
                                           Field("DonationRequestId", &MemberData::DonationRequestId),
                                           Field("DonationExpireTime", &MemberData::DonationExpireTime));
};

struct ClanRuneStat {
  int RuneId = 0;
  int RunePointsSpent = 0;
  int Level = 0;
  bool Unlocked = false;
  OrNull<std::map<std::string, int>> RuneContributions;  // member -> points

  static constexpr auto Fields =
      FieldList(Field("RuneId", &ClanRuneStat::RuneId), Field("RunePointsSpent", &ClanRuneStat::RunePointsSpent),
                Field("Level", &ClanRuneStat::Level), Field("Unlocked", &ClanRuneStat::Unlocked),
                Field("RuneContributions", &ClanRuneStat::RuneContributions));
};

// Held by value in Clan::Season, so a clan has one of these even before a season is filled in;
// SeasonId is then 0 and Runes is Empty.
struct ClanSeasonStats {
  int SeasonId = 0;
  OrNull<std::vector<ClanRuneStat>> Runes = Empty;

  static constexpr auto Fields =
      FieldList(Field("SeasonId", &ClanSeasonStats::SeasonId), Field("Runes", &ClanSeasonStats::Runes));
};

// The chest has no stored level or total: both are computed from ClanChestProgress, while
// ChestNextResetTime and ChestEndTime decide which battles count. The Generate methods only create
// messages; they neither send them nor apply the change to this object.
struct Clan {
  OrNull<std::string> id;
  int Version = 0;
  ClanLocationType LocationType = {};
  OrNull<std::string> Location;
  OrNull<std::string> Name;
  OrNull<std::string> Description;
  int Icon = 0;
  int Background = 0;
  int Border = 0;
  int MinimumTier = 0;
  ClanRecruitmentType Recruitment = {};
  // Starts at 0, which turns automatic kicks off, whereas automatic demotion below starts at 30
  // days.
  int InactiveDaysAutoKick = SharedConstants::DefaultInactiveDaysAutoKick;
  int InactiveDaysAutoDemote = SharedConstants::DefaultInactiveDaysAutoDemote;
  int Score = 0;
  DateTime CreationDate;
  // Keyed by profile id, so a player has exactly one rank, and the size of the map is the member
  // count.
  OrNull<std::map<std::string, ClanRank>> Members = Empty;
  // The chest total adds up every entry without looking at Members, so an entry counts for as long
  // as it stays in this map.
  OrNull<std::map<std::string, int>> ClanChestProgress = Empty;  // member -> shields
  // The leading :: is needed because the field has the same name as its type, which it hides
  // inside this struct.
  OrNull<std::vector<::MemberData>> MemberData = Empty;
  OrNull<std::set<std::string>> InvitedPlayers = Empty;
  // Also fixes the start of the current period, which is seven days earlier.
  DateTime ChestNextResetTime;
  DateTime ChestEndTime;  // no more shields are collected after this
  OrNull<std::string> ClanTag;
  int RandomizationNumber = 0;
  ClanSeasonStats Season;

  int MemberCount() const { return int(Members.size()); }
  // Inherits the numbering of GetClanChestLevel, so -1 means that no level has been reached.
  int ClanChestLevel(const ClanRuleset& rules) const { return rules.GetClanChestLevel(ClanChestShields()); }
  bool IsClanChestReady(const ClanRuleset& rules, DateTime now) const;
  // Assumes weekly periods: a reset on day 15 means that the period began on day 8. Changing the
  // length of a period means changing this.
  DateTime CurrentChestPeriodStartTime() const { return ChestNextResetTime - TimeSpan::Days(7); }
  // Tests the time of the battle rather than the current time, so a battle won in time still
  // counts if it is handled later, provided that the chest has room.
  bool CanDonateToClanChest(const ClanRuleset& rules, DateTime battleTime, DateTime clanJoinTime) const;
  // The profile id does not influence the result; the limit applies to the clan as a whole, not to
  // single members.
  int ClanChestDonationSize(int shields, const ClanRuleset& rules, std::string_view publicProfileID) const;
  std::string ToString() const;

  // Static, like the next one, because neither needs a clan: this one takes the id from the
  // player, and the other sets only the type.
  static ClanMessage GeneratePlayerUpdateMessage(const Player& player);
  static ClanMessage GenerateClanUpdateMessage();
  ClanMessage GenerateLeaveClanMessage(const Player& leavingPlayer) const;
  ClanMessage GenerateKickPlayerMessage(const Player& kickingPlayer, std::string_view kickeeID) const;
  ClanMessage GeneratePromotePlayerMessage(const Player& promotingPlayer, std::string_view promoted) const;
  ClanMessage GenerateDemotePlayerMessage(const Player& demotingPlayer, std::string_view demoted) const;
  ClanMessage GenerateInvitePlayerMessage(const Player& invitingPlayer, std::string_view invited) const;
  ClanMessage GenerateUpdateScoreMessage() const;
  ClanMessage GenerateSpendRunePointsMessage(int runeId, int points) const;

  // MemberCount refers to a method, not a stored value, so the number comes from Members and
  // cannot disagree with it.
  static constexpr auto Fields = FieldList(
      Field("id", &Clan::id), Field("Version", &Clan::Version), Field("LocationType", &Clan::LocationType),
      Field("Location", &Clan::Location), Field("Name", &Clan::Name), Field("Description", &Clan::Description),
      Field("Icon", &Clan::Icon), Field("Background", &Clan::Background), Field("Border", &Clan::Border),
      Field("MinimumTier", &Clan::MinimumTier), Field("Recruitment", &Clan::Recruitment),
      Field("InactiveDaysAutoKick", &Clan::InactiveDaysAutoKick),
      Field("InactiveDaysAutoDemote", &Clan::InactiveDaysAutoDemote), Field("Score", &Clan::Score),
      Field("CreationDate", &Clan::CreationDate), Field("Members", &Clan::Members),
      Field("ClanChestProgress", &Clan::ClanChestProgress), Field("MemberData", &Clan::MemberData),
      Field("InvitedPlayers", &Clan::InvitedPlayers), Field("ChestNextResetTime", &Clan::ChestNextResetTime),
      Field("ChestEndTime", &Clan::ChestEndTime), Field("ClanTag", &Clan::ClanTag),
      Field("RandomizationNumber", &Clan::RandomizationNumber), Field("Season", &Clan::Season),
      Field("MemberCount", &Clan::MemberCount));

 private:
  // Private; other code sees the total only through the level, readiness and donation methods.
  int ClanChestShields() const;
};
