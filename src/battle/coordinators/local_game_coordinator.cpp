/*
 * Runs a battle between two players at one device. StartBattle draws the seed, builds the battle
 * and connects both sides' screens to forwarders that share one command queue. Once the kingdoms
 * are loaded, KingdomsLoaded opens the gates. At the end both screens get their own verdict and a
 * reward made up here.
 */
#include "battle/coordinators/local_game_coordinator.h"

#include "app/game_ui.h"
#include "battle/session/battle_log.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/context/deck_dealer.h"
#include "battle/simulation/units/unit_factory.h"
#include "core/random.h"
#include "engine/object/scenes.h"
#include "replies/reward_payloads.h"
#include "session/session.h"

void LocalGameCoordinator::StartBattle() {
  Session::Now()->battle.kind = BattleKind::Local;
  battle::BattleLog log;
  log.gameSeed = uint32_t(Random().Bits());
  log.header.players = std::array{sides[0].profile, sides[1].profile};
  if (!BuildBattle({.ruleset = *Session::Now()->battleRuleset,
                    .log = log,
                    .networkMessenger = sideBySideNetworkManager,
                    .playerCount = 1,
                    .blue = 1}))
    return;
  GameSimulationContext& context = *Context();
  context.commandQueue = &queue;
  for (int i = 0; i < 2; ++i) {
    const Side& side = sides[size_t(i)];
    auto& forwarder = forwarders[size_t(i)].emplace(context, i, queue);
    side.screen->InitializeGameUI(forwarder, side.camera, context);
  }
  // The seed alone determines both players' cards.
  context.randomSystem.init_genrand(log.gameSeed);
  // Has to follow the seeding above: anything drawn from the generator earlier would not depend on
  // the logged seed.
  context.deckDealer->Initialize();
  context.unitFactory->Initialize();
  context.cardFactory->Initialize();
  LoadKingdoms();
}

std::vector<IGameplayUI*> LocalGameCoordinator::Screens() const {
  return {sides[0].screen.Get(), sides[1].screen.Get()};
}

void LocalGameCoordinator::KingdomsLoaded() {
  GameCoordinator::KingdomsLoaded();
  if (Context()) Start(OpenGates());
}

void LocalGameCoordinator::OnBattleCompleted() {
  GameCoordinator::OnBattleCompleted();
  for (int i = 0; i < 2; ++i) {
    // The winner's number is one above the player's index: 2 means player 1. If it matches neither
    // index, both sides are told that they did not win and get no chest or points.
    const bool won = int(Context()->winner) - 1 == i;
    PlayerBattleRewardPayload reward;
    reward.DestructionPoints = Context()->playerDestructionPoints[size_t(i)];
    if (won) {
      reward.Chest.emplace().Rarity = 2;
      reward.VictoryPoints = reward.GoldAward = 10;
    }
    sides[size_t(i)].screen->EndGame(*Context(), won, BattleSeconds(), reward);
    sides[size_t(i)].screen->OnContextRemoved();
  }
}

void LocalGameCoordinator::LeaveBattle() { engine.scenes.LoadAlone(sceneName); }
