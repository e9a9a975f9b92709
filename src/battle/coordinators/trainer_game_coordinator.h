// A battle against a bot, without any server: a trainer of the player's strength, or one of the two tutorial battles.
// Both sides act through one queue, from which each turn takes its command.
#pragma once

#include "battle/coordinators/game_coordinator.h"
#include "battle/session/battle_log.h"
#include "battle/session/bots/bot.h"

namespace battle {
class TutorialBot;
}

class TrainerGameCoordinator final : public GameCoordinator {
 public:
  enum class TrainerBotAI { DefaultAI, TutorialFirstMatch, TutorialSecondMatch };

  // Call before the scene is loaded. The trainer's cards match the level of the player's.
  static void SetupTrainerFight(const PlayerProfile& player, int trainerIndex);
  static void SetupTutorialFight(const PlayerProfile& player, int tutorialIndex);
  static const std::array<PlayerProfile, 2>& PlayerProfiles();  // of the latest setup, the player first

  void KingdomsLoaded() override;
  void LeaveBattle() override;
  battle::TutorialBot* GetTutorialBot() const { return tutorialBot; }  // null outside tutorial battles
  const BattleLog& GetBattleLog() const { return battleLog; }

 private:
  void BeforeFirstFrame() override;
  void EachFrame() override;
  void OnBattleCompleted() override;
  void OnShowPlayerEmote(int playerIndex, int emoteIndex) override;
  Routine Begin();
  Routine OpenGatesAndExit();  // the exit button appears once the battle is visible
  void TellTutorial(bool won);

  TrainerBotAI botAI = TrainerBotAI::DefaultAI;
  SideBySideNetworkMessenger networkMessenger;
  MergedCommandQueue queue;
  BattleLog battleLog;
  int lastLockstepCommandSent = 0;
  IBot* bot = nullptr;  // owned by the battle
  battle::TutorialBot* tutorialBot = nullptr;
};
