// The regular opponent. It chooses a slot, waits for the mana, acts, and pauses briefly. Its tier makes it faster and
// more precise. Against players with few victories it waits longer and holds back its titans; a player who has never
// won may make the first move.
#pragma once

#include <array>
#include <vector>

#include "battle/session/bots/bot.h"
#include "battle/session/bots/bot_emotes.h"
#include "battle/simulation/context/game_constants.h"

struct CardRule;

namespace battle {

class TolvarkBotImplementation : public BotBase {
 public:
  static constexpr int millisecondWaitAfterSpawningUnit = 200;
  static constexpr int millisecondWaitAfterCastingSpell = 1000;
  static constexpr int64_t castleLossThreshhold = 50;  // per mille of its life
  static constexpr int64_t gameStartEventDelay = 500;  // milliseconds

  struct SpellTarget {
    Unit* targetUnit = nullptr;  // null: nothing found
    Vector2Fixed position;
  };

  TolvarkBotImplementation(GameSimulationContext& context, ICommandForwarder& commandForwarder,
                           core::Random rng = core::Random());

  void EmoteReceived(int playerIndex, int emoteIndex) override;
  void LoadNextEmote(int ndx, int64_t targetFrame) override;

  // Where a card would do good, by its style.
  SpellTarget FindTarget(const CardRule& card);
  SpellTarget FindUnitToHeal();
  SpellTarget FindUnitToSupercharge();
  SpellTarget FindBuildingToSupercharge();
  SpellTarget FindBuildingSafeArea();
  SpellTarget FindBuildingAttackArea();
  SpellTarget FindBuildingDefenseArea();
  SpellTarget FindTitanSpawnArea();
  SpellTarget FindGoodTargetToHurt(const CardRule& card);

 protected:
  void ThinkFrame() override;
  bool ShunsTitan(int titansOnField);  // the weaker the opponent, the fewer titans
  int handicap = 0;                    // 0 to 5

 private:
  void PickNextAction();  // draws up to six times until a card is accepted
  bool AcceptCard(int cardId);
  void PassOverTitans();  // among the troops, once the field holds as many as the rules allow a bot
  void CheckBuildingState();
  void WaitForNewcomer();
  bool PlayCard();  // false: it has no target
  const std::vector<Unit*>& Units(int playerIndex) const;
  int LivingTitans(int playerIndex) const;
  int64_t Forward() const { return pindex == 1 ? -1 : 1; }  // along y, to the enemy
  int SpawnX();
  template <class Wanted>
  SpellTarget PickOf(int playerIndex, const Wanted& wanted);  // any living unit that is wanted
  template <class Wanted>
  SpellTarget PickOwnTroop(const Wanted& wanted);  // titans first

  NextActionType nextActionType = {};
  int nextActionCardId = 0;
  int nextActionIndex = -1;  // a slot; -1: nothing chosen
  int64_t nextActionManaNeeded = 0;
  int millisecondExtraWaitRange = 0;
  int millisecondHandicapWait = 0;
  std::vector<Unit*> Candidates;  // of a search; kept to save allocations

  BotEmoteAI emoteAI;
  int64_t nextEmoteSimulationFrame = 0;
  int loadedEmoteIndex = -1;
  std::array<bool, 4> towerLossSeen{};  // own fore and back tower, the enemy's
  bool gameStartEmoteTrigger = false;
  bool gameOverImminent = false;
  bool waitsForNewcomer = false;
  int64_t newcomersMana = 0;  // as last seen
};

}  // namespace battle
