/*
 * Runs a battle against a bot on the device itself. A setup method prepares both profiles and the
 * kind of bot before the scene is loaded; Begin then builds the battle from them, with a forwarder
 * for the player and one for the bot. EachFrame takes one merged command per turn from their
 * common queue, logs it and hands it to the simulation. When the battle ends, the result goes to
 * the log, the screens and, after a tutorial battle, the tutorial guide.
 */
#include "battle/coordinators/trainer_game_coordinator.h"

#include <algorithm>

#include "app/game_ui.h"
#include "battle/session/bots/tolvark_bot.h"
#include "battle/session/bots/tutorial_bot.h"
#include "catalogue/cards.h"
#include "core/random.h"
#include "replies/player_payloads.h"
#include "replies/reward_payloads.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "webapi/answers.h"
#include "webapi/tutorial_requests.h"

namespace {

// Levels count from 0, so the highest is one below MaxCardLevel.
int KnownLevel(int level) { return std::clamp(level, 0, SharedConstants::MaxCardLevel - 1); }

// Each card gets the level of the player's card in the same slot, or one more or less.
void MatchLevels(std::vector<PublicCard>& cards, const std::vector<PublicCard>& playerCards, core::Random& random) {
  // A player's card of level 5 gives 4, 5 or 6; at level 0 the clamp turns -1 into 0. If the decks
  // differ in length, the surplus cards keep their levels.
  for (size_t i = 0; i < std::min(cards.size(), playerCards.size()); ++i)
    cards[i].Level = KnownLevel(playerCards[i].Level + random.Whole(0, 2) - 1);
}

// Ensures that the deck contains the card that the lesson is about, even if the player has removed it.
void TakeAlong(int cardId, std::vector<PublicCard>& cards) {
  // An empty deck stays empty; cards.back() below needs at least one card.
  if (cards.empty() || FindBy(cards, &PublicCard::CardId, cardId)) return;
  // Card 0 marks a free slot. If there is none, the last card gives way. The new card has default
  // values except for its id.
  PublicCard* const free = FindBy(cards, &PublicCard::CardId, 0);
  (free ? *free : cards.back()) = {.CardId = cardId};
}

// Chosen before the battle's scene is loaded.
struct Fight {
  std::array<PlayerProfile, 2> players;  // the player first
  TrainerGameCoordinator::TrainerBotAI ai = {};
};
struct NextFight final : Room {
  explicit NextFight(Engine&) {}
  Fight fight;
};
Fight& Chosen() { return Session::Now()->TheEngine().Use<NextFight>().fight; }

// No server is involved, so the device itself counts points and victories. They decide who the next trainer is, and how
// boldly it plays.
int CountBattle(WinningPlayer winner) {
  constexpr int ForVictory = 30, ForDefeat = -20;
  const bool won = winner == WinningPlayer::Player0;
  // A victory brings 30 points and a defeat costs 20, except in tier 0, where it costs nothing. A
  // draw leaves the points as they are.
  const int points = won                                                                  ? ForVictory
                     : winner == WinningPlayer::Player1 && Mine().PlayerProgress.Tier > 0 ? ForDefeat
                                                                                          : 0;
  ChangesPlayer([=](Player& player, const MetaRuleset& rules) {
    player.Stats.Wins += won;
    player.AddVictoryPoints(rules, points);
  })();
  return points;
}

}  // namespace

void TrainerGameCoordinator::SetupTrainerFight(const PlayerProfile& player, int trainerIndex) {
  const MetaRuleset& rules = Rules();
  core::Random random;
  // Both are copies, since levels, clan and points are changed below. The index must be valid for
  // TrainerProfiles; it is not checked here.
  PlayerProfile human = player, trainer = rules.TrainerProfiles[size_t(trainerIndex)];
  if (const auto& clan = Session::Now()->playerClan)
    human.ClanIcon = clan->Icon, human.ClanBorder = clan->Border, human.ClanBackground = clan->Background;
  // Must come before MatchLevels, which derives the trainer's levels from these.
  for (std::vector<PublicCard>* cards : {&human.ActiveDeck.SpellCards, &human.ActiveDeck.TroopCards})
    for (PublicCard& card : *cards) card.Level = KnownLevel(card.Level);  // the profile may come from a newer client
  MatchLevels(trainer.ActiveDeck.SpellCards, human.ActiveDeck.SpellCards, random);
  MatchLevels(trainer.ActiveDeck.TroopCards, human.ActiveDeck.TroopCards, random);
  // With 100 points the player meets a trainer of 85 to 114. With fewer than 15 the sum can be
  // negative, hence the lower limit. The tier is then worked out from the result, so that the two
  // agree.
  trainer.VictoryPoints = std::max(0, human.VictoryPoints + random.Whole(-15, 14));
  trainer.Tier = PlayerProgress::CalculateTier(rules, trainer.VictoryPoints, trainer.Tier);
  trainer.Level = human.Level = std::clamp(human.Level, 0, SharedConstants::MaxPlayerLevel - 1);
  Chosen() = {{std::move(human), std::move(trainer)}, TrainerBotAI::DefaultAI};
}

void TrainerGameCoordinator::SetupTutorialFight(const PlayerProfile& player, int tutorialIndex) {
  PlayerProfile pupil = player;
  TakeAlong(tutorialIndex == 0 ? CardId::Fireball : CardId::OrcThrasher, pupil.ActiveDeck.SpellCards);
  // The opponent's profile is used as the rules give it: in a tutorial battle nothing is adapted
  // to the player's levels.
  Chosen() = {{std::move(pupil), Rules().TutorialProfiles[size_t(tutorialIndex)]},
              tutorialIndex == 0 ? TrainerBotAI::TutorialFirstMatch : TrainerBotAI::TutorialSecondMatch};
}

