// The regular opponent. It chooses a slot, waits until it has enough mana, acts, and pauses briefly. In higher tiers it
// is faster and more precise. Against players with few victories, it waits longer and holds back its titans; a player
// who has never won can make the first move.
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
  static constexpr int64_t castleLossThreshhold = 50;  // in thousandths of its health
  static constexpr int64_t gameStartEventDelay = 500;  // in milliseconds

  struct SpellTarget {
    Unit* targetUnit = nullptr;  // null if there is no target
    Vector2Fixed position;
  };

  TolvarkBotImplementation(GameSimulationContext& context, ICommandForwarder& commandForwarder,
                           core::Random rng = core::Random());

  void EmoteReceived(int playerIndex, int emoteIndex) override;
  void LoadNextEmote(int ndx, int64_t targetFrame) override;

  // Finds a useful target for a card, depending on its style.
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
  bool HoldsBackTitan(int titansOnField);  // the weaker the opponent, the fewer titans it sends
  int handicap = 0;                        // from 0 to 5

 private:
  void PickNextAction();  // tries up to six random cards until one is acceptable
  bool AcceptCard(int cardId);
  void PassOverTitans();  // chooses another troop if the field already has the maximum number of bot titans
  void CheckBuildingState();
  void WaitForNewcomer();
  bool PlayCard();  // returns false if the card has no target
  const std::vector<Unit*>& Units(int playerIndex) const;
  int LivingTitans(int playerIndex) const;
  int64_t Forward() const { return pindex == 1 ? -1 : 1; }  // direction towards the enemy along y
  int SpawnX();
  template <class Wanted>
  SpellTarget PickOf(int playerIndex, const Wanted& wanted);  // a random living unit that matches
  template <class Wanted>
  SpellTarget PickOwnTroop(const Wanted& wanted);  // prefers titans

  NextActionType nextActionType = {};
  int nextActionCardId = 0;
  int nextActionIndex = -1;  // the chosen slot, or -1
  int64_t nextActionManaNeeded = 0;
  int millisecondExtraWaitRange = 0;
  int millisecondHandicapWait = 0;
  std::vector<Unit*> Candidates;  // of the current search; a member to avoid allocations

  BotEmoteAI emoteAI;
  int64_t nextEmoteSimulationFrame = 0;
  int loadedEmoteIndex = -1;
  std::array<bool, 4> towerLossSeen{};  // own front and back tower, then the enemy's
  bool gameStartEmoteTrigger = false;
  bool gameOverImminent = false;
  bool waitsForNewcomer = false;
  int64_t newcomersMana = 0;  // the opponent's mana at the last check
};

}  // namespace battle
