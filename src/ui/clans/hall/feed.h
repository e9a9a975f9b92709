// Selects what the hall shows of the clan's messages, oldest first: one request per member, the latest three completed
// ones, each battle once, and the duels that are currently on offer.
#pragma once

#include <deque>
#include <set>
#include <string>
#include <vector>

#include "shared_data/rules/clan_message.h"

struct FeedEntry {
  enum class Kind { Talk, OwnTalk, Notice, Request, Replay, Duel, Rune };
  Kind kind = Kind::Talk;
  const ClanMessage* message = nullptr;
  std::string id = {};  // of the message, also when it is gone
  float height = 0;
};

class Feed {
 public:
  std::vector<FeedEntry> entries;

  // Both stay where they are until the next time.
  void Fill(const std::deque<ClanMessage>& talk, std::vector<ClanMessage> offers, const std::string& ownId);
  void PutAway(const std::string& request) { putAway.insert(request); }  // one that is over; an earlier one comes back

 private:
  std::set<const ClanMessage*> RequestsToShow(const std::deque<ClanMessage>& talk);
  std::vector<ClanMessage> duels;
  std::set<std::string> putAway;
  std::set<std::string> seenOpen;  // requests: one that is fulfilled while the player watches does not disappear
};

// The text in a readable form: invalid characters and series of line breaks become spaces, and very long words are
// broken. Offensive words are masked (core/censor.h).
std::string InOnePiece(const std::string& text);
