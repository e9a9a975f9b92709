// Clans: finding, founding and joining one, and what its members give each other.
#include <algorithm>

#include "core/format.h"
#include "core/letters.h"
#include "replies/clan_payloads.h"
#include "servers/chests.h"
#include "servers/clans.h"
#include "servers/townsfolk.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/donation_rules.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;

// The reference leads into the realm's own map, so whatever a caller changes through it is changed
// in the stored clan. An id with no clan ends the call here, and callers need no check of their
// own.
Clan& ClanOf(Call& call, const std::string& id) {
  const auto clan = call.realm.clans.find(id);
  if (clan == call.realm.clans.end()) throw Declined("ClanIsGone");
  return clan->second;
}

// The place of a name in the list becomes the value of the enum, so the list must keep the order
// of the enum's values. For example, "Country" stands at index 2 in LocationIn and becomes
// ClanLocationType(2). The comparison is exact, and an empty or unknown name gives the value of
// "otherwise".
template <class Enum, size_t count>
Enum Named(const std::string& name, const char* const (&names)[count], Enum otherwise) {
  for (size_t i = 0; i < count; ++i)
    if (name == names[i]) return Enum(i);
  return otherwise;
}
ClanLocationType LocationIn(Call& call) {
  return Named(call.Field("locationType"), {"International", "Continent", "Country", "All"}, ClanLocationType::All);
}

// The bound is written as a sum because sizes are unsigned: text.size() - part.size() would wrap
// round to a huge number when the part is the longer one. As it is, the loop then does not run and
// the answer is false. An empty part is found at once.
bool ContainsIgnoringCase(std::string_view text, std::string_view part) {
  for (size_t at = 0; at + part.size() <= text.size(); ++at)
    if (SameIgnoringCase(text.substr(at, part.size()), part)) return true;
  return false;
}

// Missing fields do not restrict the search.
std::string SearchClans(Call& call) {
  // The loop below goes on after this many matches but adds no more of them, so which clans are
  // returned depends on the order of the map.
  constexpr size_t MostFound = 50;
  // The field is tested for emptiness first because NumberField refuses empty text with a 400. A
  // zero counts as not given too: maxMembers=0 means MaxClanSize, not clans without members.
  const auto limit = [&](const char* field, int otherwise) {
    const int number = call.Field(field).empty() ? 0 : call.NumberField(field);
    return number ? number : otherwise;
  };
  const ClanLocationType place = LocationIn(call);
  // Just one of the two fields is read. For every kind of place other than Country, All included,
  // it is the continent.
  const std::string& code = call.Field(place == ClanLocationType::Country ? "locationCountry" : "locationContinent");
  const int fewest = limit("minMembers", 0), most = limit("maxMembers", SharedConstants::MaxClanSize);
  const int worst = limit("minScore", 0), best = limit("maxScore", std::numeric_limits<int>::max());
  // Recruitment is used as an index into this list, so the names must follow the values of its
  // enum; the clamp below keeps a stray value inside the list. A kind is left out only if its
  // field is exactly "0".
  static constexpr const char* Kinds[] = {"open", "private", "closed"};
  SearchClanPayload found;
  for (const auto& [id, clan] : call.realm.clans) {
    // Both tests must pass. With All and the code "EU", a clan passes if its Location is "EU" or
    // if it is International. With Country and a code, an International clan passes the second
    // test but fails this one.
    const bool there = place == ClanLocationType::All || clan.LocationType == place;
    const bool here = code.empty() || code == clan.Location || clan.LocationType == ClanLocationType::International;
    if (there && here && clan.MemberCount() >= fewest && clan.MemberCount() <= most && clan.Score >= worst &&
        clan.Score <= best && call.Field(Kinds[std::clamp(int(clan.Recruitment), 0, 2)]) != "0" &&
        ContainsIgnoringCase(clan.Name, call.Field("searchString")) && found.Clans.size() < MostFound)
      found.Clans.push_back(clan);
  }
  return WriteJson(found);
}

