#include "webapi/daily_requests.h"

#include <algorithm>

#include "core/log.h"
#include "webapi/answers.h"
#include "webapi/player_payloads.h"
#include "webapi/reward_hand_out.h"

namespace {

WebAPIRequest::UnderWay cardOfTheDay;

// The card should have turned, but has not: how long to wait before asking again. Ever longer, until it turns.
constexpr double ShortestRecheck = 0.1, LongestRecheck = 60;
double lastRecheck = 0;

double NextRecheck(double clockDifference) {
  return lastRecheck = lastRecheck == 0 ? std::max(clockDifference + ShortestRecheck, ShortestRecheck)
                                        : std::max(lastRecheck, std::min(2 * lastRecheck, LongestRecheck));
}

void GotCardOfTheDay(const HttpReply& reply, bool lookingForNewCard, int previousCard) {
  const auto info = std::make_shared<const CardOfTheDayPayload>(ReadGoodPayload<CardOfTheDayPayload>(reply));
  IPlayerModelCoordinator& session = Session();
  const double ahead = (IGameMaster::Now()->ClientTimeUTC() - info->TimeStamp).TotalSeconds();
  session.cardOfTheDayInfo = info;
  session.cardOfTheDayTimeDiff = float(ahead);
  if (info->CardOfTheDay != previousCard) {
    lastRecheck = 0;
    session.CardOfTheDayChanged(*info);
    const DateTime midnight = info->TimeStamp.Date() + TimeSpan::Days(1);
    session.RetryCardOfTheDayInSeconds((midnight - info->TimeStamp).TotalSeconds());
    return;
  }
  if (lookingForNewCard && previousCard != 0) session.RetryCardOfTheDayInSeconds(NextRecheck(ahead));
  session.CardOfTheDayRefreshed(*info);
}

void GotActionQueue(const HttpReply& reply, int previousLevel, bool refreshDonateButtons, int runeId) {
  const auto queue = ReadGoodPayload<ProcessActionQueuePayload>(reply);
  IPlayerModelCoordinator& session = Session();
  IMainMenuUI* menu = IMainMenuUI::Now();
  if (menu) {
    const bool donated = std::any_of(queue.ProcessedActions.begin(), queue.ProcessedActions.end(),
                                     [](const ProcessedAction& action) { return action.donationXPReward != 0; });
    if (queue.Player && queue.Player->PlayerProgress.Level != previousLevel) menu->levelUpPending = true;
    if (donated) Tell(&IClanHubUI::AnimateDonationRewards, queue.ProcessedActions);
  }
  TakePlayer(queue.Player);
  if (refreshDonateButtons) Tell(&IClanHubUI::SetDonateButtonInteractability, true);
  if (runeId != 0) {
    const RuneUpgradeProgress* upgrade = session.FindPendingRuneUpgrade(runeId);
    if ((!upgrade || upgrade->clanUpdated) && IRuneInfoUI::Now() && IRuneInfoUI::Now()->IsShown())
      Tell(&IRuneInfoUI::ShowDonateRunePoints);
    session.RuneUpgradeUpdateReceived(runeId, true, false);
  }
  if (session.player) Tell(&INotificationManager::SchedulePlayerNotifications, *session.player);
}

}  // namespace

void GetCardOfTheDayWebRequest::Send(bool lookingForNewCard) {
  const auto* session = IPlayerModelCoordinator::Now();
  const int previousCard = session && session->cardOfTheDayInfo ? session->cardOfTheDayInfo->CardOfTheDay : -1;
  cardOfTheDay =
      WebAPIRequest::Send({.address = ApiAddress("getcardoftheday"), .answered = [=](const HttpReply& reply) {
                             GotCardOfTheDay(reply, lookingForNewCard, previousCard);
                           }});
}

bool GetCardOfTheDayWebRequest::RequestInProgress() { return !cardOfTheDay.expired(); }

void VoteForCardOfDayWebRequest::Send(int voteIndex, std::function<void()> callback) {
  WebAPIRequest::Send({.address = SessionAddress("cardoftheday/{0}/{1}", voteIndex),
                       .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                       .answered = [callback = std::move(callback)](const HttpReply& reply) {
                         LogInfo(reply.body);
                         if (callback) callback();
                       }});
}

void GetNewsWebRequest::Send() {
  const std::string& url = WebAPIRequest::Paths().newsUrl;
  if (url.empty()) return Tell(&INewsUI::GotNoNews);
  WebAPIRequest::Send({.address = WebAddress(url, ""),
                       .answered =
                           [](const HttpReply& reply) {
                             MustBeGood(reply);
                             if (reply.body.empty()) throw UnreadableReply("no news");
                             Tell(&INewsUI::GotTheNews, reply.body);
                           },
                       .unanswered = [] { Tell(&INewsUI::GotNoNews); }});
}

void RemoveInboxMessageRequest::Send(const std::string& messageId, std::function<void()> callback) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/removeinboxmessage/{1}", messageId),
                             .answered = [callback = std::move(callback)](const HttpReply& reply) {
                               const auto answer = std::make_shared<RemoveInboxMessagePayload>(
                                   ReadPayload<RemoveInboxMessagePayload>(reply));
                               if (reply.Good() && answer->Succeeded) {
                                 HandOutReward(answer);
                                 TakePlayer(answer->Player);
                                 TakeAchievements(answer->AchievementPayloads);
                                 if (callback) callback();
                               } else if (!answer->ErrorMessage.empty()) {
                                 ShowRefusal(answer->ErrorMessage, "IAPErrorTitle");
                               }
                             }});
}

void ProcessActionQueueWebRequest::Send(bool refreshDonateButtons, int runeId) {
  const auto* session = IPlayerModelCoordinator::Now();
  const int previousLevel = session && session->player ? session->player->PlayerProgress.Level : 0;
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/processactionqueue"),
       .answered = [=](const HttpReply& reply) { GotActionQueue(reply, previousLevel, refreshDonateButtons, runeId); },
       .unanswered =
           [=] {
             if (refreshDonateButtons) Tell(&IClanHubUI::SetDonateButtonInteractability, true);
           }});
}
