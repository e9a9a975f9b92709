/*
 * Sends changes to cards and decks and applies the results to the player's record. A change can be
 * settled in up to three ways: by the server's reply, by `offline`, which computes it on this
 * device, or by `recover`, which compares an older record with a newer one to see whether it took
 * place. Upgrades and crafting lead all three into TakeUpgrade or TakeCrafting, so the session and
 * the asker are told in the same way. The simpler changes only replace the record.
 */
#include "webapi/card_requests.h"

#include "core/random.h"
#include "replies/player_payloads.h"
#include "webapi/answers.h"

namespace {

// The experience gained by an upgrade, even if it has led to a new level.
int ExperienceEarned(const Player& before, const UpgradeCardPayload& upgrade) {
  const int level = before.PlayerProgress.Level;
  const MetaRuleset* rules = MetaRules();
  // Experience starts again at a new level, so the difference can be negative. Going from 90 to 15
  // gives -75; if the old level's entry in ProgressionRules is 100, adding it gives the 25 that
  // were earned.
  int earned = upgrade.Player->PlayerProgress.Experience - before.PlayerProgress.Experience;
  // The old level is used as an index, so it is checked against both ends of the list. Without
  // rules the plain difference is returned.
  if (upgrade.PlayerLeveledUp && rules && level >= 0 && size_t(level) < rules->ProgressionRules.size())
    earned += rules->ProgressionRules[size_t(level)];
  return earned;
}

bool TakeUpgrade(const UpgradeCardPayload& upgrade, const Asker& asker) {
  Session& session = TheSession();
  // Cleared before any check, so that a refused upgrade also ends the waiting.
  session.cardLevelUpPending = false;
  // This pointer keeps the old record alive after TakePlayer has replaced it; ExperienceEarned
  // needs both.
  const std::shared_ptr<Player> before = session.player;
  if (!upgrade.Succeeded || !before || !upgrade.Player || !upgrade.Player->PlayerProgress.Given()) return Refuse(asker);
  TakePlayer(upgrade.Player);
  session.ReportAchievements(upgrade.achievementPayloads);
  session.cardUpgraded.Raise(ExperienceEarned(*before, upgrade));
  return true;
}

bool TakeCrafting(const CraftingPayload& crafting, const Got<CraftingPayload>& got, const Asker& asker) {
  if (!crafting.Succeeded) return Refuse(asker, crafting.ErrorMessage);
  // The record is taken before the caller is told, so `got` normally finds the new cards and dust
  // in the session.
  TakePlayer(crafting.Player);
  if (got) got(crafting);
  return true;
}

}  // namespace

void LevelUpCardWebRequest::Send(int cardId, bool spendGems, Asker asker) {
  // Set before sending, as the answer clears it. TakeUpgrade does so for every outcome it handles,
  // and `unanswered` does when no reply arrives.
  TheSession().cardLevelUpPending = true;
  const auto onThisDevice = [=] {
    const Session& session = TheSession();
    // LevelUpCard works on a temporary copy, so a refused upgrade leaves the current record
    // untouched.
    return TakeUpgrade(Player(*session.player).LevelUpCard(*session.metaRuleset, cardId, spendGems), asker);
  };
  const auto upgraded = [=](const Player& before, const std::shared_ptr<Player>& now) {
    const Card *was = before.GetCardById(cardId), *is = std::as_const(*now).GetCardById(cardId);
    // Only a higher card level proves the upgrade. A card missing from either record, or one still
    // at its old level, gives false.
    if (!was || !is || is->Level <= was->Level) return false;
    UpgradeCardPayload upgrade;
    upgrade.Succeeded = true, upgrade.Player = now;
    upgrade.PlayerLeveledUp = now->PlayerProgress.Level > before.PlayerProgress.Level;
    return TakeUpgrade(upgrade, asker);
  };
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/levelupcard/{1}/{2}", cardId, spendGems),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [asker](const HttpReply& r) { return TakeUpgrade(ReadGoodPayload<UpgradeCardPayload>(r), asker); },
       .unanswered = InThisSession([](Session& session) { session.cardLevelUpPending = false; }),
       .offline = onThisDevice,
       .recover = upgraded,
       .asker = asker,
       .priced = true});
}

