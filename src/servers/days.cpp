/*
 * Moves the realm through days, weeks and seasons, and copes with a clock that jumps either way.
 * KeepTime compares the clock with the calendar and, on a new date or at a season's end, goes
 * through StartSeasons, which sets the season's first day and calls EndSeason if its time is up.
 * Both publish the season into the rules text, so that the text follows the calendar. StartDay
 * works apart from this, on one account at a time, and relies on the account's own list of begun
 * days.
 */
#include "servers/days.h"

#include <algorithm>

#include "core/format.h"
#include "servers/clans.h"
#include "shared_data/player/repair.h"
#include "shared_data/rules/find.h"

namespace {

std::string Attached(const MetaRuleset& rules, const LoginDayReward& day, int tier) {
  ChestAndCardAwards awards{Empty, Empty, Empty, Empty};
  if (rules.GetChestById(day.ChestAward)) awards.ChestAwards = {day.ChestAward}, awards.ChestAwardTiers = {tier};
  if (rules.GetCardRule(day.CardAward))
    awards.CardAwards = {day.CardAward}, awards.CardAwardQuantities = {day.CardQuantity};
  return awards.ToString();
}

ServerStatTranslation Stat(int value, const char* english, const char* german) {
  return {.StatValue = value,
          .StatValueString = std::to_string(value),
          .StatNames = std::map<std::string, std::string>{{"en", english}, {"de", german}}};
}

void PublishSeason(RealmState& realm) {
  SeasonRule& rule = realm.meta.SeasonRule;
  // This has to come before SeasonId is overwritten below, or the change of season would go
  // unnoticed.
  if (rule.SeasonId != realm.calendar.season) rule.NewCards = Empty;  // they belonged to another season
  realm.meta.AutoFillPrestigeChests();
  rule.SeasonId = realm.calendar.season;
  rule.ActiveSeasonEndDate = realm.calendar.SeasonEnd(), rule.PreviousSeasonEndDate = realm.calendar.seasonBegan;
  Json rules;
  std::string problem;
  // If the text cannot be parsed, it keeps its old content and hash, although the rules in memory
  // have already changed.
  if (!Json::Read(realm.metaText.text, rules, problem)) return;
  rules.Set("SeasonRule", ToJson(rule)), rules.Set("ChestRewardRuleset", ToJson(realm.meta.ChestRewardRuleset));
  realm.metaText.text = rules.Write();
  realm.metaText.hash = std::to_string(std::hash<std::string>()(realm.metaText.text));
}

// Keeps the final leaderboards, moves players back to the points at which their tier starts a season, and resets runes.
// Seasons in which the server did not run are skipped and not counted.
void EndSeason(RealmState& realm) {
  // The boards are taken first, because the points they show are reduced further down.
  realm.calendar.lastPlayers = realm.Board(false), realm.calendar.lastClans = realm.Board(true);
  // The number rises once, however many season lengths have passed: with 30 days a season and 70
  // days gone, the start moves on by 60 days but the season number by 1.
  ++realm.calendar.season, realm.calendar.leftSeason = {};
  while (realm.calendar.SeasonIsOver(DateTime::UtcNow())) realm.calendar.seasonBegan = realm.calendar.SeasonEnd();
  PublishSeason(realm);
  std::vector<Account*> ranked;
  for (const auto& [id, account] : realm.accounts) ranked.push_back(account.get());
  // Sorting is finished before any points are reset. Players with equal points keep their order
  // and still get different ranks: 500, 500 and 300 points become ranks 1, 2 and 3.
  std::stable_sort(ranked.begin(), ranked.end(), [](const Account* a, const Account* b) {
    return a->player->PlayerProgress.VictoryPoints > b->player->PlayerProgress.VictoryPoints;
  });
  int rank = 0;
  for (Account* account : ranked) {
    Player& player = *account->player;
    PlayerProgress& progress = player.PlayerProgress;
    progress.LastSeasonRank = ++rank;
    // A best rank of 0 means that there is none yet; otherwise a smaller number is better.
    if (progress.BestSeasonRank == 0 || rank < progress.BestSeasonRank) progress.BestSeasonRank = rank;
    account->lastSeason = {Stat(progress.VictoryPoints, "Points", "Punkte"),
                           Stat(player.Season.CardsUpgraded, "Cards upgraded", "Karten verbessert"),
                           Stat(player.Season.CardsDonated, "Cards given away", "Karten verschenkt"),
                           Stat(player.Season.RunePointsSpent, "Rune points spent", "Runenpunkte ausgegeben")};
    constexpr int FirstPrestigeTier = 9;
    const int best = std::max(progress.Tier, progress.CurrentSeasonBestTier);
    if (best >= FirstPrestigeTier && !account->bot)
      player.Inbox.AddPrestigeAwardMessage(realm.meta, DateTime::UtcNow(), best - FirstPrestigeTier);
    // Points above the first prestige tier are kept as prestige points.
    progress.LastSeasonPrestigePoints = progress.PrestigePoints;
    // Must run before the points are cut: if the tier starts at 4000, a player with 4300 gains 300
    // prestige points, and one with 3500 gains none.
    progress.PrestigePoints += std::max(progress.VictoryPoints - ValueAt(realm.meta.TierRules, FirstPrestigeTier), 0);
    player.UpdateSeasonStats(realm.meta, -1, true);
    // The reset only ever lowers points: with a reset value of 2500, 3100 becomes 2500 and 2400
    // stays. It is looked up by the old tier, so the tier is recalculated afterwards, and the
    // starting rune points below follow the new one.
    progress.VictoryPoints = std::min(progress.VictoryPoints, ValueAt(realm.meta.TierResetRules, progress.Tier));
    progress.Tier = PlayerProgress::CalculateTier(realm.meta, progress.VictoryPoints, 0);
    progress.SeasonResetVP = progress.VictoryPoints, progress.SeasonResetTier = progress.Tier;
    progress.CurrentSeasonBestTier = progress.Tier;
    player.Season = SeasonStats{.SeasonId = realm.calendar.season,
                                .RunePoints = ValueAt(realm.meta.SeasonRule.StartingRunePointsByTier, progress.Tier)};
    progress.StartingRunes = player.Season.RunePoints;
    account->missedSeasonEnd = account->outdated = !account->sessionToken.empty();
  }
  for (auto& [id, clan] : realm.clans) {
    clan.Season = ClanSeasonStats{.SeasonId = realm.calendar.season, .Runes = Empty};
    // Counted after the loop over the players, so that the score is the sum of their reduced
    // points.
    CountScore(realm, clan);
  }
}

}  // namespace

