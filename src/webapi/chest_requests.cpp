#include "webapi/chest_requests.h"

#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

void ShowChest(int chestId) { TheSession().opensChest.Raise(chestId); }
void ShowChestNamed(std::string_view name) { ShowChest(MetaRules() ? MetaRules()->GetChestIDByName(name) : 0); }

std::function<void(const HttpReply&)> OpensChest(const char* source) {
  return [source](const HttpReply& reply) {
    auto chest = ReadPayload<ChestOpenPayload>(reply);
    if (!reply.Good()) chest.Reward.reset();
    if (chest.Reward) WebAPIRequest::OpenChestTracking(source, chest.ChestId, chest.Tier);
    TakeChest(chest);
  };
}

void GotChestOfSlot(const HttpReply& reply, bool useGems) {
  const auto chest = ReadGoodPayload<ChestOpenPayload>(reply);
  WebAPIRequest::OpenChestTracking("Victory", chest.ChestId, chest.Tier);
  if (useGems && chest.gemsSpent > 0)
    WebAPIRequest::PurchaseTracking(ChestName(chest.ChestId) + "Chest", "Speedup", chest.ChestId, chest.gemsSpent, 0, 0,
                                    1);
  TakeChest(chest);
  TheSession().DidInMenu(TutorialAction::ChestOpened);
}

}  // namespace

void StartUnlockChestWebRequest::Send(int chestSlotIndex) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/startunlockchest/{1}", chestSlotIndex),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer([] { TheSession().DidInMenu(TutorialAction::ChestUnlocking); })});
}

void OpenChestWebRequest::Send(int chestSlotIndex, bool spendGems) {
  const Session* session = Session::Now();
  if (!session || !session->player) return;
  const auto& slots = session->player->PlayerProgress.CurrentChests;
  if (chestSlotIndex < 0 || size_t(chestSlotIndex) >= slots.size() || !slots[size_t(chestSlotIndex)]) return;
  ShowChest(slots[size_t(chestSlotIndex)]->Rarity);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchest/{1}/{2}", chestSlotIndex, spendGems),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [=](const HttpReply& reply) { GotChestOfSlot(reply, spendGems); },
                             .unanswered = ClosesChest()});
}

void OpenChampionChestWebRequest::Send() {
  const Session* session = Session::Now();
  if (session && session->player && MetaRules()) ShowChest(session->player->CurrentChampionChestRarity(*MetaRules()));
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchampionchest"),
                             .answered = OpensChest("ChampionChest"),
                             .unanswered = ClosesChest()});
}

void OpenFreeChestWebRequest::Send() {
  constexpr int FreeChest = 1;
  ShowChest(FreeChest);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openfreechest"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = OpensChest("FreeChest"),
                             .unanswered = ClosesChest()});
}

void OpenClanChestWebRequest::Send() {
  ShowChestNamed("Clan");
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openclanchest"),
                             .answered = OpensChest("ClanChest"),
                             .unanswered = ClosesChest()});
}

void OpenChallengeChestWebRequest::Send(bool isDraft) {
  ShowChestNamed(isDraft ? "ChallengeDraft" : "Challenge");
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchallengechest"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = OpensChest("ChallengeChest"),
                             .unanswered = ClosesChest()});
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
