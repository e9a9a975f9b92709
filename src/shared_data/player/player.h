// The complete account of a player, as stored by the server. A new record replaces the old one; only offline play
// changes a record in place.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "shared_data/player/cards.h"
#include "shared_data/player/challenge_state.h"
#include "shared_data/player/device.h"
#include "shared_data/player/identity.h"
#include "shared_data/player/inbox.h"
#include "shared_data/player/profile.h"
#include "shared_data/player/progress.h"
#include "shared_data/player/reports.h"
#include "shared_data/player/runes.h"
#include "shared_data/player/seven_day_log.h"
#include "shared_data/player/store.h"
#include "shared_data/rules/chest_rules.h"

// Declarations are enough here because both types appear in this header only behind a pointer or
// reference. Code that reads their members must include the full definitions itself.
struct Clan;
struct MetaRuneRule;

// Members are read and changed directly by the methods, which are grouped by topic into several
// source files. An OrNull member distinguishes a value that was absent from one that is present
// but empty; where that matters the code asks Given(), as Repair does for the progress.
struct Player {
  OrNull<std::string> id;
  OrNull<std::string> PublicProfileID;
  OrNull<std::string> ClanID;  // empty if the player is in no clan
  OrNull<std::string> ClanName;
  OrNull<std::vector<std::string>> AssociatedDeviceHashes;
  OrNull<std::map<std::string, DeviceAssociation>> AssociatedDevices;
  // Holds UnchosenName for a newcomer. NameToShow turns that marker into a localised text, so
  // compare with the marker before treating this as a name that somebody chose.
  OrNull<std::string> DisplayName;
  // The leading colons are needed because the member has the same name as its type. Level and Tier
  // inside count from 0. Repair rejects the whole record if this part is absent.
  OrNull<::PlayerProgress> PlayerProgress;
  OrNull<PlayerStats> Stats;
  OrNull<PlayerInformation> Info;
  PlayerStoreDealState StoreDealState;
  OrNull<PlayerStoreHistory> StoreHistory;
  ::OfferState OfferState;
  OrNull<PlayerIdentities> Identities;
  KingdomId CurrentKingdom = {};
  // Zero-based index into Decks. SwitchDeck refuses an index without a deck, and Repair clamps the
  // value after it has set the number of decks.
  int CurrentDeck = 0;
  OrNull<std::vector<Deck>> Decks;
  ::StoreContents StoreContents;
  OrNull<::StoreContents> PreviousStoreContents;
  // The default date means that the timer has not been started. In that state ProcessFreeChests
  // sets the first date and adds no chest.
  DateTime NextFreeChest;
  // ProcessFreeChests stops adding at 2, so a date that has passed has no effect while two chests
  // are waiting.
  int FreeChestCount = 0;
  DateTime NextChampionChest;
  // Decides what UpgradeChampionChest does: below 1 it adds a chest, otherwise it tries to raise
  // the rarity of the one that is waiting.
  int ChampionChestCount = 0;
  // Serves both as an offset from the id of the "Champion1" chest and as an index into
  // ChampionUpgradePointsRequired. The ids of the champion chests must therefore follow one
  // another, and the length of that list sets the highest bump.
  int ChampionChestRarityBump = 0;
  // Counts towards the next rarity bump and starts again from 0 after each bump.
  int ChampionChestPoints = 0;
  // Repair adds missing starting cards and replaces unusable decks only when this is None.
  Tutorial currentActiveTutorial = {};
  int completedTutorialActions = 0;
  DateTime banStartDate;
  int banDays = 0;
  OrNull<std::string> PlayerIDHash;
  PlayerInbox Inbox;
  DateTime NextDonationRequestTime;
  DateTime LastActionQueueCheckTime;
  DateTime LastClanChestOpenPeriod;
  DateTime ClanJoinDate;
  ::ChallengeState ChallengeState;
  ::ChallengeHistory ChallengeHistory{Empty, Empty};
  OrNull<std::vector<ChestReward>> PendingDraftRewards;
  OrNull<std::string> iOSPushToken;
  OrNull<std::string> GcmRegistrationID;
  // Holds the runes with their levels and cooldowns, and the seasonal part of the rune points. The
  // permanent part is in PlayerProgress, so use RunePoints() for the total that can be spent.
  OrNull<SeasonStats> Season;
  OrNull<::SevenDayLog> SevenDayLog;

