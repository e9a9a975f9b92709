/*
 * Reports tutorial progress to the server and claims the chests and gems that the tutorial gives.
 * No call has an asker, so results reach the rest of the client through the player record, session
 * signals and tutorial events. All calls share one error behaviour, but only the progress update
 * is persistent and has its own retry limit. The fix restarts the session instead of taking a
 * record.
 */
#include "webapi/tutorial_requests.h"

#include "core/log.h"
#include "replies/player_payloads.h"
#include "session/tutorial_actions.h"
#include "webapi/answers.h"

namespace {
constexpr int LongPatience = 60;  // retries, at least a second apart: the connection may be lost for a while
}  // namespace

// Retried even at the end of a tutorial battle, which the player would otherwise have to fight again.
void UpdateTutorialWebRequest::Send(Tutorial currentTutorial, int completedActions) {
  // Only None together with 0 actions reports the end; None with 3 actions does not.
  const bool finished = currentTutorial == Tutorial::None && completedActions == 0;
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/settutorial/{1}/{2}", int(currentTutorial), completedActions),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .retryLimit = LongPatience,
       .answered =
           [finished](const HttpReply& reply) {
             // Read first, so an exception from an unreadable reply leaves tutorialFinished
             // unraised. As the call is persistent, it is then sent again while retries remain.
             TakePlayer(ReadGoodPayload<TutorialUpdatePayload>(reply).Player);
             if (finished) TheSession().tutorialFinished.Raise();
           },
       .persistent = true});
}

void FixTutorialWebRequest::Send(Tutorial currentTutorial, int completedActions) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/fixtutorial/{1}/{2}", int(currentTutorial), completedActions),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [](const HttpReply&) { TheSession().restart(); }});
}

void AwardTutorialChestWebRequest::Send(int tutorialChestNumber) {
  // Each chest has an address of its own. For another number, such as 3, nothing is sent and no
  // tutorial event follows.
  const bool first = tutorialChestNumber == 1;
  if (!first && tutorialChestNumber != 2)
    return LogError("Invalid tutorial chest number given: " + std::to_string(tutorialChestNumber));
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress(first ? "player/{0}/tutorialonechest/" : "player/{0}/tutorialtwochest/"),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = TakesPlayer([] { TriggerTutorialEvent(TutorialAction::ReceiveTutorialChest); })});
}

void AwardTutorialGemsWebRequest::Send(Ref<Rect> from) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/awardtutorialgems/"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [from](const HttpReply& reply) {
                               const auto award = ReadGoodPayload<TutorialGemsPayload>(reply);
                               // Only the display of the gain depends on success. The record and
                               // the tutorial event follow either way, so a refused award does not
                               // hold up the tutorial.
                               if (award.Succeeded) TheSession().gained.Raise({.gems = award.GemsAmount, .from = from});
                               TakePlayer(award.Player);
                               TriggerTutorialEvent(TutorialAction::ReceivedTutorialGems);
                             }});
}
