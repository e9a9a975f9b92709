#include "webapi/replay_requests.h"

#include "replies/game_version.h"
#include "webapi/answers.h"

namespace {

std::function<void(const HttpReply&)> HandsOn(ReadsReply reads) {
  return [reads = std::move(reads)](const HttpReply& reply) {
    MustBeGood(reply);
    std::string problem;
    if (!reads(reply.body, problem)) throw UnreadableReply(WithoutValue(problem));
  };
}

void SendForReplay(WebAddress address, ReadsReply reads) {
  const auto sayIt = [](Session& session) { session.says.Raise(Localised("ReplayUnavailable")); };
  QueuedWebAPIRequest::Send(
      {.address = std::move(address), .answered = HandsOn(std::move(reads)), .unanswered = InThisSession(sayIt)});
}

}  // namespace

void GetBattleHeaderWebRequest::SendText(const std::string& matchGUID, ReadsReply reads) {
  SendForReplay(ApiAddress("getbattleheader/{0}", matchGUID), std::move(reads));
}

void FetchBattleLog::SendText(const std::string& matchGUID, ReadsReply reads) {
  SendForReplay(ApiAddress("getbattlelogwithversion/{0}/{1}", matchGUID, GameVersion), std::move(reads));
}

void FetchReplayHeaders::SendText(const std::string& publicProfileId, ReadsReply reads) {
  WebAPIRequest::Send(
      {.address = ApiAddress("getplayerbattleheaders/{0}", publicProfileId), .answered = HandsOn(std::move(reads))});
}

void FetchReplayHeaders::SendText(const std::string& publicProfileId, ReadsReply reads, int maxHeaders,
                                  const std::string& currentVersion) {
  WebAPIRequest::Send(
      {.address = ApiAddress("getplayerbattleheaderscount/{0}/{1}/{2}", publicProfileId, maxHeaders, currentVersion),
       .method = HttpMethod::Post,
       .form = {{"secretKey", WebAPIRequest::settings.secretKey}},
       .answered = HandsOn(std::move(reads))});
}

void PublicProfileWebRequest::Send(const std::string& publicProfileId,
                                   std::function<void(const PlayerProfile&)> callback) {
  WebAPIRequest::Send({.address = ApiAddress("playerpublicprofile/{0}", publicProfileId),
                       .answered = [callback = std::move(callback)](const HttpReply& reply) {
                         callback(ReadGoodPayload<PlayerProfile>(reply));
                       }});
}
