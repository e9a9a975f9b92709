// Clans: finding, founding and joining one, and what its members give each other.
#include <algorithm>

#include "core/format.h"
#include "core/letters.h"
#include "replies/clan_payloads.h"
#include "servers/web_endpoint.h"
#include "shared_data/rules/donation_rules.h"
#include "shared_data/rules/find.h"

namespace {

using Call = WebCallToServer;

constexpr size_t LongestLetter = 4;  // in bytes

Clan& ClanOf(Call& call, const std::string& id) {
  const auto clan = call.server.clans.find(id);
  if (clan == call.server.clans.end()) throw Refused(404, "no such clan");
  return clan->second;
}

template <class Enum, size_t count>
Enum Named(const std::string& name, const char* const (&names)[count], Enum otherwise) {
  for (size_t i = 0; i < count; ++i)
    if (name == names[i]) return Enum(i);
  return otherwise;
}
ClanLocationType LocationIn(Call& call) {
  return Named(call.Field("locationType"), {"International", "Continent", "Country", "All"}, ClanLocationType::All);
}

bool ContainsIgnoringCase(std::string_view text, std::string_view part) {
  for (size_t at = 0; at + part.size() <= text.size(); ++at)
    if (SameIgnoringCase(text.substr(at, part.size()), part)) return true;
  return false;
}

// Missing fields do not restrict the search.
std::string SearchClans(Call& call) {
  constexpr size_t MostFound = 50;
  const auto limit = [&](const char* field, int otherwise) {
    const int number = call.Field(field).empty() ? 0 : call.NumberField(field);
    return number ? number : otherwise;
  };
  const ClanLocationType place = LocationIn(call);
  const std::string& code = call.Field(place == ClanLocationType::Country ? "locationCountry" : "locationContinent");
  const int fewest = limit("minMembers", 0), most = limit("maxMembers", SharedConstants::MaxClanSize);
  const int worst = limit("minScore", 0), best = limit("maxScore", std::numeric_limits<int>::max());
  static constexpr const char* Kinds[] = {"open", "private", "closed"};
  SearchClanPayload found;
  for (const auto& [id, clan] : call.server.clans) {
    const bool there = place == ClanLocationType::All || clan.LocationType == place;
    const bool here = code.empty() || code == clan.Location || clan.LocationType == ClanLocationType::International;
    if (there && here && clan.MemberCount() >= fewest && clan.MemberCount() <= most && clan.Score >= worst &&
        clan.Score <= best && call.Field(Kinds[std::clamp(int(clan.Recruitment), 0, 2)]) != "0" &&
        ContainsIgnoringCase(clan.Name, call.Field("searchString")) && found.Clans.size() < MostFound)
      found.Clans.push_back(clan);
  }
  return WriteJson(found);
}

void Enter(WebServer& server, Player& player, Clan& clan, ClanRank rank) {
  clan.Members[player.PublicProfileID] = rank;
  clan.InvitedPlayers.erase(player.PublicProfileID);
  server.CountScore(clan);
  player.ClanID = clan.id;
  player.ClanName = clan.Name;
  player.ClanJoinDate = DateTime::UtcNow();
  server.ShareClanRunes(player);
  server.StartClanWeek(clan);
}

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

std::string CreateClan(Call& call) {
  CreateClanPayload answer;
  answer.Player = call.account->player;
  const std::string& name = call.Field("clanName");
  PlayerProgress& purse = call.player().PlayerProgress;
  const int gold = call.server.meta.clanRuleset.creationGoldCost;
  const bool paysGems = call.Field("useGems") == "True";
  const int missing = call.server.meta.StoreRules.GemsRequiredForGoldBalance(gold, purse);  // in gems
  Clan clan;
  const bool sound = IsName(name) && LetterCount(name) <= SharedConstants::ClanNameCharacterLimit &&
                     WebServer::Take(OptionsIn(call), clan);
  if (!call.player().ClanID.empty()) answer.Error = "JoinClanFail_InClan";
  if (!IsName(name)) answer.Error = "NameUnreadable";
  if (missing > (paysGems ? purse.Gems : 0)) answer.Error = paysGems ? "NotEnoughGems" : "NotEnoughGoldTitle";
  if (!sound || !answer.Error.empty()) return WriteJson(answer);
  PayGold(call, gold, paysGems);
  clan.id = call.server.random.Guid();
  clan.Version = SharedConstants::CurrentClanVersion;
  clan.Name = name;
  clan.ClanTag = Format("{0:X5}", call.server.random.Whole(0x10000, 0x100000));
  clan.CreationDate = DateTime::UtcNow();
  clan.Season.SeasonId = call.server.meta.SeasonRule.SeasonId;
  Enter(call.server, call.player(), clan, ClanRank::Leader);
  const std::string id = clan.id;
  answer.Clan = call.server.clans[id] = clan;
  answer.Succeeded = true;
  return WriteJson(answer);
}

// Tells those who may invite players to a private clan.
void AskToJoin(Call& call, const Clan& clan) {
  for (const auto& [id, rank] : clan.Members)
    if (WebServer::Account* member = call.server.Find(id); member && rank <= ClanRank::Moderator) {
      member->player->Inbox.AddRequestJoinClan(DateTime::UtcNow(), call.player().DisplayName,
                                               call.player().PublicProfileID);
      if (call.server.written) call.server.written(*member);
    }
}

std::string JoinClan(Call& call) {
  JoinClanPayload answer;
  answer.Player = call.account->player;
  const std::string& own = call.player().ClanID;
  if (!own.empty()) {  // already accepted by another clan
    answer.Clan = ClanOf(call, own);
    return WriteJson(answer);
  }
  const auto found = call.server.clans.find(call.arguments[0]);
  if (found == call.server.clans.end()) {  // its last member has left meanwhile
    answer.result = JoinClanRequestResult::ClanClosed;
    return WriteJson(answer);
  }
  Clan& clan = found->second;
  const bool invited = clan.InvitedPlayers.contains(call.player().PublicProfileID);
  answer.result = clan.MemberCount() >= call.server.meta.clanRuleset.maxMembers ? JoinClanRequestResult::ClanFull
                  : invited                                                     ? JoinClanRequestResult::Success
                  : clan.Recruitment == ClanRecruitmentType::Closed             ? JoinClanRequestResult::ClanClosed
                  : call.player().PlayerProgress.Tier < clan.MinimumTier        ? JoinClanRequestResult::NotMinimumTier
                  : clan.Recruitment == ClanRecruitmentType::Private            ? JoinClanRequestResult::RequestPending
                                                                                : JoinClanRequestResult::Success;
  if (answer.result == JoinClanRequestResult::RequestPending) AskToJoin(call, clan);
  if (answer.result == JoinClanRequestResult::Success) {
    Enter(call.server, call.player(), clan, ClanRank::Member);
    answer.Clan = clan;
    if (call.server.joined) call.server.joined(*call.account);
  }
  return WriteJson(answer);
}

std::string ClanInfo(Call& call) {
  ClanInfoPayload info;
  info.clan = ClanOf(call, call.arguments[0]);
  for (const auto& [id, rank] : info.clan.Members)
    if (const WebServer::Account* member = call.server.Find(id)) {
      info.members.push_back(call.server.ProfileOf(*member));
      if (call.server.IsOnline(*member)) info.onlineMemberIds.push_back(id);
    }
  info.onlineCount = int(info.onlineMemberIds.size());
  info.timeCreated = DateTime::UtcNow();
  return WriteJson(info);
}

std::string ChatToken(Call& call) {
  if (call.player().ClanID.empty() || !call.server.chatToken) throw Refused(404, "no chat");
  return call.server.chatToken(*call.account);
}

std::string DonateCards(Call& call) {
  const auto found = call.server.donationRequests.find(call.arguments[0]);
  if (found == call.server.donationRequests.end()) throw Declined();  // the player has requested other cards, or left
  CardDonationPayload answer;
  const WebServer::Thanks thanks = call.server.Donate(found->second, *call.account, call.Number(1));
  answer.donatedCardCount = thanks.cards;
  answer.donationGoldReward = thanks.gold, answer.donationXPReward = thanks.experience;
  answer.donationRequestID = found->second.id;
  answer.donationMessage = found->second;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

std::string OpenClanChest(Call& call) {
  const Clan& clan = ClanOf(call, call.player().ClanID);
  const ClanRuleset& rules = call.server.meta.clanRuleset;
  if (!clan.IsClanChestReady(rules, DateTime::UtcNow()) ||
      call.player().LastClanChestOpenPeriod >= clan.ChestNextResetTime ||
      call.player().ClanJoinDate >= clan.CurrentChestPeriodStartTime())
    throw Refused(403, "not yet");
  call.player().LastClanChestOpenPeriod = clan.ChestNextResetTime;
  ChestOpenPayload answer;
  answer.ChestId = call.server.meta.GetChestIDByName("Clan");
  answer.Reward = call.server.FillChest(answer.ChestId, clan.ClanChestLevel(rules), call.player());
  answer.Succeeded = true;
  answer.Player = call.account->player;
  return WriteJson(answer);
}

}  // namespace

// A day's gold for donations has a limit; cards can be given beyond it.
WebServer::Thanks WebServer::Donate(ClanMessage& request, Account& giver, int count) {
  Account* asking = Find(request.InitiatingPlayer);
  const MetaCardRule* rule = meta.GetCardRule(request.CardRequest);
  Player& player = *giver.player;
  Card* card = player.GetCardById(request.CardRequest, false);
  if (!asking || !rule || asking == &giver || asking->player->ClanID != player.ClanID)
    throw Refused(403, "not in this clan");
  const DonationRule donation = DonationRuleFor(rule->Rarity, meta.clanRuleset);
  Thanks thanks;
  thanks.cards = std::min({count, card ? card->Quantity : 0, request.TotalAllowed - request.TotalDonated});
  if (thanks.cards < 1) return {};
  card->Quantity -= thanks.cards;
  Card& given = *asking->player->GetCardById(request.CardRequest, true);
  given.Quantity += thanks.cards, given.TotalReceived += thanks.cards;
  request.TotalDonated += thanks.cards;
  if (request.TotalDonated == request.TotalAllowed) request.TotalAllowed = 0;  // the request is complete
  const int limit = ValueAt(meta.clanRuleset.donationLimitByTier, player.PlayerProgress.Tier);
  thanks.gold = std::clamp(donation.gold * thanks.cards, 0, std::max(0, limit - player.Stats.DonationGoldEarnedToday));
  thanks.experience = donation.experience * thanks.cards;
  player.PlayerProgress.Gold += thanks.gold;
  player.AddExperience(meta, thanks.experience);
  player.Stats.DonationGoldEarnedToday += thanks.gold;
  player.Stats.CardsDonatedToday += thanks.cards;
  player.Stats.WeeklyDonated += thanks.cards, player.Stats.TotalDonated += thanks.cards;
  asking->player->Stats.TotalDonationsReceived += thanks.cards;
  player.Season.CardsDonated += thanks.cards;
  player.SevenDayLog.AddDonations(thanks.cards, DateTime::UtcNow());
  if (donated) donated(request);
  return thanks;
}

void WebServer::ShareClanRunes(Player& player) const {
  const auto clan = clans.find(player.ClanID);
  for (const SeasonRuneInfo& rune : meta.SeasonRule.RuneInfo) {
    if (rune.Rank != RuneRank::Clan) continue;
    const ClanRuneStat* shared =
        clan == clans.end() ? nullptr : FindBy(clan->second.Season.Runes, &ClanRuneStat::RuneId, rune.RuneId);
    const int level = shared && shared->Unlocked ? shared->Level : -1;
    RuneStat* own = FindBy(player.Season.Runes, &RuneStat::RuneId, rune.RuneId);
    if (!own && level >= 0) own = &Append(player.Season.Runes, &RuneStat::RuneId, rune.RuneId);
    if (own) own->Level = level;
  }
}

void WebServer::CountScore(Clan& clan) {
  clan.Score = 0;
  for (const auto& [id, rank] : clan.Members)
    if (const Account* member = Find(id)) clan.Score += member->player->PlayerProgress.VictoryPoints;
}

bool WebServer::Take(const ClanOptions& options, Clan& clan) {
  const auto within = [](auto value, int most) { return int(value) >= 0 && int(value) <= most; };
  constexpr int MostOfArt = 99;
  const bool sound = options.Description.size() <= SharedConstants::ClanDescriptionCharacterLimit * LongestLetter &&
                     within(options.Icon, MostOfArt) && within(options.Background, MostOfArt) &&
                     within(options.Border, MostOfArt) && within(options.MinimumTier, SharedConstants::MaxGameTier) &&
                     within(options.LocationType, int(ClanLocationType::Country)) && options.Location.size() <= 2 &&
                     within(options.Recruitment, int(ClanRecruitmentType::Closed)) &&
                     within(options.InactiveDaysAutoKick, SharedConstants::MaxInactiveDaysAutoKick) &&
                     within(options.InactiveDaysAutoDemote, SharedConstants::MaxInactiveDaysAutoKick);
  if (!sound) return false;
  clan.Description = options.Description;
  clan.Icon = options.Icon, clan.Background = options.Background, clan.Border = options.Border;
  clan.MinimumTier = options.MinimumTier;
  clan.LocationType = options.LocationType, clan.Location = options.Location;
  clan.Recruitment = options.Recruitment;
  clan.InactiveDaysAutoKick = options.InactiveDaysAutoKick;
  clan.InactiveDaysAutoDemote = options.InactiveDaysAutoDemote;
  return true;
}

// The clan's chest starts again each week. A week that is too far ahead was started while the clock was ahead: then the
// previous one continues.
void WebServer::StartClanWeek(Clan& clan) {
  const DateTime now = DateTime::UtcNow();
  if (now < clan.ChestNextResetTime && clan.ChestNextResetTime <= now + TimeSpan::Days(7)) return;
  const ClanRuleset& rules = meta.clanRuleset;
  const ClanWeek ended{clan.ChestNextResetTime, clan.ClanChestProgress};
  const int daysLeft = 7 - (now.Weekday() - rules.ClanChestResetDayOfWeek + 7) % 7;
  clan.ChestNextResetTime = now.Date() + TimeSpan::Days(daysLeft);
  clan.ChestEndTime = clan.CurrentChestPeriodStartTime() + TimeSpan::Minutes(rules.ClanChestDurationMinutes);
  const ClanWeek former = std::exchange(formerWeeks[clan.id], ended);
  clan.ClanChestProgress = former.end == clan.ChestNextResetTime ? former.shields : Empty;
}

const std::vector<WebEndpoint> ClanEndpoints{
    {"POST", "clans/searchclans/$", SearchClans},     {"POST", "clans/defaultclansearch/$", SearchClans},
    {"POST", "clans/createclan/$", CreateClan},       {"GET", "clans/joinclan/*/$", JoinClan},
    {"GET", "clans/getclaninfo/*/$", ClanInfo},       {"GET", "clans/getclanchattoken/$", ChatToken},
    {"GET", "player/$/donatecards/*/*", DonateCards}, {"GET", "player/$/openclanchest", OpenClanChest},
};
