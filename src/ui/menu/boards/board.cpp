/*
 * Turns server rows into ranking entries and shows them as a board: a plate for first place, a
 * list for the rest, and a copy of the player's own row pinned at the bottom. ReadBoard makes the
 * entries, RankBoard::Wait clears the board while a request runs, and RankBoard::Show fills it.
 * EachFrame then decides from the scroll position whether the pinned row is needed. The plate
 * holds entry 0, so row n of the list is entry n + 1.
 */
#include "ui/menu/boards/board.h"

#include <algorithm>

#include "app/social_manager.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"

using namespace kit;

static constexpr float RowHigh = 76;

// ---- Rows

bool BoardEntry::IsOwn() const {
  const Player& player = Mine();
  // One test serves both kinds of board, as it compares with the player's id and the clan's. The
  // check for an empty id keeps a row without one from matching a player who has no clan.
  return !id.empty() && (id == player.PublicProfileID || id == player.ClanID);
}
std::string BoardEntry::Place() const { return rank ? Grouped(rank) : "–"; }

std::vector<BoardEntry> ReadBoard(const Json& rows, bool ofClans) {
  std::vector<BoardEntry> entries(rows.Count());
  // The rank is the position in the reply plus one, so the rows must arrive best first.
  for (size_t i = 0; i < entries.size(); ++i) {
    const Json& row = rows[i];
    entries[i] = {.id = row[ofClans ? "id" : "PublicProfileID"].Text(),
                  .name = row[ofClans ? "Name" : "DisplayName"].Text(),
                  .rank = int(i) + 1,
                  .face = SocialManager::Now()->GetFriendSprite(row["FacebookID"].Text())};
    row[ofClans ? "Score" : "VictoryPoints"].ReadWhole(entries[i].score);
  }
  return entries;
}

namespace {
std::string NameOf(const char* kind, const std::string& code) {
  // For the kind "Country" and the code "DE" the key is "Country_DE". An empty code, or a key
  // without a text, falls back to the text of "Country" itself.
  const std::string key = std::string(kind) + "_" + code;
  return !code.empty() && Texts::Instance().Has(key) ? Localised(key) : Localised(kind);
}
}  // namespace
std::string ContinentName() { return NameOf("Continent", Mine().Info.ContinentCode); }
std::string CountryName() { return NameOf("Country", Mine().Info.CountryCode); }

// A friend's portrait is placed before the name.
static void ShowWho(const BoardEntry& entry, Image& face, Label& name, float left, float wide) {
  // In a list row the portrait is 54 wide, so the name moves from 108 to 170 and narrows from 310
  // to 248. Without a portrait it takes the full width.
  const float taken = entry.face ? face.rect.size.x + 8 : 0;
  face.picture = entry.face;
  face.rect.SetActive(bool(entry.face));
  name.rect.Set(FromLeft({left + taken, 1}, {wide - taken, 48}));
  SetName(name, NameToShow(entry.name));
}

void BoardRow::Show(const BoardEntry& now) {
  // Kept because the tap handler reads the row's entry at the moment of the tap, not when the row
  // was built.
  entry = now;
  row->own = now.IsOwn();
  rank->SetText(now.Place());
  ShowWho(now, *face, *name, 108, 310);
  score->SetText(Grouped(now.score));
}

Ref<BoardRow> BuildBoardRow(Site at, const Placement& placement, OpensEntry opens) {
  auto line = AddRow(at, placement);
  const Ref<BoardRow> row = line.AddComponent<BoardRow>();
  row->row = line;
  row->rank = AddText(line, FromLeft({8, 1}, {92, 40}), "", Title(25));
  row->face = AddPicture(line, FromLeft({106, 0}, {54, 54}), nullptr);
  row->name = AddName(line, FromLeft({108, 1}, {310, 40}), " ", Left(Title(25)));
  AddPicture(line, FromRight({164, 0}, {44, 44}), Token("Cup"));
  row->score = AddText(line, FromRight({18, 1}, {142, 40}), "", Right(Title(24, tint::Gold)));
  if (opens) line->Does([row, opens = std::move(opens)] { opens(row->entry); });
  return row;
}

// ---- The board

void RankBoard::WhenCreated() {
  // The shine jumps to -120, waits, and crosses to 720. Both ends lie outside the masked window,
  // which is 624 wide, so the jump back is not seen. AddRankBoard must have set `shine` before
  // this runs.
  Play(Motion()
           .Then(MoveXTo(shine, -120, 0))
           .Pause(2)
           .Then(MoveXTo(shine, 720, 0.5).Eased(Ease::InOutSine))
           .Pause(2)
           .Loops(Forever)
           .RealTime());
}

