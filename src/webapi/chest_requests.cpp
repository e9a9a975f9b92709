#include "webapi/chest_requests.h"

#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

void ShowChestNamed(std::string_view name) { ShowChest(MetaRules() ? MetaRules()->GetChestIDByName(name) : 0); }

ReplyAction OpensChest(const Asker& asker) {
  return [=](const HttpReply& reply) {
    auto chest = ReadPayload<ChestOpenPayload>(reply);
    if (!reply.Good()) chest.Reward.reset();
    return TakeChest(chest, asker);
  };
}

bool GotChestOfSlot(const HttpReply& reply, const Asker& asker) {
  return TakeChest(ReadGoodPayload<ChestOpenPayload>(reply), asker);
}

// The server may have opened the chest although its reply was lost: the player's record will tell.
std::function<void()> ClosesChestAndAsksForPlayer() {
  return InThisSession([close = ClosesChest()](Session&) {
    close();
    QueuedWebAPIRequest::Send(
        {.address = SessionAddress("player/{0}/processchampionchests"), .answered = TakesPlayer()});
  });
}

}  // namespace

void StartUnlockChestWebRequest::Send(int chestSlotIndex, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/startunlockchest/{1}", chestSlotIndex),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer(),
                             .asker = std::move(asker)});
}

void OpenChestWebRequest::Send(int chestSlotIndex, bool spendGems, Asker asker) {
  const auto& slots = TheSession().player->PlayerProgress.CurrentChests;
  if (chestSlotIndex < 0 || size_t(chestSlotIndex) >= slots.size() || !slots[size_t(chestSlotIndex)])
    return void(WebAPIRequest::Send({.asker = std::move(asker), .failureText = "NotPossibleNow"}));
  ShowChest(slots[size_t(chestSlotIndex)]->Rarity);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchest/{1}/{2}", chestSlotIndex, spendGems),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [=](const HttpReply& reply) { return GotChestOfSlot(reply, asker); },
                             .unanswered = ClosesChest(),
                             .asker = asker});
}

void OpenChampionChestWebRequest::Send(Asker asker) {
  const Session& session = TheSession();
  if (session.player && MetaRules()) ShowChest(session.player->CurrentChampionChestRarity(*MetaRules()));
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchampionchest"),
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChestAndAsksForPlayer(),
                             .asker = asker});
}

void OpenFreeChestWebRequest::Send(Asker asker) {
  constexpr int FreeChest = 1;
  ShowChest(FreeChest);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openfreechest"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChest(),
                             .asker = asker});
}

void OpenClanChestWebRequest::Send(Asker asker) {
  ShowChestNamed("Clan");
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openclanchest"),
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChestAndAsksForPlayer(),
                             .asker = asker});
}

void OpenChallengeChestWebRequest::Send(bool isDraft, Asker asker) {
  ShowChestNamed(isDraft ? "ChallengeDraft" : "Challenge");
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchallengechest"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChest(),
                             .asker = asker});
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
