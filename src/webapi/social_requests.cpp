#include "webapi/social_requests.h"

#include "core/log.h"
#include "engine/window/device.h"
#include "replies/player_payloads.h"
#include "webapi/answers.h"
#include "webapi/device_facts.h"

namespace {

using Form = std::vector<std::pair<std::string, std::string>>;

Form AboutThisDevice() {
  const Device device = Device::Facts();
  return {{"deviceID", DeviceIdentifier()},
          {"platform", GetPlatform()},
          {"osVersion", device.system},
          {"deviceModel", device.model}};
}

std::string ListKey() { return "DontaskToLink:" + DeviceIdentifier(); }

void SendAccountChange(WebAddress address, Form form, std::function<void(const HttpReply&)> answered,
                       HttpMethod method = HttpMethod::Post) {
  QueuedWebAPIRequest::Send({.address = std::move(address),
                             .method = method,
                             .form = std::move(form),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = std::move(answered)});
}

}  // namespace

// A text of ids, each after a comma.
bool DontAskToLink::Has(const std::string& socialId) {
  if (!Session::Now()) return false;
  const std::string list = Session::Now()->TheStore().GetText(ListKey()) + ",";
  return list.find("," + socialId + ",") != list.npos;
}

void DontAskToLink::Add(const std::string& socialId) {
  if (!Session::Now()) return;
  Preferences& store = Session::Now()->TheStore();
  store.Set(ListKey(), store.GetText(ListKey()) + "," + socialId);
}

void GenerateDeviceLinkWebRequest::Send(std::function<void(const std::string& deviceLink)> got) {
  SendAccountChange(
      SessionAddress("player/{0}/generatedevicelink"), {},
      [got = std::move(got)](const HttpReply& reply) { got(reply.body); }, HttpMethod::Get);
}

void LinkDeviceWebRequest::Send(const std::string& deviceLinkCode, std::function<void()> refused) {
  SendAccountChange(SessionAddress("player/{0}/linkdevicetoplayer/{1}", Secret{deviceLinkCode}), AboutThisDevice(),
                    [refused = std::move(refused)](const HttpReply& reply) {
                      reply.Good() && reply.body == "OK" ? TheSession().restart() : refused();
                    });
}

void LinkDeviceSocialWebRequest::Send(const std::string& platform, const std::string& socialId) {
  Form form = AboutThisDevice();
  form.emplace_back("socialID", socialId);
  SendAccountChange(SessionAddress("player/{0}/linkdevicetoplayersocial/{1}", platform), std::move(form),
                    [](const HttpReply& reply) {
                      if (reply.Good() && reply.body == "OK") {
                        LogInfo("Social linking success");
                        TheSession().restart();
                      } else if (reply.body == "OtherPlayerLoggedIn") {
                        ShowRefusal(Localised("AlreadyLoggedIn"), "AlreadyLoggedInTitle");
                      }
                    });
}

void AssociateSocialIDWebRequest::Send(const std::string& platform, const std::string& socialId,
                                       std::function<void(const AssociateSocialIDPayload&)> answered) {
  if (DontAskToLink::Has(socialId)) return;
  SendAccountChange(SessionAddress("player/{0}/associatesocialidV2/{1}", platform), {{"socialID", socialId}},
                    [=](const HttpReply& reply) {
                      const auto answer = ReadGoodPayload<AssociateSocialIDPayload>(reply);
                      if (answer.ReturnCode == "CrossLinkNotAllowed") {
                        ShowRefusal(Localised("CrossLinkNotAllowed"), "GenericProblemHeader");
                        DontAskToLink::Add(socialId);
                        return;
                      }
                      TakePlayer(answer.Player);
                      if (answered) answered(answer);
                    });
}

void MoveSocialIDToPlayerWebRequest::Send(const std::string& platform, const std::string& socialId) {
  SendAccountChange(SessionAddress("player/{0}/movesocialidtoplayer/{1}", platform), {{"socialID", socialId}},
                    TakesPlayer());
}
