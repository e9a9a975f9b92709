/*
 * Lets the bots take part in clans: they chat, give and request cards, give rune points, accept
 * battles, and join or leave. React answers what players do and the periodic passes act unasked,
 * mostly by adding plans that Process carries out when they are due. Time passes in between, so
 * plans hold ids rather than references and look everything up again. Most actions go through
 * ClanChatServer::Act, under the same checks as for players. That calls React in turn, which
 * ignores bots so that they do not keep answering each other.
 */
#include "servers/clan_life.h"

#include <algorithm>

#include "core/log.h"
#include "servers/clans.h"
#include "servers/matches.h"
#include "servers/townsfolk.h"
#include "shared_data/rules/donation_rules.h"
#include "shared_data/rules/find.h"

namespace {

using Type = ClanMessageType;

// Also added to the time between rounds of requests, see AskForCards.
constexpr int LongestThought = 60;  // seconds before a member asks for cards
constexpr double SecondsBetweenRequests = 1800, SecondsBetweenSearches = 60, SecondsBetweenGifts = 5;

// Not if the clock has been set back since.
bool IsWithin(TimeSpan span, DateTime since) {
  const TimeSpan age = DateTime::UtcNow() - since;
  return age.ticks >= 0 && age < span;
}

// As for players: they must own the card, and wait after a request and after joining a clan.
bool MayAsk(const RealmState& realm, const Player& member, int wanted) {
  // Judges by the requests that still exist: the member's own must all be older than the wait for
  // their card's rarity. Requests for cards without a rule are not counted.
  const ClanRuleset& rules = realm.meta.clanRuleset;
  return member.HasCard(wanted) && !IsWithin(TimeSpan::Hours(rules.ClanChangeDonationCooldown), member.ClanJoinDate) &&
         std::ranges::none_of(realm.donationRequests, [&](const auto& entry) {
           const ClanMessage& request = entry.second;
           const MetaCardRule* card = realm.meta.GetCardRule(request.CardRequest);
           return request.InitiatingPlayer == member.PublicProfileID && card &&
                  IsWithin(TimeSpan::Hours(DonationRuleFor(card->Rarity, rules).hours), request.Date);
         });
}

}  // namespace

// The first requests come at a random time within the first half hour. The chat's callbacks hold a
// pointer to this object, so it must exist for as long as they can be called.
ClanLife::ClanLife(RealmState& realm, ClanChatServer& chat)
    : realm(realm),
      chat(chat),
      nextRequest(SecondsSinceStart() + double(realm.random.Real(0, float(SecondsBetweenRequests)))) {
  chat.onMessage = [this](const ClanMessage& message) { React(message); };
  chat.onInvitation = [this](const Account& invited, const Clan& clan) {
    // Invited players decide for themselves.
    if (invited.bot) JoinSoon(invited, clan);
  };
}

void ClanLife::Process() {
  const double now = SecondsSinceStart();
  for (size_t i = 0; i < plans.size(); ++i) {
    if (now < plans[i].when) continue;
    // The plan is taken out of the list before it runs, because acting can add plans and so move
    // the list's contents. The index steps back to meet the plan that has moved up; at 0 it wraps
    // around, and the loop's increment brings it back to 0.
    const Plan plan = std::move(plans[i]);
    plans.erase(plans.begin() + ptrdiff_t(i--));
    // Drops the plan if the account no longer exists, or has joined or left a clan contrary to
    // what the plan assumed.
    if (Account* member = realm.Find(plan.member); member && !member->player->ClanID.empty() == plan.isMember)
      Guard("what a clan's member does", [&] { plan.act(*member); });
  }
  if (now > nextRequest) AskForCards();
  if (now > nextSearch) SeekClans();
  if (now > nextGift) GiveForRunes();
}

