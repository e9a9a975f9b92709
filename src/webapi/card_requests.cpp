#include "webapi/card_requests.h"

#include "replies/player_payloads.h"
#include "webapi/answers.h"

namespace {

// The experience that an upgrade brought: what was missing to the next level, if it was reached, and what lies beyond.
int ExperienceEarned(const Player& before, const UpgradeCardPayload& upgrade) {
  const int level = before.PlayerProgress.Level;
  const MetaRuleset* rules = MetaRules();
  int earned = upgrade.Player->PlayerProgress.Experience - before.PlayerProgress.Experience;
  if (upgrade.PlayerLeveledUp && rules && level >= 0 && size_t(level) < rules->ProgressionRules.size())
    earned += rules->ProgressionRules[size_t(level)];
  return earned;
}

}  // namespace

void TakeUpgrade(const UpgradeCardPayload& upgrade) {
  Session& session = TheSession();
  session.cardLevelUpPending = false;
  const std::shared_ptr<Player> before = session.player;
  if (!upgrade.Succeeded || !before || !upgrade.Player || !upgrade.Player->PlayerProgress.Given()) return;
  TakePlayer(upgrade.Player);
  session.ReportAchievements(upgrade.achievementPayloads);
  session.cardUpgraded.Raise(ExperienceEarned(*before, upgrade));
  if (upgrade.PlayerLeveledUp) session.levelUpPending = true;
}

void LevelUpCardWebRequest::Send(int cardId, bool spendGems) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/levelupcard/{1}/{2}", cardId, spendGems),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [](const HttpReply& r) { TakeUpgrade(ReadGoodPayload<UpgradeCardPayload>(r)); },
       .unanswered = InThisSession([](Session& session) { session.cardLevelUpPending = false; })});
}

void AttemptCraftWebRequest::Send(int cardId, CraftingType type, int quantity,
                                  std::function<void(const CraftingPayload*)> answered) {
  const auto got = [answered](const HttpReply& reply) {
    const auto crafting = ReadPayload<CraftingPayload>(reply);
    const bool good = reply.Good() && crafting.Succeeded;
    if (good) TakePlayer(crafting.Player);
    answered(good ? &crafting : nullptr);
    if (!good && !crafting.ErrorMessage.empty()) ShowRefusal(Localised(crafting.ErrorMessage), "GenericProblemHeader");
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/performcrafting"),
                             .method = HttpMethod::Post,
                             .form = {{"craftingType", std::to_string(int(type))},
                                      {"cardId", std::to_string(cardId)},
                                      {"quantity", std::to_string(quantity)}},
                             .answered = got,
                             .unanswered = [answered] { answered(nullptr); }});
}

void SwapCardWebRequest::Send(int deckIndex, CardType cardType, int newCardId, int index) {
  const bool inTutorial = TheSession().guide.active != Tutorial::None;
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/swapcard/{1}/{2}/{3}/{4}", deckIndex, int(cardType), newCardId, index),
       .errorBehavior =
           inTutorial ? WebRequestErrorHandling::TimeoutRetryErrorRestart : WebRequestErrorHandling::FireAndForget,
       .answered = TakesPlayer([] { TheSession().DidInMenu(TutorialAction::CardSwapped); }),
       .unanswered = InThisSession([](Session& s) { s.RefreshRemotePlayer(s.player); })});  // the deck as it still is
}

void SwitchDeckWebRequest::Send(int newDeckIndex) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/switchdeck/{1}", newDeckIndex),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer()});
}

void CopyDeckWebRequest::Send(int newDeckIndex, const std::vector<int>& spells, const std::vector<int>& troops) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/copydeck/{1}", newDeckIndex),
                             .form = {{"spells", WriteJson(spells)}, {"troops", WriteJson(troops)}},
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer()});
}

void ApplyDraftChoices::Send(const std::vector<std::vector<int>>& choiceIndexes) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/draftselection"),
       .form = {{"draftChoices", WriteJson(choiceIndexes)}},
       .errorBehavior = WebRequestErrorHandling::ErrorRestart,
       .answered = [](const HttpReply& reply) { TakePlayer(ReadPayload<APIPlayerPayload>(reply).Player); }});
}

void SetKingdomWebRequest::Send(int kingdomId) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/setkingdom/{1}", kingdomId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer()});
}
