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
  std::string id = {};  // of the message; stays valid when the message is gone
  float height = 0;
};

class Feed {
 public:
  std::vector<FeedEntry> entries;

  // `talk` must stay unchanged as long as the entries are used.
  void Fill(const std::deque<ClanMessage>& talk, std::vector<ClanMessage> offers, const std::string& ownId);
  // Hides a request that is over. An earlier one by the same member may then be shown instead.
  void PutAway(const std::string& request) { putAway.insert(request); }

 private:
  std::set<const ClanMessage*> RequestsToShow(const std::deque<ClanMessage>& talk);
  std::vector<ClanMessage> duels;
  std::set<std::string> putAway;
  std::set<std::string> seenOpen;  // requests seen while open: they do not disappear when they are fulfilled
};

// The text as a single line: line breaks and repeated spaces become one space, and very long words may break.
// Offensive words are masked (core/censor.h).
std::string InOnePiece(const std::string& text);
