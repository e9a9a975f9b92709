/*
 * Turns a request for a leaderboard into an address, a retry policy and a reply handler, and sends
 * it. The plain boards go through SendFor and the friend boards through SendWithFriends, which
 * adds the friend ids. Both leave the reply to HandsOnEntries, which checks it and hands the raw
 * list to the caller. The season stats have their own handler, which reads a typed payload.
 * Nothing is kept here between calls: places and friends come from the arguments or the session at
 * the time of sending.
 */
#include "webapi/leaderboard_requests.h"

#include "replies/player_payloads.h"
#include "webapi/answers.h"

namespace {

// The code becomes a part of the path, where an empty one would leave a gap: "" gives
// leaderboards/lastseasonregion/null.
std::string CodeOrNull(const std::string& code) { return code.empty() ? "null" : code; }

// A player who waits for a board is told at once that it cannot be had, and may ask again.
WebRequestErrorHandling PolicyFor(const Asker& asker) {
  return asker.quiet ? WebRequestErrorHandling::TimeoutRetry : WebRequestErrorHandling::FireAndForget;
}

// The checks run before the callback, so a caller gets nothing but lists, of which an empty one is
// fine. Another kind of document throws UnreadableReply instead.
ReplyAction HandsOnEntries(Got<Json> gotEntries) {
  return [gotEntries = std::move(gotEntries)](const HttpReply& reply) {
    MustBeGood(reply);
    const Json entries = ReadDocument(reply);
    if (entries.GetKind() != Json::Kind::List) throw UnreadableReply("no list");
    if (gotEntries) gotEntries(entries);
  };
}

void SendFor(WebAddress address, Got<Json> gotEntries, Asker asker) {
  // Initializers run in the order in which they are written, so PolicyFor still reads the asker
  // before the last one moves it away.
  WebAPIRequest::Send({.address = std::move(address),
                       .errorBehavior = PolicyFor(asker),
                       .answered = HandsOnEntries(std::move(gotEntries)),
                       .asker = std::move(asker)});
}

// Without a session the form still carries a readable list, "[]".
void SendWithFriends(const char* path, HttpMethod method, Got<Json> gotEntries, Asker asker) {
  WebAPIRequest::Send({.address = SessionAddress(path),
                       .method = method,
                       .form = {{"friends", Session::Now() ? WriteJson(Session::Now()->friendIds) : "[]"}},
                       .errorBehavior = PolicyFor(asker),
                       .answered = HandsOnEntries(std::move(gotEntries)),
                       .asker = std::move(asker)});
}

// Null without a session or without a player in it. The result points into the session's record,
// so use it at once and do not keep it.
const PlayerInformation* Information() {
  const Session* session = Session::Now();
  return session && session->player ? &session->player->Info : nullptr;
}

}  // namespace

void LeaderboardWebRequest::Send(LeaderboardView view, LeaderboardFilter filter, const Player& player,
                                 Got<Json> gotEntries, Asker asker) {
  // This board is chosen by friend ids alone, so the filter and the player are not used.
  if (view == LeaderboardView::Friends) return SendFriendLB(std::move(gotEntries), std::move(asker));
  // With the country filter and the code "DE" the path ends in DE; with a filter that is neither
  // regional nor by country it ends in null. View and filter are sent as their numbers, so
  // renumbering these enums changes the address.
  const std::string place = filter == LeaderboardFilter::Regional  ? CodeOrNull(player.Info.ContinentCode)
                            : filter == LeaderboardFilter::Country ? CodeOrNull(player.Info.CountryCode)
                                                                   : "null";
  SendFor(ApiAddress("leaderboards/{0}/{1}/{2}", int(view), int(filter), place), std::move(gotEntries),
          std::move(asker));
}

void LeaderboardWebRequest::SendFriendLB(Got<Json> gotEntries, Asker asker) {
  SendWithFriends("leaderboards/friends/{0}", HttpMethod::Post, std::move(gotEntries), std::move(asker));
}

void LastSeasonLeaderboardWebRequest::Send(Got<Json> gotEntries, Asker asker) {
  SendFor(ApiAddress("leaderboards/lastseason"), std::move(gotEntries), std::move(asker));
}

void LastSeasonClanLeaderboardWebRequest::Send(Got<Json> gotEntries, Asker asker) {
  SendFor(ApiAddress("leaderboards/lastseasonclan"), std::move(gotEntries), std::move(asker));
}

void LastSeasonRegionLeaderboardWebRequest::Send(Got<Json> gotEntries, Asker asker) {
  const auto* from = Information();
  SendFor(ApiAddress("leaderboards/lastseasonregion/{0}", CodeOrNull(from ? from->ContinentCode : "")),
          std::move(gotEntries), std::move(asker));
}

void LastSeasonCountryLeaderboardWebRequest::Send(Got<Json> gotEntries, Asker asker) {
  const auto* from = Information();
  SendFor(ApiAddress("leaderboards/lastseasoncountry/{0}", CodeOrNull(from ? from->CountryCode : "")),
          std::move(gotEntries), std::move(asker));
}

void LastSeasonFriendLeaderboardWebRequest::Send(Got<Json> gotEntries, Asker asker) {
  SendWithFriends("leaderboards/lastseasonfriend/{0}", HttpMethod::Get, std::move(gotEntries), std::move(asker));
}

// The policy is fixed here: unlike the boards, it does not depend on whether the asker is quiet.
void SeasonStatsWebRequest::Send(Got<std::vector<ServerStatTranslation>> got, Asker asker) {
  WebAPIRequest::Send({.address = SessionAddress("player/{0}/getseasonstats"),
                       .errorBehavior = WebRequestErrorHandling::TimeoutRetry,
                       .answered =
                           [got = std::move(got)](const HttpReply& reply) {
                             const auto stats = ReadGoodPayload<StatTranslationPayload>(reply);
                             if (got) got(stats.Stats);
                           },
                       .asker = std::move(asker)});
}
