/*
 * Sends the player's chest requests through the queue and ties the opening ones to the chest
 * popup. An opening request works out the chest's id, shows the popup, then sends; the reply's
 * contents go to TakeChest, and ClosesChest stands by for the case without an answer. Each also
 * hands over a test that compares the player before and now, which tells whether the chest was
 * opened although its reply did not arrive. The requests that only start or process chests show no
 * popup and take over the player from the reply.
 */
#include "webapi/chest_requests.h"

#include "shared_data/rules/find.h"
#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

// Gives 0 while the meta rules are not there, so callers get an id without testing for the rules
// themselves.
int ChestNamed(std::string_view name) { return MetaRules() ? MetaRules()->GetChestIDByName(name) : 0; }

// Reads the payload even from a failed reply, but then drops its reward, so TakeChest still gets
// the rest of the payload while nothing is handed out. The asker is captured by copy because the
// action runs after Send has returned.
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

// Null both for a slot without an entry and for an entry without a chest, so callers need one
// test. The pointer leads into the given player and must not be kept beyond that player's life.
const ChestSlot* ChestIn(const Player& player, int slot) {
  const auto* chest = EntryAt(player.PlayerProgress.CurrentChests, slot);
  return chest && *chest ? &**chest : nullptr;
}

}  // namespace

void StartUnlockChestWebRequest::Send(int chestSlotIndex, Asker asker) {
  // Looks only at the player as they are now: a chest in the slot that is unlocking proves that
  // the start arrived. An empty slot counts as not started.
  const auto started = [=](const Player&, const std::shared_ptr<Player>& now) {
    const ChestSlot* chest = ChestIn(*now, chestSlotIndex);
    return chest && chest->IsUnlocking;
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/startunlockchest/{1}", chestSlotIndex),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayer(),
                             .recover = started,
                             .asker = std::move(asker)});
}

void OpenChestWebRequest::Send(int chestSlotIndex, bool spendGems, Asker asker) {
  const ChestSlot* chest = ChestIn(*TheSession().player, chestSlotIndex);
  // An empty slot ends here, before the popup is shown. This request has no address, only the
  // asker and the text for the failure.
  if (!chest) return void(WebAPIRequest::Send({.asker = std::move(asker), .failureText = "NotPossibleNow"}));
  // Copied now, because the chest belongs to the session's player, who may have been replaced by
  // the time the answer or the recovery needs the id.
  const int chestId = chest->Rarity;
  // The slot must have been filled before and be empty now. Without the first half, a slot that
  // was empty all along would count as opened.
  const auto opened = [=](const Player& before, const Player& now) {
    return ChestIn(before, chestSlotIndex) && !ChestIn(now, chestSlotIndex);
  };
  ShowChest(chestId);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchest/{1}/{2}", chestSlotIndex, spendGems),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [=](const HttpReply& reply) { return GotChestOfSlot(reply, asker); },
                             .unanswered = ClosesChest(),
                             .recover = RecoversChest(chestId, asker, opened),
                             .asker = asker,
                             .priced = spendGems});
}

void OpenChampionChestWebRequest::Send(Asker asker) {
  const Session& session = TheSession();
  const int chestId = session.player && MetaRules() ? session.player->CurrentChampionChestRarity(*MetaRules()) : 0;
  // A fall in either number is proof. With a count going from 2 to 1 the chest counts as opened,
  // even if the points rose from 10 to 30 meanwhile.
  const auto opened = [](const Player& before, const Player& now) {
    return now.ChampionChestCount < before.ChampionChestCount || now.ChampionChestPoints < before.ChampionChestPoints;
  };
  // Without the player or the rules the id is just 0, so no popup is shown for it. The request
  // goes out all the same.
  if (session.player && MetaRules()) ShowChest(chestId);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchampionchest"),
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChest(),
                             .recover = RecoversChest(chestId, asker, opened),
                             .asker = asker});
}

void OpenFreeChestWebRequest::Send(Asker asker) {
  constexpr int FreeChest = 1;
  const auto opened = [](const Player& before, const Player& now) {
    return now.FreeChestCount < before.FreeChestCount;
  };
  ShowChest(FreeChest);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openfreechest"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChest(),
                             .recover = RecoversChest(FreeChest, asker, opened),
                             .asker = asker});
}

void OpenClanChestWebRequest::Send(Asker asker) {
  const auto opened = [](const Player& before, const Player& now) {
    return now.LastClanChestOpenPeriod > before.LastClanChestOpenPeriod;
  };
  ShowChest(ChestNamed("Clan"));
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openclanchest"),
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChest(),
                             .recover = RecoversChest(ChestNamed("Clan"), asker, opened),
                             .asker = asker});
}

void OpenChallengeChestWebRequest::Send(bool isDraft, Asker asker) {
  const int chestId = ChestNamed(isDraft ? "ChallengeDraft" : "Challenge");
  // Opening this chest shows in the player as the end of the challenge: its id was there before
  // and is empty now. A player who had no challenge before does not pass.
  const auto opened = [](const Player& before, const Player& now) {
    return !before.ChallengeState.id.empty() && now.ChallengeState.id.empty();
  };
  ShowChest(chestId);
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/openchallengechest"),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = OpensChest(asker),
                             .unanswered = ClosesChest(),
                             .recover = RecoversChest(chestId, asker, opened),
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
