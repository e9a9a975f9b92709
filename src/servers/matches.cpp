/*
 * Prepares a battle between two seated players and settles its result. `BeginBattle` takes a
 * snapshot of both profiles and their runes into the match and copies the profiles into the header
 * of a new log. `SettleBattle` gets a log with the result and hands out what follows from the
 * bracket: friendly battles bring only the result, challenges count towards their own goals, and
 * the others bring victory points and chests. Each seat's reward is stored in the match, which
 * also tells `FightOf` that this player's fight is over.
 */
#include "servers/matches.h"

#include <algorithm>

#include "servers/chests.h"
#include "shared_data/rules/find.h"

namespace {

constexpr size_t MostLogsKept = 20;

// The id of the challenge that the match belongs to; empty: none.
std::string ChallengeOf(const Match& match) {
  return match.bracket.starts_with(ChallengeBracket) ? match.bracket.substr(ChallengeBracket.size()) : "";
}

// A victory over a stronger player is worth more. Nobody loses points in the first tier.
int VictoryPoints(int won, const Player& player, const PlayerProfile& other) {
  constexpr int ForVictory = 30, ForDefeat = -20, MostForStrength = 10, PointsPerPoint = 20;
  if (won == 0 || (won < 0 && player.PlayerProgress.Tier == 0)) return 0;
  // One point for every 20 that the other has more or fewer, up to 10. Against someone 100 points
  // ahead, a victory brings 35 and a defeat costs 15; from 200 on it is 40 and 10.
  const int strength = std::clamp((other.VictoryPoints - player.PlayerProgress.VictoryPoints) / PointsPerPoint,
                                  -MostForStrength, MostForStrength);
  return (won > 0 ? ForVictory : ForDefeat) + strength;
}

void Count(PlayerStats& stats, int won, int points) {
  const DateTime now = DateTime::UtcNow();
  ++stats.TotalGames, ++stats.AlltimeBattles;
  ++(won > 0 ? stats.Wins : won < 0 ? stats.Losses : stats.Draws);
  stats.CurrentWinStreak = won > 0 ? stats.CurrentWinStreak + 1 : 0;
  stats.CurrentLossStreak = won < 0 ? stats.CurrentLossStreak + 1 : 0;
  stats.CurrentDrawStreak = won == 0 ? stats.CurrentDrawStreak + 1 : 0;
  // Draws count here as well: after a victory, a defeat and then a draw make this 2, but leave 1
  // in the streak of draws and 0 in that of defeats.
  stats.CurrentNonWinStreak = won > 0 ? 0 : stats.CurrentNonWinStreak + 1;
  stats.LastBattle = now;
  if (won <= 0) return;
  ++stats.WeeklyWins;
  stats.ThreeStarWins += points == 3;
  stats.LastWin = now;
}

// Rewards destroyed buildings, whether the battle was won or lost: with gold, rune points, and progress of the
// champion's and the clan's chest.
void RewardDestruction(RealmState& realm, Player& player, PlayerBattleRewardPayload& reward) {
  const MetaRuleset& rules = realm.meta;
  const int points = reward.DestructionPoints;
  if (points < 1) return;
  // Only a limited number of battles each day brings gold. Battles without any destruction have
  // returned above and use up none of them.
  if (player.Stats.GoldRewardedBattlesToday < rules.MaximumDailyGoldRewardedBattles) {
    ++player.Stats.GoldRewardedBattlesToday;
    reward.GoldAward = ValueAt(ValueAt(rules.GoldRewardForDestructionByTier, player.PlayerProgress.Tier), points - 1);
    player.PlayerProgress.Gold += reward.GoldAward;
  }
  player.Season.RunePoints += reward.RunePoints = points;
  if (const auto clan = realm.clans.find(player.ClanID); clan != realm.clans.end()) {
    const DateTime now = DateTime::UtcNow();
    if (clan->second.CanDonateToClanChest(rules.clanRuleset, now, player.ClanJoinDate)) {
      const int shields = clan->second.ClanChestDonationSize(points, rules.clanRuleset, player.PublicProfileID);
      clan->second.ClanChestProgress[player.PublicProfileID] += shields;
      player.SevenDayLog.AddClanChestContributions(shields, now);
    }
  }
  player.ProcessChampionChests(rules);
  if (player.ChampionChestCount < 1) return;
  player.ChampionChestPoints += points;
  const int* needed = EntryAt(rules.ChestRewardRuleset.ChampionUpgradePointsRequired, player.ChampionChestRarityBump);
  if (needed && player.ChampionChestPoints >= *needed) player.UpgradeChampionChest(rules);
}

// Gives the next chest of the rotation, if there is a free slot. The player's first chest opens immediately, to show
// what chests are for. In the prestige tiers, every fourth chest is the tier's own.
void RewardChest(const MetaRuleset& rules, PlayerProgress& progress, bool first, PlayerBattleRewardPayload& reward) {
  constexpr int FirstPrestigeTier = 9, Every = 4;
  const std::vector<int>& rotation = rules.ChestRewardRuleset.ChestRotation;
  const auto free = std::find(progress.CurrentChests.begin(), progress.CurrentChests.end(), std::nullopt);
  // Returning here leaves both counters alone, so a full row of chests skips nothing in the
  // rotation. An empty rotation would mean a division by zero below.
  if (free == progress.CurrentChests.end() || rotation.empty()) return;
  const int prestige = progress.Tier - FirstPrestigeTier;
  if (prestige >= 0 && ++progress.PrestigeBattleChestIndex % Every == 0) {
    *free = ChestSlot{.Rarity = rules.GetChestIDByName("GuardianBattle3") + prestige, .Tier = prestige};
  } else {
    // Takes the entry first and moves on afterwards: with 5 entries, index 7 gives entry 2 and
    // becomes 8. A first chest uses up its place in the rotation too, whereas a tier's own chest
    // does not.
    const size_t next = size_t(std::max(0, progress.ChestRewardSequenceIndex++)) % rotation.size();
    *free = ChestSlot{.Rarity = first ? SharedConstants::TutorialOneChest : rotation[next], .Tier = progress.Tier};
  }
  reward.Chest = *free;
}

// Challenges bring no points, by which opponents are chosen. So if the player has fought no other battles for days,
// those in challenges become stronger with each victory, and weaker with each defeat.
void Rate(Player& player, bool won) {
  constexpr double Days = 3;
  constexpr int ForVictory = 40, ForDefeat = -120, Most = 2500;  // three victories for each defeat
  int& ahead = player.PlayerProgress.ELO;
  const bool hasPoints = DateTime::UtcNow() - player.Stats.LastBattle < TimeSpan::Days(Days);
  // `LastBattle` is set by `Count`, which challenges do not reach, so it tells of other battles
  // only. From 80, a defeat leads to 0 rather than -40.
  ahead = hasPoints ? 0 : std::clamp(ahead + (won ? ForVictory : ForDefeat), 0, Most);
}

// Does nothing if the player has left the challenge since.
void CountForChallenge(RealmState& realm, const std::string& id, Player& player, bool won,
                       PlayerBattleRewardPayload& reward) {
  ChallengeState& state = player.ChallengeState;
  const ChallengeRule* rule = realm.challenges.FindChallenge(id);
  if (!rule || state.id != id || state.Complete) return;
  ++(won ? state.Wins : state.Losses);
  if (rule->overrideDecks.empty()) Rate(player, won);  // a lent deck says nothing about the player's own cards
  state.Complete = reward.ChallengeCompleted = rule->IsOver(state);
  for (const OneTimeChallengeRewardRule& once : rule->OneTimeRewards) {
    // The claim is kept in the player's history, apart from the challenge's state, so that another
    // attempt with the same number of victories gives nothing again. Two rules for the same number
    // share a key, and only the first one gives.
    const std::string key = rule->Id + "-->" + std::to_string(once.WinsRequired);
    auto& claimed = player.ChallengeHistory.ClaimedChallengeRewards;
    if (!won || state.Wins != once.WinsRequired || std::find(claimed.begin(), claimed.end(), key) != claimed.end())
      continue;
    claimed.push_back(key);
    Handout gift{.gold = once.GoldAward, .gems = once.GemAward, .dust = once.DustAward};
    for (const GenericChestAward& chest : once.ChestAwards)
      gift.chests.emplace_back(chest.ChestId, chest.UsePlayerTier ? player.PlayerProgress.Tier : chest.ChestTier);
    gift.cards.assign(once.CardAward.begin(), once.CardAward.end());
    Give(realm, gift, player, reward.ChallengeRewards.emplace());
  }
}

void StartCooldown(Player& player, int runeId) {
  if (auto* rune = FindBy(player.Season.Runes, &RuneStat::RuneId, runeId))
    rune->LastUsed = DateTime::UtcNow(), rune->CooldownBoosted = false;
}

// Gives both players the same deck, at a level that both have reached. Their castles and towers get this level, too.
void Lend(const ChallengeDeck& deck, std::array<PlayerProfile, 2>& players) {
  const int level = std::min({players[0].Level, players[1].Level, SharedConstants::MaxCardLevel - 1});
  for (PlayerProfile& player : players) {
    player.Level = level;
    player.CurrentKingdom = deck.Kingdom;
    // Works on the profiles in the match, so the accounts keep their own decks. Each list is
    // emptied first, or the lent cards would join the player's own.
    for (const auto& [from, to] : {std::pair{&deck.Deck.TroopCards, &player.ActiveDeck.TroopCards},
                                   {&deck.Deck.SpellCards, &player.ActiveDeck.SpellCards}}) {
      *to = Empty;
      for (const int card : *from) to->push_back({card, level});
    }
  }
}

}  // namespace