// After each gift, all members' clients fetch the clan again. So only what is due at the start, before anybody has
// logged in, is given all at once.
void ClanLife::GiveForRunes() {
  bool mayGive = true;
  // Zero means that there has been no round yet.
  const bool allAtOnce = nextGift == 0;
  nextGift = SecondsSinceStart() + SecondsBetweenGifts;
  GiveRunePoints(realm, [&](Account& giver, const ClanMessage& gift) {
    // The first gift always passes. The exchange then leaves `allAtOnce` behind, so further gifts
    // of this round pass only in the first one.
    if (std::exchange(mayGive, allAtOnce)) chat.Act(giver, gift);
  });
}

void ClanLife::React(const ClanMessage& message) {
  const Account* speaker = realm.Find(message.InitiatingPlayer);
  if (!speaker || speaker->bot) return;
  // Copied, since the plans run long after this message is gone.
  const std::string id = message.id, to = message.InitiatingPlayer;
  if (message.messageType == Type::SystemNotification && message.MessageText == "ClanJoinPlayerMsg") Greet(*speaker);
  if (message.messageType == Type::Chat)
    Somebody(message.ClanId, 6, 12, [=, this](auto& member) { Answer(member, id, to); });
  // A request is said again after each donation, so with 4 of 10 cards given another member is
  // picked, and so on until it is filled. A finished request allows 0 and attracts nobody.
  if (message.messageType == Type::DonationRequest && message.TotalDonated < message.TotalAllowed)
    Somebody(message.ClanId, 10, 60, [=, this](auto& member) { Give(member, id); });
  // Only new offers arrive here; their end is sent to the clan without onMessage.
  if (message.messageType == Type::JoinFriendlyBattle)
    Somebody(message.ClanId, 3, 6, [=, this](auto& member) { Fight(member, id); });
}

void ClanLife::Greet(const Account& newcomer) {
  const std::string to = newcomer.player->PublicProfileID;
  Somebody(newcomer.player->ClanID, 4, 10, [=, this](auto& member) { Say(member, Topic::Newcomer, to); });
}

// Chooses the member at once but lets them act `from` to `to` seconds later, scaled by `pace`.
// Only bots that are not in a battle and that `suits` accepts are considered; if there are none,
// nothing is planned. `suits` is used only during this call, while `act` is kept.
void ClanLife::Somebody(const std::string& clanId, int from, int to, std::function<void(Account&)> act,
                        const std::function<bool(const Account&)>& suits) {
  std::vector<std::string> members;
  if (const auto clan = realm.clans.find(clanId); clan != realm.clans.end())
    for (const auto& [id, rank] : clan->second.Members)
      if (const Account* member = realm.Find(id); member && member->bot && !FightOf(realm, *member) && suits(*member))
        members.push_back(id);
  if (members.empty()) return;
  // The upper end is exclusive, so the result is a valid index.
  const std::string& chosen = members[size_t(realm.random.Whole(0, int(members.size())))];
  plans.push_back(
      {SecondsSinceStart() + pace * double(realm.random.Real(float(from), float(to))), chosen, std::move(act)});
}

// Answers all that the player has just said, once. Does nothing if more has been said since.
void ClanLife::Answer(Account& member, const std::string& messageId, const std::string& to) {
  constexpr TimeSpan Burst = TimeSpan::Minutes(1);
  const auto& history = chat.rooms[member.player->ClanID].history;
  // Goes back through the chat until a message has a recognised topic. If the player's last line
  // says nothing particular but the one before it does, that earlier topic is answered. A message
  // from somebody else, or one older than a minute, ends the search.
  Topic topic = Topic::Anything;
  bool latest = true;
  for (auto message = history.rbegin(); message != history.rend() && topic == Topic::Anything; ++message) {
    if (message->messageType != Type::Chat) continue;
    // Only the newest chat message is compared. If it is not the one that led to this plan, the
    // answer is left to whoever reacts to the later one.
    if (std::exchange(latest, false) && message->id != messageId) return;
    if (message->InitiatingPlayer != to || !IsWithin(Burst, message->Date)) break;
    topic = TopicOf(message->MessageText);
  }
  Say(member, topic, to);
}

