/*
 * Shows how the castles and towers of both sides are doing, their points, and a plate with the
 * opponent's name. Bind takes the units from the seat's context in the order castle, back tower,
 * front tower, and the buildings, blips and layout share that index; the other index is false for
 * the opponent and true for the player. EachFrame compares lives and points with what was last
 * shown, and reacts to the differences. It binds again once the units exist, so Bind has to be
 * repeatable.
 */
#include "ui/battle/building_state_ui.h"

#include "app/sprite_manager.h"
#include "battle/simulation/units/life_handler.h"
#include "battle/simulation/units/unit.h"
#include "ui/battle/mana_bar.h"
#include "ui/battle/team_plate.h"
#include "ui/kit/panels.h"

using namespace kit;

namespace {

constexpr int64_t MinimumFullBlipThreshold = 750;  // in thousandths of full health
constexpr float DiscSize = 38;

}  // namespace

void BuildingStateUI::Bind(const Seat& to) {
  seat = to;
  const GameSimulationContext& c = *seat.context;
  const std::array<battle::Unit*, 3> red{c.redCastleUnit, c.redBackTowerUnit, c.redForeTowerUnit},
      blue{c.blueCastleUnit, c.blueBackTowerUnit, c.blueForeTowerUnit};
  for (const bool own : {false, true}) {
    const auto& units = seat.Side(own) == 0 ? red : blue;
    // A life of -1 differs from any real one, so the first look draws the building, but without a
    // shake. A tower that has already fallen counts as having sent its crystals, so joining late
    // doesn't send them again.
    for (size_t i = 0; i < units.size(); ++i) buildings[own][i] = {units[i], -1, units[i] && !units[i]->Alive};
    for (const Ref<Image>& blip : sides[own].blips) blip->fill = 1;
    sides[own].points->SetText("0");
  }
  // Has to agree with the texts set to 0 above, since EachFrame rewrites a score only when it
  // differs from this.
  shownPoints = {};
  ApplyTeamColors();
  ShowOpponent();
}

// Applies the team colours and shapes. They stay the same when a replay is watched from the other side.
void BuildingStateUI::ApplyTeamColors() {
  for (const bool own : {false, true}) {
    const bool blue = seat.IsBlue(own);
    const Color top = blue ? tint::Blue : tint::Red, low = blue ? tint::BlueDeep : tint::RedDeep;
    sides[own].disc->picture = Disc(DiscSize, top, low, !blue);
    for (const Ref<Image>& hollow : sides[own].hollows) hollow->picture = Flat(Rgb(0x2A171C), blue ? 6 : 9, !blue);
    const PictureRef life = MakePlate(Piece(Stuff::Enamel, blue ? Rgb(0x8FD0FF) : Rgb(0xF0584C),
                                            blue ? Rgb(0x3B86D0) : Rgb(0x9A1C2C), {blue ? 6.0f : 9, 3, !blue}));
    for (const Ref<Image>& blip : sides[own].blips) blip->picture = life;
    sides[own].castle->picture = life;
    if (!own) opponentPlate->picture = TeamPlate(blue, 10, 4, 3);
  }
}

void BuildingStateUI::ShowOpponent() {
  const PlayerProfile& profile = seat.Profile(false);
  SetName(*opponentNameLabel, profile.GetDisplayName());
  opponentLevelLabel->SetText(std::to_string(profile.DisplayLevel()));
  // Bind can run more than once, and the previous emblem would otherwise stay beside the new one.
  clanIcon->DestroyChildren();
  const bool isInClan = !profile.ClanName.empty();
  // `beside` is the space for the level and the clan emblem.
  const float width = isInClan ? 240 : 178, beside = isInClan ? 86 : 46;
  opponentPlate->rect.SetSize({width, isInClan ? 54.0f : 38});
  // Leaves 240 - 86 = 154 for the names with a clan, and 178 - 46 = 132 without.
  opponentNameLabel->rect.size.x = opponentClanLabel->rect.size.x = width - beside;
  opponentNameLabel->rect.position.y = isInClan ? 10 : 1;
  SetName(*opponentClanLabel, profile.ClanName);
  if (isInClan)
    clanIcon->Make([&](Site at) {
      AddEmblem(at, All(), SpriteManager::ClanArt(profile.ClanBorder, profile.ClanBackground, profile.ClanIcon));
    });
}

void BuildingStateUI::EachFrame() {
  if (!seat) return;
  // The buildings are created after the screen.
  if (!buildings[0][0].unit && seat.context->redCastleUnit) Bind(Seat(seat));
  for (const bool own : {true, false}) {
    // Kept before SetImageFill overwrites it. On the first look it is -1, which no life is below,
    // so the alarm stays silent; healing doesn't ring it either.
    const int64_t castleLife = buildings[own][0].life;
    for (size_t i = 0; i < buildings[own].size(); ++i) SetImageFill(own, i);
    if (own && buildings[own][0].life < castleLife) RingAlarm();
    const int points = seat.context->playerDestructionPoints[size_t(seat.Side(own))];
    if (points == shownPoints[own]) continue;
    shownPoints[own] = points;
    sides[own].points->SetText(std::to_string(points));
    Play(PunchScale(sides[own].points->rect, 0.6f, 0.4, 1, 0));
  }
}

// Audible wherever the camera is. Plays once per attack, however long that lasts.
void BuildingStateUI::RingAlarm() {
  constexpr double BetweenAttacks = 12;
  const double now = Time().game;
  // Each hit moves the stored time, even a silent one, so the pause counts from the last hit and
  // not from the last sound. After a quiet spell, hits at 100, 108 and 116 ring once, at 100; the
  // next at 129 rings again.
  if (now > std::exchange(lastStruck, now) + BetweenAttacks) PlaySound(engine, "Castle attacked");
}