// Null unless the account is one of two players in a match that still runs and holds no reward for
// this player. The seats are searched because the account's `matchGUID` alone does not prove that
// it has one.
const Match* FightOf(const RealmState& realm, const Account& account) {
  const auto found = realm.matches.find(account.matchGUID);
  if (found == realm.matches.end() || realm.isOver(found->first)) return nullptr;
  const Match& match = found->second;
  const bool seated = std::find(match.players.begin(), match.players.end(), &account) != match.players.end();
  return seated && match.players.size() == 2 && !match.rewards.contains(account.player->PublicProfileID) ? &match
                                                                                                         : nullptr;
}

// Returns 0, for no card, if the challenge of this match forbids the card of the day.
int BoostedCardOf(const RealmState& realm, const Match& match) {
  const ChallengeRule* rule = realm.challenges.FindChallenge(ChallengeOf(match));
  return rule && !rule->allowCardOfTheDay ? 0 : realm.calendar.cardOfTheDay;
}

// The match must exist and have two players, or `at` throws.
battle::BattleLog BeginBattle(RealmState& realm, const std::string& guid) {
  Match& match = realm.matches.at(guid);
  for (size_t seat = 0; seat < 2; ++seat) {
    const Account& account = *match.players.at(seat);
    PlayerProfile& profile = match.profiles[seat] = realm.ProfileOf(account);
    // A reference, so that a rune cleared below is cleared in the match too, not just in this
    // profile.
    int& rune = match.runes[profile.PlayerProfileID];
    if (!account.player->IsRuneUnlocked(rune)) rune = 0;  // the season has ended during the search, or the clan is gone
    profile.ActiveDeck.RuneId = rune;
    profile.ActiveDeck.RuneLevel = account.player->GetRuneLevel(profile.ActiveDeck.RuneId);
  }
  const ChallengeRule* rule = realm.challenges.FindChallenge(ChallengeOf(match));
  // The match's id chooses the deck, so the same match gets the same one from the same list. This
  // must come after the profiles are filled in, which would overwrite it, and before the log
  // copies them.
  if (rule && !rule->overrideDecks.empty())
    Lend(rule->overrideDecks[std::hash<std::string>()(guid) % rule->overrideDecks.size()], match.profiles);
  battle::BattleLog log;
  log.header.matchTime = DateTime::UtcNow();
  log.header.matchBracket = match.bracket, log.header.matchGUID = guid;
  log.header.players = match.profiles;
  return log;
}

