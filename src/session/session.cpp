#include "session/session.h"

#include "engine/object/engine.h"
#include "shared_data/rules/battle_ruleset.h"
#include "shared_data/rules/clan.h"

Session::Session(Engine& engine, Preferences& store, std::string dataFolder)
    : itsEngine(engine), store(store), dataFolder(std::move(dataFolder)) {
  now = this, ++runs;
}

// ---- The player

void Session::GotRemotePlayer(std::shared_ptr<Player> first) {
  player = std::move(first);
  loginState = LoginState::LoggedIn;
  loading.Raise(0.35f, "PMC got remote player");
}

void Session::RefreshRemotePlayer(std::shared_ptr<Player> newPlayer) {
  if (!newPlayer) return;
  SwapCardOutstanding = false;
  prevPlayer = std::exchange(player, std::move(newPlayer));
  if (playerClan && playerClan->id != player->ClanID) playerClan.reset();
  if (prevPlayer && prevPlayer->ClanID != player->ClanID) clanChanged.Raise();
  changed.Raise();
}

void Session::ReportAchievements(const std::vector<AchievementReportPayload>& achievements) {
  for (const AchievementReportPayload& achievement : achievements)
    if (achievement.NewProgress) achieved.Raise(achievement);
}

void Session::DidInMenu(TutorialAction action) {
  did.Raise(Tutorial::TutorialFirstMetagame, action);
  did.Raise(Tutorial::TutorialSecondMetagame, action);
}

// ---- Runes of the clan

void Session::TakeRuneUpgrade(const ClanMessage& message) {
  // A live notice waits for the records it speaks of.
  if (!readyForNewMessages || AwaitsRuneUpgrade(message.RuneId))
    clanSpoke.Raise(message);
  else
    runeUpgrades[message.RuneId].message = message;
}

void Session::RuneUpgradeUpdateReceived(int runeId, bool playerUpdated, bool clanUpdated) {
  const auto found = runeUpgrades.find(runeId);
  if (found == runeUpgrades.end()) {  // it was given points, and has not risen
    if (playerUpdated) runePointsDonated.Raise(runeId);
    return;
  }
  RuneUpgrade& upgrade = found->second;
  upgrade.playerUpdated |= playerUpdated, upgrade.clanUpdated |= clanUpdated;
  if (!upgrade.playerUpdated || !upgrade.clanUpdated) return;
  const ClanMessage message = std::move(upgrade.message);
  runeUpgrades.erase(found);
  runePointsDonated.Raise(runeId);
  clanSpoke.Raise(message);
}

// ---- Rules and clock

void Session::GotBattleRules(std::unique_ptr<BattleRuleset> rules) {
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
  return serverTime->then + TimeSpan::Seconds(itsEngine.clock.Real() - serverTime->at);
}

void Session::SetServerTime(DateTime time) { serverTime = ServerTime{time, itsEngine.clock.Real()}; }
