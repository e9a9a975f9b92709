/*
 * Takes in player records, rules and the server's time, and tells screens through events what has
 * changed. State is written before the matching event is raised, since listeners read it back from
 * the session. ClientTimeUTC supplies the time for both chest timers and card releases. During a
 * battle, a copy of the record taken by BattleBegins stands in for the real one in Seen, until
 * BattleIsSeen drops it.
 */
#include "session/session.h"

#include "catalogue/catalogue.h"
#include "engine/object/engine.h"
#include "session/tutorial_actions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/meta_ruleset.h"

Session::Session(Engine& engine, Preferences& store, std::string dataFolder)
    : itsEngine(engine), store(store), dataFolder(std::move(dataFolder)) {
  // The counter is static, so it goes on across sessions.
  ++runs;
}

// ---- The player

void Session::GotRemotePlayer(std::shared_ptr<Player> first) {
  player = std::move(first);
  loginState = LoginState::LoggedIn;
  loading.Raise(0.35f, "PMC got remote player");
}

void Session::RefreshRemotePlayer(std::shared_ptr<Player> newPlayer) {
  if (!newPlayer) return;
  // The old record is kept for the comparisons below. If there was none, neither a new level nor a
  // change of clan is reported.
  const std::shared_ptr<Player> before = std::exchange(player, std::move(newPlayer));
  if (before && before->PlayerProgress.Level < player->PlayerProgress.Level) levelUpPending = true;
  // A clan that no longer matches the record is dropped before clanChanged is raised, so that
  // listeners don't read the former one.
  if (playerClan && playerClan->id != player->ClanID) playerClan.reset();
  if (before && before->Season.SeasonId != player->Season.SeasonId) behind = true;  // the clan starts afresh, too
  if (!player->IsRuneUnlocked(selectedRuneId)) selectedRuneId = 0;
  if (before && before->ClanID != player->ClanID) clanChanged.Raise();
  changed.Raise();
}

// Needs both the player and the meta rules, and checks neither.
PlayerProfile Session::GetPlayerProfile() const { return player->GetPlayerProfile(*metaRuleset); }

TimeSpan Session::TimeToOpenChestSlot(int slotIndex) const {
  if (!player || !metaRuleset) return {};
  const auto& chests = player->PlayerProgress.CurrentChests;
  // Positions outside the list and empty slots both give zero.
  if (slotIndex < 0 || slotIndex >= int(chests.size()) || !chests[size_t(slotIndex)]) return {};
  const ChestSlot& chest = *chests[size_t(slotIndex)];
  const TimeSpan time = chest.TimeToOpen(*metaRuleset, *player, ClientTimeUTC());
  // A waiting chest reports one second too much, so that it never counts as open.
  return chest.IsUnlocking ? time : time - TimeSpan::Seconds(1);
}

void Session::CheckForNewCards() {
  if (!player || !metaRuleset) return;
  for (const MetaCardRule& rule : metaRuleset->Cards) {
    const std::string_view name = CardId::NameOf(rule.CardId);
    if (name.empty()) continue;
    if (!metaRuleset->IsCardPlayable(rule.CardId)) continue;
    const std::string key = "CardRelease_" + std::string(name);
    if (rule.ReleaseDate > ClientTimeUTC()) {
      // Forgetting the key lets a card be announced later if its release has been moved into the
      // future again.
      if (store.Has(key)) store.Remove(key);
    } else if (!store.Has(key)) {
      // The later date counts, so cards released before the first login are not announced. With a
      // last visit on day 10 and a release on day 12, a check on day 13 announces the card; with a
      // last visit on day 14 it stays silent.
      const DateTime lastHere = std::max(player->Stats.FirstLogin, player->Stats.NextToLastLogin);
      if (lastHere != DateTime() && lastHere <= rule.ReleaseDate)  // offline, these dates are not recorded
        cardReleased.Raise(rule.CardId);
      // The key is set even if nothing was announced, so each release is judged once per device.
      store.Set(key, 1);
    }
  }
}

void Session::ReportAchievements(const std::vector<AchievementReportPayload>& achievements) {
  for (const AchievementReportPayload& achievement : achievements) {
    if (!achievement.NewProgress) continue;
    // Gold is added up only while the battle's copy of the record exists, and before the event, so
    // that listeners see the new sum.
    if (battle.before) battle.goldOfGoals += achievement.GoldReward;
    achieved.Raise(achievement);
  }
}

void TriggerTutorialEvent(TutorialAction action) {
  if (Session* session = Session::Now()) session->tutorialAction.Raise(action);
}

// ---- Gains

int Gain::InAll(int apart, int ChestReward::*inChests) const {
  // Chests with choices still open are left out: 50 apart, a chest with 30 and an undecided one
  // with 20 make 80.
  int all = apart;
  for (const OpenedChest& chest : chests)
    if (chest.reward.CardRewardChoices.empty()) all += chest.reward.*inChests;
  return all;
}

// ---- Battles

void Session::BattleBegins() {
  // This must be a copy, not a shared pointer: landed rewards are added to it, and the real record
  // must not change with them.
  if (player) battle.before = std::make_shared<Player>(*player);
  battle.formerTier.reset(), battle.goldOfGoals = 0;
}

void Session::BattleIsSeen() {
  // From here on Seen returns the real record, which screens then read when `changed` is raised.
  battle.before.reset();
  changed.Raise();
}

// ---- Rules and clock

void Session::GotBattleRules(std::unique_ptr<BattleRuleset> rules) {
  // The stats are filled in first, because battleRuleset points to const and can't be altered
  // through it afterwards.
  rules->FillOutRuleStats();
  battleRuleset = std::move(rules);
}

void Session::GotCurrentChallengeRules(std::shared_ptr<const CurrentChallengesPayload> challenges) {
  if (!challenges) return;
  currentChallenges = std::move(challenges);
  changed.Raise();
}

DateTime Session::ClientTimeUTC() const {
  if (offlineMode || !serverTime) return DateTime::UtcNow();
  // A server time of 12:00:00 set at clock reading 40 gives 12:01:00 at reading 100. Offline, or
  // before any server time is set, the device's own UTC time is used.
  return serverTime->then + TimeSpan::Seconds(itsEngine.clock.Real() - serverTime->at);
}

void Session::SetServerTime(DateTime time) { serverTime = ServerTime{time, itsEngine.clock.Real()}; }
