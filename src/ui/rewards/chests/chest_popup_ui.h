// Reveals all rewards, chests and cards without a chest, one after the other. Those that arrive meanwhile are queued.
#pragma once

#include <deque>

#include "core/only_one.h"
#include "session/gains.h"
#include "ui/kit/stage.h"

class ChestPopupUI final : public Component, public OnlyOne<ChestPopupUI> {
 public:
  bool IsDisplayed() const { return bool(reveal); }
  void Initialize(int chestId);                       // shows the chest, waiting for its reward
  void ReceiveChestReward(const OpenedChest* chest);  // null: it stays shut
  void QueueRewards(const Gain& gain);                // cards come before chests
  void BringBack();                                   // what had not been seen, or chosen, when the client ended
  void OfferDrafts();  // chests in the record whose cards are still to be chosen, such as one closed before its reply
  void CloseIfNotDrafting();
  void CloseUI();

  struct Draft {
    ChestReward contents;  // including the chosen cards
    std::vector<int> picks;
  };

 private:
  void WhenCreated() override;
  void EachFrame() override;
  void WhenDestroyed() override;
  void ShowNextQueuedReward();
  void Bring(const OpenedChest& chest, const Player& player, const Gain& later);
  void Remember() const;
  void Offer(std::vector<kit::Reward> cards);
  bool Drafting() const;                                        // a choice from the chest being shown is still open
  std::vector<CardRewardObject> Chosen() const;                 // from that chest
  std::vector<const std::vector<int>*> PicksOfPending() const;  // for each chest in the record; null: none yet
  void SendChoices();
  void Open(kit::ClosedAndOpen chest, std::vector<kit::Reward> rewards);

  Ref<kit::Reveal> reveal;
  int awaited = 0;            // replies still to come; all but the last belong to chests closed meanwhile
  ChestReward shown;          // in it
  size_t turned = 0;          // of its cards
  std::deque<Gain> queue;     // the first one perhaps in part
  std::vector<int> picks;     // from the chest being shown, as columns
  std::vector<Draft> drafts;  // chosen, but not yet in the player's record
  bool sending = false;       // their picks
};