void RankBoard::Wait() {
  // With ownPlace at 0, OwnIsSeen returns true, which makes EachFrame hide the pinned row and give
  // its room back to the list.
  entries.clear(), ownPlace = 0;
  list->SetCount(0);
  for (Rect* part : {&first->rect, &*empty}) part->SetActive(false);  // the own row goes with the next frame
  waiting->SetActive(true);
}

void RankBoard::Show(std::vector<BoardEntry> now) {
  waiting->SetActive(false);
  empty->SetActive(now.empty());
  first->rect.SetActive(!now.empty());
  entries = std::move(now);
  // If the search finds nothing, this is entries.size(), which OwnIsSeen and the check below take
  // as "not on this board".
  ownPlace = size_t(std::ranges::find_if(entries, &BoardEntry::IsOwn) - entries.begin());
  if (entries.empty()) return;
  ShowWho(entries[0], *firstFace, *firstName, 128, 294);
  firstScore->SetText(Grouped(entries[0].score));
  // Filled here even if it is hidden, so that EachFrame merely has to switch it on.
  if (ownPlace < entries.size()) own->Show(entries[ownPlace]);
  list->SetCount(int(entries.size()) - 1);
  list->ShowRow(0);
}

bool RankBoard::OwnIsSeen() const {
  // First place is on the plate above the list, and a player who is not on the board has no row to
  // pin.
  if (ownPlace == 0 || ownPlace >= entries.size()) return true;
  const float top = list->TopOf(int(ownPlace) - 1) - list->rect.position.y;
  // Adding ownRoom gives the height the window has without the pinned row. Otherwise the answer
  // would depend on whether that row is shown now.
  return top >= 0 && top + list->height <= list->rect.ParentRect()->Height() + ownRoom;
}

// While the player's own row is shown at the bottom, the list ends above it. But when the popup is fitted to another
// screen, the list has its full height, so that both stay together.
void RankBoard::EachFrame() {
  const Vec2 before = std::exchange(screen, engine.interface.screen.size);
  const bool pinned = !OwnIsSeen();
  if (pinned != own->rect.Active()) own->rect.SetActive(pinned);
  const float room = pinned && screen == before ? RowHigh : 0;
  // The list is placed anew when the room changes, not on each frame. The new placement starts
  // from `place`, so the 76 are not added twice.
  if (std::exchange(ownRoom, room) == room) return;
  Placement rows = place;
  rows.inset.bottom += room;
  list->rect.ParentRect()->Set(rows);
}

Ref<RankBoard> AddRankBoard(Site popup, float above, float below, const OpensEntry& opens) {
  constexpr float FirstHigh = 116;
  const Ref<RankBoard> board = popup.AddComponent<RankBoard>();
  auto first = AddPlate(popup, FromTop({0, above + FirstHigh / 2}, {640, FirstHigh}),
                        Framed(Rgb(0xFFD468), Rgb(0xB86A24), {20, 6, true, 6}, 5), true);
  first->rect.name = "First";
  board->first = first;
  auto window = first.Add("Window", All(8));
  window.AddComponent<Mask>();
  board->shine =
      AddPlate(window, {.anchor = Anchor::Left, .size = {70, 180}, .position = {-120, 0}}, Flat(Rgb(0xFFFFFF, 0.28f)));
  board->shine->angle = -18;
  AddPicture(first, FromLeft({14, 4}, {104, 104}), Token("Crown"));
  board->firstFace = AddPicture(first, FromLeft({126, 0}, {72, 72}), nullptr);
  board->firstName = AddName(first, FromLeft({128, 2}, {294, 48}), " ", Left(Title(30)));
  AddPicture(first, FromRight({166, 0}, {50, 50}), Token("Cup"));
  board->firstScore = AddText(first, FromRight({20, 2}, {146, 44}), "", Right(Title(29)));
  MakeTappable(first, [board, opens] { opens(board->entries[0]); });

  // With `above` at 216 the plate spans 216 to 332 and the list begins at 342. The pinned row
  // covers the lowest 76 of the list's place, which is the room EachFrame frees for it.
  board->place = All({22, 22, above + FirstHigh + 10, below});
  board->list = AddList<BoardRow>(
      popup, board->place, RowHigh, [opens](Site list) { return BuildBoardRow(list, Across(RowHigh, 4), opens); },
      [board](BoardRow& row, int index) { row.Show(board->entries[size_t(index) + 1]); });
  board->own = BuildBoardRow(popup, FromBottom({0, below + RowHigh / 2}, {640, RowHigh}), opens);
  board->own->rect.SetActive(false);
  board->empty = AddEmpty(popup, Middle({0, -40}, {600, 400}), "Crown", Localised("BoardIsEmpty"));
  board->waiting = AddWaiting(popup, Middle({0, -40}, {90, 90}));
  return board;
}
