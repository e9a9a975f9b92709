/*
 * Fetches the card of the day, the news and the queue of actions that await the player, sends
 * votes, and removes inbox messages. The card runs in a loop through the session: each reply or
 * failure can raise cardOfTheDayDue with the seconds until the next request. The time between
 * rechecks is shared state that outlives a single request and starts afresh when the card changes.
 * Replies with rewards or a new player pass them on to the session, and callers that wait for a
 * rune or a donation are released on success and on failure.
 */
#include "webapi/daily_requests.h"

#include <algorithm>

#include "replies/player_payloads.h"
#include "webapi/answers.h"
#include "webapi/reward_hand_out.h"

namespace {

WebAPIRequest::UnderWay cardOfTheDay;

// Seconds until the next request while the server still sends the old card although a new one is due. They grow with
// each attempt.
constexpr double ShortestRecheck = 0.1, LongestRecheck = 60;
// 0 means that no recheck has been planned since the card last changed.
double lastRecheck = 0;
constexpr double PauseAfterFailure = 5;  // seconds

// The first wait covers the clock difference plus a tenth of a second; later waits double up to
// 60. A difference of 2 gives 2.1, 4.2, 8.4, 16.8, 33.6 and then 60. A negative difference gives
// 0.1. The wait does not shrink: a first one of 90.1 stays at 90.1.
double NextRecheck(double clockDifference) {
  return lastRecheck = lastRecheck == 0 ? std::max(clockDifference + ShortestRecheck, ShortestRecheck)
                                        : std::max(lastRecheck, std::min(2 * lastRecheck, LongestRecheck));
}

void GotCardOfTheDay(const HttpReply& reply, bool lookingForNewCard, int previousCard) {
  const auto info = std::make_shared<const CardOfTheDayPayload>(ReadGoodPayload<CardOfTheDayPayload>(reply));
  Session& session = TheSession();
  // Positive when this device's clock is ahead of the server's.
  const double ahead = (session.ClientTimeUTC() - info->TimeStamp).TotalSeconds();
  session.cardOfTheDayInfo = info;
  session.cardOfTheDayTimeDiff = float(ahead);
  if (info->CardOfTheDay != previousCard) {
    lastRecheck = 0;
    session.cardOfTheDayChanged.Raise(*info);
    // The next card is due at midnight by the server's time stamp, so a wrong device clock does
    // not matter. A stamp of 22:00 gives 7200 seconds.
    const DateTime midnight = info->TimeStamp.Date() + TimeSpan::Days(1);
    session.cardOfTheDayDue.Raise((midnight - info->TimeStamp).TotalSeconds());
  } else {
    // The old card came back. Only a request that was looking for a new one plans another try, and
    // not if the previous card was 0.
    if (lookingForNewCard && previousCard != 0) session.cardOfTheDayDue.Raise(NextRecheck(ahead));
    session.cardOfTheDayRefreshed.Raise(*info);
  }
  session.changed.Raise();  // for the marks on the card of the day
}

void GotActionQueue(const HttpReply& reply, bool endsDonation, int runeId) {
  const auto queue = ReadGoodPayload<ProcessActionQueuePayload>(reply);
  Session& session = TheSession();
  if (endsDonation) session.donationOutstanding = false;
  // One action with donation experience is enough to raise all of them, in order. Experience of 0,
  // 5 and 0 raises three; 0 and 0 raises none.
  if (std::ranges::any_of(queue.ProcessedActions, [](const ProcessedAction& a) { return a.donationXPReward != 0; }))
    for (const ProcessedAction& action : queue.ProcessedActions) session.donated.Raise(action);
  TakePlayer(queue.Player);
  if (runeId != 0) session.RuneUpgradeUpdateReceived(runeId, true, false);
}

}  // namespace

void GetCardOfTheDayWebRequest::Send(bool lookingForNewCard) {
  const Session* session = Session::Now();
  // Noted when asking, so the reply is compared with the card known at that time. Before the first
  // card it is -1, which makes an ordinary first card count as a change.
  const int previousCard = session && session->cardOfTheDayInfo ? session->cardOfTheDayInfo->CardOfTheDay : -1;
  cardOfTheDay = WebAPIRequest::Send(
      {.address = ApiAddress("getcardoftheday"),
       .answered = [=](const HttpReply& reply) { GotCardOfTheDay(reply, lookingForNewCard, previousCard); },
       .unanswered = InThisSession([](Session& asking) { asking.cardOfTheDayDue.Raise(PauseAfterFailure); })});
}

// The handle expires when the request is over, so no flag has to be reset after a failure.
bool GetCardOfTheDayWebRequest::RequestInProgress() { return !cardOfTheDay.expired(); }

void VoteForCardOfDayWebRequest::Send(int voteIndex, Asker asker) {
  WebAPIRequest::Send({.address = SessionAddress("cardoftheday/{0}/{1}", voteIndex),
                       .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                       .answered = MustBeGood,
                       .asker = std::move(asker)});
}

void GetNewsWebRequest::Send(Got<std::string> gotJson, Asker asker) {
  WebAPIRequest::Send({.address = WebAddress(WebAPIRequest::Paths().newsUrl, ""),
                       .answered =
                           [gotJson = std::move(gotJson)](const HttpReply& reply) {
                             MustBeGood(reply);
                             // An empty body counts as a failure, so `gotJson` is not called with
                             // nothing to parse.
                             if (reply.body.empty()) throw UnreadableReply("no news");
                             gotJson(reply.body);
                           },
                       .asker = std::move(asker),
                       .failureText = ""});  // the player does not miss the news
}

void RemoveInboxMessageRequest::Send(const std::string& messageId, Asker asker) {
  // The message must have been there before and be gone now; an id that was in neither inbox
  // proves nothing.
  const auto removed = [=](const Player& before, const Player& now) {
    return before.Inbox.GetEntry(messageId) && !now.Inbox.GetEntry(messageId);
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/removeinboxmessage/{1}", messageId),
                             .answered =
                                 [asker](const HttpReply& reply) {
                                   // Read before the reply is judged, because a failed reply may
                                   // carry the error text to show.
                                   const auto answer = ReadPayload<RemoveInboxMessagePayload>(reply);
                                   if (!reply.Good() || !answer.Succeeded)
                                     return Refuse(asker, answer.ErrorMessage, "IAPErrorTitle");
                                   TakeReward(answer, asker);
                                   return true;
                                 },
                             .recover = RecoversReward(asker, removed),
                             .asker = asker,
                             .refusalTitle = "IAPErrorTitle"});
}

void ProcessActionQueueWebRequest::Send(bool endsDonation, int runeId) {
  // Does the same releasing as GotActionQueue when no answer comes; otherwise the rune or the
  // donation would go on waiting. A `runeId` of 0 means that no rune waits.
  const auto endWaiting = [=](Session& session) {
    if (endsDonation) session.EndDonation();
    if (runeId != 0) session.RuneUpgradeUpdateReceived(runeId, true, false);
  };
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/processactionqueue"),
                             .answered = [=](const HttpReply& reply) { GotActionQueue(reply, endsDonation, runeId); },
                             .unanswered = InThisSession(endWaiting)});
}