void BuildingStateUI::SetImageFill(bool own, size_t index) {
  Building& building = buildings[own][index];
  const Ref<Image>& blip = sides[own].blips[index];
  if (!building.unit || building.unit->unitLife->currentLife() == building.life) return;
  const bool isFirstLook = building.life < 0;
  building.life = building.unit->unitLife->currentLife();
  // The castle's bar follows its life closely, 640 thousandths giving 0.64, while a blip has three
  // steps: full from 750, half below that, and empty once the building has fallen.
  if (index == 0) sides[own].castle->fill = float(building.unit->unitLife->currentLifeFraction()) / 1000;
  const float before = blip->fill;
  if (building.unit->Alive)
    blip->fill = building.unit->unitLife->currentLifeFraction() < MinimumFullBlipThreshold ? 0.5f : 1;
  else
    blip->fill = 0;
  // Moves the hollow, so that the blip shakes together with its frame, and only when the step
  // changes, not with each hit.
  if (blip->fill != before && !isFirstLook) Play(ShakePosition(Ref<Rect>(*blip->rect.ParentRect()), {5, 5}, 0.5, 4));
  // The exchange marks the fall as handled, so the crystals leave once even if the life changes
  // again afterwards.
  if (building.unit->Alive || std::exchange(building.boostShown, true)) return;
  // Crystals come only from the player's own towers; index 0 is the castle.
  if (!own || index == 0) return;
  const int crystals = index == 1 ? 3 : 2;  // the back tower sends more, whichever falls first
  for (int i = 0; i < crystals; ++i)
    ShowManaBoostEffect(*manaBoost, blip->rect.ScreenPosition(), manaBoostTarget, 0.25 * i);
}

// ---- Layout

// Both bars grow outward from the middle; the longer one is ahead.
static void BuildScales(Site screen, BuildingStateUI& score) {
  constexpr Vec2 Size{338, 28};  // fits between the clock with the exit button and the score
  auto scales = AddPlate(screen, {.anchor = Anchor::Top, .size = Size, .position = {20, -6}, .pivot = Pivot::Top},
                         Flat(Rgb(0x2A171C, 0.82f), 12));
  for (const bool own : {true, false}) {
    // The player's bar takes the left half and fills from its right end, the opponent's the right
    // half from its left end, so both start at the crown.
    const Edges inset = own ? Edges{5, Size.x / 2, 5, 5} : Edges{Size.x / 2, 5, 5, 5};
    auto life = AddPlate(scales, {.fill = true, .inset = inset}, {});
    life->fillKind = own ? Image::Fill::FromRight : Image::Fill::FromLeft;
    score.sides[own].castle = life;
  }
  auto sign = AddPlate(scales, Middle({}, {44, 40}), Framed(Rgb(0x4A2F33), Rgb(0x2A1A22), {12, 3, false, 3}, 4));
  AddPicture(sign, Middle({0, 1}, {32, 32}), Token("Crown"));
}

Ref<BuildingStateUI> BuildScore(Site screen) {
  auto board =
      AddPlate(screen, {.anchor = Anchor::TopRight, .size = {162, 106}, .position = {2, 2}, .pivot = Pivot::TopRight},
               Board(22));
  const Ref<BuildingStateUI> score = board.AddComponent<BuildingStateUI>();
  BuildScales(screen, *score);
  for (const bool own : {false, true}) {
    const float y = own ? 74 : 30;
    auto& side = score->sides[own];
    side.disc = AddDisc(board, FromTop({-53, y}, {DiscSize, DiscSize}), "0", tint::Blue, tint::BlueDeep);
    side.points = side.disc->rect.FindBelow<Label>();
    // The castle is in the middle; the player's own front tower is on the right, the opponent's on the left.
    const float places[] = {0, own ? -1.0f : 1, own ? 1.0f : -1};
    for (size_t i = 0; i < 3; ++i) {
      const Vec2 size = i == 0 ? Vec2{31, 32} : Vec2{25, 28};
      // Hollow and blip have no picture until ApplyTeamColors knows the side's team.
      auto hollow = AddPlate(board, FromTop({24 + places[i] * 32, y}, size), {});
      auto blip = AddPlate(hollow, All(1), {});
      blip->fillKind = Image::Fill::FromBottom;
      side.hollows[i] = hollow, side.blips[i] = blip;
    }
  }
  // Hangs from its top right corner, so it grows to the left and downward when ShowOpponent makes
  // room for a clan.
  auto plate = AddPlate(
      board, {.anchor = Anchor::BottomRight, .size = {178, 38}, .position = {-6, -1}, .pivot = Pivot::TopRight}, {});
  plate->rect.SetOrder(0);  // partly hidden behind the board
  score->opponentPlate = plate;
  auto level = AddLevel(plate, {}, 30, 1);
  level->rect.Set(FromLeft({4, 0}, {30, 30}));
  score->opponentLevelLabel = level->rect.FindBelow<Label>();
  score->clanIcon = plate.Add("Clan", FromRight({8, 0}, {38, 38}));
  score->opponentClanLabel = AddName(plate, FromLeft({38, -12}, {100, 22}), "", Words(17, tint::Muted));
  score->opponentNameLabel = AddName(plate, FromLeft({38, 1}, {130, 30}), "", Words(19));
  return score;
}
