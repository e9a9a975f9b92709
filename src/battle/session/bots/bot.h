// Computer opponents. A bot examines the battle after each frame and acts through a command forwarder, like a player
// does through the battle screen. Its decisions and random numbers are not part of the simulation, so the battle stays
// the same on all devices.
#pragma once

#include "battle/session/command_forwarders.h"
#include "core/random.h"
#include "lockstep/simulation/wrapped_simulation.h"

struct PlayerProfile;

namespace battle {

class IBot {
 public:
  virtual ~IBot() = default;
  virtual void Think() = 0;                                         // called after each frame
  virtual void EmoteReceived(int playerIndex, int emoteIndex) = 0;  // called for emotes of either player
};

// Lets a bot think after each frame. To use it, replace the context's simulation:
//   context.lockstepSimulation = context.Make<BotLockstepSimulation>(*context.lockstepSimulation, *bot);
class BotLockstepSimulation final : public WrappedSimulation {
 public:
  BotLockstepSimulation(ILockstepSimulation& wrapped, IBot& bot) : WrappedSimulation(wrapped), bot(bot) {}

  void SimulateOneFrame() override {
    WrappedSimulation::SimulateOneFrame();
    bot.Think();
  }

 private:
  IBot& bot;
};

// What all bots have in common.
class BotBase : public IBot {
 public:
  BotBase(GameSimulationContext& context, ICommandForwarder& commandForwarder, core::Random rng = core::Random());

  void Think() override;
  void EmoteReceived(int, int) override {}
  virtual void LoadNextEmote(int /*ndx*/, int64_t /*targetFrame*/) {}

  // The state of the battle from the bot's point of view.
  int64_t Frame() const;
  int64_t Mana() const;  // whole mana, minus pending costs
  int MyTowerCount() const { return TowerCount(pindex); }
  int EnemyTowerCount() const { return TowerCount(eindex); }
  Unit& MyCastle() const;
  int DisplayTier() const;
  const PlayerProfile& HumanPlayerProfile() const;  // the opponent
  // Where the unit will be when an action sent now is executed.
  Vector2Fixed ExtrapolateUnitPosition(const Unit& unit) const;
  int UnitInSlot(int slot) const;
  int CardInSlot(int slot) const;
  int ManaNeededForCard(int cardId) const;

 protected:
  enum class NextActionType { Warrior, Card, PauseAI, UnpauseAI };  // the last two only occur in scripts

  virtual void ThinkFrame() {}

  int Draw(int below) { return rng.Whole(0, below); }
  int Draw(int from, int below) { return rng.Whole(from, below); }

  GameSimulationContext& context;
  ICommandForwarder& commandForwarder;
  core::Random rng;
  const int pindex;
  const int eindex;
  int64_t nextActionSimulationFrame = 0;

 private:
  int TowerCount(int playerIndex) const;

  int64_t lastSimFrame = -1;
};

}  // namespace battle
