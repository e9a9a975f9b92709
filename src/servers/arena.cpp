/*
 * Lets the townsfolk fight each other, so that the realm has recorded battles to show. Process is
 * called repeatedly: without a running fight it starts one if Due allows it, otherwise it runs one
 * turn and, once the fight is over, stores the record. The state between calls is the fight
 * itself, the actions its seats have chosen, and a pause after a failed start.
 */
#include "servers/arena.h"

#include <algorithm>

#include "core/log.h"
#include "servers/realm_state.h"

namespace {

constexpr int MostShown = 3, HoursBetween = 6, Best = 16;
constexpr const char* Bracket = "arena";

// Whether both players are townsfolk.
bool IsOurs(RealmState& realm, const battle::BattleLog& log) {
  // An unknown id fails the test, so a battle stops counting once one of its players has no
  // account.
  return std::ranges::all_of(log.header.players, [&](const PlayerProfile& player) {
    const Account* account = realm.Find(player.PlayerProfileID);
    return account && account->bot;
  });
}

bool HaveFought(const RealmState& realm, const Account& one, const Account& other) {
  return std::ranges::any_of(realm.battleLogs, [&](const battle::BattleLog& log) {
    return std::ranges::all_of(log.header.players, [&](const PlayerProfile& player) {
      return player.PlayerProfileID == one.player->PublicProfileID ||
             player.PlayerProfileID == other.player->PublicProfileID;
    });
  });
}

}  // namespace

bool Arena::Due() const {
  int shown = 0;
  DateTime latest;
  for (const battle::BattleLog& log : realm.battleLogs) {
    if (!IsOurs(realm, log)) continue;
    ++shown, latest = log.header.matchTime;
  }
  const DateTime now = DateTime::UtcNow();
  // The middle test covers a clock that was set back. Otherwise, with three battles shown and the
  // latest at 12:00, the next is due after 18:00.
  return shown < MostShown || now < latest || now - latest > TimeSpan::Hours(HoursBetween);
}

void Arena::Process() {
  if (!fight) return SecondsSinceStart() > pausedUntil && Due() ? Begin() : void();
  battle::ComboCommand turn;
  // Emptying the list before RunTurn means that actions added during this turn wait for the next
  // one.
  turn.gameActions = std::exchange(actions, {});
  fight->RunTurn(turn);
  if (fight->Over()) End();
}

void Arena::ForgetOldRules() {
  std::erase_if(realm.battleLogs, [&](const battle::BattleLog& log) {
    // Battles from other brackets stay, whatever their rules.
    return log.header.matchBracket == Bracket && log.rulesetId != realm.battle.RulesetVersion;
  });
}

void Arena::Begin() {
  const std::vector<Json> board = realm.Board(false);
  std::vector<const Account*> best;
  for (size_t i = 0; i < board.size() && best.size() < Best; ++i)
    if (const auto* account = realm.Find(board[i]["PublicProfileID"].Text()); account && account->bot)
      best.push_back(account);
  // Also protects the subtraction below, which would wrap around for an empty list.
  if (best.size() < 2) return;
  const size_t pairs = best.size() - 1;  // each fights the next one in the ranking
  size_t one = size_t(realm.random.Whole(0, int(pairs)));
  // Moves on to the next pair while the current one has a battle on record. With 16 players there
  // are 15 pairs and at most 14 moves, so the search ends even if all have fought, and then
  // accepts a rematch.
  for (size_t tried = 1; tried < pairs && HaveFought(realm, *best[one], *best[one + 1]); ++tried)
    one = (one + 1) % pairs;
  battle::BattleLog log;
  log.header.matchTime = DateTime::UtcNow();
  log.header.matchBracket = Bracket, log.header.matchGUID = realm.random.Guid();
  log.header.players = std::array{realm.ProfileOf(*best[one]), realm.ProfileOf(*best[one + 1])};
  log.gameSeed = uint32_t(realm.random.Whole(1, 1 << 30));
  const bool begun = Guard("a battle of the townsfolk", [&] {
    fight = std::make_unique<battle::Witness>(log, realm.battle);
    for (int seat = 0; seat < 2; ++seat)
      fight->Seat(seat, {.act = [this](const GameAction& act) { actions.push_back(act); }});
  });
  constexpr double Rest = 600;
  // The fight may already exist when seating fails, so it is dropped. Without the pause of 600
  // seconds, the next call would try again at once.
  if (!begun) fight.reset(), pausedUntil = SecondsSinceStart() + Rest;
}

// Only the latest of these battles are kept.
void Arena::End() {
  std::vector<battle::BattleLog>& logs = realm.battleLogs;
  const auto isOurs = [&](const battle::BattleLog& log) { return IsOurs(realm, log); };
  // New records go to the end, so the first match is the oldest. Removing it before adding keeps
  // the number at three.
  if (std::ranges::count_if(logs, isOurs) >= MostShown) logs.erase(std::ranges::find_if(logs, isOurs));
  logs.push_back(fight->Record());
  fight.reset();
}
