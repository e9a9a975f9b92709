/*
 * Turns server replies into typed records and applies them to the current session. A reply passes
 * through ReadDocument, which rejects bad JSON and null, then a payload reader, and a player
 * record ends in TakePlayer, which decides whether it may replace the current one. Changes made
 * without a server take the same last step, and refusals go through Refuse.
 */
#include "webapi/answers.h"

Session& TheSession() {
  if (Session* session = Session::Now()) return *session;
  throw std::runtime_error("there is no session");
}

Secret SessionToken() {
  const Session* session = Session::Now();
  return {session ? std::string_view(session->sessionToken) : std::string_view()};
}

Json ReadDocument(const HttpReply& reply) {
  Json json;
  std::string problem;
  if (!Json::Read(reply.body, json, problem)) throw UnreadableReply(problem);
  if (json.IsNull()) throw UnreadableReply("the document is null");
  return json;
}

std::string WithoutValue(std::string problem) {
  // The text is cut where the value begins: "expected a number, found 12" becomes "expected a
  // number".
  const size_t value = problem.find(", found ");
  if (value != problem.npos) problem.resize(value);
  return problem;
}

void MustBeGood(const HttpReply& reply) {
  if (!reply.Good()) throw UnreadableReply("status " + std::to_string(reply.status));
}

void TakePlayer(const std::shared_ptr<Player>& player) {
  if (!player || !player->PlayerProgress.Given()) return;
  Session& session = TheSession();
  // Only a reply known to bring the newest record replaces the player. Otherwise the session is
  // just marked as behind, and its observers are told.
  if (WebAPIRequest::BringsNewestRecord()) return session.RefreshRemotePlayer(player);
  session.behind = true;  // the server may have answered the two in the other order
  session.changed.Raise();
}

std::shared_ptr<Player> ReadPlayer(const HttpReply& reply) {
  auto player = std::make_shared<Player>(ReadGoodPayload<Player>(reply));
  if (!player->PlayerProgress.Given()) throw UnreadableReply("no player record");
  return player;
}

ReplyAction TakesPlayer(std::function<void()> after) {
  return [after = std::move(after)](const HttpReply& reply) {
    TakePlayer(ReadPlayer(reply));
    if (after) after();
  };
}

ReplyAction TakesNewPlayer() {
  return [](const HttpReply& reply) {
    if (!reply.body.empty()) TakePlayer(ReadPlayer(reply));
  };
}

std::function<bool()> ChangesPlayer(std::function<void(Player&, const MetaRuleset&)> change) {
  return [change = std::move(change)] {
    const Session& session = TheSession();
    // The change is made on a copy, so whoever still holds the old record sees it unaltered.
    auto changed = std::make_shared<Player>(*session.player);
    change(*changed, *session.metaRuleset);
    TakePlayer(changed);
    return true;
  };
}

std::function<void()> InThisSession(std::function<void(Session&)> action) {
  return [action = std::move(action), run = Session::Runs()] {
    // Testing for a session alone is not enough, as a new one may have started since; the run
    // number captured at creation tells them apart.
    if (Session::Now() && Session::Runs() == run) action(*Session::Now());
  };
}

bool Refuse(const Asker& asker, const std::string& why, std::string_view titleKey) {
  Session& session = TheSession();
  session.behind = true;  // or it would not have asked
  // A text that is not a known key is shown as it stands, which lets the server's own words
  // through.
  const std::string words = why.empty() ? Localised("NotPossibleNow") : LocalisedOr(why, why);
  if (asker.refused)
    asker.refused(words);
  else if (asker.quiet)
    return false;
  else if (why == "NotEnoughGems")
    session.lacksGems.Raise();
  else if (why.empty())
    session.notices.Raise(words);
  else
    session.messages.Raise(words, Localised(titleKey));
  return false;
}

const MetaRuleset* MetaRules() { return Session::Now() ? Session::Now()->metaRuleset.get() : nullptr; }

std::string HashOrNoCache(const std::string* hash) { return hash && !hash->empty() ? *hash : "nocache"; }
