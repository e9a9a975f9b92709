// What members do in their clan besides talking: requests, offers of battles, ranks, letters, runes.
#include <algorithm>
#include <numeric>

#include "servers/clan_chat_server.h"
#include "servers/clans.h"
#include "servers/connection.h"
#include "shared_data/rules/donation_rules.h"
#include "shared_data/rules/find.h"

namespace {

using Type = ClanMessageType;

// Applies to the token of a new offer, which is kept in the room and later sent on to both
// opponents.
constexpr size_t LongestToken = 1000;

// The client shows it in a box.
ClanMessage Refusal(const char* titleKey, const char* reasonKey) {
  ClanMessage refusal;
  refusal.messageType = Type::DisplayClientMessage;
  refusal.MessageHeader = titleKey, refusal.MessageText = reasonKey;
  return refusal;
}

}  // namespace

// For what an honest client asks because it has not heard the latest: it shows the reason, and fetches its records.
void ClanChatServer::Decline(const Account& member, const char* reasonKey) {
  // Nothing is thrown here, so the connection stays open, whereas a failed Demand makes Process
  // dismiss the client.
  const ClanMessage why = Refusal("Clan", reasonKey);
  for (const ClanMessage& message :
       {why, Clan::GeneratePlayerUpdateMessage(*member.player), Clan::GenerateClanUpdateMessage()})
    SendToPlayer(member.player->PublicProfileID, message);
}

// A member can have one request at a time, and make a new one only after some hours. The number of cards is limited.
void ClanChatServer::Request(Account& member, const ClanMessage& message) {
  Player& player = *member.player;
  const MetaCardRule* card = realm.meta.GetCardRule(message.CardRequest);
  const DateTime now = DateTime::UtcNow();
  if (!card || !player.HasCard(message.CardRequest) || message.TotalAllowed < 1)
    return Decline(member, "CardNotRequestable");
  // All refusals come before the first change, so a declined request costs neither the waiting
  // time nor the request that is still open.
  if (now < player.NextDonationRequestTime) return Decline(member, "CardRequestTooSoon");
  const DonationRule rule = DonationRuleFor(card->Rarity, realm.meta.clanRuleset);
  const int mostCards = ValueAt(rule.mostAskedByTier, player.PlayerProgress.Tier);
  player.NextDonationRequestTime = now + TimeSpan::Hours(rule.hours);
  // This must come before the new request is stored, because it erases every request of this
  // member and would take the new one with it.
  FinishRequests(member);
  ClanMessage request = From(member, Type::DonationRequest);
  request.CardRequest = message.CardRequest;
  // Someone who asks for 50 where the tier allows 20 gets 20, and someone who asks for 5 gets 5.
  // Amounts below 1 have been declined above.
  request.TotalAllowed = std::min(message.TotalAllowed, mostCards);
  // This entry is what donations are counted on. The history holds a copy under the same id, which
  // is replaced whenever the request is said again.
  realm.donationRequests[request.id] = request;
  Say(request);
  SendToPlayer(player.PublicProfileID, Clan::GeneratePlayerUpdateMessage(player));  // with the new waiting time
}

// Closes a request by saying it once more under its old id with nothing left to give, so that
// Remember replaces the entry in the history and clients see the end of it. A request that already
// allows nothing is erased without a message.
void ClanChatServer::FinishRequests(const Account& member) {
  std::erase_if(realm.donationRequests, [&](const auto& request) {
    ClanMessage over = request.second;
    if (over.InitiatingPlayer != member.player->PublicProfileID) return false;
    if (std::exchange(over.TotalAllowed, 0) > 0) Say(over);
    return true;
  });
}