  // Name, clan and profile.
  static constexpr int LongestName = 16;  // in characters
  static bool IsNameValid(std::string_view name);
  bool SetPlayerName(std::string_view newName, std::string& errorText);
  std::string GetDisplayName() const;
  // Stored levels start at 0, so a stored level of 4 is shown as 5. Rules that are keyed by the
  // displayed level need the same step of one.
  int DisplayLevel() const { return PlayerProgress.Level + 1; }
  int DisplayTier() const { return PlayerProgress.Tier + 1; }
  // The cap applies to the zero-based tier, so it has to come before the 1 is added.
  int CappedDisplayTier() const { return ChestContentsRarityRule::Capped(PlayerProgress.Tier) + 1; }
  void SetKingdom(KingdomId kingdomID) { CurrentKingdom = kingdomID; }
  // Builds a new copy of the public values at each call. Later changes to the player do not reach
  // a profile that was made earlier.
  PlayerProfile GetPlayerProfile(const MetaRuleset& metaRules) const { return PlayerProfile(metaRules, *this); }
  bool CanDonateCard(const MetaRuleset& rules, Rarity cardRarity) const;
  bool CanInviteToClan(const std::string& inviteeID, const Clan* clan, const MetaRuleset& rules) const;
  std::string ToString() const;
  bool Repair(const MetaRuleset& rules);  // repairs invalid values; returns false if the record is not a player at all

  // Levels, tiers and seasons.
  bool AddExperience(const MetaRuleset& ruleset, int experience);  // returns true if the level has changed
  bool RemapExperience(const MetaRuleset& rules);
  int GetExpForLevel(const MetaRuleset& rules, int level) const;
  int GetDebugVPsForTier(int tier) const;
  bool AddVictoryPoints(const MetaRuleset& ruleset, int points);  // returns true if the tier has changed
  void UpdateSeasonStats(const MetaRuleset& rules, int loggedLastSeasonVP, bool clearSeasonResetValues);

  // Cards and decks.
  bool HasCard(int cardId) const { return PlayerProgress.HasCard(cardId); }
  // With createNewProgress a missing card gets an entry, and callers use the result without
  // testing it. Without it they must expect null for a card that the player does not have.
  Card* GetCardById(int cardId, bool createNewProgress) {
    return PlayerProgress.GetCardById(cardId, createNewProgress);
  }
  // Cannot add an entry to a const player, so test the result for null.
  const Card* GetCardById(int cardId) const { return PlayerProgress.GetCardById(cardId); }
  // Not const, because it goes through the overload that creates a missing entry. Asking for the
  // count can thus add a card with no copies to the record.
  int GetUniversalCardCount(Rarity rarity);  // -1 for an invalid rarity
  // Creates the entry if the player has none, so null means that the rarity itself is out of
  // range.
  Card* GetUniversalCardProgress(Rarity rarity);
  const Card* GetUniversalCardProgress(Rarity rarity) const;  // null if the player has never had one
  bool SwitchDeck(int newDeckIndex);
  bool CanCopyDeck(const MetaRuleset& metaRules, const std::vector<int>& troopChoices,
                   const std::vector<int>& spellChoices) const;
  bool CopyDeck(const MetaRuleset& metaRules, int copyDeckIndex, const std::vector<int>& troopChoices,
                const std::vector<int>& spellChoices);
  static Player Newcomer(const MetaRuleset& rules);  // has everything that the rules grant new players
  static std::vector<Deck> StartingDeck(const MetaRuleset& rules);
  static std::deque<Card> StartingCards(const MetaRuleset& rules);
  std::vector<Card> GetCardDiff(const Player& newPlayer) const;
  int GetMaximumCraftableCardCount(const MetaRuleset& rules, int cardId) const;
  UpgradeCardPayload LevelUpCard(const MetaRuleset& ruleset, int cardId, bool useGems);
  void AddAllMissingCards(const MetaRuleset& metaRules);
  void AdjustCardsForLevel(const MetaRuleset& rules);

  // Chests.
  int EmptyChestSlots() const;
  bool StartUnlockChest(int chestSlot, const MetaRuleset& rules);
  int CurrentChampionChestRarity(const MetaRuleset& rules) const;
  // A true result means that ProcessFreeChests has something to do at this moment: start the timer
  // or add a chest. It changes nothing itself.
  bool CheckFreeChests(const MetaRuleset& ruleset) const;
  bool ProcessFreeChests(const MetaRuleset& ruleset);
  // True while no chest is waiting and the date is still ahead. A waiting chest makes it false
  // whatever the date says.
  bool ChampionChestRests(DateTime now) const { return ChampionChestCount < 1 && NextChampionChest > now; }
  bool CheckChampionChests() const;
  bool ProcessChampionChests(const MetaRuleset& ruleset);
  void UpgradeChampionChest(const MetaRuleset& rules);

