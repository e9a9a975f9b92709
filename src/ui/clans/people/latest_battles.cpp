/*
 * Asks the web API for the player's battle headers and turns the answer into at most four tappable
 * lines under a heading. AddLatestBattles puts an empty flow on the page at once, and the callback
 * fills it when the answer comes. A tap starts the replay as seen from the player's own side.
 */
#include "ui/clans/people/latest_battles.h"

#include <algorithm>

#include "app/replays.h"
#include "app/ui_string_utils.h"
#include "battle/session/battle_log.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/kit/flow.h"
#include "ui/kit/notices.h"
#include "ui/kit/panels.h"
#include "webapi/replay_requests.h"

using namespace kit;

namespace {

using battle::BattleHeader;

constexpr size_t Shown = 4;

bool Fought(const BattleHeader& header, size_t side) {
  return header.players[side].PlayerProfileID == Mine().PublicProfileID;
}

// Sides count from 0 here, while the header counts winners from 1: a winningPlayer of 0 arrives as
// -1 and gets the neutral plate, 2 arrives as 1 and is blue if the player had side 1.
PictureRef PlateFor(int winner, int own) {
  constexpr Cut Edge{14, 4, false, 4};
  if (winner < 0) return Framed(Rgb(0xA89880), Rgb(0x75675A), Edge, 3);
  return winner == own ? Framed(tint::Blue, tint::BlueDeep, Edge, 3) : Framed(tint::Red, tint::RedDeep, Edge, 3);
}

void AddBattle(Site at, const BattleHeader& header) {
  const size_t own = Fought(header, 0) ? 0 : 1;
  auto line = AddPanel(at, Across(60, 16), PlateFor(int(header.winningPlayer) - 1, int(own)));
  AddName(line, FromLeft({20, 1}, {360, 36}), Localised("AgainstWhom", NameToShow(header.players[1 - own].DisplayName)),
          Left(Title(24)));
  AddText(line, FromRight({64, 1}, {190, 30}), UIStringUtils::TimeAgo(header.matchTime), Right(Words(20)));
  AddPicture(line, FromRight({16, 1}, {36, 36}), Token("Sign Play"));
  MakeTappable(line, [&engine = at->engine, match = std::string(header.matchGUID), own] {
    Replays::Watch(engine, match, int(own));
  });
}

}  // namespace

void AddLatestBattles(Site page) {
  auto flow = AddFlow(page, Fitted(), 8);
  const auto show = [rows = Ref<Flow>(*flow)](const std::vector<BattleHeader>& headers) {
    // The page may be gone by the time the answer comes.
    if (!rows) return;
    rows->rect.Make([&](Site at) {
      size_t shown = 0;
      for (const BattleHeader& header : headers) {
        if (!header.players.Given() || (!Fought(header, 0) && !Fought(header, 1)) || shown == Shown) continue;
        // Added with the first battle that passes, so an answer without one leaves the flow empty.
        if (shown++ == 0) AddHeading(at, Localised("LatestBattles"));
        AddBattle(at, header);
      }
    });
  };
  FetchReplayHeaders::Send<BattleHeader>(Mine().PublicProfileID, show, {.quiet = true});
}
