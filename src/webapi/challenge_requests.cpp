/*
 * Queues the requests that refresh the player's challenges and that join or leave one. Joining and
 * leaving share TakesPlayerIfGranted, which replaces the player's record only if the server agreed
 * and otherwise passes its reason to Refuse. The refresh accepts an empty reply, which leaves the
 * record as it is.
 */
#include "webapi/challenge_requests.h"

#include "replies/player_payloads.h"
#include "webapi/answers.h"

namespace {

template <class Payload>
ReplyAction TakesPlayerIfGranted(const Asker& asker) {
  return [asker](const HttpReply& reply) {
    const auto answer = ReadPayload<Payload>(reply);
    // The payload is read before the status is tested, so the server's reason survives an error
    // reply. An empty reason leads to a general text.
    if (!reply.Good() || !answer.Succeeded) return Refuse(asker, answer.ErrorMessage);
    TakePlayer(answer.Player);
    return true;
  };
}

}  // namespace

void CheckChallengesWebRequest::Send() {
  QueuedWebAPIRequest::Send({.address = RecordAddress(),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesNewPlayer()});
}

void JoinChallengeWebRequest::Send(const std::string& challengeId, Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/joinchallenge/{1}", challengeId),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = TakesPlayerIfGranted<JoinChallengePayload>(asker),
                             .asker = asker});
}

void LeaveChallengeWebRequest::Send(Asker asker) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/leavechallenge"),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetry,
                             .answered = TakesPlayerIfGranted<LeaveChallengePayload>(asker),
                             .asker = asker});
}