// The number fields must all be present, since NumberField refuses an empty one with a 400. Names
// that are not in the lists fall back to All and Closed.
ClanOptions OptionsIn(Call& call) {
  return {.Description = call.Field("clanDesc"),
          .Icon = call.NumberField("icon"),
          .Background = call.NumberField("background"),
          .Border = call.NumberField("border"),
          .MinimumTier = call.NumberField("minTier"),
          .LocationType = LocationIn(call),
          .Location = call.Field("location"),
          .Recruitment = Named(call.Field("recruitment"), {"Public", "Private", "Closed"}, ClanRecruitmentType::Closed),
          .InactiveDaysAutoKick = call.NumberField("inactiveDaysAutoKick"),
          .InactiveDaysAutoDemote = call.NumberField("inactiveDaysAutoDemote")};
}

// Problems with the name, the purse or an existing clan are returned in the answer's Error and not
// thrown. Nothing is paid or stored until all checks have passed.
std::string CreateClan(Call& call) {
  CreateClanPayload answer;
  answer.Player = call.account->player;
  const std::string& name = call.Field("clanName");
  PlayerProgress& purse = call.player().PlayerProgress;
  const int gold = call.realm.meta.clanRuleset.creationGoldCost;
  const bool paysGems = call.Field("useGems") == "True";
  // The price in gems of the gold that is lacking. Suppose it is 30: with useGems a purse of 25
  // gems is too small, and without it the limit is 0, so the call fails however many gems there
  // are.
  const int missing = call.realm.meta.StoreRules.GemsRequiredForGoldBalance(gold, purse);  // in gems
  Clan clan;
  // Apply also fills the new clan with the options, so it has to run before the clan is stored. It
  // is skipped if the name has already failed.
  const bool sound =
      IsName(name) && LetterCount(name) <= SharedConstants::ClanNameCharacterLimit && Apply(OptionsIn(call), clan);
  // Each later line overwrites the error of an earlier one. A player who is already in a clan is
  // told so, even if the name is unreadable and the gold is short as well.
  if (!IsName(name)) answer.Error = "NameUnreadable";
  if (missing > (paysGems ? purse.Gems : 0)) answer.Error = paysGems ? "NotEnoughGems" : "NotEnoughGoldTitle";
  if (!call.player().ClanID.empty()) answer.Error = "JoinClanFail_InClan";
  if (!sound || !answer.Error.empty()) return WriteJson(answer);
  PayGold(call, gold, paysGems);
  clan.id = call.realm.random.Guid();
  clan.Version = SharedConstants::CurrentClanVersion;
  clan.Name = name;
  // The range starts at the smallest number with five hexadecimal digits and is bounded by the
  // smallest with six. 0x1A2B3, for example, becomes "1A2B3".
  clan.ClanTag = Format("{0:X5}", call.realm.random.Whole(0x10000, 0x100000));
  clan.CreationDate = DateTime::UtcNow();
  clan.Season.SeasonId = call.realm.meta.SeasonRule.SeasonId;
  Enter(call.realm, call.player(), clan, ClanRank::Leader);
  const std::string id = clan.id;
  // This stores a copy, so it comes after Enter and after every field is set. Later changes to the
  // local clan would not reach the realm.
  answer.Clan = call.realm.clans[id] = clan;
  answer.Succeeded = true;
  return WriteJson(answer);
}

std::string JoinClan(Call& call) {
  JoinClanPayload answer;
  answer.Player = call.account->player;
  const std::string& own = call.player().ClanID;
  if (!own.empty() && own != call.arguments[0]) throw Declined("JoinClanFail_InClan");
  Clan& clan = ClanOf(call, call.arguments[0]);
  // ClanID equals the requested id here, because any other clan was declined above. Join must not
  // run a second time for a member.
  if (!own.empty()) {  // the call is repeated
    answer.Clan = clan;
    return WriteJson(answer);
  }
  answer.result = Join(call.realm, *call.account, clan);
  if (answer.result == JoinClanRequestResult::Success) answer.Clan = clan;
  return WriteJson(answer);
}

