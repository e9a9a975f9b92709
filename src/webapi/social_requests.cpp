/*
 * Builds the requests that bind devices and social accounts to a player, and acts on their
 * replies. Those that reach the server go through SendAccountChange, so they differ in address,
 * form and reply handler. The two device links demand the body "OK" and then restart the session,
 * while the two social id calls take a player record from the reply. A social id refused as
 * cross-linked is noted in the preferences, and later association calls for it end before they
 * reach the server.
 */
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

// The device identifier is part of the key, so a list stored under another identifier is not
// found.
std::string ListKey() { return "DontaskToLink:" + DeviceIdentifier(); }

// No recover step is given, so after a lost reply the player's record is not fetched to learn
// whether the change took place.
void SendAccountChange(WebAddress address, Form form, ReplyAction answered, Asker asker,
                       HttpMethod method = HttpMethod::Post) {
  QueuedWebAPIRequest::Send({.address = std::move(address),
                             .method = method,
                             .form = std::move(form),
                             .errorBehavior = WebRequestErrorHandling::ErrorRestart,
                             .answered = std::move(answered),
                             .asker = std::move(asker)});
}

}  // namespace

// The ids are stored as one string, with a comma before each.
bool DontAskToLink::Has(const std::string& socialId) {
  if (!Session::Now()) return false;
  // The added comma lets the last id match as well: ",12,345" becomes ",12,345,", which contains
  // ",345," but not ",34,".
  const std::string list = Session::Now()->TheStore().GetText(ListKey()) + ",";
  return list.find("," + socialId + ",") != list.npos;
}

void DontAskToLink::Add(const std::string& socialId) {
  if (!Session::Now()) return;
  Preferences& store = Session::Now()->TheStore();
  store.Set(ListKey(), store.GetText(ListKey()) + "," + socialId);
}

void GenerateDeviceLinkWebRequest::Send(Got<std::string> gotCode, Asker asker) {
  SendAccountChange(
      SessionAddress("player/{0}/generatedevicelink"), {},
      [gotCode = std::move(gotCode)](const HttpReply& reply) {
        MustBeGood(reply);
        gotCode(reply.body);
      },
      std::move(asker), HttpMethod::Get);
}

void LinkDeviceWebRequest::Send(const std::string& deviceLinkCode, Asker asker) {
  const auto linked = [asker](const HttpReply& reply) {
    if (!reply.Good() || reply.body != "OK") return Refuse(asker, "NewPhoneError", "NewPhone");
    TheSession().restart();
    return true;
  };
  // As a Secret, the code is escaped in the url but appears as "***" in the form meant for logs.
  SendAccountChange(SessionAddress("player/{0}/linkdevicetoplayer/{1}", Secret{deviceLinkCode}), AboutThisDevice(),
                    linked, asker);
}

void LinkDeviceSocialWebRequest::Send(const std::string& platform, const std::string& socialId, Asker asker) {
  Form form = AboutThisDevice();
  form.emplace_back("socialID", socialId);
  const auto linked = [asker](const HttpReply& reply) {
    // Tested before the status, so this message appears whatever status comes with the body.
    if (reply.body == "OtherPlayerLoggedIn") return Refuse(asker, "AlreadyLoggedIn", "AlreadyLoggedInTitle");
    if (!reply.Good() || reply.body != "OK") return Refuse(asker);
    LogInfo("Social linking success");
    TheSession().restart();
    return true;
  };
  SendAccountChange(SessionAddress("player/{0}/linkdevicetoplayersocial/{1}", platform), std::move(form), linked,
                    asker);
}

void AssociateSocialIDWebRequest::Send(const std::string& platform, const std::string& socialId,
                                       Got<AssociateSocialIDPayload> got, Asker asker) {
  // The empty address makes Begin post AnswerOffline for the next frame, and the asker then hears
  // false without a message.
  if (DontAskToLink::Has(socialId)) return void(WebAPIRequest::Send({.asker = std::move(asker), .failureText = ""}));
  const auto associated = [=](const HttpReply& reply) {
    const auto answer = ReadGoodPayload<AssociateSocialIDPayload>(reply);
    if (answer.ReturnCode == "CrossLinkNotAllowed") {
      DontAskToLink::Add(socialId);
      return Refuse(asker, "CrossLinkNotAllowed");
    }
    // Handed over before got runs, so that the callback comes after the new record.
    TakePlayer(answer.Player);
    if (got) got(answer);
    return true;
  };
  SendAccountChange(SessionAddress("player/{0}/associatesocialidV2/{1}", platform), {{"socialID", socialId}},
                    associated, asker);
}

void MoveSocialIDToPlayerWebRequest::Send(const std::string& platform, const std::string& socialId, Asker asker) {
  SendAccountChange(SessionAddress("player/{0}/movesocialidtoplayer/{1}", platform), {{"socialID", socialId}},
                    TakesPlayer(), std::move(asker));
}
