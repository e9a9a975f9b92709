/*
 * Changes what a clan and its members hold, directly on the realm's accounts and clans. Join
 * decides whether a player gets in, and Enter then writes the membership on both sides, in the
 * clan's member list and in the player's own clan fields, before refreshing score, runes and chest
 * week. Donate refuses by throwing, while Join and Apply report a refusal in their result.
 */
#include "servers/clans.h"

#include <algorithm>

#include "servers/chests.h"
#include "servers/refused.h"
#include "shared_data/rules/donation_rules.h"
#include "shared_data/rules/find.h"

// The gold that a player gets for donations is limited per day; the number of cards is not.
DonationReward Donate(RealmState& realm, ClanMessage& request, Account& giver, int count) {
  Account* asking = realm.Find(request.InitiatingPlayer);
  const MetaCardRule* rule = realm.meta.GetCardRule(request.CardRequest);
  Player& player = *giver.player;
  Card* card = player.GetCardById(request.CardRequest, false);
  if (!asking || asking == &giver || asking->player->ClanID != player.ClanID) throw Refused(403, "not in this clan");
  if (!rule) throw Declined("DonationExpired");  // the card has been withdrawn
  const DonationRule donation = DonationRuleFor(rule->Rarity, realm.meta.clanRuleset);
  DonationReward reward;
  // The smallest of what is offered, what the giver owns and what is still wanted: offering 10
  // with 6 in hand to a request at 36 of 40 gives 4. Nothing has been changed yet if this is below
  // 1.
  reward.cards = std::min({count, card ? card->Quantity : 0, request.TotalAllowed - request.TotalDonated});
  if (reward.cards < 1) return {};
  card->Quantity -= reward.cards;
  Card& given = *asking->player->GetCardById(request.CardRequest, true);
  given.Quantity += reward.cards, given.TotalReceived += reward.cards;
  request.TotalDonated += reward.cards;
  // With 0 allowed, the amount still wanted becomes negative (0 - 40), so later donations to this
  // request return an empty reward.
  if (request.TotalDonated == request.TotalAllowed) request.TotalAllowed = 0;  // the request is complete
  const int limit = ValueAt(realm.meta.clanRuleset.donationLimitByTier, player.PlayerProgress.Tier);
  // At 5 gold a card, 4 cards pay 10 instead of 20 if 90 of 100 were already earned today. The
  // inner maximum keeps the upper bound from falling below 0, which std::clamp does not allow.
  reward.gold = std::clamp(donation.gold * reward.cards, 0, std::max(0, limit - player.Stats.DonationGoldEarnedToday));
  reward.experience = donation.experience * reward.cards;
  player.PlayerProgress.Gold += reward.gold;
  player.AddExperience(realm.meta, reward.experience);
  RewardLevel(realm, player, reward.goals);
  player.Stats.DonationGoldEarnedToday += reward.gold;
  player.Stats.CardsDonatedToday += reward.cards;
  player.Stats.WeeklyDonated += reward.cards, player.Stats.TotalDonated += reward.cards;
  asking->player->Stats.TotalDonationsReceived += reward.cards;
  player.Season.CardsDonated += reward.cards;
  player.SevenDayLog.AddDonations(reward.cards, DateTime::UtcNow());
  realm.donated(request);
  return reward;
}

// The rank is entered before the score is counted, so that the newcomer's points are included, and
// ClanID is set before the runes are shared, since they are looked up by it. Room and permission
// are not checked here; Join does that first.
void Enter(RealmState& realm, Player& player, Clan& clan, ClanRank rank) {
  clan.Members[player.PublicProfileID] = rank;
  clan.InvitedPlayers.erase(player.PublicProfileID);
  CountScore(realm, clan);
  player.ClanID = clan.id;
  player.ClanName = clan.Name;
  player.ClanJoinDate = DateTime::UtcNow();
  ShareClanRunes(realm, player);
  StartClanWeek(realm, clan);
}

