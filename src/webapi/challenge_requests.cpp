#include "webapi/challenge_requests.h"

#include "replies/player_payloads.h"
#include "webapi/answers.h"

void CheckChallengesWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/checkchallenges"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               if (!reply.body.empty()) TakesPlayer()(reply);
                             }});
}

void JoinChallengeWebRequest::Send(const std::string& challengeId) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/joinchallenge/{1}", challengeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [](const HttpReply& reply) {
                               const auto answer = ReadPayload<JoinChallengePayload>(reply);
                               if (reply.Good() && answer.Succeeded)
                                 TakePlayer(answer.Player);
                               else if (answer.ErrorMessage == "NotEnoughGems")
                                 TheSession().lacksGems.Raise();
                               else
                                 ShowRefusal(Localised(answer.ErrorMessage), "GenericProblemHeader");
                             }});
}

void LeaveChallengeWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/leavechallenge"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetry,
                             .answered = [](const HttpReply& reply) {
                               const auto answer = ReadGoodPayload<LeaveChallengePayload>(reply);
                               if (answer.Succeeded) TakePlayer(answer.Player);
                             }});
}
