// Everything a player has earned, and related counters. Levels and tiers start at 0, but are displayed from 1.
#pragma once

#include <deque>
#include <optional>
#include <vector>

#include "shared_data/player/cards.h"
#include "shared_data/player/chest_slot.h"

// Stores a player's progress and lifetime statistics as two plain records, and gives the progress
// record the methods that look up or change its lists. Achievements and cards are found by id, and
// an entry is made the first time it is needed, so a missing entry means that nothing has been
// earned there yet. The tier methods only calculate: the caller has to store the result in Tier.
// Achievement rewards are added directly to Gems and Gold, while the report tells the caller what
// was paid.
struct AchievementReportPayload;
struct GoldStoreItemRule;
struct Player;

// One player's state for one achievement. The target and the rewards are not kept here but come
// from the AchievementRule with the same id.
struct Achievement {
  ::AchievementId AchievementId = {};
  // AddProgressToAchievement limits each increment to what is still needed, so reaching the target
  // leaves this equal to the rule's NumberToComplete.
  int Progress = 0;
  bool Achieved = false;
  // Set on completion only if the rule grants gems or gold. An achievement without a reward ends
  // up with Achieved true and this false.
  bool Rewarded = false;

  static constexpr auto Fields =
      FieldList(Field("AchievementId", &Achievement::AchievementId), Field("Progress", &Achievement::Progress),
                Field("Achieved", &Achievement::Achieved), Field("Rewarded", &Achievement::Rewarded));
};

struct PlayerProgress {
  int Level = 0;
  // An index into the TierRules of the meta rules, starting at 0. CalculateTier uses it to decide
  // whether a drop in points costs the player the tier.
  int Tier = 0;
  DateTime DateStartedTier;
  int VictoryPoints = 0;
  int ELO = 0;
  int HighestTier = 0;
  int Experience = 0;  // within the current level
  int CumulativeExperience = 0;
  int Gold = 0;
  int Gems = 0;
  int CraftingDust = 0;
  int PermanentRunePoints = 0;  // spent only after the seasonal ones
  // A deque, because GetAchievementProgress hands out references, and adding an entry at the end
  // of a deque does not invalidate references to the others.
  OrNull<std::deque<::Achievement>> Achievements;
  // Starts with four slots that hold no value. An empty slot is an optional without a chest, so
  // the other chests keep their positions.
  OrNull<std::vector<std::optional<ChestSlot>>> CurrentChests = std::vector<std::optional<ChestSlot>>(4);
  int ChestRewardSequenceIndex = 0;
  int PrestigeBattleChestIndex = 0;
  OrNull<std::vector<KingdomId>> AwardedKingdoms = Empty;
  OrNull<std::deque<Card>> Cards;  // a deque, so that references to cards stay valid when it grows
  int BestSeasonRank = 0;
  int LastSeasonRank = 0;
  int CurrentSeasonBestTier = 0;
  int LastSeasonBestTier = 0;
  int PrestigePoints = 0;
  int LastSeasonPrestigePoints = 0;
  bool JustReachedTier = false;
  int SeasonResetTier = 0;
  int SeasonResetVP = 0;
  int StartingRunes = 0;

  // Static, so that it can be asked about any combination of points and tier. The current tier
  // matters: the same points can give a higher result to a player who already holds the tier than
  // to one who is climbing towards it.
  static int CalculateTier(const MetaRuleset& ruleset, int victoryPoints, int tier);
  // Leaves Tier unchanged, so calling it twice without storing the result gives the same answer.
  int CalculateNewTier(const MetaRuleset& ruleset) const { return CalculateTier(ruleset, VictoryPoints, Tier); }

  // This and the next two create the entry if it does not exist yet.
  ::Achievement& GetAchievementProgress(AchievementId id);
  // An entry made by this call starts with Achieved false, so an achievement that was never begun
  // answers false. It cannot be const because of that possible insertion.
  bool AchievementComplete(AchievementId id) { return GetAchievementProgress(id).Achieved; }
  bool AchievementRewarded(AchievementId id) { return GetAchievementProgress(id).Rewarded; }
  // Progress and rewards go to the player passed in. Succeeded stays false if the id has no rule
  // or the achievement was completed earlier, and in both cases no progress or currency changes.
  AchievementReportPayload AddProgressToAchievement(Player& player, const MetaRuleset& ruleset, AchievementId id,
                                                    int progressAmount);