// Resets daily and weekly counts, and gives the day's gift, which is better after several days in a row.
bool StartDay(RealmState& realm, Account& account) {
  constexpr size_t MostGiftsKept = 7, DaysKept = 8;
  const DateTime now = DateTime::UtcNow();
  Player& player = *account.player;
  PlayerStats& stats = player.Stats;
  if (now >= stats.NextWeeklyStatReset) {
    stats.WeeklyWins = stats.WeeklyDonated = 0;
    stats.NextWeeklyStatReset = NextMonday(now);
  }
  // Each day begins once, wherever the clock has been in between.
  const DateTime today = now.Date();
  std::vector<BegunDay>& days = account.days;
  if (days.empty() && stats.LastLogin != DateTime())  // older saves only know the last visit
    days.push_back({stats.LastLogin.Date(), stats.ConsecutiveDaysLoggedIn});
  const BegunDay* yesterday = FindBy(days, &BegunDay::day, today - TimeSpan::Days(1));
  // Counts the days in a row before today: 3 for yesterday makes 4 today, and a missed day starts
  // again at 0.
  const int before = yesterday ? yesterday->daysBefore + 1 : 0;
  // Today has already begun, so there is no second gift and the daily counts stay. The streak can
  // still grow, if yesterday was only begun later because the clock was set back.
  if (BegunDay* known = FindBy(days, &BegunDay::day, today)) {
    stats.ConsecutiveDaysLoggedIn = known->daysBefore = std::max(known->daysBefore, before);
    return false;
  }
  stats.ConsecutiveDaysLoggedIn = before;
  if (days.size() >= DaysKept) days.erase(days.begin());
  days.push_back({today, stats.ConsecutiveDaysLoggedIn});
  stats.CardsDonatedToday = stats.DonationGoldEarnedToday = stats.GoldRewardedBattlesToday = 0;
  const int last = int(realm.meta.ConsecutiveLoginDayRewards.size()) - 1;
  if (last < 0) return true;
  // The first day takes gift 0, and long streaks stay at the last one: with 7 gifts, a count of 10
  // takes index 6.
  const LoginDayReward& gift =
      realm.meta.ConsecutiveLoginDayRewards[size_t(std::min(stats.ConsecutiveDaysLoggedIn, last))];
  player.Inbox.RemoveExcessEntries([](const auto& entry) { return entry.EntryType == InboxEntryType::DailyLoginBonus; },
                                   MostGiftsKept - 1);
  player.Inbox.AddDailyLoginBonusMessage(realm.meta, now, gift.GoldAward, gift.GemAward,
                                         Attached(realm.meta, gift, player.PlayerProgress.Tier), gift.DustAward,
                                         gift.RuneAward, stats.ConsecutiveDaysLoggedIn);
  return true;
}

void StartSeasons(RealmState& realm, double days) {
  realm.calendar.seasonDays = days;
  if (days <= 0) return;
  const DateTime today = DateTime::UtcNow().Date();
  if (realm.calendar.season == 0)
    realm.calendar.season = realm.meta.SeasonRule.SeasonId, realm.calendar.seasonBegan = today;
  // If the clock was ahead when the season began, or is behind now, its first day is still to come. If that is too far
  // away, the season begins today, until the clock reaches that day after all.
  DateTime &began = realm.calendar.seasonBegan, &left = realm.calendar.leftSeason;
  if (left != DateTime() && left <= today) began = std::exchange(left, DateTime());
  // With 30 days a season, a start on day 100 seen from day 50 is set aside, and the season begins
  // on day 50. Once day 100 comes, the line above puts the original start back.
  if (began - TimeSpan::Days(days) > today) left = std::exchange(began, today);
  PublishSeason(realm);
  if (realm.calendar.SeasonIsOver(DateTime::UtcNow())) EndSeason(realm);
}

void KeepTime(RealmState& realm) {
  const DateTime now = DateTime::UtcNow();
  // The exchange stores the new time and returns the former one, so the condition holds only when
  // the clock has gone backwards.
  if (now < std::exchange(realm.latest, now))
    for (const auto& [id, account] : realm.accounts)
      RepairDates(*account->player, realm.meta, now), account->outdated = true;
  // Any other date counts as a new day, including an earlier one.
  const bool newDay = now.Date() != realm.calendar.day;
  if (newDay || realm.calendar.SeasonIsOver(now)) StartSeasons(realm, realm.calendar.seasonDays);
  if (newDay) {
    realm.calendar.TurnTo(now, realm.meta, realm.random);
    realm.RenewChallenges();
    for (auto& [id, clan] : realm.clans) StartClanWeek(realm, clan);
  }
}
