/*
 * Lays out one battle as a row: a bar with the result, the two players with their cards, and
 * buttons to watch and share. BuildReplayRow creates the parts once, mostly blank, and
 * ReplayRow::Show fills them for a given header and can be called again for another. Tap handlers
 * therefore look up the header when they run. The result stays hidden until the battle counts as
 * open, which means that it is the viewer's own or has been watched. Watching and sharing are
 * passed on as events.
 */
#include "ui/menu/replays/replay_row.h"

#include <algorithm>

#include "app/replays.h"
#include "app/sprite_manager.h"
#include "app/ui_string_utils.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "ui/clans/people/profile.h"
#include "ui/collection/cards/info_panel_ui.h"
#include "ui/kit/notices.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

constexpr float BarHigh = 70, Half = 162;  // Half: from the middle of the row to the middle of a side
constexpr int CardsInRow = 6;

bool IsViewer(const PlayerProfile& player) { return player.PlayerProfileID == Mine().PublicProfileID; }

PictureRef BarOf(Color top, Color bottom) { return Framed(top, bottom, {14, 4, false, 4}, 4); }

// Creates the parts of one player's half without any player data; ShowSide supplies that. `rival`
// selects the red look and is fixed for the life of the side, whereas its position is set by Show.
ReplayRow::Side AddSide(Site row, bool rival, std::function<void()> opens, std::function<void(size_t)> opensCard) {
  ReplayRow::Side side;
  auto all = row.Add(rival ? "Red player" : "Blue player", All());
  side.all = all;
  auto head = AddPlate(all, FromTop({0, 128}, {306, 104}), Flat(Rgb(0x2A1810, 0.2f), 14), true);
  MakeTappable(head, std::move(opens));
  side.face = AddFace(head, FromLeft({4, 0}, {68, 68}), SpriteManager::FaceOf(""), rival);
  side.name = AddName(head, FromLeft({80, 30}, {184, 34}), " ", Left(Title(24)));
  side.flag = AddPicture(head, FromRight({6, 30}, {32, 32}), {});
  side.emblem = AddPicture(head, FromLeft({78, -1}, {28, 28}), {});
  side.clan = AddName(head, FromLeft({110, -1}, {190, 28}), " ", Left(Words(20, tint::Muted)));
  AddPicture(head, FromLeft({77, -32}, {30, 30}), Token("Cup"));
  side.points = AddText(head, FromLeft({110, -32}, {66, 26}), "", Left(Title(20, tint::Gold)));
  side.kingdom = AddPicture(head, FromLeft({176, -31}, {34, 34}), {});
  side.land = AddText(head, FromLeft({212, -32}, {90, 26}), "", Left(Words(18, tint::Muted)));
  for (size_t i = 0; i < side.cards.size(); ++i) {
    // Centres six columns around the middle: column 0 lies at -2.5 * 51.5 = -128.75 and column 5
    // at +128.75. Card 7 is in column 1 of the second line, at -77.25 across and 212 + 61 = 273
    // down.
    const float across = (float(i % CardsInRow) - float(CardsInRow - 1) / 2) * 51.5f;
    auto card = AddSmallCard(all, FromTop({across, 212 + 61 * float(i / CardsInRow)}, {47, 55}));
    MakeTappable(card, [opensCard, i] { opensCard(i); });
    side.cards[i] = card;
  }
  return side;
}