  // Gold is bought with gems, so this compares the gem balance with the item's gem cost. A balance
  // equal to the cost is enough.
  bool CanAffordGold(const GoldStoreItemRule& rule) const;
  // Returns 0 for an unknown chest id, so a caller must not take 0 as proof that the chest exists
  // and is free.
  int GetChestCost(const MetaRuleset& rules, int chestId) const;

  // Returns null only if the card is missing and createNewProgress is false. The pointer refers to
  // the entry in Cards, so changes made through it change the player's card.
  Card* GetCardById(int cardId, bool createNewProgress);
  const Card* GetCardById(int cardId) const;
  // The call with one argument selects the const overload even on a non-const object, so asking
  // never adds a card.
  bool HasCard(int cardId) const { return GetCardById(cardId) != nullptr; }
  void AddCard(int cardId) { GetCardById(cardId, true); }
  // Returns 0 for a player without cards, which looks the same as owning only cards at level 0.
  int HighestCardLevel() const;

  static constexpr auto Fields = FieldList(
      Field("Level", &PlayerProgress::Level), Field("Tier", &PlayerProgress::Tier),
      Field("DateStartedTier", &PlayerProgress::DateStartedTier),
      Field("VictoryPoints", &PlayerProgress::VictoryPoints), Field("ELO", &PlayerProgress::ELO),
      Field("HighestTier", &PlayerProgress::HighestTier), Field("Experience", &PlayerProgress::Experience),
      Field("CumulativeExperience", &PlayerProgress::CumulativeExperience), Field("Gold", &PlayerProgress::Gold),
      Field("Gems", &PlayerProgress::Gems), Field("CraftingDust", &PlayerProgress::CraftingDust),
      Field("PermanentRunePoints", &PlayerProgress::PermanentRunePoints),
      Field("Achievements", &PlayerProgress::Achievements), Field("CurrentChests", &PlayerProgress::CurrentChests),
      Field("ChestRewardSequenceIndex", &PlayerProgress::ChestRewardSequenceIndex),
      Field("PrestigeBattleChestIndex", &PlayerProgress::PrestigeBattleChestIndex),
      Field("AwardedKingdoms", &PlayerProgress::AwardedKingdoms), Field("Cards", &PlayerProgress::Cards),
      Field("BestSeasonRank", &PlayerProgress::BestSeasonRank),
      Field("LastSeasonRank", &PlayerProgress::LastSeasonRank),
      Field("CurrentSeasonBestTier", &PlayerProgress::CurrentSeasonBestTier),
      Field("LastSeasonBestTier", &PlayerProgress::LastSeasonBestTier),
      Field("PrestigePoints", &PlayerProgress::PrestigePoints),
      Field("LastSeasonPrestigePoints", &PlayerProgress::LastSeasonPrestigePoints),
      Field("JustReachedTier", &PlayerProgress::JustReachedTier),
      Field("SeasonResetTier", &PlayerProgress::SeasonResetTier),
      Field("SeasonResetVP", &PlayerProgress::SeasonResetVP), Field("StartingRunes", &PlayerProgress::StartingRunes));
};

