#include "webapi/tutorial_requests.h"

#include "core/log.h"
#include "webapi/answers.h"
#include "webapi/player_payloads.h"

// Sent at the end of a tutorial battle, too: there it is asked again, or the progress would be lost.
void UpdateTutorialWebRequest::Send(Tutorial currentTutorial, int completedActions) {
  const bool finished = currentTutorial == Tutorial::None && completedActions == 0;
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/settutorial/{1}/{2}", int(currentTutorial), completedActions),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered =
           [finished](const HttpReply& reply) {
             TakePlayer(ReadGoodPayload<TutorialUpdatePayload>(reply).Player);
             if (finished) Tell(&ISocialManager::TutorialFinished);
           },
       .insists = true});
}

void FixTutorialWebRequest::Send(Tutorial currentTutorial, int completedActions) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/fixtutorial/{1}/{2}", int(currentTutorial), completedActions),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [](const HttpReply&) { IGameMaster::Now()->TryARestart(); }});
}

void AwardTutorialChestWebRequest::Send(int tutorialChestNumber) {
  const bool first = tutorialChestNumber == 1;
  if (!first && tutorialChestNumber != 2)
    return LogError("Invalid tutorial chest number given: " + std::to_string(tutorialChestNumber));
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress(first ? "player/{0}/tutorialonechest/" : "player/{0}/tutorialtwochest/"),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = TakesPlayer([first] {
         if (first)
           Tell(&ITutorialUI::TriggerTutorialEvent, Tutorial::TutorialFirstMetagame,
                TutorialAction::ReceiveFirstTutorialChest);
         else
           Tell(&ITutorialUI::TriggerTutorialEvent, Tutorial::TutorialSecondMetagame,
                TutorialAction::ReceiveSecondTutorialChest);
       })});
}

void AwardTutorialGemsWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/awardtutorialgems/"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               const auto award = ReadGoodPayload<TutorialGemsPayload>(reply);
                               if (award.Succeeded && ITutorialUI::Now()) {
                                 Tell(&ITutorialUI::TriggerTutorialEvent, Tutorial::TutorialSecondMetagame,
                                      TutorialAction::ReceivedTutorialGems);
                                 if (const IShopUI* shop = IShopUI::Now())
                                   Tell(&IMainMenuUI::AddHeaderStats,
                                        HeaderStats{.gems = award.GemsAmount, .gemOrigin = shop->FirstGemPosition()},
                                        nullptr);
                               }
                               TakePlayer(award.Player);
                             }});
}
