/*
 * Builds the splash screen and the figures that join it later. BuildSplash() creates the canvas,
 * its contents and the logo, and stores in `parts` what SplashLoadingUI changes while loading. The
 * figures are left out, because SplashLoadingUI::EachFrame() calls BuildSplashFigures() only when
 * the start takes longer.
 */
#include "app/splash_loading_ui.h"
#include "engine/ui/canvas.h"
#include "replies/game_version.h"
#include "session/session.h"
#include "ui/kit/page.h"

using namespace kit;

Ref<SplashLoadingUI> BuildSplash(Site at) {
  constexpr int SplashOrder = 90;  // above the menu, below messages
  auto splash = at.Add<SplashLoadingUI>("Splash", {});
  auto canvas = AddCanvas(splash, "Splash screen", SplashOrder);
  splash->parts.canvas = canvas;
  splash->parts.fade = canvas.AddComponent<Fade>();
  canvas.Add<TouchArea>("Blocker", All());
  AddWall(canvas);
  auto page = AddSheet(canvas);
  // Gives a part two places of the same size: `at` normally, and the same x with `up` as y on a
  // wide screen.
  const auto place = [&](const char* name, Vec2 at, float up, Vec2 size) {  // up: y on a wide screen
    auto part = page.Add(name, Middle(at, size));
    PlaceOnWide(*part, Middle({at.x, up}, size));
    return part;
  };
  auto title = place("Title", {0, 340}, 158, {680, 170});
  splash->parts.title = title;
  AddText(title, FromTop({0, 65}, {680, 130}), "Skarnfall", Title(112, tint::Gold));
  AddPlate(title, FromTop({0, 143}, {360, 4}), MakePlate(Piece(Stuff::Brass, tint::Brass, tint::BrassDark, {1, 1})));
  splash->parts.stage = place("Figures", {}, -42, {720, 220});
  auto maker = page.Add<SplashAnimation>("Maker", Middle({}, {240, 240}));
  auto mark = maker.Add("Mark", All());
  // The fade sits on a child, so SplashAnimation can switch the mark off and on while its own
  // object stays active. It starts at 0, hence unseen.
  maker->logo = mark.AddComponent<Fade>(0.0f, false);
  AddPicture(mark, All(), Token("Makers mark"));
  splash->parts.bar = AddMeter(place("Progress", {0, -436}, -230, {520, 40}), Middle({}, {520, 40}), 0, 1);
  splash->parts.bar->percent = true;
  splash->parts.words = AddText(place("Words", {0, -500}, -290, {640, 60}), All(), "", Lines(Words(24)));
  AddText(page, FromBottom({300, 24}, {120, 26}), std::string("v") + GameVersion, Words(18, tint::Muted));
  return splash;
}

std::vector<Ref<Image>> BuildSplashFigures(Site stage) {
  std::vector<Ref<Image>> figures;
  const char* const troop[] = {"Archer", "ShieldKnight", "Swordsman", "Sorcerer", "Ninja"};
  // Left to right at x = -264, -132, 0, 132 and 264, the middle one larger. EachFrame() colours
  // them in this order: at 0.5 loaded, the first three.
  for (int i = 0; i < 5; ++i) {
    const float size = i == 2 ? 210 : 164;
    figures.push_back(
        AddPicture(stage, Middle({float(i - 2) * 132, i == 2 ? -10.0f : 10}, {size, size}), Token(troop[i])));
    Arrive(figures.back(), 0.08 * i);
  }
  return figures;
}
