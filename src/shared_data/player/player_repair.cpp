// Repairs records that are readable but invalid, for example after data corruption or with a wrong clock.
#include <algorithm>

#include "core/letters.h"
#include "shared_data/player/player.h"
#include "shared_data/player/repair.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// Leaves room for adding two capped values in an int: RunePoints() sums two of them, at most
// 2,000,000,000, which is below the limit of 2,147,483,647.
constexpr int MaximumValue = 1'000'000'000;

// Negative numbers become 0, and numbers above the limit become the limit.
void KeepWithin(int most, std::initializer_list<int*> numbers) {
  for (int* number : numbers) *number = std::clamp(*number, 0, most);
}

// A date that is too far in the future would never be reached.
void KeepBefore(DateTime latest, std::initializer_list<DateTime*> times) {
  for (DateTime* time : times) *time = std::min(*time, latest);
}

}  // namespace

// Moves dates back but not forward, so a date in the past stays as it is. Each limit is the
// longest wait that the rules can produce from now, which keeps valid timers untouched.
void RepairDates(Player& player, const MetaRuleset& rules, DateTime now) {
  const ChestRewardRuleset& chests = rules.ChestRewardRuleset;
  const ClanRuleset& clan = rules.clanRuleset;
  // The stored date does not tell which rarity was requested, so the longest of the waits has to
  // be allowed.
  const int hours = std::max({clan.commonDonationHours, clan.uncommonDonationHours, clan.rareDonationHours,
                              clan.titanDonationHours, clan.heroicDonationHours});
  PlayerStats& stats = player.Stats;
  // These dates record events that have already happened and so cannot lie after now.
  KeepBefore(now, {&player.ClanJoinDate, &stats.FirstLogin, &stats.LastLogin, &stats.NextToLastLogin,
                   &player.SevenDayLog.LastLog});
  KeepBefore(now + TimeSpan::Days(7),
             {&player.LastClanChestOpenPeriod, &stats.NextWeeklyStatReset, &stats.NextClanChestReset});
  KeepBefore(now + TimeSpan::Hours(hours), {&player.NextDonationRequestTime});
  // Date() is the start of today, so the limit is the coming midnight: at 15:00 the rotation is at
  // most nine hours away.
  KeepBefore(now.Date() + TimeSpan::Days(1), {&player.StoreContents.NextStoreRotation});
  KeepBefore(now + TimeSpan::Minutes(chests.FreeChestMinutes), {&player.NextFreeChest});
  KeepBefore(now + TimeSpan::Minutes(chests.ChampionChestMinutes), {&player.NextChampionChest});
  for (auto& slot : player.PlayerProgress.CurrentChests)
    if (const auto* chest = slot ? rules.GetChestById(slot->Rarity) : nullptr)
      KeepBefore(now + TimeSpan::Seconds(chest->SecondsToOpen), {&slot->OpenTargetTime});
  // A use in the future would lengthen the cooldown: 30 minutes ahead turns a cooldown of 60
  // minutes into 90.
  for (RuneStat& rune : player.Season.Runes) KeepBefore(now, {&rune.LastUsed});
}

// The order matters. Cards are restored before the decks that need them, and the number of decks
// is settled before CurrentDeck is clamped to it. Nothing is touched if the progress is absent.
bool Player::Repair(const MetaRuleset& rules) {
  constexpr size_t ChestSlots = 4;
  ::PlayerProgress& progress = PlayerProgress;
  if (!PlayerProgress.Given()) return false;
  KeepWithin(SharedConstants::MaxPlayerLevel - 1, {&progress.Level});
  KeepWithin(SharedConstants::MaxGameTier - 1, {&progress.Tier, &progress.HighestTier, &progress.CurrentSeasonBestTier,
                                                &progress.LastSeasonBestTier, &progress.SeasonResetTier});
  KeepWithin(MaximumValue,
             {&progress.VictoryPoints, &progress.Experience, &progress.CumulativeExperience, &progress.Gold,
              &progress.Gems, &progress.CraftingDust, &progress.PermanentRunePoints, &Season.RunePoints});
  for (Card& card : progress.Cards)
    KeepWithin(SharedConstants::MaxCardLevel - 1, {&card.Level}), KeepWithin(MaximumValue, {&card.Quantity});
  // Cuts off surplus slots and adds empty ones, so that later code finds exactly four.
  progress.CurrentChests.resize(ChestSlots);
  for (auto& slot : progress.CurrentChests)
    if (slot && !rules.GetChestById(slot->Rarity)) slot.reset();  // a chest without a rule could never be opened

  const std::vector<Deck> whole = StartingDeck(rules);
  Decks.resize(whole.size());
  if (currentActiveTutorial == Tutorial::None) {  // during the tutorial, empty slots and missing cards are normal
    // Comes before the deck check because CanCopyDeck requires the player to own each card; the
    // starting deck used as a replacement needs them too.
    for (const Card& card : StartingCards(rules)) progress.AddCard(card.CardId);
    for (size_t i = 0; i < whole.size(); ++i)
      if (!CanCopyDeck(rules, Decks[i].TroopCards, Decks[i].SpellCards)) Decks[i] = whole[i];
  }
  KeepWithin(int(Decks.size()) - 1, {&CurrentDeck});
  if (CurrentKingdom <= KingdomId::None || CurrentKingdom >= KingdomId::MAX) CurrentKingdom = {};
  // The limit counts characters but resize counts bytes, so the size is taken from the shortened
  // text.
  DisplayName.resize(UpToLetters(DisplayName, LongestName).size());
  RepairDates(*this, rules, DateTime::UtcNow());
  return true;
}
