/*
 * Merges the clan's messages and the open duels into one list. Fill has the requests selected from
 * newest to oldest, adds entries in the order of the talk, and then inserts the duels by date.
 * `seenOpen` and `putAway` persist between fills.
 */
#include "ui/clans/hall/feed.h"

#include <algorithm>
#include <ranges>

#include "core/censor.h"
#include "core/letters.h"

namespace {

constexpr int MostFinishedShown = 3;

}  // namespace

std::set<const ClanMessage*> Feed::RequestsToShow(const std::deque<ClanMessage>& talk) {
  std::set<const ClanMessage*> shown;
  std::set<std::string> askers;
  int finished = 0;
  for (const ClanMessage& message : std::views::reverse(talk)) {
    if (message.messageType != ClanMessageType::DonationRequest || putAway.contains(message.id)) continue;
    const bool isFull = message.TotalDonated == message.TotalAllowed;
    if (!isFull && message.TotalAllowed > 0) seenOpen.insert(message.id);
    // A full request never seen open is skipped before its asker is noted, so an older one can
    // still appear. One seen at 4 of 10 stays at 10 of 10.
    if ((isFull && !seenOpen.contains(message.id)) || !askers.insert(message.InitiatingPlayer).second) continue;
    if (message.TotalAllowed <= 0 && ++finished > MostFinishedShown) continue;
    shown.insert(&message);
  }
  return shown;
}

void Feed::Fill(const std::deque<ClanMessage>& talk, std::vector<ClanMessage> offers, const std::string& ownId) {
  using Kind = FeedEntry::Kind;
  const std::set<const ClanMessage*> requests = RequestsToShow(talk);
  std::set<std::string> replays;
  entries.clear();
  for (const ClanMessage& message : talk) {
    const auto add = [&](Kind kind) { entries.push_back({kind, &message, message.id}); };
    switch (message.messageType) {
      case ClanMessageType::Chat:
        add(message.InitiatingPlayer == ownId ? Kind::OwnTalk : Kind::Talk);
        break;
      case ClanMessageType::SystemNotification:
        add(Kind::Notice);
        break;
      case ClanMessageType::DonationRequest:
        if (requests.contains(&message)) add(Kind::Request);
        break;
      case ClanMessageType::ShareReplay:
        if (message.ReplayID.empty() || replays.insert(message.ReplayID).second) add(Kind::Replay);
        break;
      case ClanMessageType::RuneUpgraded:
        add(Kind::Rune);
        break;
      default:
        break;
    }
  }
  // The offers are moved into the member first, because the entries point to them.
  duels = std::move(offers);
  for (const ClanMessage& duel : duels) {
    // Finds the last entry that is not later: among dates 1, 3 and 5, a duel of 4 goes after 3.
    // Without such an entry it goes first.
    const auto later = std::ranges::find_if(entries.rbegin(), entries.rend(),
                                            [&](const FeedEntry& entry) { return entry.message->Date <= duel.Date; });
    entries.insert(later.base(), {Kind::Duel, &duel, duel.id});
  }
}

std::string InOnePiece(const std::string& text) {
  constexpr int LongestWord = 22;  // always fits into a line
  std::string plain;
  int letters = 0;  // of this word
  for (const char byte : CleanupString(text)) {
    // Without the cast, bytes of multi-byte letters could be negative and count as gaps.
    const bool isGap = static_cast<unsigned char>(byte) <= ' ';
    if (isGap && (plain.empty() || plain.back() == ' ')) continue;
    // Counts letters, not bytes: the 23rd gets a zero-width space before it and starts a new count
    // at 1.
    if (!isGap && BeginsLetter(byte) && ++letters > LongestWord) plain += "\u200B", letters = 1;
    if (isGap) letters = 0;
    plain += isGap ? ' ' : byte;
  }
  return plain;
}
