#include "app/splash_loading_ui.h"
#include "engine/ui/canvas.h"
#include "ui/kit/page.h"

using namespace kit;

Ref<SplashLoadingUI> BuildSplash(Site at) {
  constexpr int SplashOrder = 90;  // over the menu, under messages
  auto splash = at.Add<SplashLoadingUI>("Splash", {});
  auto canvas = splash.Add<Canvas>("Splash screen", {}, Vec2{720, 1280}, SplashOrder);
  splash->parts.canvas = canvas;
  splash->parts.fade = canvas.AddComponent<Fade>();
  canvas.Add<TouchArea>("Blocker", All());
  AddWall(canvas);
  auto page = canvas.Add("Page", Middle({}, {720, 1280}));
  AddText(page, FromTop({0, 300}, {680, 130}), "Skarnfall", Title(112, tint::Gold));
  AddPlate(page, FromTop({0, 378}, {360, 4}), MakePlate(Piece(Stuff::Brass, tint::Brass, tint::BrassDark, {1, 1})));
  splash->parts.stage = page.Add("Figures", FromTop({0, 600}, {720, 220}));
  splash->parts.bar = AddMeter(page, FromTop({0, 1076}, {520, 40}), 0, 1);
  splash->parts.bar->numbers = false;
  AddText(page, FromBottom({300, 24}, {120, 26}), std::string("v") + IGameMaster::GameVersion, Words(18, tint::Muted));
  return splash;
}

std::vector<Ref<Image>> BuildSplashFigures(Site stage) {
  std::vector<Ref<Image>> figures;
  const char* const troop[] = {"Archer", "ShieldKnight", "Swordsman", "Sorcerer", "Ninja"};
  for (int i = 0; i < 5; ++i) {
    const float size = i == 2 ? 210 : 164;
    figures.push_back(
        AddPicture(stage, Middle({float(i - 2) * 132, i == 2 ? -10.0f : 10}, {size, size}), Token(troop[i])));
    Arrive(figures.back(), 0.08 * i);
  }
  return figures;
}