void AttemptCraftWebRequest::Send(int cardId, CraftingType type, int quantity, Got<CraftingPayload> got, Asker asker) {
  const auto onThisDevice = [=] {
    const Session& session = TheSession();
    // Craft changes this copy in place. It is then attached to the result as the new record, just
    // as a server's reply would bring it.
    const auto after = std::make_shared<Player>(*session.player);
    core::Random random;
    CraftingPayload crafting = Craft(*after, *session.metaRuleset, type, cardId, quantity, random);
    crafting.Player = after;
    return TakeCrafting(crafting, got, asker);
  };
  const auto crafted = [=](const Player& before, const std::shared_ptr<Player>& now) {
    const MetaCardRule* rule = Rules().GetCardRule(cardId);
    if (!rule) return false;
    const int dust = now->PlayerProgress.CraftingDust - before.PlayerProgress.CraftingDust;
    // The ingredients tell, since more copies of the card may also be donations.
    const auto universal = [rule](const Player& player) {
      const Card* card = player.GetUniversalCardProgress(rule->Rarity);
      // No card entry counts as 0, so using up the last universal cards still shows as a decrease.
      return card ? card->Quantity : 0;
    };
    const bool salvages = type == CraftingType::Salvage;
    // Each type leaves its own trace: salvaging raises the dust, crafting with dust lowers it, and
    // any other type uses up universal cards. Dust going from 100 to 60 gives -40, which confirms
    // a craft with dust but not a salvage.
    if (!(salvages ? dust > 0 : type == CraftingType::Dust ? dust < 0 : universal(*now) < universal(before)))
      return false;
    CraftingPayload crafting;
    crafting.Succeeded = true, crafting.Player = now, crafting.CraftType = type;
    if (salvages)
      crafting.DustGained = dust;
    else
      crafting.cardAward = {cardId, rule->Rarity, quantity, false};
    return TakeCrafting(crafting, got, asker);
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/performcrafting"),
                             .method = HttpMethod::Post,
                             .form = {{"craftingType", std::to_string(int(type))},
                                      {"cardId", std::to_string(cardId)},
                                      {"quantity", std::to_string(quantity)}},
                             .answered =
                                 [=](const HttpReply& reply) {
                                   // The payload is read before the status is considered, because
                                   // an error reply may hold the reason in ErrorMessage. The next
                                   // line then makes sure that such a reply never counts as a
                                   // success.
                                   CraftingPayload crafting = ReadPayload<CraftingPayload>(reply);
                                   crafting.Succeeded &= reply.Good();
                                   return TakeCrafting(crafting, got, asker);
                                 },
                             .offline = onThisDevice,
                             .recover = crafted,
                             .asker = asker,
                             .priced = true});
}

void SwapCardWebRequest::Send(int deckIndex, CardType cardType, int newCardId, int index, Asker asker) {
  // Read when the request is made, so the choice of error behaviour below does not depend on how
  // the tutorial goes on.
  const bool inTutorial = TheSession().guide.active != Tutorial::None;
  const auto swap = [=](Player& player, const MetaRuleset&) {
    // The index is used directly, so it must be that of an existing deck.
    Deck& deck = player.Decks[size_t(deckIndex)];
    cardType == CardType::Troop ? deck.SwapTroop(newCardId, index) : deck.SwapCardForCard(newCardId, index);
  };
  const auto swapped = [](const Player& before, const std::shared_ptr<Player>& now) {
    // Comparing the decks as JSON covers every deck at once, so a difference in any of them counts
    // as the swap.
    return WriteJson(now->Decks) != WriteJson(before.Decks);
  };
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/swapcard/{1}/{2}/{3}/{4}", deckIndex, int(cardType), newCardId, index),
       .errorBehavior =
           inTutorial ? WebRequestErrorHandling::TimeoutRetryErrorRestart : WebRequestErrorHandling::FireAndForget,
       .answered = TakesPlayer(),
       .unanswered = InThisSession([](Session& s) { s.RefreshRemotePlayer(s.player); }),  // redraws the current deck
       .offline = ChangesPlayer(swap),
       .recover = swapped,
       .asker = std::move(asker)});
}

void SwitchDeckWebRequest::Send(int newDeckIndex, Asker asker) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/switchdeck/{1}", newDeckIndex),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = TakesPlayer(),
       .offline = ChangesPlayer([=](Player& player, const MetaRuleset&) { player.SwitchDeck(newDeckIndex); }),
       .asker = std::move(asker)});
}

void CopyDeckWebRequest::Send(int newDeckIndex, const std::vector<int>& spells, const std::vector<int>& troops,
                              Asker asker) {
  const auto copy = [=](Player& player, const MetaRuleset& rules) {
    // CopyDeck takes the troops before the spells, the reverse of Send. Both are lists of int, so
    // the compiler would not notice a mix-up.
    player.CopyDeck(rules, newDeckIndex, troops, spells);
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/copydeck/{1}", newDeckIndex),
                             .form = {{"spells", WriteJson(spells)}, {"troops", WriteJson(troops)}},
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer(),
                             .offline = ChangesPlayer(copy),
                             .asker = std::move(asker)});
}

void ApplyDraftChoices::Send(const std::vector<std::vector<int>>& choiceIndexes, Asker asker) {
  const auto applied = [](const Player& before, const std::shared_ptr<Player>& now) {
    // Applied choices use up pending drafts: going from 2 to 1 confirms them, while an equal
    // number does not.
    return now->PendingDraftRewards.size() < before.PendingDraftRewards.size();
  };
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/draftselection"),
       .form = {{"draftChoices", WriteJson(choiceIndexes)}},
       .errorBehavior = WebRequestErrorHandling::ErrorRestart,
       .answered = [](const HttpReply& reply) { TakePlayer(ReadPayload<APIPlayerPayload>(reply).Player); },
       .recover = applied,
       .asker = std::move(asker)});
}

void SetKingdomWebRequest::Send(int kingdomId, Asker asker) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/setkingdom/{1}", kingdomId),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = TakesPlayer(),
       .offline = ChangesPlayer([=](Player& player, const MetaRuleset&) { player.SetKingdom(KingdomId(kingdomId)); }),
       .asker = std::move(asker)});
}