// The header selects the action: "create" makes an offer, "join" accepts another member's, and
// anything else withdraws one's own. Offers are kept in the room and not in the history, so they
// are sent with SendToClan instead of Say.
void ClanChatServer::ReceiveOffer(Account& member, const ClanMessage& message) {
  const std::string clanId = member.player->ClanID;
  auto& offers = RoomOf(clanId).offers;
  const std::string& profile = member.player->PublicProfileID;
  if (message.MessageHeader == "create") {
    Demand(message.chatGUID.size() < LongestToken, "no battle has such a token");
    // Comes first, so that the member's older offer is cancelled for the clan before the new one
    // appears.
    WithdrawOffers(member, clanId);
    ClanMessage offer = From(member, Type::JoinFriendlyBattle);
    offer.MessageHeader = "create";
    offer.MessageText = message.MessageText;
    // The offer refers to itself, so the copies made of it later, for its end or its acceptance,
    // still name the offer they belong to.
    offer.targetClanMessageId = offer.id;
    SendToClan(clanId, offer);  // without the token, which is only for the player who accepts
    // From here on the token is in the stored offer and in what onMessage gets. ClanLife::Fight
    // needs the stored one to find the match.
    offer.chatGUID = message.chatGUID;
    offers[offer.id] = offer;
    return onMessage(offer);
  }
  const auto found = offers.find(message.targetClanMessageId);
  if (found == offers.end()) {
    // Only somebody who wanted to join is told. Withdrawing an offer that is already gone needs no
    // answer.
    if (message.MessageHeader == "join") SendToPlayer(profile, Refusal("Duel", "DuelIsGone"));
    return;
  }
  // A copy, since the stored offer is erased below while its contents are still to be sent.
  const ClanMessage offer = found->second;
  const bool own = offer.InitiatingPlayer == profile;
  // Joining one's own offer and withdrawing somebody else's are both ignored, and the offer stays
  // open.
  if (message.MessageHeader == "join" ? own : !own) return;
  // Erased before anything is sent, so that a second player who joins finds nothing and is told
  // that the duel is gone.
  offers.erase(found);
  ClanMessage end = offer;
  end.MessageHeader = "cancel";
  end.chatGUID = {};
  // The whole clan, both opponents included, first sees the offer disappear. If it was accepted,
  // the two then get a "join" of their own, which still has the token.
  SendToClan(clanId, end);
  if (own) return;
  for (const std::string& player : {std::string(offer.InitiatingPlayer), profile}) {
    ClanMessage begin = offer;
    begin.MessageHeader = "join", begin.MessageText = {};
    begin.TargetPlayerId = player;
    SendToPlayer(player, begin);
  }
}

// Members have at most one offer, and none while they are away.
void ClanChatServer::WithdrawOffers(const Account& member, const std::string& clanId) {
  // The clan is passed in rather than read from the member, because Process also calls this for
  // connections whose player may have left that clan since.
  auto& offers = RoomOf(clanId).offers;
  for (auto own = offers.begin(); own != offers.end();) {
    ClanMessage end = own->second;
    if (end.InitiatingPlayer != member.player->PublicProfileID) {
      ++own;
      continue;
    }
    // The message was copied before this, as erasing destroys the stored offer; the returned
    // iterator keeps the loop valid.
    own = offers.erase(own);
    end.MessageHeader = "cancel", end.chatGUID = {};
    SendToClan(clanId, end);
  }
}