// Says none of what has been said lately, even before the last start.
void ClanLife::Say(Account& member, Topic topic, const std::string& to) {
  const Account* listener = realm.Find(to);
  std::vector<std::string_view> lines = LinesOn(topic, listener && listener->language == "de");
  const auto& history = chat.rooms[member.player->ClanID].history;
  // Of 10 lines, 5 remain to choose from at least, however much has been said: going back further
  // stops there.
  const size_t fewest = lines.size() / 2;
  for (auto said = history.rbegin(); said != history.rend() && lines.size() > fewest; ++said)
    std::erase(lines, std::string_view(said->MessageText));
  ClanMessage message;
  message.messageType = Type::Chat;
  message.MessageText = std::string(realm.random.TakeFrom(lines));
  // Goes through Act and so into the history, where the next call finds it as already said.
  chat.Act(member, message);
}

void ClanLife::Give(Account& member, const std::string& requestId) {
  // The request may have been closed or replaced while the member was waiting to act.
  const auto request = realm.donationRequests.find(requestId);
  if (request == realm.donationRequests.end()) return;
  // The upper end is exclusive: a request for 10 gets 1 to 5 cards, and a request for 1 gets 1.
  const int count = realm.random.Whole(1, 1 + std::max(1, request->second.TotalAllowed / 2));
  member.player->GetCardById(request->second.CardRequest, true)->Quantity = count;  // townsfolk always have enough
  const int given = Donate(realm, request->second, member, count).cards;
  RealmState::Gifts& gifts = realm.gifts[member.player->PublicProfileID];
  const DateTime weekEnd = member.player->Stats.NextWeeklyStatReset;
  // A different end of the week means that a new one has begun, so its count starts again. Only
  // cards that were really given are added, which may be fewer than offered.
  if (std::exchange(gifts.weekEnd, weekEnd) != weekEnd) gifts.thisWeek = 0;
  gifts.all += given, gifts.thisWeek += given;
}

// In each clan in which a player is online, somebody requests a card that players may request, and of which the player
// has copies, so that there is something to donate.
void ClanLife::AskForCards() {
  // At a pace of 1, a member may ask up to 60 seconds after a round. The next round is 1860
  // seconds after this one, so even the latest request is then 1800 seconds old and no longer
  // stops a new one.
  nextRequest = SecondsSinceStart() + SecondsBetweenRequests + LongestThought;
  for (const auto& [id, account] : realm.accounts) {
    if (account->bot || !account->IsOnline() || account->player->ClanID.empty()) continue;
    std::vector<int> cards;
    for (const Card& card : account->player->PlayerProgress.Cards)
      if (const MetaCardRule* rule = realm.meta.GetCardRule(card.CardId);
          rule && card.Quantity > 0 && CanRequest(*rule, realm.meta, DateTime::UtcNow()))
        cards.push_back(card.CardId);
    if (cards.empty()) continue;
    const int wanted = cards[size_t(realm.random.Whole(0, int(cards.size())))];
    // Runs later, so it holds copies. Several players of one clan can be online, and each leads to
    // a plan; the check when it runs lets only the first of them through.
    const auto ask = [=, this](Account& member) {
      const MetaCardRule* card = realm.meta.GetCardRule(wanted);
      const bool isFirst = std::ranges::none_of(realm.donationRequests, [&](const auto& entry) {
        const ClanMessage& request = entry.second;
        const Account* asker = realm.Find(request.InitiatingPlayer);
        return asker && asker->bot && request.ClanId == member.player->ClanID &&
               IsWithin(TimeSpan::Seconds(SecondsBetweenRequests), request.Date);
      });
      if (!card || !isFirst) return;
      const DonationRule rule = DonationRuleFor(card->Rarity, realm.meta.clanRuleset);
      ClanMessage message;
      message.messageType = Type::DonationRequest;
      message.CardRequest = wanted;
      // Asks for as much as the member's tier allows.
      message.TotalAllowed = ValueAt(rule.mostAskedByTier, member.player->PlayerProgress.Tier);
      chat.Act(member, message);
    };
    // This condition is tested while the plan is made, so it may refer to local variables, unlike
    // `ask`.
    Somebody(account->player->ClanID, 0, LongestThought, ask,
             [&](const Account& member) { return MayAsk(realm, *member.player, wanted); });
  }
}

