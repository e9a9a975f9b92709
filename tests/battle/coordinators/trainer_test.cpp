/*
 * Checks a fight against a trainer in two ways: the opponent's profile is made to match the
 * player's, and the whole battle runs in an offline client with the test screen in place of the
 * real one. SetupTrainerFight leaves both profiles in static storage, so it has to run before the
 * profiles are read or the coordinator is added to a scene. The second test compares what the
 * coordinator interpolates for each frame with the raw simulation positions, and expects clearly
 * more distinct values from the former.
 */
#include "battle/coordinators/trainer_game_coordinator.h"
#include "battle/simulation/cards/card_factory.h"
#include "battle/simulation/combat/projectile.h"
#include "battle/simulation/context/unit_tracker.h"
#include "battle/simulation/units/unit.h"
#include "catalogue/cards.h"
#include "replies/player_payloads.h"
#include "tests/app/offline_client.h"
#include "tests/battle/coordinators/test_screen.h"

namespace {

TEST(TrainerBattle, IsAgainstAnEqual) {
  constexpr int Points = 700, Level = 7, CardLevel = 5;
  OfflineClient client;
  PlayerProfile player = client.Session().GetPlayerProfile();
  player.VictoryPoints = Points, player.Level = Level;
  for (auto* cards : {&player.ActiveDeck.TroopCards, &player.ActiveDeck.SpellCards})
    for (PublicCard& card : *cards) card.Level = CardLevel;
  // Each call replaces the opponent at index 1, so the profile is fetched again for every trainer.
  // With these constants the points must lie between 685 and 715, the level must be exactly 7, and
  // the cards between levels 4 and 6.
  for (const int trainer : {0, 4, 11}) {
    TrainerGameCoordinator::SetupTrainerFight(player, trainer);
    const PlayerProfile& other = TrainerGameCoordinator::PlayerProfiles()[1];
    EXPECT_NEAR(other.VictoryPoints, Points, 15) << trainer;
    EXPECT_EQ(other.Level, Level) << trainer;
    for (const auto* cards : {&other.ActiveDeck.TroopCards, &other.ActiveDeck.SpellCards})
      for (const PublicCard& card : *cards) EXPECT_NEAR(card.Level, CardLevel, 1) << trainer;
  }
}

TEST(TrainerBattle, RunsSmoothlyWithTheCardOfTheDay) {
  constexpr int Card = 14, Frames = 240;
  OfflineClient client;
  // The factory has to be replaced before the scene opens, because the static_cast to TestScreen
  // below relies on it.
  client.engine.Use<UIFactory>().gameplayUI = BuildTestScreen;
  client.Session().cardOfTheDayInfo = std::make_shared<CardOfTheDayPayload>(CardOfTheDayPayload{.CardOfTheDay = Card});
  PlayerProfile player = client.Session().GetPlayerProfile();
  player.ActiveDeck.SpellCards[0].CardId = CardId::Hydra;
  TrainerGameCoordinator::SetupTrainerFight(player, 0);
  const Ref<TrainerGameCoordinator> battle =
      client.engine.scenes.Open("Ring").Make([](Site at) { return at.AddComponent<TrainerGameCoordinator>(); });
  client.Run(6);  // until the gates are open
  battle::GameSimulationContext* context = battle->Context();
  ASSERT_TRUE(context && context->gameRunning);
  EXPECT_EQ(context->boostedCard, Card);
  auto& screen = *static_cast<TestScreen*>(IGameplayUI::Now());
  // The screen belongs to player 0, so an emote of player 1 is recorded as "their".
  context->ShowPlayerEmote(1, 3);
  EXPECT_EQ(screen.emotes, "their3 ");

  // At 30 frames a second units move and turn in each, and shots fly, though the battle has only 20 steps a second.
  screen.forwarder->PlayerActionSpawnUnit(0);
  context->cardFactory->GetCardStat(0, CardId::Hydra).Play(*context, context->blueForeTowerUnit->Position);
  client.Run(2);
  // Sets count distinct values, so a frame that repeats an earlier place adds nothing. Summing
  // over the units lets a single moving one change the value.
  std::set<float> places, turns, shots;
  std::set<int64_t> placesSimulated, turnsSimulated, shotsSimulated;
  for (int frame = 0; frame < Frames; ++frame) {
    client.engine.Frame(1.0 / 30);
    float place = 0, turn = 0;
    int64_t placeSimulated = 0, turnSimulated = 0;
    for (const battle::Unit* unit : context->unitTracker->activePlayerUnits[0]) {
      place += battle->GetInterpolatedUnitPosition(*unit).z, turn += battle->GetInterpolatedUnitRotation(*unit);
      placeSimulated += unit->Position.Y, turnSimulated += unit->Rotation;
    }
    places.insert(place), turns.insert(turn);
    placesSimulated.insert(placeSimulated), turnsSimulated.insert(turnSimulated);
    context->lockstepSimulation->Process([&](ILockstepSimulant* one) {
      const auto* shot = dynamic_cast<const battle::Projectile*>(one);
      if (!shot || !shot->Alive) return;
      shots.insert(battle->GetInterpolatedProjectilePosition(*shot).z), shotsSimulated.insert(shot->Position.Y);
    });
  }
  // The 240 frames last 8 seconds, or 160 steps. Without interpolation both sets would be about
  // the same size; with 150 simulated places, more than 200 shown ones are needed.
  EXPECT_GT(places.size(), 4 * placesSimulated.size() / 3);
  EXPECT_GT(turns.size(), 4 * turnsSimulated.size() / 3);
  EXPECT_GT(shots.size(), 3 * shotsSimulated.size() / 2);
}

}  // namespace
