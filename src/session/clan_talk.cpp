// The clan's chat, as the session sees it.
#include <algorithm>

#include "session/session.h"
#include "shared_data/player/player.h"

namespace {

// Offers are matched by targetClanMessageId, not by their own id, so that a "cancel" finds the
// "create" it belongs to. The result is the end iterator if there is none.
auto OfferNamed(std::vector<ClanMessage>& offers, const std::string& id) {
  return std::ranges::find_if(offers, [&](const ClanMessage& offer) { return offer.targetClanMessageId == id; });
}

}  // namespace

// Earlier messages arrive newest first.
bool ClanMessageHistory::AddMessage(const ClanMessage& message) {
  // Returning false also keeps ReceiveClanMessage from raising clanMessageArrived for a message
  // that is not stored.
  if (!ClanMessage::IsPersistentMessage(message)) return false;
  const auto same = [&](const ClanMessage& held) { return held.id == message.id; };
  // An update keeps its place in the history, and is not announced as a new message.
  if (const auto held = std::ranges::find_if(messageHistory, same); held != messageHistory.end()) {
    *held = message;
    return false;
  }
  // Since earlier messages arrive newest first, putting each at the front keeps the whole oldest
  // first: 11, 12, 13 end up as 13, 12, 11. Adding at either end of a deque leaves references to
  // the others valid.
  if (message.isHistoricalMessage) return messageHistory.push_front(message), true;
  // Newer messages have lower ids. Updates of messages older than the whole history are ignored.
  const bool isOlder = message.messageType == ClanMessageType::DonationRequest && !messageHistory.empty() &&
                       message.id > messageHistory.front().id;
  // With 40 at the front, a donation request 57 is dropped, while 12 is appended.
  if (isOlder) return false;
  messageHistory.push_back(message);
  return true;
}

bool Session::IsMine(const ClanMessage& message) const { return message.InitiatingPlayer == player->PublicProfileID; }

void Session::ReceiveClanMessage(const ClanMessage& message) {
  const bool isOffer = message.messageType == ClanMessageType::JoinFriendlyBattle;
  const bool isNew = isOffer ? ReceiveOffer(message) : clanTalk.AddMessage(message);
  if (isNew && !message.isHistoricalMessage) clanMessageArrived.Raise(message);
  // This is set for updates and historical messages as well, because they change what the chat
  // shows even though no arrival is announced.
  clanTalkIsNew = true;
}

// Only the first "create" of an offer counts as new. A repeated one leaves the stored offer as it
// is, and a "cancel" without a known offer does nothing.
bool Session::ReceiveOffer(const ClanMessage& offer) {
  const auto known = OfferNamed(friendlyOffers, offer.targetClanMessageId);
  const bool isKnown = known != friendlyOffers.end();
  if (offer.MessageHeader == "create" && !isKnown) return friendlyOffers.push_back(offer), true;
  if (offer.MessageHeader != "cancel" || !isKnown) return false;
  // The owner must be checked before the erase, which invalidates `known`.
  if (IsMine(*known)) waitingForFriendlyBattle = false;
  friendlyOffers.erase(known);
  return false;
}

std::optional<ClanMessage> Session::TakeBackOffer() {
  waitingForFriendlyBattle = false;
  const auto own = std::ranges::find_if(friendlyOffers, [this](const ClanMessage& offer) { return IsMine(offer); });
  std::optional<ClanMessage> taken;
  // The offer is copied out before it is erased. If the clan has not received it yet, the result
  // stays empty, but the waiting ends all the same.
  if (own != friendlyOffers.end()) taken = *own, friendlyOffers.erase(own);
  changed.Raise();
  return taken;
}

void Session::ForgetClanTalk() {
  readyForNewMessages = false;
  clanTalk = {};
  friendlyOffers.clear();
  runeUpgrades.clear();
  waitingForFriendlyBattle = false;  // the player's own offer is gone, too
  // Raised last, so that listeners find everything cleared.
  changed.Raise();
}

// ---- Runes of the clan

void Session::TakeRuneUpgrade(const ClanMessage& message) {
  // A live notice waits for the records it refers to.
  if (message.isHistoricalMessage || AwaitsRuneUpgrade(message.RuneId))
    ReceiveClanMessage(message);
  else
    runeUpgrades[message.RuneId].message = message;
}

void Session::RuneUpgradeUpdateReceived(int runeId, bool playerUpdated, bool clanUpdated) {
  const auto found = runeUpgrades.find(runeId);
  if (found == runeUpgrades.end()) {  // the rune has received points, but no new level
    if (playerUpdated) runePointsDonated.Raise(runeId);
    return;
  }
  RuneUpgrade& upgrade = found->second;
  // The two records may arrive in separate calls and in either order, so the flags add up: (true,
  // false) and later (false, true) complete the upgrade.
  upgrade.playerUpdated |= playerUpdated, upgrade.clanUpdated |= clanUpdated;
  if (!upgrade.playerUpdated || !upgrade.clanUpdated) return;
  // The message is moved out first because the erase destroys `upgrade`. Listeners of both events
  // below then find that AwaitsRuneUpgrade is already false.
  const ClanMessage message = std::move(upgrade.message);
  runeUpgrades.erase(found);
  runePointsDonated.Raise(runeId);
  ReceiveClanMessage(message);
}
