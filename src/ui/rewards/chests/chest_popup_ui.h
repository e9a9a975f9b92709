// Reveals all rewards, chests and cards without a chest, one after the other. Those that arrive meanwhile are queued.
#pragma once

#include <deque>

#include "core/only_one.h"
#include "session/gains.h"
#include "ui/kit/stage.h"

class ChestPopupUI final : public Component, public OnlyOne<ChestPopupUI> {
 public:
  bool IsDisplayed() const { return bool(reveal); }
  void Initialize(int chestId);  // shows the chest, waiting for its reward
  void ReceiveChestReward(const OpenedChest& chest);
  void QueueRewards(const Gain& gain);  // cards come before chests
  void BringBack();                     // queues what had not been revealed, or chosen, when the client was closed
  void CloseIfNotDrafting();
  void CloseUI();

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void WhenDestroyed() override;
  void ShowNextQueuedReward();
  void Bring(const OpenedChest& chest, const Player& player, const Gain& later);
  void Remember() const;
  void Offer(std::vector<kit::Reward> cards);
  bool Drafting() const;                         // a choice from the chest being shown is still open
  std::vector<CardRewardObject> Chosen() const;  // from that chest
  void TellChoices();
  void Open(kit::ClosedAndOpen chest, std::vector<kit::Reward> rewards);

  Ref<kit::Reveal> reveal;
  ChestReward shown;                      // what is being revealed
  size_t turned = 0;                      // how many of its cards have been turned
  std::deque<Gain> queue;                 // the first one may have been revealed in part
  std::vector<std::vector<int>> choices;  // for each chest with a choice, until they are sent
  std::vector<ChestReward> untold;        // contents of these chests, which are not in the player's record yet
};
