#include "ui/rewards/chests/chest_popup_ui.h"

#include "app/parts/animated.h"
#include "app/parts/scroll_locks.h"
#include "app/sprite_manager.h"
#include "core/log.h"
#include "session/session.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/kit/popup.h"

using kit::Currency;

namespace {

// How the card stood before it came; the record has it already.
kit::Reward RewardOf(const CardRewardObject& won, const Player& player) {
  kit::Reward reward{.card = &SpriteManager::CardOf(won.CardId), .amount = won.Quantity};
  reward.before = SpriteManager::StateOf(player, won.CardId);
  reward.before.copies = std::max(reward.before.copies - won.Quantity, 0);
  reward.before.isNew = won.NewCard;
  return reward;
}

std::vector<kit::Reward> RewardsOf(const std::vector<CardRewardObject>& cards, const Player& player) {
  std::vector<kit::Reward> rewards;
  for (const CardRewardObject& card : cards) rewards.push_back(RewardOf(card, player));
  return rewards;
}

std::vector<kit::Reward> RewardsOf(const ChestReward& chest, const Player& player) {
  std::vector<kit::Reward> rewards;
  for (const auto& [currency, amount] :
       {std::pair{Currency::Gold, chest.Gold}, {Currency::Gems, chest.Gems}, {Currency::Dust, chest.Dust}})
    if (amount > 0) rewards.push_back({.currency = currency, .amount = amount});
  for (kit::Reward& card : RewardsOf(chest.CardRewards, player)) rewards.push_back(std::move(card));
  return rewards;
}

}  // namespace

void ChestPopupUI::WhenCreated() {
  Session& session = *Session::Now();
  Listen(session.opensChest, &ChestPopupUI::Initialize);
  Listen(session.chestOpened, [this](const OpenedChest* chest) { chest ? ReceiveChestReward(*chest) : CloseUI(); });
}
void ChestPopupUI::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, ScrollLock::ChestReveal); }

void ChestPopupUI::Open(const std::string& chest, std::vector<kit::Reward> rewards) {
  if (reveal) reveal->object.Destroy();
  engine.Use<ScrollLocks>().Set(true, ScrollLock::ChestReveal);
  reveal = kit::OpenPopup(engine, kit::BuildReveal, chest, std::move(rewards));
  Listen(reveal->finished, [this] { CloseUI(); });
  // The back key goes on as a tap does: there is no way out but through all that was won.
  Listen(reveal->object.AddComponent<kit::BackKey>()->pressed, [this] { reveal->stage->tapped.Raise(); });
  reveal->hint->object.AddComponent<UIFadeInOut>();
  if (chest.empty()) return;
  // The first tap is answered at once, also while the server is asked what is inside.
  const Ref<UISealBreaker> seal = reveal->stage->thing->rect.Make(AddSeal, Vec2{46, -36}, 104.0f);
  seal->Listen(reveal->stage->tapped, [seal = seal.Get()] { seal->BreakSeal(); });
}

void ChestPopupUI::Initialize(int chestId) {
  Open(SpriteManager::ChestToken(chestId), {});
  reveal->waits = true;
}

void ChestPopupUI::ReceiveChestReward(const OpenedChest& chest) {
  if (reveal) reveal->Bring(RewardsOf(chest.reward, chest.player ? *chest.player : *Session::Now()->player));
}

void ChestPopupUI::QueueRewards(const Gain& gain) {
  queue.push_back(gain);
  // Those with cards to choose from stay in the record until there is a screen to choose on.
  if (std::erase_if(queue.back().chests, [](const OpenedChest& c) { return !c.reward.CardRewardChoices.empty(); }))
    LogInfo("a chest with cards to choose from waits");
  if (!reveal) ShowNextQueuedReward();
}

void ChestPopupUI::ShowNextQueuedReward() {
  while (!queue.empty()) {
    Gain& gain = queue.front();
    const Player& player = gain.player ? *gain.player : *Session::Now()->player;
    if (!gain.cards.empty()) return Open("", RewardsOf(std::exchange(gain.cards, {}), player));
    if (!gain.chests.empty()) {
      const OpenedChest chest = gain.chests.front();
      gain.chests.erase(gain.chests.begin());
      return Open(SpriteManager::ChestToken(chest.id, false, chest.tier), RewardsOf(chest.reward, player));
    }
    const auto shown = std::move(gain.shown);
    queue.pop_front();
    if (shown) shown();
  }
}

void ChestPopupUI::CloseUI() {
  if (!reveal) return;
  std::exchange(reveal, {})->object.Destroy();
  engine.Use<ScrollLocks>().Set(false, ScrollLock::ChestReveal);
  Session::Now()->DidInMenu(TutorialAction::ChestUnlockUIClosed);
  ShowNextQueuedReward();
}
