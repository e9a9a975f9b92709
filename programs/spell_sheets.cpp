// Contact sheets of each spell in a battle, cast among fighting units of both sides.
#include "art/effects/spells.h"
#include "battle/presentation/battle_view.h"
#include "battle/presentation/camera/camera_control.h"
#include "battle/presentation/kingdoms/kingdom_visualizers.h"
#include "battle/simulation/cards/card_factory.h"
#include "core/command_line.h"
#include "engine/window/client.h"
#include "programs/sheets/sheet.h"
#include "tests/battle/presentation/unit_stage.h"

namespace {

constexpr const char* Usage =
    R"(spell_sheets [--out FOLDER] [--side 0|1] [--every SECONDS] [SPELL...]

Draws each spell in a real battle: eight pictures from its first moment on, two spells to a page. Side 1 is the enemy.
)";

// Wide and High are the pixels of one picture, Across the pictures in a row, Spells the strips on
// a page.
constexpr int Wide = 520, High = 470, Across = 4, Spells = 2;
using Moments = std::array<double, 8>;  // seconds after the cast

// Each spell gets a client and a battle of its own, so nothing is left over from the spell before.
void Draw(const std::string& name, int side, const Moments& moments, Sheet& sheet, int top) {
  Client client({.title = "Spells", .size = {720, 1280}, .offscreen = true});
  UnitStage stage(client.engine);
  stage.teamMaterialIndex = {1, 0};  // seen by player 0
  stage.lane.Make(BuildMiddleGround);
  const Ref<BattleView> view = stage.lane.Make(BuildBattleView);
  view->Attach(stage.context), view->LookFrom(0);
  for (int i = 0; i < 5; ++i)
    for (const int player : {0, 1}) {
      // Along i this gives ShieldKnight, Archer, ShieldKnight, Archer, Werewolf.
      const char* const who = i == 4 ? "Werewolf" : i % 2 ? "Archer" : "ShieldKnight";
      // x runs from -3400 to 3400 in steps of 1700. Archers stand at 3600 from the middle, behind
      // the others at 2000; player 0 has the negative side.
      stage.Spawn(player, who, {i * 1700 - 3400, (player ? 1 : -1) * (i % 2 ? 3600 : 2000)}, 15);
    }
  TolvarkCameraControl::Seeing()->SetChaseObjectPosition({});
  // Lets the units begin to act before the cast. The moments are counted from the end of this run.
  stage.Run(1.5);
  // The spell is found by the name of its card and played at the middle of the lane, between both
  // sides.
  for (const CardRule& card : stage.context.ruleset->Cards)
    if (name == CardId::NameOf(card.CardId))
      stage.context.cardFactory->AddCard(side, card, 0).Play(stage.context, {0, 0});
  double now = 0;
  for (int shot = 0; const double moment : moments) {
    // Runs only the difference to the previous moment: 0.1, then 0.2 to reach 0.3. The moments
    // must therefore not decrease.
    stage.Run(moment - std::exchange(now, moment));
    for (int i = 0; i < 8; ++i) client.Step(0);  // until static objects are drawn with antialiasing
    // Looks a little above the point of the cast. The y on screen counts from the bottom but Paste
    // from the top, hence 1280 - y: at y = 640, the cut begins at 640 - 235 = 405.
    const Vec2 middle = TolvarkCameraControl::Seeing()->theCamera->ToScreen({0, 1.5f, 0});
    sheet.Paste(client, (720 - Wide) / 2, int(1280 - middle.y) - High / 2, Wide, High, shot % Across * Wide,
                top + shot / Across * High);
    ++shot;
  }
}

}  // namespace

int main(int count, char** values) {
  const CommandLine words(count, values, Usage);
  const std::string folder = words.Text("--out", "sheets");
  const int side = words.Number("--side", 0, {0, 1});
  Moments moments{0.1, 0.3, 0.6, 0.85, 1.2, 2, 4, 7};
  // With --every 0.5 the moments are 0.5, 1, 1.5 and so on up to 4. Zero or less keeps the list
  // above.
  if (const double step = words.Number("--every", 0.0); step > 0)
    for (size_t i = 0; i < moments.size(); ++i) moments[i] = step * double(i + 1);
  std::vector<std::string> names;
  // The full list first serves as the words allowed on the command line, then as the default
  // choice.
  for (const art::effects::Spell spell : art::effects::AllSpells()) names.emplace_back(NameOf(spell));
  words.AllowOthers(names);
  if (!words.others.empty()) names = words.others;
  // Eight moments, four across, make two rows: 940 pixels for each spell.
  const int strip = High * (int(moments.size()) / Across);
  for (size_t first = 0; first < names.size(); first += Spells) {
    const int here = int(std::min<size_t>(Spells, names.size() - first));
    Sheet sheet(Wide * Across, strip * here);
    for (int i = 0; i < here; ++i) Draw(names[first + size_t(i)], side, moments, sheet, i * strip);
    sheet.Save(folder + "/" + names[first] + ".png");
  }
}
