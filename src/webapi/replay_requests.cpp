/*
 * Asks for past battles and public profiles and hands the text of the reply to a reader that the
 * caller supplies. The templates in the header wrap a typed callback as a ReadsReply, and the
 * SendText methods here add the address and send it. A single battle goes through SendForReplay,
 * which queues the request and names a failure text; lists of headers and profiles are sent
 * without the queue.
 */
#include "webapi/replay_requests.h"

#include "replies/game_version.h"
#include "webapi/answers.h"

namespace {

// The reader both parses the text and calls the caller's callback. If it returns false, the
// callback was not reached, and the problem is thrown on as UnreadableReply.
ReplyAction HandsOn(ReadsReply reads) {
  return [reads = std::move(reads)](const HttpReply& reply) {
    MustBeGood(reply);
    std::string problem;
    if (!reads(reply.body, problem)) throw UnreadableReply(WithoutValue(problem));
  };
}

void SendForReplay(WebAddress address, ReadsReply reads, Asker asker) {
  QueuedWebAPIRequest::Send({.address = std::move(address),
                             .answered = HandsOn(std::move(reads)),
                             .asker = std::move(asker),
                             .failureText = "ReplayUnavailable"});
}

}  // namespace

void GetBattleHeaderWebRequest::SendText(const std::string& matchGUID, ReadsReply reads, Asker asker) {
  SendForReplay(ApiAddress("getbattleheader/{0}", matchGUID), std::move(reads), std::move(asker));
}

void FetchBattleLog::SendText(const std::string& matchGUID, ReadsReply reads, Asker asker) {
  // The version of this client goes along with the battle's id.
  SendForReplay(ApiAddress("getbattlelogwithversion/{0}/{1}", matchGUID, GameVersion), std::move(reads),
                std::move(asker));
}

void FetchReplayHeaders::SendText(const std::string& publicProfileId, ReadsReply reads, Asker asker) {
  WebAPIRequest::Send({.address = ApiAddress("getplayerbattleheaders/{0}", publicProfileId),
                       .answered = HandsOn(std::move(reads)),
                       .asker = std::move(asker)});
}

// Unlike the overload above, this one posts a form with the key from the settings. The limit and
// the version are only passed on in the address; nothing here shortens the list that comes back.
void FetchReplayHeaders::SendText(const std::string& publicProfileId, ReadsReply reads, int maxHeaders,
                                  std::string_view currentVersion, Asker asker) {
  WebAPIRequest::Send(
      {.address = ApiAddress("getplayerbattleheaderscount/{0}/{1}/{2}", publicProfileId, maxHeaders, currentVersion),
       .method = HttpMethod::Post,
       .form = {{"secretKey", WebAPIRequest::settings.replayKey}},
       .answered = HandsOn(std::move(reads)),
       .asker = std::move(asker)});
}

void PublicProfileWebRequest::Send(const std::string& publicProfileId, Got<PlayerProfile> got, Asker asker) {
  WebAPIRequest::Send({.address = ApiAddress("playerpublicprofile/{0}", publicProfileId),
                       .answered = HandsOn(std::move(got)),
                       .asker = std::move(asker)});
}
