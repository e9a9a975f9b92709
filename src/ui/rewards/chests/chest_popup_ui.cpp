#include "ui/rewards/chests/chest_popup_ui.h"

#include "app/game_master.h"
#include "app/parts/animated.h"
#include "app/parts/scroll_locks.h"
#include "app/player_model_coordinator.h"
#include "app/sprite_manager.h"
#include "core/log.h"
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

void ChestPopupUI::WhenDestroyed() { engine.Use<ScrollLocks>().Set(false, ScrollLock::ChestReveal); }

void ChestPopupUI::Open(const std::string& chest, std::vector<kit::Reward> rewards) {
  if (reveal) reveal->object.Destroy();
  engine.Use<ScrollLocks>().Set(true, ScrollLock::ChestReveal);
  reveal = kit::OpenPopup(engine, kit::BuildReveal, chest, std::move(rewards));
  Listen(reveal->finished, [this] { CloseUI(); });
  reveal->hint->object.AddComponent<UIFadeInOut>();
  if (chest.empty()) return;
  // The first tap is answered at once, also while the server is asked what is inside.
  const Ref<UISealBreaker> seal = reveal->stage->thing->rect.Make(AddSeal, Vec2{46, -36}, 104.0f);
  seal->Listen(reveal->stage->tapped, [seal = seal.Get()] { seal->BreakSeal(); });
}

void ChestPopupUI::Initialize(int chestId, int) {
  Open(SpriteManager::ChestToken(chestId), {});
  reveal->waits = true;
}

void ChestPopupUI::ReceiveChestReward(const ChestReward& reward, const std::shared_ptr<Player>& newPlayer) {
  if (!reveal) return;
  player = newPlayer ? newPlayer : PlayerModelCoordinator::Now()->player;
  reveal->Bring(RewardsOf(reward, *player));
}

void ChestPopupUI::QueueRewards(const std::vector<CardRewardObject>& cards, const std::vector<ChestOpenPayload>& chests,
                                const std::shared_ptr<Player>& newPlayer, Ref<ISpecialOfferUI>) {
  player = newPlayer ? newPlayer : PlayerModelCoordinator::Now()->player;
  cardQueue = cards;
  chestQueue.clear();
  for (const ChestOpenPayload& chest : chests) {
    if (!chest.Reward) continue;
    // It stays in the record until there is a screen to choose on.
    if (chest.Reward->CardRewardChoices.empty())
      chestQueue.push_back(chest);
    else
      LogInfo("a chest with cards to choose from waits");
  }
  if (!reveal) ShowNextQueuedReward();
}

void ChestPopupUI::ShowNextQueuedReward() {
  if (!cardQueue.empty()) return Open("", RewardsOf(std::exchange(cardQueue, {}), *player));
  if (chestQueue.empty()) return;
  const ChestOpenPayload chest = std::move(chestQueue.front());
  chestQueue.erase(chestQueue.begin());
  Open(SpriteManager::ChestToken(chest.ChestId), RewardsOf(*chest.Reward, *player));
}

void ChestPopupUI::CloseUI() {
  if (!reveal) return;
  std::exchange(reveal, {})->object.Destroy();
  engine.Use<ScrollLocks>().Set(false, ScrollLock::ChestReveal);
  for (const Tutorial tutorial : {Tutorial::TutorialFirstMetagame, Tutorial::TutorialSecondMetagame})
    TriggerTutorialEvent(tutorial, TutorialAction::ChestUnlockUIClosed);
  ShowNextQueuedReward();
}