// Ranks count downwards: the leader is 0. Members can change only those below them, and raise no one above themselves.
void ClanChatServer::ChangeRanks(Account& actor, const ClanMessage& message) {
  Clan& clan = realm.clans.at(actor.player->ClanID);
  const ClanRank own = clan.Members.at(actor.player->PublicProfileID);
  // Inviting takes a veteran, everything else here a moderator. As lower numbers are higher ranks,
  // a greater number than needed is refused.
  const ClanRank needed = message.messageType == Type::InvitePlayer ? ClanRank::Veteran : ClanRank::Moderator;
  if (own > needed) return Decline(actor, "ClanRankTooLow");
  // Handled before the lookup below, since a change of options concerns no other player.
  if (message.messageType == Type::ChangeClanOptions) {
    Demand(Apply(message.newClanOptions, clan), "these options are not allowed");
    return SendToClan(clan.id, Clan::GenerateClanUpdateMessage());
  }
  Account* other = realm.Find(message.affectedPlayerId);
  if (!other) return Decline(actor, "NotPossibleNow");
  if (message.messageType == Type::InvitePlayer) {
    if (!other->player->ClanID.empty()) return Decline(actor, "InviteeHasClan");
    clan.InvitedPlayers.insert(other->player->PublicProfileID);
    // An invitation lifts an earlier rejection, so SeekClans may consider this player for the clan
    // again.
    realm.turnedAway[clan.id].erase(other->player->PublicProfileID);
    other->player->Inbox.AddClanInvite(DateTime::UtcNow(), clan.Name, clan.id, actor.player->DisplayName,
                                       actor.player->PublicProfileID);
    other->outdated = true;  // without a clan, the player has no chat that could tell them
    SendToClan(clan.id, Clan::GenerateClanUpdateMessage());
    return onInvitation(*other, clan);
  }
  const auto member = clan.Members.find(other->player->PublicProfileID);
  if (member == clan.Members.end()) return Decline(actor, "MemberHasLeftClan");
  // Equals are refused too, so a moderator can change neither another moderator nor themselves.
  if (member->second <= own) return Decline(actor, "ClanRankTooLow");
  ClanRank& rank = member->second;
  if (message.messageType == Type::KickPlayer) {
    // Has to precede Leave, because the announcement reads the rank of the member who is kicked
    // from the clan's list.
    Announce(clan.id, actor, "ClanKickPlayerMsg", other);
    other->player->Inbox.AddKickedNotification(DateTime::UtcNow(), actor.player->DisplayName, clan.Name);
    // Keeps SeekClans from choosing the same account for this clan again.
    realm.turnedAway[clan.id].insert(other->player->PublicProfileID);
    return Leave(*other, clan);
  }
  const bool up = message.messageType == Type::PromotePlayer;
  if (!up && rank == ClanRank::Member) return Decline(actor, "ClanHasChanged");
  // As the old rank was below the actor's, a promotion ends at the actor's own rank at most. Only
  // a leader can thus raise somebody from 1 to 0, and the next line then gives up the actor's
  // leadership, so that there are not two leaders.
  rank = ClanRank(int(rank) + (up ? -1 : 1));
  if (rank == ClanRank::Leader) clan.Members[actor.player->PublicProfileID] = ClanRank::Moderator;  // steps down
  Announce(clan.id, actor, up ? "ClanPromotePlayerMsg" : "ClanDemotePlayerMsg", other);
  SendToClan(clan.id, Clan::GenerateClanUpdateMessage());
}

// The common end of leaving, being kicked and being removed for absence. Announcements must be
// made before, while the member is still listed. The ids are copied because the member's fields
// are cleared and the clan itself may be erased below.
void ClanChatServer::Leave(Account& member, Clan& clan) {
  const std::string profile = member.player->PublicProfileID, clanId = clan.id;
  WithdrawOffers(member, clanId);
  FinishRequests(member);
  clan.Members.erase(profile);
  member.player->ClanID = {};
  member.player->ClanName = {};
  member.player->Inbox.ClearInboxWhenLeavingClan();
  ShareClanRunes(realm, *member.player);
  // Must be sent before Disconnect, since SendToPlayer passes over dismissed clients.
  SendToPlayer(profile, Clan::GeneratePlayerUpdateMessage(*member.player));
  Disconnect(member);
  if (clan.Members.empty()) {
    // After this, `clan` refers to nothing, so the function must return without touching it.
    realm.clans.erase(clanId), realm.turnedAway.erase(clanId);
    return;
  }
  KeepLed(clan);
  CountScore(realm, clan);
  SendToClan(clanId, Clan::GenerateClanUpdateMessage());
}

void ClanChatServer::RemoveAbsentMembers() {
  // Members are collected first and removed afterwards, because Leave changes the lists that these
  // loops walk through, and may even erase a clan.
  std::vector<Account*> absent;
  for (const auto& [clanId, clan] : realm.clans)
    for (const auto& [id, rank] : clan.Members) {
      // Zero days switches the removal off. With 7 days, a member who is offline and last logged
      // in 8 days ago is removed.
      Account* member = clan.InactiveDaysAutoKick > 0 && rank != ClanRank::Leader ? realm.Find(id) : nullptr;
      const TimeSpan allowed = TimeSpan::Days(clan.InactiveDaysAutoKick);
      if (member && !member->IsOnline() && member->player->Stats.LastLogin + allowed < DateTime::UtcNow())
        absent.push_back(member);
    }
  for (Account* member : absent) {
    Clan& clan = realm.clans.at(member->player->ClanID);
    Announce(clan.id, *member, "ClanLeavePlayerMsg", member);
    member->player->Inbox.AddKickedNotification(DateTime::UtcNow(), clan.Name, clan.Name);
    Leave(*member, clan);
  }
}

