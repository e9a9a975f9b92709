#include "core/texts.h"
#include "engine/object/scenes.h"
#include "ui/kit/panels.h"
#include "ui/menu/battle_screen_ui.h"

using namespace kit;

Ref<BattleScreenUI> BuildBattleScreen(Site page) {
  auto home = page.Add<BattleScreenUI>("Home", All());
  const Ref<BattleScreenUI> self(*home);
  home->table = page->Root().Make(BuildHomeTable);

  auto name = AddNamePlate(home, FromBottom({0, 478}, {330, 56}), " ");
  home->kingdomName = name->rect.FindBelow<Label>();
  for (const bool forward : {false, true}) {
    auto arrow =
        AddKnob(home, FromBottom({forward ? 226.0f : -226, 478}, {72, 72}), forward ? "Sign Right" : "Sign Left");
    arrow->Does([self, forward] { self->ChangeKingdom(forward); });
  }
  AddKnob(home, {.anchor = Anchor::TopRight, .size = {76, 76}, .position = {-56, -144}, .pivot = Pivot::Center},
          "Sign Gear")
      ->Does([] { Tell(&IOptionsUI::Show); });
  auto battle = AddButton(home, FromBottom({0, 376}, {372, 112}), Localised("Battle"), Press::Call, Token("Swords"));
  battle->Does([self] { self->TryStartBattle(); });
  home->battleButton = battle;

  auto shelf = AddBoard(home, FromBottom({0, 218}, {704, 168}), 24);
  shelf->rect.name = "Chests";
  for (int i = 0; i < 4; ++i) AddWell(shelf, Middle({-258 + float(i) * 172, 0}, {158, 142}), Rgb(0x4E3229), 16);
  return home;
}
