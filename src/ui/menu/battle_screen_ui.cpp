#include "ui/menu/battle_screen_ui.h"

#include <algorithm>

#include "app/game_master.h"
#include "app/player_model_coordinator.h"
#include "core/texts.h"
#include "engine/time/routine.h"
#include "ui/kit/notices.h"

void BattleScreenUI::Initialize() {
  RefreshUI();
  if (IVictoryReward* won = IVictoryReward::Now(); won && won->visible) won->AnimateRewards(*this);
}

void BattleScreenUI::RefreshUI() {
  const Player& player = *PlayerModelCoordinator::Now()->player;
  std::vector<int> awarded;
  for (const KingdomId kingdom : player.PlayerProgress.AwardedKingdoms) awarded.push_back(int(kingdom));
  table->Show(int(player.CurrentKingdom), awarded);
  static constexpr const char* names[] = {"AncientRuins", "Desert", "Necropolis", "Woodlands", "Volcano"};
  const size_t kingdom = size_t(std::clamp(int(player.CurrentKingdom), 0, int(std::size(names)) - 1));
  kingdomName->SetText(Localised(std::string(names[kingdom]) + "_Name"));
}

void BattleScreenUI::SetTableShown(bool shown) {
  table->object.SetActive(shown);
  if (shown) table->Light();
}

void BattleScreenUI::ChangeKingdom(bool changeForward) {
  PlayerModelCoordinator& session = *PlayerModelCoordinator::Now();
  const auto& awarded = session.player->PlayerProgress.AwardedKingdoms;
  const int count = int(awarded.size());
  if (count < 2) return kit::Say(engine, Localised("UnlockMoreKingdomsWarning"));
  const auto now = std::ranges::find(awarded, session.player->CurrentKingdom);
  const int at = now == awarded.end() ? 0 : int(now - awarded.begin());
  session.SetPlayerKingdom(int(awarded[size_t((at + (changeForward ? 1 : count - 1)) % count)]));
}

void BattleScreenUI::TryStartBattle() {
  const GameMaster& root = *GameMaster::Now();
  if (!IBattleSetup::Now()) return kit::Say(engine, Localised("ComingSoon"));
  if (!root.loadInProgress && root.ReadyToJoinBattle()) Start(DoStartBattle());
}

Routine BattleScreenUI::DoStartBattle() {
  if (IBattleTransitionUI* swords = IBattleTransitionUI::Now())
    co_await RealSeconds(swords->TransitionToLoading(battleButton->rect.ScreenPosition(), false));
  GameMaster::Now()->inFriendlyBattle = false;
  GameMaster::Now()->LoadBattleRelayScene(false, nullptr);
}
