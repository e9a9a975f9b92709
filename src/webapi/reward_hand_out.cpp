#include "webapi/reward_hand_out.h"

#include "webapi/answers.h"

namespace {

constexpr int ScrollLock = -100;

void SetScrollLock(bool locked) { Tell(&IMainMenuUI::SetScrollLock, locked, ScrollLock); }

bool InTutorial() {
  const auto* session = IPlayerModelCoordinator::Now();
  return session && session->player && session->player->currentActiveTutorial != Tutorial::None;
}

}  // namespace

void HandOutReward(std::shared_ptr<const GenericRewardPayload> reward, const HandOut& how) {
  const GenericRewardPayload& r = *reward;
  const bool currencies = r.DustAwarded > 0 || r.GoldAwarded > 0 || r.GemsAwarded > 0 || r.RunesAwarded > 0;
  const bool lists = r.ChestPayloads.Given() || r.CardPayloads.Given();
  if (!IMainMenuUI::Now() || (!how.always && !currencies && !lists)) return;

  const bool locks = currencies && (!r.ChestPayloads.empty() || !r.CardPayloads.empty());
  if (locks) {
    Tell(&ITutorialUI::SetClickBlock, true);
    SetScrollLock(true);
  }
  const HeaderStats added{.gold = r.GoldAwarded,
                          .gems = r.GemsAwarded,
                          .dust = r.DustAwarded,
                          .runes = r.RunesAwarded};
  Tell(&IMainMenuUI::AddHeaderStats, added, [=] {
    if (locks) {
      if (!how.tutorialMayBlock || !InTutorial()) Tell(&ITutorialUI::SetClickBlock, false);
      SetScrollLock(false);
    }
    if (how.always || (reward->Player && lists))
      Tell(&IChestPopupUI::QueueRewards, reward->CardPayloads, reward->ChestPayloads, reward->Player, how.offerSource);
  });
}
