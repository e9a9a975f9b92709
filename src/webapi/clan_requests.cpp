#include "webapi/clan_requests.h"

#include <algorithm>

#include "replies/clan_payloads.h"
#include "webapi/answers.h"
#include "webapi/daily_requests.h"

namespace {

const char* NameOf(ClanLocationType type) {
  static constexpr const char* Names[] = {"International", "Continent", "Country", "All"};
  return Names[std::clamp(int(type), 0, 3)];
}
const char* NameOf(ClanRecruitmentType type) {
  static constexpr const char* Names[] = {"Public", "Private", "Closed"};
  return Names[std::clamp(int(type), 0, 2)];
}

bool ComesBefore(const std::string& a, const std::string& b) {
  const auto lower = [](char letter) { return letter >= 'A' && letter <= 'Z' ? char(letter + 32) : letter; };
  return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(), [lower](char x, char y) {
    return static_cast<unsigned char>(lower(x)) < static_cast<unsigned char>(lower(y));
  });
}

std::function<void(const HttpReply&)> FindsClans(ClanSearchSortOrder sorting, FoundClans found) {
  return [=](const HttpReply& reply) {
    std::vector<Clan> clans = ReadGoodPayload<SearchClanPayload>(reply).Clans;
    std::stable_sort(clans.begin(), clans.end(), [sorting](const Clan& a, const Clan& b) {
      switch (sorting) {
        case ClanSearchSortOrder::NameAZ:
          return ComesBefore(a.Name, b.Name);
        case ClanSearchSortOrder::NameZA:
          return ComesBefore(b.Name, a.Name);
        case ClanSearchSortOrder::Members:
          return a.MemberCount() > b.MemberCount();
        default:
          return a.Score > b.Score;
      }
    });
    found(clans);
  };
}

void EnterClan(const std::optional<Clan>& clan, const std::shared_ptr<Player>& player) {
  TheSession().playerClan = clan ? std::make_shared<Clan>(*clan) : nullptr;
  TakePlayer(player);
}

void GotJoinAnswer(const HttpReply& reply, const std::string& inboxMessageId, const std::function<void()>& removed) {
  const auto answer = ReadGoodPayload<JoinClanPayload>(reply);
  const bool full = answer.result == JoinClanRequestResult::ClanFull;
  const bool joined = answer.result == JoinClanRequestResult::Success;
  if (!inboxMessageId.empty() && (joined || full))
    RemoveInboxMessageRequest::Send(inboxMessageId, {.answered = [removed](bool gone) {
                                      if (gone && removed) removed();
                                    }});
  if (answer.result == JoinClanRequestResult::NotMinimumTier)
    ShowRefusal(Localised("ClanTierReqDesc"), "ClanTierReqTitle");
  if (full) ShowRefusal(Localised("ClanFullDesc"), "ClanFullTitle");
  if (joined) EnterClan(answer.Clan, answer.Player);
}

void RuneUpgradeHasClan(int runeId) {
  if (Session* session = Session::Now(); session && runeId != 0)
    session->RuneUpgradeUpdateReceived(runeId, false, true);
}

void GotDonation(const HttpReply& reply, int previousLevel) {
  const auto donation = ReadGoodPayload<CardDonationPayload>(reply);
  Session& session = TheSession();
  session.donationOutstanding = false;
  if (donation.Player && donation.Player->PlayerProgress.Level != previousLevel) session.levelUpPending = true;
  if (donation.donatedCardCount > 0)
    session.donated.Raise({.donationGoldReward = donation.donationGoldReward,
                           .donationXPReward = donation.donationXPReward,
                           .donationRequestID = donation.donationRequestID});
  if (donation.donationMessage) session.HearClan(*donation.donationMessage);
  TakePlayer(donation.Player);
}

}  // namespace

void SearchClansWebRequest::Send(const ClanSearch& search, FoundClans found) {
  const auto flag = [](bool on) { return std::string(on ? "1" : "0"); };
  QueuedWebAPIRequest::Send({.address = SessionAddress("clans/searchclans/{0}"),
                             .method = HttpMethod::Post,
                             .form = {{"searchString", search.text},
                                      {"locationType", NameOf(search.locationType)},
                                      {"locationCountry", search.country},
                                      {"locationContinent", search.continent},
                                      {"minMembers", std::to_string(search.minMembers)},
                                      {"maxMembers", std::to_string(search.maxMembers)},
                                      {"minScore", std::to_string(search.minScore)},
                                      {"maxScore", std::to_string(search.maxScore)},
                                      {"open", flag(search.open)},
                                      {"private", flag(search.isPrivate)},
                                      {"closed", flag(search.closed)}},
                             .answered = FindsClans(search.sorting, found),
                             .unanswered = [found] { found({}); }});
}

