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

// In English, and in German for players whose client is in German.
constexpr const char* Greetings[2][4] = {
    {"Welcome!", "Good to see a new face.", "Hello! Ask if you need cards.", "Another sword for us. Welcome!"},
    {"Willkommen!", "Schön, ein neues Gesicht.", "Hallo! Frag, wenn du Karten brauchst.", "Ein Schwert mehr für uns!"}};
constexpr const char* Answers[2][4] = {
    {"Well said.", "Ha!", "I'm just off to the arena.", "Anyone for a duel?"},
    {"Gut gesagt.", "Ha!", "Ich muss gerade in die Arena.", "Hat jemand Lust auf ein Duell?"}};

constexpr double SecondsBetweenRequests = 1800, SecondsBetweenSearches = 60, SecondsBetweenGifts = 5;

}  // namespace

ClanLife::ClanLife(RealmState& realm, ClanChatServer& chat)
    : realm(realm), chat(chat), nextRequest(SecondsSinceStart() + 60) {
  chat.onMessage = [this](const ClanMessage& message) { React(message); };
  chat.onInvitation = [this](const Account& invited, const Clan& clan) {
    if (invited.bot) JoinSoon(invited, clan);
  };
}

void ClanLife::Process() {
  const double now = SecondsSinceStart();
  for (size_t i = 0; i < plans.size(); ++i) {
    if (now < plans[i].when) continue;
    const Plan plan = std::move(plans[i]);
    plans.erase(plans.begin() + ptrdiff_t(i--));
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
  const bool allAtOnce = nextGift == 0;
  nextGift = SecondsSinceStart() + SecondsBetweenGifts;
  GiveRunePoints(realm, [&](Account& giver, const ClanMessage& gift) {
    if (std::exchange(mayGive, allAtOnce)) chat.Act(giver, gift);
  });
}

void ClanLife::React(const ClanMessage& message) {
  const Account* speaker = realm.Find(message.InitiatingPlayer);
  if (!speaker || speaker->bot) return;
  const std::string id = message.id, to = message.InitiatingPlayer;
  if (message.messageType == Type::SystemNotification && message.MessageText == "ClanJoinPlayerMsg") Greet(*speaker);
  if (message.messageType == Type::Chat)
    Somebody(message.ClanId, 3, 9, [=, this](auto& member) { Say(member, Answers, to); });
  if (message.messageType == Type::DonationRequest && message.TotalDonated < message.TotalAllowed)
    Somebody(message.ClanId, 10, 60, [=, this](auto& member) { Give(member, id); });
  if (message.messageType == Type::JoinFriendlyBattle)
    Somebody(message.ClanId, 3, 6, [=, this](auto& member) { Fight(member, id); });
}

void ClanLife::Greet(const Account& newcomer) {
  const std::string to = newcomer.player->PublicProfileID;
  Somebody(newcomer.player->ClanID, 4, 10, [=, this](auto& member) { Say(member, Greetings, to); });
}

void ClanLife::Somebody(const std::string& clanId, int from, int to, std::function<void(Account&)> act) {
  std::vector<std::string> members;
  if (const auto clan = realm.clans.find(clanId); clan != realm.clans.end())
    for (const auto& [id, rank] : clan->second.Members)
      if (const Account* member = realm.Find(id); member && member->bot && !FightOf(realm, *member))
        members.push_back(id);
  if (members.empty()) return;
  const std::string& chosen = members[size_t(realm.random.Whole(0, int(members.size())))];
  plans.push_back(
      {SecondsSinceStart() + pace * double(realm.random.Real(float(from), float(to))), chosen, std::move(act)});
}

void ClanLife::Say(Account& member, const char* const (&lines)[2][4], const std::string& to) {
  const Account* listener = realm.Find(to);
  ClanMessage message;
  message.messageType = Type::Chat;
  message.MessageText = lines[listener && listener->language == "de"][realm.random.Whole(0, 4)];
  chat.Act(member, message);
}

void ClanLife::Give(Account& member, const std::string& requestId) {
  const auto request = realm.donationRequests.find(requestId);
  if (request == realm.donationRequests.end()) return;
  const int count = realm.random.Whole(1, 1 + std::max(1, request->second.TotalAllowed / 2));
  member.player->GetCardById(request->second.CardRequest, true)->Quantity = count;  // townsfolk always have enough
  Donate(realm, request->second, member, count);
}

// Requests cards that players may request, and of which a real one has copies, so that there is something to donate.
void ClanLife::AskForCards() {
  nextRequest = SecondsSinceStart() + SecondsBetweenRequests;
  for (const auto& [id, account] : realm.accounts) {
    if (account->bot || !account->IsOnline() || account->player->ClanID.empty()) continue;
    std::vector<int> cards;
    for (const Card& card : account->player->PlayerProgress.Cards)
      if (const MetaCardRule* rule = realm.meta.GetCardRule(card.CardId);
          rule && card.Quantity > 0 && CanRequest(*rule, realm.meta, DateTime::UtcNow()))
        cards.push_back(card.CardId);
    if (cards.empty()) continue;
    const int wanted = cards[size_t(realm.random.Whole(0, int(cards.size())))];
    Somebody(account->player->ClanID, 0, 60, [=, this](Account& member) {
      const MetaCardRule* card = realm.meta.GetCardRule(wanted);
      if (!card) return;
      const DonationRule rule = DonationRuleFor(card->Rarity, realm.meta.clanRuleset);
      ClanMessage message;
      message.messageType = Type::DonationRequest;
      message.CardRequest = wanted;
      member.player->GetCardById(wanted, true);
      message.TotalAllowed = ValueAt(rule.mostAskedByTier, member.player->PlayerProgress.Tier);
      chat.Act(member, message);
    });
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
      const auto leave = [this](Account& member) { chat.Act(member, {.messageType = Type::LeaveClan}); };
      for (const auto& [id, rank] : clan.Members) plans.push_back({now, id, leave});
    }
    const auto isAsked = [](const Account* player) {
      return FindBy(player->player->Inbox.entries, &PlayerInboxEntry::EntryType, InboxEntryType::JoinClanRequest);
    };
    const std::set<std::string>& turnedAway = realm.turnedAway[clanId];
    const int declined = clan.Recruitment == ClanRecruitmentType::Private ? int(turnedAway.size()) : 0;
    if (std::ranges::none_of(players, &Account::IsOnline) || std::ranges::any_of(players, isAsked) ||
        realm.random.Whole(0, 2 * (clan.MemberCount() + ForDeclining * declined)) > 0)
      continue;
    std::vector<const Account*> free;
    for (const auto& [id, account] : realm.accounts)
      if (account->bot && account->player->ClanID.empty() && !turnedAway.contains(id) &&
          account->player->PlayerProgress.Tier >= clan.MinimumTier)
        free.push_back(account.get());
    if (!free.empty()) JoinSoon(*free[size_t(realm.random.Whole(0, int(free.size())))], clan);
  }
}

void ClanLife::JoinSoon(const Account& newcomer, const Clan& clan) {
  const auto join = [this, id = std::string(clan.id)](Account& account) {
    if (const auto found = realm.clans.find(id); found != realm.clans.end()) Join(realm, account, found->second);
  };
  const double seconds = double(realm.random.Real(10, 40));
  plans.push_back({SecondsSinceStart() + pace * seconds, newcomer.player->PublicProfileID, join, false});
}

void ClanLife::Fight(Account& member, const std::string& offerId) {
  const auto& offers = chat.rooms[member.player->ClanID].offers;
  const auto offer = offers.find(offerId);
  if (offer == offers.end()) return;
  for (auto& [guid, match] : realm.matches)
    if (match.players.size() == 1 && offer->second.chatGUID.find(guid) != std::string::npos) {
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