// Counters and dates about a player's activity, without any logic of its own. Code that changes
// them has to keep related values, such as the streaks, consistent.
struct PlayerStats {
  int LoginCount = 0;
  int ConsecutiveDaysLoggedIn = 0;
  DateTime LastLogin;
  DateTime NextToLastLogin;
  DateTime FirstLogin;
  OrNull<std::string> LastClientVersion;
  int Wins = 0;
  int Losses = 0;
  int Draws = 0;
  int TotalGames = 0;
  DateTime NextDailyChallenge;
  int GoldBought = 0;
  int DustBought = 0;
  int RunePointsBought = 0;
  int ThreeStarWins = 0;
  int HighestVictoryPoints = 0;
  int ChestsBought = 0;
  int ChestsWon = 0;
  int FreeChestsOpened = 0;
  int ChampionChestsOpened = 0;
  // Its name in Fields is spelled TotalDonationsRecieved. That string is the external name, so
  // changing it would cut the link to data stored under it.
  int TotalDonationsReceived = 0;
  int WeeklyDonated = 0;
  int TotalDonated = 0;
  int TotalRuneContribution = 0;
  int WeeklyWins = 0;
  int AlltimeBattles = 0;
  int CurrentWinStreak = 0;
  int CurrentLossStreak = 0;
  int CurrentDrawStreak = 0;
  int CurrentNonWinStreak = 0;
  int BestTier = 0;
  DateTime LastBattle;
  DateTime LastWin;
  DateTime LastRatedGame;
  DateTime NextWeeklyStatReset;
  DateTime NextClanChestReset;
  OrNull<std::string> LastRatedVersion;
  int CardsDonatedToday = 0;
  int DonationGoldEarnedToday = 0;
  int GoldRewardedBattlesToday = 0;
  DateTime LastNewCardDate;
  int SeasonStatId = 0;  // the season of the latest rollover
  int LastSeasonVP = 0;

  static constexpr auto Fields = FieldList(
      Field("LoginCount", &PlayerStats::LoginCount),
      Field("ConsecutiveDaysLoggedIn", &PlayerStats::ConsecutiveDaysLoggedIn),
      Field("LastLogin", &PlayerStats::LastLogin), Field("NextToLastLogin", &PlayerStats::NextToLastLogin),
      Field("FirstLogin", &PlayerStats::FirstLogin), Field("LastClientVersion", &PlayerStats::LastClientVersion),
      Field("Wins", &PlayerStats::Wins), Field("Losses", &PlayerStats::Losses), Field("Draws", &PlayerStats::Draws),
      Field("TotalGames", &PlayerStats::TotalGames), Field("NextDailyChallenge", &PlayerStats::NextDailyChallenge),
      Field("GoldBought", &PlayerStats::GoldBought), Field("DustBought", &PlayerStats::DustBought),
      Field("RunePointsBought", &PlayerStats::RunePointsBought), Field("ThreeStarWins", &PlayerStats::ThreeStarWins),
      Field("HighestVictoryPoints", &PlayerStats::HighestVictoryPoints),
      Field("ChestsBought", &PlayerStats::ChestsBought), Field("ChestsWon", &PlayerStats::ChestsWon),
      Field("FreeChestsOpened", &PlayerStats::FreeChestsOpened),
      Field("ChampionChestsOpened", &PlayerStats::ChampionChestsOpened),
      Field("TotalDonationsRecieved", &PlayerStats::TotalDonationsReceived),
      Field("WeeklyDonated", &PlayerStats::WeeklyDonated), Field("TotalDonated", &PlayerStats::TotalDonated),
      Field("TotalRuneContribution", &PlayerStats::TotalRuneContribution),
      Field("WeeklyWins", &PlayerStats::WeeklyWins), Field("AlltimeBattles", &PlayerStats::AlltimeBattles),
      Field("CurrentWinStreak", &PlayerStats::CurrentWinStreak),
      Field("CurrentLossStreak", &PlayerStats::CurrentLossStreak),
      Field("CurrentDrawStreak", &PlayerStats::CurrentDrawStreak),
      Field("CurrentNonWinStreak", &PlayerStats::CurrentNonWinStreak), Field("BestTier", &PlayerStats::BestTier),
      Field("LastBattle", &PlayerStats::LastBattle), Field("LastWin", &PlayerStats::LastWin),
      Field("LastRatedGame", &PlayerStats::LastRatedGame),
      Field("NextWeeklyStatReset", &PlayerStats::NextWeeklyStatReset),
      Field("NextClanChestReset", &PlayerStats::NextClanChestReset),
      Field("LastRatedVersion", &PlayerStats::LastRatedVersion),
      Field("CardsDonatedToday", &PlayerStats::CardsDonatedToday),
      Field("DonationGoldEarnedToday", &PlayerStats::DonationGoldEarnedToday),
      Field("GoldRewardedBattlesToday", &PlayerStats::GoldRewardedBattlesToday),
      Field("LastNewCardDate", &PlayerStats::LastNewCardDate), Field("SeasonStatId", &PlayerStats::SeasonStatId),
      Field("LastSeasonVP", &PlayerStats::LastSeasonVP));
};
