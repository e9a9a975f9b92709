/*
 * Builds the public view of a player from the full account and prepares names for display. The
 * constructor copies most values directly, then counts the playable cards and resolves the current
 * deck into cards with levels. UnderNewIdentity makes a second profile from an existing one with a
 * fresh id. A profile is a snapshot and keeps no link to the player it came from.
 */
#include "shared_data/player/profile.h"

#include <algorithm>

#include "core/censor.h"
#include "core/texts.h"
#include "shared_data/json.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"

namespace {

// Works on a copy, so the source log stays as it is. A log that was absent gets its offset set
// from its own last date before use.
SevenDayLog WithAllDays(const OrNull<SevenDayLog>& log) {
  SevenDayLog days = log;
  if (!log.Given()) days.UpdateLogOffset(days.LastLog);
  return days;
}

}  // namespace

PlayerProfile::PlayerProfile(const MetaRuleset& metaRules, const Player& player)
    : PlayerProfileID(player.PublicProfileID),
      DisplayName(player.DisplayName),
      CurrentKingdom(int(player.CurrentKingdom)),
      CurrentDeck(player.CurrentDeck),
      Level(player.PlayerProgress.Level),
      Tier(player.PlayerProgress.Tier),
      VictoryPoints(player.PlayerProgress.VictoryPoints),
      Wins(player.Stats.Wins),
      Losses(player.Stats.Losses),
      WeeklyWins(player.Stats.WeeklyWins),
      AlltimeBattles(player.Stats.AlltimeBattles),
      HighestVictoryPoints(player.Stats.HighestVictoryPoints),
      PlayerIDHash(player.PlayerIDHash),
      ClanID(player.ClanID),
      ClanName(player.ClanName),
      Donations(player.Stats.TotalDonated),
      TotalRuneContribution(player.Stats.TotalRuneContribution),
      WeeklyDonations(player.Stats.WeeklyDonated),
      BestSeasonRank(player.PlayerProgress.BestSeasonRank),
      LastSeasonRank(player.PlayerProgress.LastSeasonRank),
      PrestigePoints(player.PlayerProgress.PrestigePoints),
      BestTier(player.Stats.BestTier),
      LastClientVersion(player.Stats.LastClientVersion),
      LastLogin(player.Stats.LastLogin),
      NextWeeklyStatReset(player.Stats.NextWeeklyStatReset),
      ClanJoinDate(player.ClanJoinDate),
      CountryCode(player.Info.CountryCode),
      WeeklyLog(WithAllDays(player.SevenDayLog)) {
  // The test yields 0 or 1, so this counts the owned cards that the current rules still allow in
  // play.
  for (const Card& card : player.PlayerProgress.Cards) CardsFound += metaRules.IsCardPlayable(card.CardId);

  PublicDeck deck;
  deck.SpellCards = Empty;
  // The troop list has its full length from the start because position matters: a card the player
  // lacks leaves a blank entry in its place. Missing spells are skipped, and the later ones move
  // up.
  deck.TroopCards = std::vector<PublicCard>(size_t(SharedConstants::TroopHandSize));
  // An index without a deck gives no spells and blank troops rather than an error.
  if (const Deck* current = EntryAt(player.Decks, CurrentDeck)) {
    for (const int id : current->SpellCards)
      if (const Card* card = player.GetCardById(id)) deck.SpellCards.push_back({id, card->Level});
    // Guards both lists: a stored deck may be shorter or longer than the hand.
    const size_t troops = std::min(current->TroopCards.size(), deck.TroopCards.size());
    for (size_t i = 0; i < troops; ++i)
      if (const Card* card = player.GetCardById(current->TroopCards[i]))
        deck.TroopCards[i] = {card->CardId, card->Level};
  }
  ActiveDeck = std::move(deck);
}

// Copies field by field so that what is left out stays at its default: the clan's id and name,
// wins, losses, highest victory points, rune contribution, client version and number of cards
// found. A field added to the profile is left out too until it gets a line here.
PlayerProfile PlayerProfile::UnderNewIdentity() const {
  PlayerProfile copy;
  copy.PlayerProfileID = ThreadSafeRandom::GetRandom().Guid();
  // The short id comes from the new long one: an id that starts with 3fa94c1b gives #3FA94C1B.
  copy.PlayerIDHash = "#" + copy.PlayerProfileID.substr(0, 8);
  // Lower and upper case letters are 32 apart in ASCII. Digits and the leading sign pass
  // unchanged.
  std::transform(copy.PlayerIDHash.begin(), copy.PlayerIDHash.end(), copy.PlayerIDHash.begin(),
                 [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
  copy.DisplayName = DisplayName;
  copy.CurrentKingdom = CurrentKingdom;
  copy.CurrentDeck = CurrentDeck;
  copy.Level = Level;
  copy.Tier = Tier;
  copy.VictoryPoints = VictoryPoints;
  copy.ActiveDeck = ActiveDeck;
  copy.Donations = Donations;
  copy.BestSeasonRank = BestSeasonRank;
  copy.LastSeasonRank = LastSeasonRank;
  copy.PrestigePoints = PrestigePoints;
  copy.LastLogin = LastLogin;
  copy.WeeklyWins = WeeklyWins;
  copy.AlltimeBattles = AlltimeBattles;
  copy.NextWeeklyStatReset = NextWeeklyStatReset;
  copy.NextClanChestReset = NextClanChestReset;
  copy.ClanJoinDate = ClanJoinDate;
  copy.WeeklyDonations = WeeklyDonations;
  copy.BestTier = BestTier;
  copy.CountryCode = CountryCode;
  copy.WeeklyLog = WithAllDays(WeeklyLog);
  return copy;
}

std::string PlayerProfile::GetDisplayName() const { return NameToShow(DisplayName); }
std::string PlayerProfile::ToString() const { return WriteJson(*this); }

// The comparison uses the raw name, because the marker must be recognised before the cleaning can
// alter it. Other names pass through CleanupString each time they are shown, while the stored name
// remains as it was entered.
std::string NameToShow(const std::string& displayName) {
  return displayName == UnchosenName ? Localised("YOU") : CleanupString(displayName);
}