// An invitation overrides closed recruitment, the minimum tier and the private setting, but not
// the member limit.
JoinClanRequestResult Join(RealmState& realm, Account& account, Clan& clan) {
  using enum JoinClanRequestResult;
  const Player& player = *account.player;
  const bool invited = clan.InvitedPlayers.contains(player.PublicProfileID);
  if (clan.MemberCount() >= realm.meta.clanRuleset.maxMembers) return ClanFull;
  if (!invited && clan.Recruitment == ClanRecruitmentType::Closed) return ClanClosed;
  if (!invited && player.PlayerProgress.Tier < clan.MinimumTier) return NotMinimumTier;
  if (invited || clan.Recruitment != ClanRecruitmentType::Private) {
    Enter(realm, *account.player, clan, ClanRank::Member);
    realm.joined(account);
    return Success;
  }
  // Smaller values are higher ranks, so this reaches moderators and those above them.
  for (const auto& [id, rank] : clan.Members)
    if (Account* member = realm.Find(id); member && rank <= ClanRank::Moderator) {
      member->player->Inbox.AddRequestJoinClan(DateTime::UtcNow(), player.DisplayName, player.PublicProfileID);
      realm.letterArrived(*member);
    }
  return RequestPending;
}

void KeepLed(Clan& clan) {
  const auto first = std::ranges::min_element(clan.Members, {}, [](const auto& member) { return member.second; });
  if (first != clan.Members.end()) first->second = ClanRank::Leader;
}

// Level -1 stands for a rune the clan has not unlocked. If ClanID matches no clan, the player's
// clan runes all drop to -1; their entries stay, and new ones are added only for unlocked runes.
void ShareClanRunes(const RealmState& realm, Player& player) {
  const auto clan = realm.clans.find(player.ClanID);
  for (const SeasonRuneInfo& rune : realm.meta.SeasonRule.RuneInfo) {
    if (rune.Rank != RuneRank::Clan) continue;
    const ClanRuneStat* shared =
        clan == realm.clans.end() ? nullptr : FindBy(clan->second.Season.Runes, &ClanRuneStat::RuneId, rune.RuneId);
    const int level = shared && shared->Unlocked ? shared->Level : -1;
    RuneStat* own = FindBy(player.Season.Runes, &RuneStat::RuneId, rune.RuneId);
    if (!own && level >= 0) own = &Append(player.Season.Runes, &RuneStat::RuneId, rune.RuneId);
    if (own) own->Level = level;
  }
}

// Costs add up and levels count from 0: with costs 10, 20 and 30, the levels need 10, 30 and 60
// points, so 35 points reach level 1. A locked rune counts as -1, whatever its Level says.
bool RaiseClanRune(ClanRuneStat& rune, const SeasonRuneInfo& rule) {
  int reached = -1, needed = 0;
  for (const int cost : rule.Cost)
    if (rune.RunePointsSpent >= (needed += cost)) ++reached;
  if (reached <= (rune.Unlocked ? rune.Level : -1)) return false;
  rune.Unlocked = true;
  rune.Level = reached;
  return true;
}

void CountScore(RealmState& realm, Clan& clan) {
  clan.Score = 0;
  for (const auto& [id, rank] : clan.Members)
    if (const Account* member = realm.Find(id)) clan.Score += member->player->PlayerProgress.VictoryPoints;
}

bool Apply(const ClanOptions& options, Clan& clan) {
  const auto within = [](auto value, int most) { return int(value) >= 0 && int(value) <= most; };
  constexpr size_t LongestLetter = 4;  // in bytes
  constexpr int MostOfArt = 99;
  // Everything is checked before the first assignment, so a refusal leaves the clan untouched. The
  // description's limit is in characters, while size() counts bytes.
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

// The clan's chest starts again each week. If the current week ends too far in the future, it was started while the
// clock was ahead; the previous one then continues.
void StartClanWeek(RealmState& realm, Clan& clan) {
  const DateTime now = DateTime::UtcNow();
  if (now < clan.ChestNextResetTime && clan.ChestNextResetTime <= now + TimeSpan::Days(7)) return;
  const ClanRuleset& rules = realm.meta.clanRuleset;
  const RealmState::ClanWeek ended{clan.ChestNextResetTime, clan.ClanChestProgress};
  // Gives 1 to 7: with the reset on day 1 and today day 3, 5 days are left. On the reset day
  // itself it is 7, so the new end lies after now.
  const int daysLeft = 7 - (now.Weekday() - rules.ClanChestResetDayOfWeek + 7) % 7;
  clan.ChestNextResetTime = now.Date() + TimeSpan::Days(daysLeft);
  clan.ChestEndTime = clan.CurrentChestPeriodStartTime() + TimeSpan::Minutes(rules.ClanChestDurationMinutes);
  // One earlier week is kept per clan. Storing the week just left hands back the one before it; if
  // that has the same end as the week now starting, the clock has returned to it and its shields
  // are restored.
  const RealmState::ClanWeek previous = std::exchange(realm.previousWeeks[clan.id], ended);
  clan.ClanChestProgress = previous.end == clan.ChestNextResetTime ? previous.shields : Empty;
}