  // Runes.
  int RunePoints() const { return Season.RunePoints + PlayerProgress.PermanentRunePoints; }
  void SpendRunePoints(int points);    // spends seasonal points first
  int GetRuneLevel(int runeId) const;  // -1 if locked
  // A locked rune has level -1 and is thus shown as 0; the first unlocked level, stored as 0, is
  // shown as 1.
  int GetRuneDisplayLevel(int runeId) const { return GetRuneLevel(runeId) + 1; }
  bool IsRuneUnlocked(int runeId) const { return GetRuneLevel(runeId) >= 0; }
  bool IsRuneRankUnlocked(const MetaRuleset& metaRules, RuneRank runeRank) const;
  // Covers the level limit, the Clan rank and the points, but not whether the rune's rank is
  // unlocked. UpgradeRune tests that separately, so ask IsRuneRankUnlocked too before offering an
  // upgrade.
  bool IsRuneUpgradeable(const MetaRuleset& ruleset, const BattleRuleset& battleRules, int runeId) const;
  UpgradeRunePayload UpgradeRune(const MetaRuleset& ruleset, const BattleRuleset& battleRules, int runeId);
  TimeSpan GetRuneCooldownRemaining(const MetaRuleset& ruleset, const MetaRuneRule& runeRule, int runeId,
                                    DateTime now) const;
  bool IsRuneReady(const MetaRuleset& ruleset, const MetaRuneRule& runeRule, int runeId, DateTime now) const;
  int GetGemCostToBoostRuneCooldown(const MetaRuleset& ruleset, int runeId, DateTime now) const;  // -1 if not possible
  BoostRuneCooldownPayload BoostRuneCooldown(const MetaRuleset& ruleset, int runeId, DateTime now);
  bool IsRuneRankAwardAvailable(const MetaRuleset& ruleset, RuneRank runeRank) const;

  // Pairs each data member with its name as text. Code that walks this list sees a member only if
  // it has an entry, so a new member needs one here too. The list must stay below the data
  // members, because the initialiser of a static member can use only names declared above it.
  static constexpr auto Fields = FieldList(
      Field("id", &Player::id), Field("PublicProfileID", &Player::PublicProfileID), Field("ClanID", &Player::ClanID),
      Field("ClanName", &Player::ClanName), Field("AssociatedDeviceHashes", &Player::AssociatedDeviceHashes),
      Field("AssociatedDevices", &Player::AssociatedDevices), Field("DisplayName", &Player::DisplayName),
      Field("PlayerProgress", &Player::PlayerProgress), Field("Stats", &Player::Stats), Field("Info", &Player::Info),
      Field("StoreDealState", &Player::StoreDealState), Field("StoreHistory", &Player::StoreHistory),
      Field("OfferState", &Player::OfferState), Field("Identities", &Player::Identities),
      Field("CurrentKingdom", &Player::CurrentKingdom), Field("CurrentDeck", &Player::CurrentDeck),
      Field("Decks", &Player::Decks), Field("StoreContents", &Player::StoreContents),
      Field("PreviousStoreContents", &Player::PreviousStoreContents), Field("NextFreeChest", &Player::NextFreeChest),
      Field("FreeChestCount", &Player::FreeChestCount), Field("NextChampionChest", &Player::NextChampionChest),
      Field("ChampionChestCount", &Player::ChampionChestCount),
      Field("ChampionChestRarityBump", &Player::ChampionChestRarityBump),
      Field("ChampionChestPoints", &Player::ChampionChestPoints),
      Field("currentActiveTutorial", &Player::currentActiveTutorial),
      Field("completedTutorialActions", &Player::completedTutorialActions),
      Field("banStartDate", &Player::banStartDate), Field("banDays", &Player::banDays),
      Field("PlayerIDHash", &Player::PlayerIDHash), Field("Inbox", &Player::Inbox),
      Field("NextDonationRequestTime", &Player::NextDonationRequestTime),
      Field("LastActionQueueCheckTime", &Player::LastActionQueueCheckTime),
      Field("LastClanChestOpenPeriod", &Player::LastClanChestOpenPeriod), Field("ClanJoinDate", &Player::ClanJoinDate),
      Field("ChallengeState", &Player::ChallengeState), Field("ChallengeHistory", &Player::ChallengeHistory),
      Field("PendingDraftRewards", &Player::PendingDraftRewards), Field("iOSPushToken", &Player::iOSPushToken),
      Field("GcmRegistrationID", &Player::GcmRegistrationID), Field("Season", &Player::Season),
      Field("SevenDayLog", &Player::SevenDayLog));

 private:
  // The single source of the price for both IsRuneUpgradeable and UpgradeRune, so that the two
  // agree. Empty if the rune is unknown, of Clan rank, at its last level or too expensive.
  std::optional<int> RunePrice(const MetaRuleset& ruleset, const BattleRuleset& battleRules, int runeId) const;
};