void SettleBattle(RealmState& realm, const std::string& guid, battle::BattleLog log) {
  const auto found = realm.matches.find(guid);
  if (found == realm.matches.end()) return;
  Match& match = found->second;
  for (int seat = 0; seat < 2; ++seat) {
    Account& account = *match.players.at(size_t(seat));
    Player& player = *account.player;
    account.outdated = true;  // a client that has given up the battle never asks for its reward
    // Turns 0, 1 and 2 into nobody, seat 0 and seat 1: for 2, seat 0 has lost and seat 1 has won.
    const int winner = int(log.header.winningPlayer) - 1;
    const int won = winner < 0 ? 0 : winner == seat ? 1 : -1;
    PlayerBattleRewardPayload& reward = match.rewards[player.PublicProfileID];
    reward.PlayerWon = won > 0;
    reward.DestructionPoints = log.header.playerDestructionPoints[size_t(seat)];
    if (match.bracket == "friendly") continue;
    if (log.header.playerUsedRune[size_t(seat)]) StartCooldown(player, match.runes[player.PublicProfileID]);
    if (const std::string challenge = ChallengeOf(match); !challenge.empty()) {
      if (won != 0) CountForChallenge(realm, challenge, player, won > 0, reward);
      if (!account.bot) RewardDestruction(realm, player, reward);
      continue;
    }
    const int before = player.PlayerProgress.VictoryPoints, highestTier = player.PlayerProgress.HighestTier;
    // The opponent's points come from the profile taken at the beginning, since the first seat's
    // account has already changed when the second is settled.
    reward.TierChanged =
        player.AddVictoryPoints(realm.meta, VictoryPoints(won, player, match.profiles[size_t(1 - seat)]));
    reward.VictoryPoints = player.PlayerProgress.VictoryPoints - before;
    log.header.playerVictoryPointDelta[size_t(seat)] = reward.VictoryPoints;
    if (account.bot) continue;
    Count(player.Stats, won, reward.DestructionPoints);
    player.PlayerProgress.ELO = 0;  // the points count again
    player.SevenDayLog.AddBattles(1, DateTime::UtcNow());
    RewardDestruction(realm, player, reward);
    // `Count` has already added this battle, so after a victory 1 means that it was the first.
    const bool first = player.Stats.Wins == 1 && !account.given.contains("first chest");  // the tutorial gave none
    if (won > 0) RewardChest(realm.meta, player.PlayerProgress, first, reward);
    if (won > 0) CountForGoals(realm.meta, player, AchievementId::WinA, 1, reward.achievementPayloads);
    // Tiers count by how far the record has risen: from 3 to 5 adds 2, and no new record adds 0.
    CountForGoals(realm.meta, player, AchievementId::TierA, player.PlayerProgress.HighestTier - highestTier,
                  reward.achievementPayloads);
  }
  if (realm.battleLogs.size() >= MostLogsKept) realm.battleLogs.erase(realm.battleLogs.begin());
  realm.battleLogs.push_back(std::move(log));
  // Saves once, after both seats, so that the rewards of both and the log are stored together.
  realm.save();
}