std::string ClanInfo(Call& call) {
  ClanInfoPayload info;
  // A copy, so that the motto chosen for the reader's language on the next line does not replace
  // the stored description.
  info.clan = ClanOf(call, call.arguments[0]);
  info.clan.Description = MottoOf(info.clan, call.account->language);
  // Members whose account is not found get no profile, so info.members can be shorter than the
  // clan's own list.
  for (const auto& [id, rank] : info.clan.Members)
    if (const Account* member = call.realm.Find(id)) {
      info.members.push_back(call.realm.ProfileOf(*member));
      if (member->IsOnline()) info.onlineMemberIds.push_back(id);
    }
  info.onlineCount = int(info.onlineMemberIds.size());
  info.timeCreated = DateTime::UtcNow();
  return WriteJson(info);
}

std::string ChatToken(Call& call) {
  if (call.player().ClanID.empty()) throw Declined("YouHaveLeftClan");
  if (!call.realm.chatToken) throw Refused(404, "no chat");
  return call.realm.chatToken(*call.account);
}

std::string DonateCards(Call& call) {
  if (call.player().ClanID.empty()) throw Declined("YouHaveLeftClan");
  const auto found = call.realm.donationRequests.find(call.arguments[0]);
  if (found == call.realm.donationRequests.end())
    throw Declined("DonationExpired");  // replaced, or its member has left
  CardDonationPayload answer;
  // The entry must still be in donationRequests after this call, because the answer below reads it
  // again to show the request as it stands after the gift.
  DonationReward reward = Donate(call.realm, found->second, *call.account, call.Number(1));
  answer.donatedCardCount = reward.cards;
  answer.donationGoldReward = reward.gold, answer.donationXPReward = reward.experience;
  answer.achievementPayloads = std::move(reward.goals);
  answer.donationRequestID = found->second.id;
  answer.donationMessage = found->second;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string OpenClanChest(Call& call) {
  if (call.player().ClanID.empty()) throw Declined("YouHaveLeftClan");
  const Clan& clan = ClanOf(call, call.player().ClanID);
  const ClanRuleset& rules = call.realm.meta.clanRuleset;
  // The chest opens once in each period. Whoever joined at or after the start of the period waits
  // for the next one: with a period from Monday to Monday, a member since Wednesday is declined.
  if (!clan.IsClanChestReady(rules, DateTime::UtcNow()) ||
      call.player().LastClanChestOpenPeriod >= clan.ChestNextResetTime ||
      call.player().ClanJoinDate >= clan.CurrentChestPeriodStartTime())
    throw Declined("ClanChestNotReady");
  // The end of the period serves as its mark. A second call finds the two times equal and is
  // declined; a later period has a later end and passes.
  call.player().LastClanChestOpenPeriod = clan.ChestNextResetTime;
  ChestOpenPayload answer;
  answer.ChestId = call.realm.meta.GetChestIDByName("Clan");
  answer.Reward = FillChest(call.realm, answer.ChestId, clan.ClanChestLevel(rules), call.player());
  answer.Succeeded = true;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

}  // namespace

// The parts that match "*" become the arguments in their order from left to right, so a handler's
// argument numbers depend on its path here.
const std::vector<WebEndpoint> ClanEndpoints{
    {"POST", "clans/searchclans/$", SearchClans},     {"POST", "clans/defaultclansearch/$", SearchClans},
    {"POST", "clans/createclan/$", CreateClan},       {"GET", "clans/joinclan/*/$", JoinClan},
    {"GET", "clans/getclaninfo/*/$", ClanInfo},       {"GET", "clans/getclanchattoken/$", ChatToken},
    {"GET", "player/$/donatecards/*/*", DonateCards}, {"GET", "player/$/openclanchest", OpenClanChest},
};
