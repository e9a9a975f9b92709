/*
 * Sends reports about the device, the installation and battles to the server. The methods are
 * independent of each other and build their form or address from the arguments. Two pieces of
 * state outlive a call: the names of the device events already sent, and the push token update
 * that is under way. Most reports ignore their reply; a few use it to note that the data has
 * arrived.
 */
#include "webapi/report_requests.h"

#include <set>

#include "engine/time/clock.h"
#include "replies/battle_payloads.h"
#include "replies/game_version.h"
#include "webapi/answers.h"
#include "webapi/device_facts.h"

namespace {

// Expired before the first update and again when the request is gone, which is what RequestEnRoute
// tests.
WebAPIRequest::UnderWay pushTokenUpdate;

}  // namespace

void WebTraceMessage::Send(const std::string& header, const std::string& message) {
  WebAPIRequest::Send({.address = SessionAddress("maintenance/trace/{0}/{1}", header), .form = {{"message", message}}});
}

void SendDeviceEvent::Send(const std::string& eventName, const UserData* userData) {
  static std::set<std::string> sent;
  // The name is noted before sending, so a later call is dropped even if this request fails or the
  // call brings other user data.
  if (!sent.insert(eventName).second) return;
  DeviceEvent event;
  event.DeviceIDHash = DeviceIdentifier();
  // With an unknown time the field keeps its default instead of a misleading value.
  if (!timeIsUnknown) event.Seconds = float(SecondsSinceStart());
  event.RunNumber = GetAppRunNumber();
  event.EventName = eventName;
  event.Build = std::string(GameVersion);
  if (userData) event.UserData = *userData;
  // Worked out now because the reply comes later, when the caller's userData may be gone. The flag
  // in the store is set only after a good reply, so a failed one leaves it unset.
  const bool sentDeviceDetail = userData && userData->Device.Given();
  WebAPIRequest::Send({.address = ApiAddress("recorddeviceevent"),
                       .method = HttpMethod::Post,
                       .form = {{"deviceEvent", WriteJson(event)}},
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetry,
                       .answered = [sentDeviceDetail](const HttpReply& reply) {
                         if (reply.Good() && sentDeviceDetail) TheSession().TheStore().Set("SentDeviceDetailMetric", 1);
                       }});
}

void AttributionDataUpdateWebRequest::Send(const AttributionData& data, std::function<void()> taken) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/attributiondataupdate"),
                             .method = HttpMethod::Post,
                             .form = {{"attributionData", WriteJson(data)}, {"platform", GetPlatform()}},
                             .answered = [taken = std::move(taken)](const HttpReply& reply) {
                               // Only this exact body counts as taken; after another reply the
                               // callback is not called.
                               if (reply.body == "SUCCESS") taken();
                             }});
}

void PushTokenUpdateWebRequest::Send(const std::string& platform, const std::string& token) {
  if (RequestEnRoute()) return;
  pushTokenUpdate = QueuedWebAPIRequest::Send(
      {.address = SessionAddress("player/{0}/pushtokenupdate/{1}/{2}", platform, Secret{token}),
       .answered = TakesPlayer()});
}

bool PushTokenUpdateWebRequest::RequestEnRoute() { return !pushTokenUpdate.expired(); }

void ReportBattleExperience::Send(const BattleExperience& experience) {
  WebAPIRequest::Send({.address = SessionAddress("player/{0}/battleexperience"),
                       .method = HttpMethod::Post,
                       .form = {{"experience", WriteJson(experience)}}});
}

void RatedGameWebRequest::Send() {
  WebAPIRequest::Send({.address = SessionAddress("player/{0}/hasratedgame/{1}", GameVersion)});
}