void SearchClansDefaultWebRequest::Send(ClanLocationType locationType, const std::string& country,
                                        const std::string& continent, ClanSearchSortOrder sorting, FoundClans found) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("clans/defaultclansearch/{0}"),
       .method = HttpMethod::Post,
       .form = {{"locationType", NameOf(locationType)}, {"locationCountry", country}, {"locationContinent", continent}},
       .answered = FindsClans(sorting, found),
       .unanswered = [found] { found({}); }});
}

void CreateClanWebRequest::Send(const NewClan& clan, std::function<void()> created) {
  QueuedWebAPIRequest::Send({.address = SessionAddress("clans/createclan/{0}"),
                             .method = HttpMethod::Post,
                             .form = {{"clanName", clan.name},
                                      {"locationType", NameOf(clan.locationType)},
                                      {"location", clan.location},
                                      {"clanDesc", clan.description},
                                      {"icon", std::to_string(clan.icon)},
                                      {"background", std::to_string(clan.background)},
                                      {"border", std::to_string(clan.border)},
                                      {"minTier", std::to_string(clan.minTier)},
                                      {"recruitment", NameOf(clan.recruitment)},
                                      {"inactiveDaysAutoKick", std::to_string(clan.inactiveDaysAutoKick)},
                                      {"inactiveDaysAutoDemote", std::to_string(clan.inactiveDaysAutoDemote)},
                                      {"useGems", clan.useGems ? "True" : "False"}},
                             .answered = [created = std::move(created)](const HttpReply& reply) {
                               const auto answer = ReadGoodPayload<CreateClanPayload>(reply);
                               if (!answer.Succeeded) return;
                               EnterClan(answer.Clan, answer.Player);
                               if (created) created();
                             }});
}

void JoinClanWebRequest::Send(const std::string& clanId, const std::string& inboxMessageId,
                              std::function<void()> removed) {
  QueuedWebAPIRequest::Send(
      {.address = ApiAddress("clans/joinclan/{0}/{1}", clanId, SessionToken()),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [=](const HttpReply& reply) { GotJoinAnswer(reply, inboxMessageId, removed); }});
}

void ClanInfoWebRequest::Send(const std::string& clanId, Finished finished, int runeId, std::function<void()> ended) {
  WebAPIRequest::Send({.address = ApiAddress("clans/getclaninfo/{0}/{1}", clanId, SessionToken()),
                       .answered =
                           [=](const HttpReply& reply) {
                             const auto info = ReadGoodPayload<ClanInfoPayload>(reply);
                             if (finished) finished(info);
                             RuneUpgradeHasClan(runeId);
                           },
                       .unanswered =
                           [=] {
                             if (ended) ended();
                             RuneUpgradeHasClan(runeId);
                           }});
}

// A token is "clan:host:port:chat". Whatever else comes is as good as silence.
void JoinClanChatWebRequest::Send(std::function<void(const std::string& chatToken)> got, std::function<void()> failed) {
  WebAPIRequest::Send({.address = SessionAddress("clans/getclanchattoken/{0}"),
                       .errorBehavior = WebRequestErrorHandling::ClanChatRetry,
                       .answered =
                           [got, failed](const HttpReply& reply) {
                             const bool isToken =
                                 reply.Good() && std::count(reply.body.begin(), reply.body.end(), ':') >= 3;
                             isToken ? got(reply.body) : failed();
                           },
                       .unanswered = failed});
}

void DonateCardWebRequest::Send(const std::string& donationRequestId, int quantity) {
  Session& session = TheSession();
  const int previousLevel = session.player ? session.player->PlayerProgress.Level : 0;
  session.donationOutstanding = true;
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/donatecards/{1}/{2}", donationRequestId, quantity),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [=](const HttpReply& reply) { GotDonation(reply, previousLevel); },
                             .unanswered = InThisSession(&Session::EndDonation)});
}
