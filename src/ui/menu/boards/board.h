// The rows of a ranking board as the servers send them, best first.
#pragma once

#include "core/json.h"
#include "ui/kit/flow.h"
#include "ui/kit/panels.h"

struct BoardEntry {
  std::string id, name;  // a player's public profile, or a clan
  int64_t score = 0;
  int rank = 0;               // from 1; 0: below the end of the board
  PictureRef face = nullptr;  // a friend's portrait, if there is one
  std::string Place() const;
  bool IsOwn() const;  // the player, or the player's clan
};
std::vector<BoardEntry> ReadBoard(const Json& rows, bool ofClans);

// Where the player is from, or "Continent" and "Country" if unknown.
std::string ContinentName();
std::string CountryName();

class BoardRow final : public Widget {
 public:
  BoardEntry entry;
  void Show(const BoardEntry& entry);
  Ref<kit::ListRow> row;
  Ref<Label> rank, name, score;
  Ref<Image> face;
};
using OpensEntry = std::function<void(const BoardEntry&)>;  // unset: rows cannot be tapped
Ref<BoardRow> BuildBoardRow(Site at, const Placement& placement, OpensEntry opens);

// First place in gold, and a list of all others. The player's own row stays visible at the bottom until it is reached.
class RankBoard final : public Widget {
 public:
  void Wait();  // until the next board arrives
  void Show(std::vector<BoardEntry> entries);

  Ref<Image> first, firstFace;
  Ref<Label> firstName, firstScore;
  Ref<kit::RowList> list;
  Ref<BoardRow> own;
  Ref<Rect> shine, waiting, empty;
  std::vector<BoardEntry> entries;
  Placement place;  // of the list, without the player's own row below it

 private:
  void WhenCreated() override;
  void EachFrame() override;
  bool OwnIsSeen() const;
  size_t ownPlace = 0;  // index in the list; its size if the player is not in it
  float ownRoom = 0;    // height kept free for the own row
  Vec2 screen;
};
// As wide as the popup, leaving `above` and `below` free.
Ref<RankBoard> AddRankBoard(Site popup, float above, float below, const OpensEntry& opens);