// A player's clan grows, more slowly with each member, while one of its players is online. A private clan is also asked
// less often with each request that it declines. Once all players have left a clan, so do the townsfolk.
void ClanLife::SeekClans() {
  constexpr int ForDeclining = 5;  // as many as this many members
  const double now = SecondsSinceStart();
  nextSearch = now + SecondsBetweenSearches;
  for (const auto& [clanId, clan] : realm.clans) {
    if (IsTownsfolks(clan)) continue;
    std::vector<const Account*> players;
    for (const auto& [id, rank] : clan.Members)
      if (const Account* member = realm.Find(id); member && !member->bot) players.push_back(member);
    if (players.empty()) {
      // Leaving is planned rather than done here, because it changes the members and clans that
      // these loops are walking through.
      const auto leave = [this](Account& member) { chat.Act(member, {.messageType = Type::LeaveClan}); };
      for (const auto& [id, rank] : clan.Members) plans.push_back({now, id, leave});
    }
    // A request to join that still waits for a player's answer holds back the next one.
    const auto isAsked = [](const Account* player) {
      return FindBy(player->player->Inbox.entries, &PlayerInboxEntry::EntryType, InboxEntryType::JoinClanRequest);
    };
    const std::set<std::string>& turnedAway = realm.turnedAway[clanId];
    // Everyone in `turnedAway` counts, including members who were kicked.
    const int declined = clan.Recruitment == ClanRecruitmentType::Private ? int(turnedAway.size()) : 0;
    // The chance is one in twice the sum: with 10 members 1 in 20 per round, and if a private clan
    // has turned away 2, 1 in 40. A clan without players also stops here, as none of them is
    // online.
    if (std::ranges::none_of(players, &Account::IsOnline) || std::ranges::any_of(players, isAsked) ||
        realm.random.Whole(0, 2 * (clan.MemberCount() + ForDeclining * declined)) > 0)
      continue;
    std::vector<const Account*> free;
    // Candidates have no clan, have not been turned away by this one, and reach its minimum tier.
    for (const auto& [id, account] : realm.accounts)
      if (account->bot && account->player->ClanID.empty() && !turnedAway.contains(id) &&
          account->player->PlayerProgress.Tier >= clan.MinimumTier)
        free.push_back(account.get());
    if (!free.empty()) JoinSoon(*free[size_t(realm.random.Whole(0, int(free.size())))], clan);
  }
}

void ClanLife::JoinSoon(const Account& newcomer, const Clan& clan) {
  // Keeps the id and not the clan, which may be gone when the time comes.
  const auto join = [this, id = std::string(clan.id)](Account& account) {
    if (const auto found = realm.clans.find(id); found != realm.clans.end()) Join(realm, account, found->second);
  };
  const double seconds = double(realm.random.Real(10, 40));
  // The last value says that the account must still be without a clan then; if it has joined
  // another, the plan is dropped.
  plans.push_back({SecondsSinceStart() + pace * seconds, newcomer.player->PublicProfileID, join, false});
}

void ClanLife::Fight(Account& member, const std::string& offerId) {
  const auto& offers = chat.rooms[member.player->ClanID].offers;
  const auto offer = offers.find(offerId);
  if (offer == offers.end()) return;
  for (auto& [guid, match] : realm.matches)
    if (match.players.size() == 1 && offer->second.chatGUID.find(guid) != std::string::npos) {
      // The member takes their place in the match before accepting, so the match is complete when
      // the other player is told to begin.
      match.Join(member);
      member.matchGUID = guid;
      realm.relayToken(member, match, guid);
      ClanMessage accepts;
      accepts.messageType = Type::JoinFriendlyBattle;
      accepts.MessageHeader = "join";
      accepts.targetClanMessageId = offerId;
      return chat.Act(member, accepts);
    }
}
