/*
 * Runs a battle between other players in a simulation of its own. Each call of RunTurn filters a
 * command, records it, hands it to the driver and runs the frames that it allows; when the battle
 * ends, the log is completed. The witness is also the context's messenger, so the state hash and
 * emotes from the simulation arrive in its overrides. The actions of seated bots leave through
 * their act function and take effect only when they come back in a command.
 */
#include "battle/session/witness.h"

#include "battle/session/bots/tolvark_bot.h"
#include "battle/session/command_forwarders.h"
#include "battle/session/extensions.h"
#include "battle/simulation/context/game_simulation_context.h"
#include "battle/simulation/context/turn_drivers.h"
#include "core/log.h"
#include "shared_data/rules/battle_ruleset.h"

namespace battle {
namespace {

class BotForwarder final : public CommandForwarder {
 public:
  BotForwarder(GameSimulationContext& context, int playerIndex, const std::function<void(const GameAction&)>& act)
      : CommandForwarder(context, playerIndex), act(act) {}

 private:
  void HandOver(const GameAction& action) override { act(action); }
  const std::function<void(const GameAction&)>& act;
};

// Limits the number of recorded events, because a player can repeat them endlessly.
template <class Event>
void AppendLimited(std::vector<Event>& events, const std::type_identity_t<Event>& event) {
  // The type is deduced from the vector alone, so that callers can pass a braced list. Events
  // after the first 1000 are dropped.
  constexpr size_t MostInBattle = 1000;
  if (events.size() < MostInBattle) events.push_back(event);
}

}  // namespace

Witness::Witness(BattleLog begun, const BattleRuleset& sharedRules)
    : record(std::move(begun)),
      rules(std::make_unique<BattleRuleset>(sharedRules)),
      context(std::make_unique<GameSimulationContext>()) {
  record.rulesetId = rules->RulesetVersion;
  // The context points to this copy of the rules. The order of the members ensures that the
  // context is destroyed before them.
  PrepareBattle(*context, record, *rules, *this, *this);
  driver = static_cast<GameSimulationManager*>(context->simulationManager);
}
Witness::~Witness() = default;

CompletionInfo Witness::Result() const { return context->GetCompletionInfo(); }

void Witness::Seat(int playerIndex, Player player) {
  // The forwarder keeps a reference to bot.act, so the player must first be moved to its lasting
  // place in the array.
  Player& bot = bots[size_t(playerIndex)] = std::move(player);
  auto* forwarder = context->Make<BotForwarder>(*context, playerIndex, bot.act);
  IBot* seated = seatedBots[size_t(playerIndex)] = context->Make<TolvarkBotImplementation>(*context, *forwarder);
  context->lockstepSimulation = context->Make<BotLockstepSimulation>(*context->lockstepSimulation, *seated);
}

void Witness::RunTurn(const ComboCommand& command) {
  if (over) return;
  // The battle starts with the first command, which leaves time to seat bots after construction.
  // Frames that need no command run before it is handed over.
  if (turn == 0) {
    context->StartGame();
    RunFrames();
  }
  const auto own = std::make_shared<ComboCommand>(command);
  DropForeignCards(*own, *context);
  // The log gets the filtered command, so it matches what was run. The first command is recorded
  // as turn 0.
  record.AddActions(turn++, own->gameActions);
  driver->OtherPlayerSentCommand(own, 0, 0);
  RunFrames();
}

void Witness::RunFrames() {
  const bool sound = Guard("a battle's witness", [&] {
    while (context->gameRunning && driver->simulationFramesCompletable() > 0)
      driver->ProcessElapsedTime(GameConstants::GameFrameTurnLength);
  });
  // A failed battle is ended as a bad state instead of waiting for more turns.
  if (!sound && context->gameRunning) context->EndGameSimulation(BattleCompletedReason::BadState);
  if (context->gameRunning) return;
  over = true;
  record.Complete(context->lockstepSimulation->SimulationFrame(), context->GetCompletionInfo());
}

void Witness::RecordEmote(int playerIndex, int emoteIndex) {
  if (over) return;
  // The event gets the number of turns run so far, for example 3 after three turns.
  AppendLimited(record.playerEmoteEvents, {turn, playerIndex, emoteIndex});
  // Bots still receive emotes when the record is full.
  for (IBot* seated : seatedBots)
    if (seated) seated->EmoteReceived(playerIndex, emoteIndex);
}

void Witness::RecordConnection(int playerIndex, bool disconnect) {
  if (!over) AppendLimited(record.playerConnectionEvents, {turn, playerIndex, disconnect});
}

void Witness::SendEmoteMessage(int, int emoteIndex) {
  for (const Player& bot : bots)
    if (bot.emote) bot.emote(emoteIndex);
}

void Witness::AskPlayersToConfirmCommand(int, const std::shared_ptr<LockstepCommand>& command) {
  // Only the hash is needed here, because the commands come from RunTurn.
  hash = command->simulationHashValue;
}

void Witness::LogError(std::string_view message) { core::LogError("witness: " + std::string(message)); }

}  // namespace battle
