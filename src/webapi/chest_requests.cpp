#include "webapi/chest_requests.h"

#include "webapi/answers.h"
#include "webapi/reward_payloads.h"

namespace {

void ShowChest(int chestId) { Tell(&IChestPopupUI::Initialize, chestId, 0); }
void ShowChest(std::string_view name) { ShowChest(MetaRules() ? MetaRules()->GetChestIDByName(name) : 0); }
void CloseChest() { Tell(&IChestPopupUI::CloseUI); }

// The popup shows the reward, or closes if there is none; then the record is taken up.
std::function<void(const HttpReply&)> OpensChest(const char* source, void (*opened)() = nullptr) {
  return [=](const HttpReply& reply) {
    const auto chest = ReadPayload<ChestOpenPayload>(reply);
    if (reply.Good() && chest.Reward) {
      WebAPIRequest::OpenChestTracking(source, chest.ChestId, chest.Tier);
      Tell(&IChestPopupUI::ReceiveChestReward, *chest.Reward, chest.Player);
      if (opened) opened();
    } else {
      CloseChest();
    }
    TakePlayer(chest.Player);
    TakeAchievements(chest.achievementPayloads);
  };
}

void GotChestOfSlot(const HttpReply& reply, bool useGems) {
  const auto chest = ReadGoodPayload<ChestOpenPayload>(reply);
  if (!chest.Reward) CloseChest();
  WebAPIRequest::OpenChestTracking("Victory", chest.ChestId, chest.Tier);
  if (useGems && chest.gemsSpent > 0)
    WebAPIRequest::PurchaseTracking(ChestName(chest.ChestId) + "Chest", "Speedup", chest.ChestId, chest.gemsSpent, 0, 0,
                                    1);
  if (chest.Reward) Tell(&IChestPopupUI::ReceiveChestReward, *chest.Reward, chest.Player);
  TakePlayer(chest.Player);
  TakeAchievements(chest.achievementPayloads);
  TellMenuTutorials(TutorialAction::ChestOpened);
  if (const auto& player = Session().player) Tell(&INotificationManager::SchedulePlayerNotifications, *player);
}

}  // namespace

void StartUnlockChestWebRequest::Send(int chestSlotIndex) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/startunlockchest/{1}", chestSlotIndex),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer([] { TellMenuTutorials(TutorialAction::ChestUnlocking); })});
}

void OpenChestWebRequest::Send(int chestSlotIndex, bool spendGems) {
  const auto* session = IPlayerModelCoordinator::Now();
  if (!session || !session->player) return;
  const auto& slots = session->player->PlayerProgress.CurrentChests;
  if (chestSlotIndex < 0 || size_t(chestSlotIndex) >= slots.size() || !slots[size_t(chestSlotIndex)]) return;
  ShowChest(slots[size_t(chestSlotIndex)]->Rarity);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchest/{1}/{2}", chestSlotIndex, spendGems),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [=](const HttpReply& reply) { GotChestOfSlot(reply, spendGems); },
                             .unanswered = CloseChest});
}

void OpenChampionChestWebRequest::Send() {
  const auto* session = IPlayerModelCoordinator::Now();
  if (session && session->player && MetaRules()) ShowChest(session->player->CurrentChampionChestRarity(*MetaRules()));
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchampionchest"),
                             .answered = OpensChest("ChampionChest"),
                             .unanswered = CloseChest});
}

void OpenFreeChestWebRequest::Send() {
  constexpr int FreeChest = 1;
  ShowChest(FreeChest);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openfreechest"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = OpensChest("FreeChest"),
                             .unanswered = CloseChest});
}

void OpenClanChestWebRequest::Send() {
  ShowChest("Clan");
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openclanchest"),
                             .answered = OpensChest("ClanChest"),
                             .unanswered = CloseChest});
}

void OpenChallengeChestWebRequest::Send(bool isDraft) {
  ShowChest(isDraft ? "ChallengeDraft" : "Challenge");
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/openchallengechest"),
       .errorBehavior = WebRequestErrorHandling::ErrorRestart,
       .answered = OpensChest("ChallengeChest", [] { Tell(&IChallengesUI::ShowChallengeSelectionScreen); }),
       .unanswered = CloseChest});
}

void ProcessFreeChestsWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/processfreechests"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer()});
}

void ProcessChampionChestsWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/processchampionchests"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer()});
}
