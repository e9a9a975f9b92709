#include "app/loading_ui.h"
#include "app/sprite_manager.h"
#include "art/models.h"
#include "core/texts.h"
#include "engine/ui/canvas.h"
#include "ui/kit/page.h"
#include "ui/kit/words.h"

using namespace kit;

namespace {

constexpr int LoadingOrder = 160;  // over the menu and whatever it has open

// A kingdom on its board, as large as the screen is wide.
PictureRef CastlePicture(int kingdom, bool rival) {
  const std::string castle = SpriteManager::KingdomToken(kingdom);
  const std::string land = castle.substr(0, castle.size() - std::string("castle").size());
  return MakePortrait(art::ModelOf(castle), {.yaw = rival ? 0.0f : 24.0f,
                                             .pitch = 24,
                                             .zoom = 0.78f,
                                             .livery = rival,
                                             .pixels = {500, 500},
                                             .around = {{art::ModelOf(land + "island"), {}, {}, rival, {}}}});
}

}  // namespace

void BuildLoadingSide(Site at, const LoadingUI::Side& side) {
  AddPicture(at, Middle({0, 74}, {500, 500}), CastlePicture(side.kingdom, side.rival))->material =
      side.found ? "" : "grey";
  if (!side.found) return;
  auto plate = AddPlate(at, Middle({0, -130}, {664, 146}),
                        side.rival ? Framed(Rgb(0xB8343F), Rgb(0x5E1022), {22, 6, true, 10}, 6)
                                   : Framed(Rgb(0x5CB4F0), Rgb(0x2560A8), {22, 6, false, 10}, 6));
  AddEmblem(plate, FromLeft({14, 2}, {98, 98}), side.emblem);
  AddName(plate, FromLeft({126, 32}, {290, 40}), side.name, Left(Title(32)));
  AddName(plate, FromLeft({126, -4}, {290, 30}), side.clan, Left(Words(23)));
  AddText(plate, FromLeft({126, -42}, {200, 30}), Localised("LevelDisplay", side.level), Left(Words(22)));
  AddTier(plate, Middle({150, 22}, {76, 76}), side.tier);
  AddValue(plate, Middle({150, -44}, {130, 34}), "Cup", Grouped(side.points), Title(23, tint::Gold));
  if (side.rune.level > 0) AddRune(plate, FromRight({30, 2}, {104, 104}), side.rune);
}

Ref<LoadingUI> BuildLoadingUI(Site at) {
  auto loading = at.Add<LoadingUI>("Loading", {});
  LoadingUI::Parts& parts = loading->parts;
  auto canvas = loading.Add<Canvas>("Loading screen", {.active = false}, Vec2{720, 1280}, LoadingOrder);
  parts.screen = Ref<Rect>(canvas);
  AddWall(canvas);
  auto page = canvas.Add<SafeArea>("Page", All()).Add("Table", Middle({}, {720, 1280}));
  parts.rival = page.Add("Rival", Middle({0, 350}, {720, 600}));
  parts.own = page.Add("Own", Middle({0, -235}, {720, 600}));
  parts.swords = AddPicture(page, Middle({0, 120}, {150, 150}), Token("Swords"));

  parts.bar = AddMeter(page, FromTop({0, 1122}, {560, 36}), 0, 1);
  parts.bar->numbers = false;
  parts.status = AddText(page, FromTop({0, 1122}, {560, 36}), "", Title(24));
  parts.hint = AddText(page, FromTop({0, 1190}, {640, 60}), "", Lines(Words(23)));
  parts.reconnecting = AddText(page, FromTop({0, 40}, {640, 36}), Localised("Connecting"), Title(26));
  parts.cancel = AddButton(page, FromTop({0, 1200}, {360, 92}), Localised("Cancel"), Press::Quiet);

  auto gates = canvas.Add("Gates", {.fill = true, .active = false});
  parts.gates = gates;
  for (const bool left : {true, false}) {
    auto gate = AddPlate(gates, {.anchor = left ? Anchor{{0, 0}, {0.5f, 1}} : Anchor{{0.5f, 0}, {1, 1}}}, Board(0));
    AddPlate(gate, {.anchor = left ? Anchor::Right : Anchor::Left, .size = {60, 60}, .pivot = Pivot::Center}, Stud(30));
    (left ? parts.leftGate : parts.rightGate) = gate;
  }
  return loading;
}
