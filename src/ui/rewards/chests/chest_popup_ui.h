// Where all rewards are turned over: chests, and cards that come without one. What is not its turn yet waits in line.
#pragma once

#include "app/screens.h"
#include "ui/kit/stage.h"
#include "webapi/reward_payloads.h"

class ChestPopupUI final : public Component, public IChestPopupUI {
 public:
  bool IsDisplayed() const override { return bool(reveal); }
  void Initialize(int chestId, int prestigeTier) override;
  void ReceiveChestReward(const ChestReward& reward, const std::shared_ptr<Player>& player) override;
  void QueueRewards(const std::vector<CardRewardObject>& cards, const std::vector<ChestOpenPayload>& chests,
                    const std::shared_ptr<Player>& player, Ref<ISpecialOfferUI> offerSource) override;
  void CloseUI() override;

 private:
  void WhenDestroyed() override;
  void ShowNextQueuedReward();
  void Open(const std::string& chest, std::vector<kit::Reward> rewards);

  Ref<kit::Reveal> reveal;
  std::vector<CardRewardObject> cardQueue;
  std::vector<ChestOpenPayload> chestQueue;
  std::shared_ptr<Player> player;  // as the rewards have left him
};