const std::array<PlayerProfile, 2>& TrainerGameCoordinator::PlayerProfiles() { return Chosen().players; }

// ---- The battle

void TrainerGameCoordinator::BeforeFirstFrame() { Start(Begin()); }

Routine TrainerGameCoordinator::Begin() {
  botAI = Chosen().ai;
  co_await NextFrame();
  const Session& session = *Session::Now();
  const auto& cardOfTheDay = session.cardOfTheDayInfo;
  battleLog.gameSeed = uint32_t(core::Random().Bits());
  battleLog.rulesetId = session.battleRuleset->RulesetVersion;
  battleLog.header.matchBracket = "trainer";
  battleLog.header.boostedCard = cardOfTheDay ? cardOfTheDay->CardOfTheDay : 0;
  battleLog.header.players = PlayerProfiles();
  if (!BuildBattle({.ruleset = *session.battleRuleset, .log = battleLog, .networkMessenger = networkMessenger}))
    co_return;
  GameSimulationContext& context = *gameSimulationContext;
  context.commandQueue = &queue;
  // The context owns what it makes, so the forwarders and the bot last as long as the battle and
  // are held here by plain pointers.
  auto* forwarder = context.Make<LocalCommandForwarder>(context, 0, queue);
  auto* botForwarder = context.Make<LocalCommandForwarder>(context, 1, queue);
  if (botAI == TrainerBotAI::DefaultAI)
    bot = context.Make<TolvarkBotImplementation>(context, *botForwarder);
  else
    bot = tutorialBot =
        context.Make<TutorialBot>(context, *botForwarder, botAI == TrainerBotAI::TutorialFirstMatch ? 0 : 1);
  // The new simulation is built around the present one and then takes its place in the context, so
  // the bot must exist by now.
  context.lockstepSimulation = context.Make<BotLockstepSimulation>(*context.lockstepSimulation, *bot);
  ShowBattle(*forwarder, 0);
  LoadKingdoms();
}

void TrainerGameCoordinator::KingdomsLoaded() {
  GameCoordinator::KingdomsLoaded();
  // Tutorial battles start at once, with the gates removed instead of opened and without the
  // trainer controls.
  if (botAI != TrainerBotAI::DefaultAI) {
    Tell(&IGameplayUI::RemoveGameGates);
    return StartBattle();
  }
  Start(OpenGatesAndExit());
}

Routine TrainerGameCoordinator::OpenGatesAndExit() {
  co_await OpenGates();
  // The battle may have gone while the gates were opening.
  if (gameSimulationContext) Tell(&IGameplayUI::ShowTrainerControls, true);
}

void TrainerGameCoordinator::EachFrame() {
  GameCoordinator::EachFrame();
  if (!gameSimulationContext) return;
  ISimulationManager& driver = *gameSimulationContext->simulationManager;
  // One command per turn: the counter moves past the turn just served, and later frames return
  // here until the simulation reaches the next one.
  if (lastLockstepCommandSent != driver.LockStepTurnID) return;
  ++lastLockstepCommandSent;
  const std::shared_ptr<ComboCommand> command = queue.TakeCommand();
  battleLog.AddActions(driver.LockStepTurnID, command->gameActions);
  driver.OtherPlayerSentCommand(command, 0, 0);
}

void TrainerGameCoordinator::OnShowPlayerEmote(int playerIndex, int emoteIndex) {
  // The bot hears of emotes from both sides, but the screen is told here only of the opponent's;
  // false means that the emote is not the viewer's own.
  bot->EmoteReceived(playerIndex, emoteIndex);
  if (playerIndex != 0) Tell(&IGameplayUI::ShowEmote, false, emoteIndex);
}

// ---- The end

void TrainerGameCoordinator::OnBattleCompleted() {
  GameCoordinator::OnBattleCompleted();
  GameSimulationContext& context = *gameSimulationContext;
  const bool won = context.winner == WinningPlayer::Player0;
  battleLog.Complete(context.lockstepSimulation->SimulationFrame(), context.GetCompletionInfo());
  PlayerBattleRewardPayload reward;
  reward.DestructionPoints = context.playerDestructionPoints[0];
  // Points are counted on the device only for trainer battles in offline mode. Otherwise the
  // reward keeps its default victory points.
  if (botAI == TrainerBotAI::DefaultAI && Session::Now()->offlineMode)
    reward.VictoryPoints = CountBattle(context.winner);
  Tell(&IGameplayUI::EndGame, context, won, BattleSeconds(), reward);
  TellTutorial(won);
}

void TrainerGameCoordinator::TellTutorial(bool won) {
  if (botAI == TrainerBotAI::DefaultAI) return;
  const bool first = botAI == TrainerBotAI::TutorialFirstMatch;
  TutorialGuide& guide = Session::Now()->guide;
  // Losing the first match changes nothing. Losing the second sets the flag, and |= keeps it set
  // if it already was.
  if (!won) return void(guide.lostSecondMatch |= !first);
  const Tutorial next = first ? Tutorial::TutorialFirstMetagame : Tutorial::TutorialSecondMetagame;
  UpdateTutorialWebRequest::Send(next, 0);
  guide.active = next;
}

void TrainerGameCoordinator::LeaveBattle() {
  Tell(&IGameplayUI::ShowTrainerControls, false);
  GameCoordinator::LeaveBattle();
}
