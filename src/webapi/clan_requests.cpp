/*
 * Searches, creates and joins clans and gives cards to clan members, then brings the session in
 * line with the server's answers. Send methods turn their arguments into an address or a form and
 * pass on actions that run when the reply comes. Search results are sorted here before they reach
 * the caller. Creating and joining both end in EnterClan, which sets the session's clan and player
 * together. A donation raises the session's donationOutstanding flag before it is sent, and the
 * reply, the recovery or the missing answer ends that waiting.
 */
#include "webapi/clan_requests.h"

#include <algorithm>

#include "core/alphabet.h"
#include "replies/clan_payloads.h"
#include "webapi/answers.h"
#include "webapi/daily_requests.h"

namespace {

// The names must stand in the order of the enum's values, which serve as the index. A value
// outside the range gets the nearest name instead of reading past the array: 7 becomes "All" and
// -1 becomes "International".
const char* NameOf(ClanLocationType type) {
  static constexpr const char* Names[] = {"International", "Continent", "Country", "All"};
  return Names[std::clamp(int(type), 0, 3)];
}
const char* NameOf(ClanRecruitmentType type) {
  static constexpr const char* Names[] = {"Public", "Private", "Closed"};
  return Names[std::clamp(int(type), 0, 2)];
}

// Names with the same plain letters count as equal, so the stable sort leaves them in the order
// the server sent.
bool ComesBefore(const std::string& a, const std::string& b) { return PlainLetters(a) < PlainLetters(b); }

// Sorts a copy of the reply's clans and then calls `found` once, with an empty list if there are
// none. Equal clans keep the server's order: member counts of 30, 45 and 30 become 45, then the
// two 30s as they came. A sort order without its own case falls back to the highest score first.
ReplyAction FindsClans(ClanSearchSortOrder sorting, Got<std::vector<Clan>> found) {
  return [=](const HttpReply& reply) {
    std::vector<Clan> clans = ReadGoodPayload<SearchClanPayload>(reply).Clans;
    std::stable_sort(clans.begin(), clans.end(), [sorting](const Clan& a, const Clan& b) {
      switch (sorting) {
        case ClanSearchSortOrder::NameAZ:
          return ComesBefore(a.Name, b.Name);
        case ClanSearchSortOrder::NameZA:
          // The arguments are swapped rather than the result negated. Negation would put two equal
          // names each before the other, which std::stable_sort does not allow.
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

// Without a clan the session's clan is cleared. The clan is set before the player is taken over,
// so whatever runs inside TakePlayer already finds the clan that belongs to the new player.
void EnterClan(const std::optional<Clan>& clan, const std::shared_ptr<Player>& player) {
  TheSession().playerClan = clan ? std::make_shared<Clan>(*clan) : nullptr;
  TakePlayer(player);
}

// Tells the player why they have not joined. Private clans must first accept a request.
bool TellWhyNot(JoinClanRequestResult result, const Asker& asker) {
  switch (result) {
    case JoinClanRequestResult::ClanFull:
      return Refuse(asker, "ClanFullDesc", "ClanFullTitle");
    case JoinClanRequestResult::ClanClosed:
      return Refuse(asker, "ClanJoinClosedWarning", "ClanFullTitle");
    case JoinClanRequestResult::RequestPending:
      return Refuse(asker, "ClanRequestSentDesc", "ClanRequestSentTitle");
    case JoinClanRequestResult::NotMinimumTier:
      return Refuse(asker, "ClanTierReqDesc", "ClanTierReqTitle");
    // Results without a text of their own end here, so a new enum value is still treated as a
    // refusal.
    default:
      return Refuse(asker);
  }
}

// Returns true only when the player is in the clan. Otherwise it returns what Refuse gives, and
// neither the clan nor the player from the reply is taken over.
bool GotJoinAnswer(const HttpReply& reply, const std::string& inboxMessageId, const Asker& asker) {
  const auto answer = ReadGoodPayload<JoinClanPayload>(reply);
  const bool joined = answer.result == JoinClanRequestResult::Success;
  // The invitation is used up once the player has joined, and also if the clan is full. After
  // other refusals, such as a closed clan or a tier that is too low, it stays in the inbox. An
  // empty id means that there was no invitation.
  if (!inboxMessageId.empty() && (joined || answer.result == JoinClanRequestResult::ClanFull))
    RemoveInboxMessageRequest::Send(inboxMessageId, {.quiet = true});
  if (!joined) return TellWhyNot(answer.result, asker);
  EnterClan(answer.Clan, answer.Player);
  return true;
}

bool GotDonation(const HttpReply& reply, const Asker& asker) {
  const auto donation = ReadGoodPayload<CardDonationPayload>(reply);
  Session& session = TheSession();
  // Cleared before the result is looked at, so a refused donation ends the waiting too.
  session.donationOutstanding = false;
  // A count of 0 means that nothing was given. The chat message and the player are taken over even
  // then, so that both show the state on the server.
  const bool given = donation.donatedCardCount > 0;
  if (given)
    session.donated.Raise({.donationGoldReward = donation.donationGoldReward,
                           .donationXPReward = donation.donationXPReward,
                           .donationRequestID = donation.donationRequestID});
  if (donation.donationMessage) session.ReceiveClanMessage(*donation.donationMessage);
  TakePlayer(donation.Player);
  session.ReportAchievements(donation.achievementPayloads);
  const bool over = donation.donationMessage && donation.donationMessage->TotalAllowed <= 0;  // somebody was quicker
  // Refuse runs only if nothing was given, because a true `given` ends the expression. The text
  // for an expired request needs a message that allows no more cards; otherwise the text stays
  // empty.
  return given || Refuse(asker, over ? "DonationExpired" : "", "Clan");
}

// Stands in for GotDonation when only the player is known afterwards. A higher TotalDonated proves
// that the gift arrived, and the rewards are worked out from the difference: gold from 100 to 150
// and experience from 2000 to 2010 give 50 and 10. Without that proof it returns false and leaves
// the session untouched.
Recovery RecoversDonation(const std::string& requestId) {
  return [=](const Player& before, const std::shared_ptr<Player>& now) {
    if (now->Stats.TotalDonated <= before.Stats.TotalDonated) return false;
    const PlayerProgress &had = before.PlayerProgress, &has = now->PlayerProgress;
    TheSession().donationOutstanding = false;
    // Gold may also have been spent in between. If it went from 100 to 80, the reward is reported
    // as 0 rather than -20.
    TheSession().donated.Raise({.donationGoldReward = std::max(0, has.Gold - had.Gold),
                                .donationXPReward = has.CumulativeExperience - had.CumulativeExperience,
                                .donationRequestID = requestId});
    return true;
  };
}

// Being in a clan now is not enough: a player who was already in one before would pass as having
// just created it.
bool HasEnteredClan(const Player& before, const std::shared_ptr<Player>& now) {
  return before.ClanID.empty() && !now->ClanID.empty();
}

}  // namespace

void SearchClansWebRequest::Send(const ClanSearch& search, Got<std::vector<Clan>> found, Asker asker) {
  const auto flag = [](bool on) { return std::string(on ? "1" : "0"); };
  // The sort order is not part of the form. It goes to FindsClans, which applies it when the reply
  // has come.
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
                             .answered = FindsClans(search.sorting, std::move(found)),
                             .asker = std::move(asker)});
}

void SearchClansDefaultWebRequest::Send(ClanLocationType locationType, const std::string& country,
                                        const std::string& continent, ClanSearchSortOrder sorting,
                                        Got<std::vector<Clan>> found, Asker asker) {
  QueuedWebAPIRequest::Send(
      {.address = SessionAddress("clans/defaultclansearch/{0}"),
       .method = HttpMethod::Post,
       .form = {{"locationType", NameOf(locationType)}, {"locationCountry", country}, {"locationContinent", continent}},
       .answered = FindsClans(sorting, std::move(found)),
       .asker = std::move(asker)});
}

void CreateClanWebRequest::Send(const NewClan& clan, Asker asker) {
  // Marked as priced whatever `useGems` says; the flag itself travels in the form as "True" or
  // "False", unlike the "1" and "0" of the clan search.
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
                             .answered =
                                 [asker](const HttpReply& reply) {
                                   const auto answer = ReadGoodPayload<CreateClanPayload>(reply);
                                   // A readable reply can still be a refusal. It then shows the
                                   // server's own error text and leaves the session's clan and
                                   // player as they are.
                                   if (!answer.Succeeded) return Refuse(asker, answer.Error);
                                   EnterClan(answer.Clan, answer.Player);
                                   return true;
                                 },
                             .recover = HasEnteredClan,
                             .asker = asker,
                             .priced = true});
}

void JoinClanWebRequest::Send(const std::string& clanId, const std::string& inboxMessageId, Asker asker) {
  // The clan's id comes first in this address, so the session token is passed by hand as the
  // second value. SessionAddress, used for the other player requests, leaves only the places from
  // {1} on to its arguments.
  QueuedWebAPIRequest::Send(
      {.address = ApiAddress("clans/joinclan/{0}/{1}", clanId, SessionToken()),
       .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
       .answered = [=](const HttpReply& reply) { return GotJoinAnswer(reply, inboxMessageId, asker); },
       .asker = asker});
}

void ClanInfoWebRequest::Send(const std::string& clanId, Got<ClanInfoPayload> got, Asker asker) {
  WebAPIRequest::Send({.address = ApiAddress("clans/getclaninfo/{0}/{1}", clanId, SessionToken()),
                       .answered = HandsOn(std::move(got)),
                       .asker = std::move(asker)});
}

// A token is "clan:host:port:chat". Anything else counts as no reply.
void JoinClanChatWebRequest::Send(Got<std::string> gotToken, Asker asker) {
  WebAPIRequest::Send({.address = SessionAddress("clans/getclanchattoken/{0}"),
                       .errorBehavior = WebRequestErrorHandling::ClanChatRetry,
                       .answered =
                           [gotToken](const HttpReply& reply) {
                             // Three colons separate the four parts, so "a:b:80:c" passes and
                             // "a:b:80" does not. More colons are accepted, and the parts
                             // themselves are not examined.
                             const bool isToken =
                                 reply.Good() && std::count(reply.body.begin(), reply.body.end(), ':') >= 3;
                             if (isToken) gotToken(reply.body);
                             return isToken;
                           },
                       .asker = std::move(asker)});
}

void DonateCardWebRequest::Send(const std::string& donationRequestId, int quantity, Asker asker) {
  // Set before sending, so the waiting has begun whenever the answer comes. GotDonation,
  // RecoversDonation and EndDonation cover its ways to end; a new way out of this request has to
  // end it as well.
  TheSession().donationOutstanding = true;
  QueuedWebAPIRequest::Send({.address = SessionAddress("player/{0}/donatecards/{1}/{2}", donationRequestId, quantity),
                             .errorBehavior = WebRequestErrorHandling::TimeoutRetryErrorRestart,
                             .answered = [=](const HttpReply& reply) { return GotDonation(reply, asker); },
                             .unanswered = InThisSession(&Session::EndDonation),
                             .recover = RecoversDonation(donationRequestId),
                             .asker = asker});
}