void ShowSide(ReplayRow::Side& side, bool rival, const PlayerProfile& player, const battle::BattleHeader& header) {
  side.face->picture = Bust(SpriteManager::FaceOf(player.PlayerProfileID), rival);
  SetName(*side.name, NameToShow(player.DisplayName));
  SetName(*side.clan, player.ClanID.empty() ? Localised("NoClan") : player.ClanName);
  side.emblem->picture =
      EmblemPicture(SpriteManager::ClanArt(player.ClanBorder, player.ClanBackground, player.ClanIcon));
  side.points->SetText(Grouped(player.VictoryPoints));
  side.kingdom->picture = Token(SpriteManager::KingdomToken(player.CurrentKingdom));
  side.land->SetText(SpriteManager::KingdomName(player.CurrentKingdom));
  const std::string flag = SpriteManager::FlagToken(player.CountryCode);
  // Set both ways, because the battle shown before may have had a flag where this one has none, or
  // the reverse.
  side.flag->object.SetActive(!flag.empty());
  if (!flag.empty()) side.flag->picture = Token(flag);
  const std::vector<PublicCard> cards = Replays::CardsOf(player);
  // Goes through every slot, not just the cards present, so that a shorter deck clears what an
  // earlier battle left in the remaining slots.
  for (size_t i = 0; i < side.cards.size(); ++i) {
    const PublicCard* card = i < cards.size() ? &cards[i] : nullptr;
    side.cards[i]->Show(card ? &SpriteManager::CardOf(card->CardId) : nullptr,
                        card && Replays::WasBoosted(*card, player, header.boostedCard));
  }
}

}  // namespace

bool ReplayRow::IsMine(const battle::BattleHeader& header) { return std::ranges::any_of(header.players, IsViewer); }
int ReplayRow::Viewpoint() const { return IsViewer(header->players[0]) ? 0 : 1; }

void ReplayRow::Show(const battle::BattleHeader& now) {
  // A pointer, not a copy: the header must outlive its use by this row, since later taps read it.
  header = &now;
  const bool mine = IsMine(now), open = mine || Replays::Watched(now.matchGUID);
  // The index of the player on the left, from a bool: 1 if the viewer is the second player,
  // otherwise 0, also for battles of others.
  const size_t first = IsViewer(now.players[1]);
  // For winningPlayer 2 this gives index 1; if the viewer is the second player, `first` is 1 too
  // and the battle is won.
  const int winner = int(now.winningPlayer) - 1;  // -1: nobody
  const bool won = winner == int(first);
  // Battles of others get one colour whatever the outcome, so the bar does not give away the
  // result.
  if (!mine)
    bar->picture = BarOf(Rgb(0x2F8A86), Rgb(0x1C5658));
  else if (winner < 0)
    bar->picture = BarOf(Rgb(0xA89880), Rgb(0x75675A));
  else
    bar->picture = won ? BarOf(tint::Blue, tint::BlueDeep) : BarOf(tint::Red, tint::RedDeep);
  std::string outcome = Localised("WhoWins");
  if (open && winner < 0) outcome = Localised("Draw");
  if (open && winner >= 0)
    outcome = mine ? Localised(won ? "Victory" : "Defeat")
                   : Localised("HasWon", NameToShow(now.players[size_t(winner)].DisplayName));
  SetName(*result, outcome);
  const auto& destroyed = now.playerDestructionPoints;
  // The left player's number comes first: with points {1, 3} and `first` 1 it reads "3 - 1".
  score->SetText(open ? std::to_string(destroyed[first]) + " - " + std::to_string(destroyed[1 - first]) : "");
  const int gained = now.playerVictoryPointDelta[first];
  points->SetText(gained > 0 ? Gained(gained) : Grouped(gained));
  cup->SetActive(mine), points->object.SetActive(mine);
  const std::string ago = UIStringUtils::TimeAgo(now.matchTime);
  time->SetText(mine ? ago : ""), timeOfOthers->SetText(mine ? "" : ago);
  tier->picture = TierPicture(std::max(now.players[0].Tier, now.players[1].Tier));
  for (const size_t side : {0, 1}) {
    const size_t player = PlayerOf(side);
    // The colour belongs to the side but the place to the player: whichever side holds player
    // `first` moves to the left.
    sides[side].all->position.x = player == first ? -Half : Half;
    ShowSide(sides[side], side == 1, now.players[player], now);
  }

  watch->press = open ? Press::Offer : Press::Call;
  // Both buttons are placed by their right edge. Open, Share covers 14 to 172 from the right and
  // Watch 180 to 400, which leaves a gap of 8. While the result is hidden there is no Share
  // button, and Watch widens to cover 14 to 414.
  watch->rect.size.x = open ? 220 : 400;
  watch->rect.position.x = open ? -180 : -14;
  share->rect.SetActive(open);
  // Needs a clan that does not have this replay yet; the `refused` handler in BuildReplayRow tells
  // the player which of the two is missing.
  share->interactable = !Mine().ClanID.empty() && !Replays::ClanHas(now.matchGUID);
}