// Letters from the clan's officers, to one member or to all.
void ClanChatServer::Mail(Account& member, const ClanMessage& message) {
  const Player& from = *member.player;
  const Clan& clan = realm.clans.at(from.ClanID);
  if (clan.Members.at(from.PublicProfileID) > ClanRank::Moderator) return Decline(member, "ClanRankTooLow");
  // An empty target means everybody in the clan, the sender included.
  const bool toAll = message.TargetPlayerId.empty();
  if (!toAll && !clan.Members.contains(message.TargetPlayerId)) return Decline(member, "MemberHasLeftClan");
  for (const auto& [id, rank] : clan.Members) {
    Account* to = toAll || id == message.TargetPlayerId ? realm.Find(id) : nullptr;
    if (!to) continue;
    PlayerInbox& inbox = to->player->Inbox;
    const auto put = toAll ? &PlayerInbox::AddClanMessage : &PlayerInbox::AddClanMessageDirect;
    (inbox.*put)(DateTime::UtcNow(), from.ClanName, from.ClanID, member.player->DisplayName, from.PublicProfileID,
                 message.MessageHeader, message.MessageText);
    // Lets a connected client show the letter at once; for members without a connection it does
    // nothing, and the letter waits in the inbox.
    SendToPlayer(id, Clan::GeneratePlayerUpdateMessage(*to->player));
  }
}

// Takes no more than the rune's top level needs. Every attempt is answered with an update, which the giver waits for.
void ClanChatServer::SpendRunePoints(Account& member, const ClanMessage& message) {
  const std::string clanId = member.player->ClanID;
  Player& player = *member.player;
  // Names the rune that was asked for, also after a refusal, so the client can match the answer to
  // its attempt.
  const auto tell = [&](const Player& changed) {
    ClanMessage update = Clan::GeneratePlayerUpdateMessage(changed);
    update.RuneId = message.RuneId;
    SendToPlayer(changed.PublicProfileID, update);
  };
  const auto refuse = [&](const char* reasonKey) {
    SendToPlayer(player.PublicProfileID, Refusal("ClanRunes", reasonKey));
    tell(player);
  };
  const SeasonRuneInfo* rule = realm.meta.SeasonRule.GetRuneInfo(message.RuneId);
  if (member.missedSeasonEnd) return refuse("RunesStartAfresh");
  if (!rule || rule->Rank != RuneRank::Clan || message.RunePoints < 1) return refuse("RuneNotUpgradeable");
  if (message.RunePoints > player.RunePoints()) return refuse("NoRunePointsAvailable");
  Clan& clan = realm.clans.at(clanId);
  ClanRuneStat* known = FindBy(clan.Season.Runes, &ClanRuneStat::RuneId, rule->RuneId);
  // With costs of 10, 20 and 30, of which 45 are paid, 15 are missing. A gift of 40 then takes 15
  // from the player, who keeps the other 25.
  const int missing = std::accumulate(rule->Cost.begin(), rule->Cost.end(), 0) - (known ? known->RunePointsSpent : 0);
  if (missing < 1) return refuse("RuneAtTop");
  const int points = std::min(message.RunePoints, missing);
  // The clan gets an entry for a new rune only now, so refused attempts leave no empty one behind.
  ClanRuneStat& rune = known ? *known : Append(clan.Season.Runes, &ClanRuneStat::RuneId, rule->RuneId);
  player.SpendRunePoints(points);
  rune.RunePointsSpent += points;
  // The player's loss, the rune's total and the member's share change by the same amount and must
  // stay in step.
  rune.RuneContributions[player.PublicProfileID] += points;
  const bool upgraded = RaiseClanRune(rune, *rule);
  if (upgraded) {
    // A new level concerns all members, so each gets the runes and an update. The giver is among
    // them, and therefore is answered in this branch as well.
    for (const auto& [id, rank] : clan.Members)
      if (const auto* each = realm.Find(id)) ShareClanRunes(realm, *each->player), tell(*each->player);
  } else {
    tell(player);
  }
  ClanMessage clanUpdate = Clan::GenerateClanUpdateMessage();
  clanUpdate.RuneId = rule->RuneId;
  SendToClan(clanId, clanUpdate);
  if (!upgraded) return;
  ClanMessage notice = From(member, Type::RuneUpgraded);
  notice.RuneId = rule->RuneId;
  notice.RuneLevel = rune.Level;
  Say(notice);
}
