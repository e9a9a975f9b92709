/*
 * Builds the loading screen once and, for each change of a player, the castle and plate of one
 * side. BuildLoadingUI creates the fixed parts on a canvas of their own and stores them in
 * LoadingUI::Parts, through which the screen later changes them. The parents of the two sides stay
 * empty here; LoadingUI::ShowSide clears and refills them with BuildLoadingSide.
 */
#include "app/loading_ui.h"
#include "app/parts/animated.h"
#include "app/sprite_manager.h"
#include "core/texts.h"
#include "engine/ui/canvas.h"
#include "ui/kit/notices.h"
#include "ui/kit/page.h"
#include "ui/kit/popup.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

constexpr int LoadingOrder = 160;  // above the menu and its popups

// The effects between the two castles: a pulsing glow, and rotating rays.
void AddEnergy(Site swords) {
  AddRays(swords, {}, 330);
  auto glow = AddPlate(swords, Middle({}, {190, 190}), MakePlate(Glow(Rgb(0xFFE9A8, 0.75f), 95, 80)));
  const Ref<UIAlphaTweener> breath = glow.AddComponent<UIAlphaTweener>();
  const Ref<UIScaler> growth = glow.AddComponent<UIScaler>();
  growth->scaleSize = {1.15f, 1.15f}, breath->fadeTarget = -0.6f;
  // Both motions share delay, duration and easing, so the glow grows and fades in step.
  growth->delay = breath->delay = 0, growth->time = breath->time = 0.8;
  growth->ease = breath->ease = Ease::InOutSine;
}

}  // namespace

// Draws one of two forms. While a text is awaited there is a grey castle and a plate with that
// text, and the other fields except kingdom and rival are ignored; otherwise the plate shows the
// full record.
void BuildLoadingSide(Site at, const LoadingUI::Side& side) {
  constexpr Vec2 PlateSize{664, 146};
  const Placement below = Middle({0, -130}, PlateSize);
  auto castle =
      AddPicture(at, Middle({0, 74}, {500, 500}), LargeCastle(SpriteManager::KingdomToken(side.kingdom), side.rival));
  if (!side.awaited.empty()) {
    castle->material = "grey";
    auto plate = AddPlate(at, below, Framed(Rgb(0x8C7F7A), Rgb(0x4E4644), {22, 6, true, 10}, 6));
    AddWaiting(plate, FromLeft({30, 2}, {84, 84}), 0);
    AddText(plate, FromLeft({134, 2}, {500, 44}), side.awaited, Left(Title(30)));
    return;
  }
  auto plate = AddPlate(at, below,
                        side.rival ? Framed(Rgb(0xB8343F), Rgb(0x5E1022), {22, 6, true, 10}, 6)
                                   : Framed(Rgb(0x5CB4F0), Rgb(0x2560A8), {22, 6, false, 10}, 6));
  AddEmblem(plate, FromLeft({14, 2}, {98, 98}), side.emblem);
  AddName(plate, FromLeft({126, 32}, {276, 40}), side.name, Left(Title(32)));
  AddName(plate, FromLeft({126, -4}, {276, 30}), side.clan, Left(Words(23)));
  const std::string flag = SpriteManager::FlagToken(side.country);
  if (!flag.empty()) AddPicture(plate, FromLeft({124, -42}, {44, 44}), Token(flag));
  // Without a flag the level moves left into its place, from 174 to 126, in line with the name and
  // clan.
  AddText(plate, FromLeft({flag.empty() ? 126.0f : 174, -42}, {200, 30}), Localised("LevelDisplay", side.level),
          Left(Words(22)));
  AddTier(plate, Middle({112, 22}, {76, 76}), side.tier);
  AddValue(plate, Middle({108, -44}, {126, 34}), "Cup", Grouped(side.points), Title(23, tint::Gold));
  if (side.rune.level == 0) return;
  AddRune(plate, FromRight({38, 16}, {92, 92}), side.rune);
  AddText(plate, FromRight({14, -47}, {140, 30}), side.runeName, Words(20));
}

Ref<LoadingUI> BuildLoadingUI(Site at) {
  auto loading = at.Add<LoadingUI>("Loading", {});
  LoadingUI::Parts& parts = loading->parts;
  auto canvas = AddCanvas(loading, "Loading screen", LoadingOrder, false);
  parts.screen = Ref<Rect>(canvas);
  // Only remembers the press; LoadingUI::EachFrame decides when it can cancel the search.
  loading->Listen(canvas.AddComponent<BackKey>()->pressed,
                  [self = Ref<LoadingUI>(*loading)] { self->backButtonHit = true; });
  AddWall(canvas);
  // The two sides are stacked or, on a wide screen, side by side.
  auto page = AddSheet(canvas.Add<SafeArea>("Page", All()));
  // Gives a part a second position for wide screens and keeps its size.
  const auto stand = [&](Rect& thing, Vec2 wide) { PlaceOnWide(thing, Middle(wide, thing.size)); };
  auto rival = page.Add("Rival", Middle({0, 350}, {720, 600})), own = page.Add("Own", Middle({0, -235}, {720, 600}));
  stand(*rival, {352, 90}), stand(*own, {-352, 90});
  parts.rival = rival, parts.own = own;
  auto swords = page.Add("Swords", Middle({0, 98}, {120, 120}));
  stand(*swords, {0, 110});
  // The effects are children of the swords, so they are hidden, shown and scaled together with
  // them.
  AddEnergy(swords);
  AddPicture(swords, All(), Token("Swords"));
  parts.swords = swords;

  auto below = page.Add("Below", Middle({0, -482}, {}));
  stand(*below, {0, -196});
  parts.bar = AddMeter(below, Middle({}, {560, 36}), 0, 1);
  parts.bar->percent = true;
  parts.hint = AddText(below, Middle({0, parts.hintUnderBar}, {640, 60}), "", Lines(Words(23)));
  parts.status = AddText(below, Middle({0, -122}, {640, 28}), "", Words(21, tint::Muted));
  // The button spans -140 to -48 and the hint, 60 high at -64, spans -94 to -34, so they would
  // overlap. While the button is shown, FollowCoordinator hides the bar and moves the hint up to
  // its position.
  parts.cancel = AddButton(below, Middle({0, -94}, {360, 92}), Localised("Cancel"), Press::Quiet);
  parts.reconnecting = AddText(page, FromTop({0, 40}, {640, 36}), Localised("Rejoining"), Title(30));

  // Inactive until the gates close. The negative inset makes the area 20 larger on each side, more
  // than the 12 by which the closing shakes it, so no edge is uncovered.
  auto gates = canvas.Add("Gates", {.fill = true, .inset = -20, .active = false});
  parts.gates = gates;
  parts.leftGate = AddGate(gates, true), parts.rightGate = AddGate(gates, false);
  return loading;
}