Ref<ReplayRow> BuildReplayRow(Site list) {
  auto row = list.Add<ReplayRow>("Replay", Across(ReplayRow::Height, 4));
  const Ref<ReplayRow> self = row;
  auto board = AddPanel(row, All(), Framed(tint::Wood, tint::WoodDark, {16, 4, false, 5}, 2));
  auto bar = AddPlate(board, {.anchor = Anchor::AcrossTop, .size = {0, BarHigh}, .pivot = Pivot::Top}, {});
  row->bar = bar;
  row->result = AddName(bar, FromLeft({22, 1}, {230, 44}), " ", Left(Title(27)));
  row->score = AddText(bar, Middle({0, 1}, {140, 50}), "", Title(34));
  row->cup = AddPicture(bar, FromRight({98, 1}, {46, 46}), Token("Cup"));
  row->points = AddText(bar, FromRight({20, 1}, {78, 40}), "", Right(Title(25)));
  row->timeOfOthers = AddText(bar, FromRight({20, 1}, {160, 34}), "", Right(Words(20)));
  for (const size_t side : {0, 1}) {
    // Looked up at each tap, because the row is built before it has a header and may show another
    // battle later.
    const auto player = [self, side]() -> const PlayerProfile& { return self->header->players[self->PlayerOf(side)]; };
    const auto opensCard = [self, player](size_t place) {
      const std::vector<PublicCard> cards = Replays::CardsOf(player());
      // A deck can have fewer cards than the side has slots; a tap on an empty slot does nothing.
      if (place < cards.size())
        Tell(&InfoPanelUI::InitializeCardUI, cards[place], false,
             Replays::WasBoosted(cards[place], player(), self->header->boostedCard), false);
    };
    row->sides[side] = AddSide(
        board, side == 1, [self, player] { OpenPopup(self->engine, BuildProfile, player()); }, opensCard);
  }
  row->tier = AddPicture(
      board, {.anchor = Anchor::BottomLeft, .size = {62, 62}, .position = {42, 56}, .pivot = Pivot::Center}, {});
  row->time =
      AddText(board, {.anchor = Anchor::BottomLeft, .size = {160, 30}, .position = {82, 56}, .pivot = Pivot::Left}, "",
              Left(Words(20, tint::Muted)));
  row->watch =
      AddButton(board, {.anchor = Anchor::BottomRight, .size = {220, 88}, .position = {-180, 56}, .pivot = {1, 0.5f}},
                Localised("Watch"), Press::Offer, Token("Sign Play"));
  row->share =
      AddButton(board, {.anchor = Anchor::BottomRight, .size = {158, 88}, .position = {-14, 56}, .pivot = {1, 0.5f}},
                Localised("Share"), Press::Quiet);
  row->watch->Does([self] { self->watched.Raise(*self); });
  row->share->Does([self] { self->shared.Raise(*self); });
  row->Listen(row->share->refused, [self] {
    // Tests the clan first, in line with the condition in Show: if the player is in one, the
    // remaining reason is that the clan already has the replay.
    Say(self->engine, Localised(Mine().ClanID.empty() ? "ReplayNotInClanError" : "ReplayAlreadySharedError"));
  });
  return self;
}
