/*
 * Shows a shared battle in a popup: both players with their decks, clans and points, and a button
 * that plays it. OpenReplayInfo requests the battle's header by its match id, and BuildReplayInfo
 * lays out the popup once the answer has come. Whether the viewer took part decides both which
 * player stands first and whether the result may be seen.
 */
#include "ui/clans/hall/replay_info.h"

#include "app/replays.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "battle/session/battle_log.h"
#include "core/texts.h"
#include "session/session.h"
#include "ui/clans/hall/feed.h"
#include "ui/clans/people/profile.h"
#include "ui/clans/people/view.h"
#include "ui/kit/notices.h"
#include "ui/kit/popup.h"
#include "ui/kit/small_cards.h"
#include "ui/kit/words.h"
#include "webapi/replay_requests.h"

using namespace kit;

namespace {

// The deck in miniature.
void AddDeck(Site popup, float down, const PlayerProfile& player, int boostedCard) {
  constexpr float Step = 49;
  const std::vector<PublicCard> cards = Replays::CardsOf(player);
  for (size_t i = 0; i < cards.size(); ++i) {
    // The cards are centred on the popup: with 8 of them x runs from -171.5 to 171.5 in steps of
    // 49. With no cards the loop does not run, so one is never subtracted from a size of zero.
    const float x = (float(i) - float(cards.size() - 1) / 2) * Step;
    AddSmallCard(popup, FromTop({x, down}, {Step - 4, 53}))
        ->Show(&SpriteManager::CardOf(cards[i].CardId), Replays::WasBoosted(cards[i], player, boostedCard));
  }
}

// The player's own side stands first. The result of other people's battles is hidden until they have been watched.
Ref<Popup> BuildReplayInfo(Site at, const battle::BattleHeader& header) {
  const std::string& self = Mine().PublicProfileID;
  // This is 1 only if the viewer was the second player. It is 0 both for the first player and for
  // someone who was not in the battle, so the next line has to compare the id again.
  const size_t own = header.players[1].PlayerProfileID == self;
  const bool isRevealed = header.players[own].PlayerProfileID == self || Replays::Watched(header.matchGUID);
  const int tier = std::max(header.players[0].Tier, header.players[1].Tier);
  auto popup = AddPopup(at, {.title = Localised("Replay"), .size = {660, 720}});
  AddTier(popup, FromTop({-256, 112}, {96, 96}), tier);
  AddText(popup, FromTop({0, 112}, {300, 70}),
          isRevealed ? std::to_string(header.playerDestructionPoints[own]) + " - " +
                           std::to_string(header.playerDestructionPoints[1 - own])
                     : Localised("WhoWins"),
          Title(isRevealed ? 58 : 34));
  AddText(popup, FromTop({0, 166}, {420, 30}), UIStringUtils::TimeAgo(header.matchTime), Words(21, tint::Muted));
  for (const size_t side : {own, 1 - own}) {
    // Colour goes by the position in the header, not by who is looking: a viewer who was
    // players[1] stands first but is not blue.
    const bool first = side == own, blue = side == 0;  // as in the replay
    const PlayerProfile& player = header.players[side];
    const float down = first ? 250 : 430;
    auto row = AddRow(popup, FromTop({0, down}, {590, 108}), blue && player.PlayerProfileID == self);
    AddDeck(popup, down + 88, player, header.boostedCard);
    AddEmblem(row, FromLeft({16, 0}, {84, 84}),
              SpriteManager::ClanArt(player.ClanBorder, player.ClanBackground, player.ClanIcon));
    AddName(row, FromLeft({112, 20}, {300, 36}), InOnePiece(NameToShow(player.DisplayName)),
            Left(Title(26, blue ? tint::Sky : Rgb(0xFFC0B4))));
    AddName(row, FromLeft({112, -20}, {300, 28}),
            player.ClanName.empty() ? Localised("NoClan") : InOnePiece(player.ClanName), Left(Words(20, tint::Muted)));
    // The change in points would give away who won.
    if (isRevealed)
      AddValue(row, FromRight({18, 0}, {150, 36}), "Cup", Gained(header.playerVictoryPointDelta[side]),
               Title(24, tint::Gold), 1);
    // Captures a copy of the profile, since the header is only borrowed while the popup is being
    // built.
    row->Does([&engine = at->engine, player] { OpenPopup(engine, BuildProfile, player); });
  }
  const Press press = Session::Now()->waitingForFriendlyBattle ? Press::Quiet : Press::Call;
  AddButton(popup, FromBottom({0, 88}, {400, 104}), Localised("Watch"), press, Token("Sign Play"))
      ->Does([board = Ref<Popup>(*popup), match = std::string(header.matchGUID)] {
        board->Close();
        Replays::Watch(board->engine, match, 0);
      });
  return popup;
}

}  // namespace

void OpenReplayInfo(Component& from, const std::string& matchGUID) {
  const auto show = [&engine = from.engine](const battle::BattleHeader& header) {
    OpenPopup(engine, BuildReplayInfo, header);
  };
  GetBattleHeaderWebRequest::Send<battle::BattleHeader>(matchGUID, IfStillWanted<battle::BattleHeader>(from, show), {});
}
