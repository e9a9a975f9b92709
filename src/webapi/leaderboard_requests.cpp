#include "webapi/leaderboard_requests.h"

#include "replies/player_payloads.h"
#include "webapi/answers.h"

namespace {

std::string CodeOrNull(const std::string& code) { return code.empty() ? "null" : code; }

std::string Friends() { return Session::Now() ? WriteJson(Session::Now()->friendIds) : "[]"; }

// Runs with the entries of a good reply; an empty one changes nothing.
std::function<void(const HttpReply&)> OnEntries(std::function<void(const Json& entries)> use) {
  return [use = std::move(use)](const HttpReply& reply) {
    if (reply.body.empty()) return;
    MustBeGood(reply);
    const Json entries = ReadDocument(reply);
    if (entries.GetKind() != Json::Kind::List) throw UnreadableReply("no list");
    use(entries);
  };
}

std::function<void(const HttpReply&)> HandsOn(GotLeaderboard callback, LeaderboardView view) {
  return OnEntries([=](const Json& entries) {
    if (callback) callback(entries, view);
  });
}

void SendLastSeason(WebAddress address, GotLeaderboard callback) {
  WebAPIRequest::Send(
      {.address = std::move(address), .answered = HandsOn(std::move(callback), LeaderboardView::LastSeason)});
}

void SendFriends(LeaderboardView view, GotLeaderboard callback) {
  WebAPIRequest::Send({.address = SessionAddress("leaderboards/friends/{0}"),
                       .method = HttpMethod::Post,
                       .form = {{"friends", Friends()}},
                       .answered = HandsOn(std::move(callback), view)});
}

const PlayerInformation* Information() {
  const Session* session = Session::Now();
  return session && session->player ? &session->player->Info : nullptr;
}

}  // namespace

void LeaderboadWebRequest::Send(LeaderboardView view, LeaderboardFilter filter, const Player& player,
                                GotLeaderboard callback) {
  if (view == LeaderboardView::Friends) return SendFriends(view, std::move(callback));
  const std::string place = filter == LeaderboardFilter::Regional  ? CodeOrNull(player.Info.ContinentCode)
                            : filter == LeaderboardFilter::Country ? CodeOrNull(player.Info.CountryCode)
                                                                   : "null";
  WebAPIRequest::Send({.address = ApiAddress("leaderboards/{0}/{1}/{2}", int(view), int(filter), place),
                       .answered = HandsOn(std::move(callback), view)});
}

void LeaderboadWebRequest::SendFriendLB(GotLeaderboard callback) {
  SendFriends(LeaderboardView::Player, std::move(callback));
}

void LastSeasonLeaderboadWebRequest::Send(GotLeaderboard callback) {
  SendLastSeason(ApiAddress("leaderboards/lastseason"), std::move(callback));
}

void LastSeasonClanLeaderboadWebRequest::Send(GotLeaderboard callback) {
  SendLastSeason(ApiAddress("leaderboards/lastseasonclan"), std::move(callback));
}

void LastSeasonRegionLeaderboadWebRequest::Send(GotLeaderboard callback) {
  const auto* from = Information();
  SendLastSeason(ApiAddress("leaderboards/lastseasonregion/{0}", CodeOrNull(from ? from->ContinentCode : "")),
                 std::move(callback));
}

void LastSeasonCountryLeaderboadWebRequest::Send(GotLeaderboard callback) {
  const auto* from = Information();
  SendLastSeason(ApiAddress("leaderboards/lastseasoncountry/{0}", CodeOrNull(from ? from->CountryCode : "")),
                 std::move(callback));
}

void LastSeasonFriendLeaderboadWebRequest::Send(GotLeaderboard callback) {
  WebAPIRequest::Send({.address = SessionAddress("leaderboards/lastseasonfriend/{0}"),
                       .form = {{"friends", Friends()}},
                       .answered = HandsOn(std::move(callback), LeaderboardView::LastSeason)});
}

void SeasonStatsWebRequest::Send(std::function<void(const std::vector<ServerStatTranslation>&)> callback) {
  WebAPIRequest::Send({.address = SessionAddress("player/{0}/getseasonstats"),
                       .answered = [callback = std::move(callback)](const HttpReply& reply) {
                         if (reply.body.empty()) return;
                         const auto stats = ReadGoodPayload<StatTranslationPayload>(reply);
                         if (callback) callback(stats.Stats);
                       }});
}
