// Shared by all requests: addresses below the API, and functions that read replies and apply them. For this room only.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/texts.h"
#include "session/session.h"
#include "shared_data/json.h"
#include "webapi/web_api_request.h"

Session& TheSession();  // raises an error if there is none
Secret SessionToken();  // empty before the login

template <class... Parts>
WebAddress ApiAddress(std::string_view pattern, const Parts&... parts) {
  return WebAddress(WebAPIRequest::Paths().APIUrl, pattern, parts...);
}
// An address with the session token as {0}.
template <class... Parts>
WebAddress SessionAddress(std::string_view pattern, const Parts&... parts) {
  return ApiAddress(pattern, SessionToken(), parts...);
}
inline WebAddress RecordAddress() { return SessionAddress("player/{0}/checkchallenges"); }  // gives the player's record

// The server's message in this reply. An error reply may still contain the reason; one without a valid record raises
// UnreadableReply.
Json ReadDocument(const HttpReply& reply);
std::string WithoutValue(std::string problem);  // removes the value that was found, as it may be secret
template <class Payload>
Payload ReadPayload(const HttpReply& reply) {
  Read<Payload> payload(ReadDocument(reply));
  if (!payload) throw UnreadableReply(WithoutValue(payload.Problem()));
  return std::move(*payload);
}
void MustBeGood(const HttpReply& reply);  // raises UnreadableReply for error replies
template <class Payload>
Payload ReadGoodPayload(const HttpReply& reply) {
  MustBeGood(reply);
  return ReadPayload<Payload>(reply);
}

// Replaces the player's record by the one from a reply, if that is complete: error replies may contain anything.
// A slow reply does not replace a newer record.
void TakePlayer(const std::shared_ptr<Player>& player);
std::shared_ptr<Player> ReadPlayer(const HttpReply& reply);  // a complete record; otherwise raises UnreadableReply
// For replies that contain only the player's record; `after` runs once the record has been replaced.
ReplyAction TakesPlayer(std::function<void()> after = nullptr);
ReplyAction TakesNewPlayer();  // the same for replies that are empty if nothing has changed
// For playing without a server: makes the same change on this device, by the same rules.
std::function<bool()> ChangesPlayer(std::function<void(Player&, const MetaRuleset&)> change);
// Passes a record from the reply to the caller.
template <class Payload>
ReplyAction HandsOn(Got<Payload> got) {
  return [got = std::move(got)](const HttpReply& reply) {
    const auto payload = ReadGoodPayload<Payload>(reply);
    if (got) got(payload);
  };
}

// For `unanswered`: runs the action only if the session that sent the request still exists.
std::function<void()> InThisSession(std::function<void(Session&)> action);

// Tells the player once why a request was refused: through the asker, as a message or, for missing gems, as an offer.
// `why` is the key of a text, the server's own words, or empty. Always returns false, for the reply's action.
bool Refuse(const Asker& asker, const std::string& why = "", std::string_view titleKey = "GenericProblemHeader");

const MetaRuleset* MetaRules();                      // null until they are loaded
std::string HashOrNoCache(const std::string* hash);  // of a cached file; "nocache" if there is none
