// Contact sheets of each unit in a real battle: it arrives, walks toward the enemy, fights, and dies.
#include "core/command_line.h"
#include "engine/draw/camera.h"
#include "engine/draw/ground.h"
#include "engine/window/client.h"
#include "programs/sheets/sheet.h"
#include "tests/battle/presentation/unit_stage.h"

namespace {

constexpr const char* Usage =
    R"(unit_sheets [--out FOLDER] [--feats] [--near] [--after SECONDS] [--every SECONDS] [UNIT...]

Draws each unit in a real battle: a strip of pictures, seven strips to a page, alternating between both teams. With --feats
no unit dies, to show more of its moves; titans then fight a crowd. --near enlarges; --after and --every set the moments.
)";

// A picture is the whole window here, so these are also the client's size; Rows is the number of
// units on a page.
constexpr int Wide = 300, High = 300, Shots = 8, Rows = 7;

struct Options {
  bool feats = false, near = false;
  double after = 0, every = 0;
};

// Gives the bare stage what a picture needs: backdrop, reach of the shadows, a camera and a board.
// Only the field of view varies.
void Light(Object& lane, float fieldOfView) {
  World& world = lane.engine.Use<World>();
  world.backdrop = {0.45f, 0.5f, 0.36f, 1};
  world.shadowReach = {12, 14}, world.groundHeight = 0;
  lane.Make([&](Site site) {
    const Vec3 eye{0, 47, -65}, target{0, 0, 0};  // the camera of a battle
    auto camera = site.AddPlace<Camera>("Camera", {eye, Rotation::Looking(target - eye)});
    camera->fieldOfView = fieldOfView;
    const Soil soil{{0.46f, 0.54f, 0.35f, 1}, {0.74f, 0.69f, 0.57f, 1}, {0.39f, 0.58f, 0.24f, 1}, {0, 0, 0, 0}};
    site.AddPlace<Ground>("Board", {}, soil, soil, 200.0f);
  });
}

void Draw(const std::string& name, int side, const Options& options, Sheet& sheet, int row) {
  Client client({.title = "Units", .size = {Wide, High}, .offscreen = true});
  UnitStage stage(client.engine);
  // A narrower field of view enlarges, since the camera itself stays where it is.
  Light(stage.lane, options.near ? 8 : 14);
  // Side 0 starts at -3500 and side 1 at 3500, so -own is the enemy's end for both.
  const int64_t own = side ? 3500 : -3500;
  battle::Unit& unit = stage.Spawn(side, name, {0, own}, 4);
  // These extras can't be hurt, so the unit always has somebody to fight.
  const auto add = [&](int player, const char* other, battle::Vector2Fixed place) {
    stage.Spawn(player, other, place, 4).unitLife->SetDamageImmune();
  };
  // Two enemies, at x = -1200 and 1200.
  for (int i = 0; i < 2; ++i) add(1 - side, "Swordsman", {i * 2400 - 1200, -own});
  if (options.feats) {
    unit.unitLife->SetDamageImmune();
    if (IsTitan(unit)) {
      // The crowd stands at x = -3000, -1000, 1000 and 3000, twice as far from the middle as the
      // first two enemies.
      for (int i = 0; i < 4; ++i) add(1 - side, "Swordsman", {i * 2000 - 3000, -own * 2});
      add(1 - side, "OrcThrasher", {0, -own * 2});
      add(1 - side, "ManaTower", {-own, -own / 2});  // some units only attack buildings
    } else {                                         // a unit to heal, and a flying one to shoot at
      // Spawned directly and not through "add", which would make it immune before it is wounded
      // below.
      battle::Unit& ally = stage.Spawn(side, "Minotaur", {2500, own}, 4);
      ally.doAvoidance = true, ally.enteringPlayMillisecondsRemaining = 0;
      // Takes two thirds of its life: of 900 it loses 600 and keeps 300, which leaves something to
      // heal.
      ally.unitLife->TakeUnresistableDamage(ally, ally.unitLife->currentLife() * 2 / 3);
      add(1 - side, "Dragonling", {-2500, -own});
    }
  }
  // Moves all the moments later by the same time.
  stage.Run(options.after);
  for (int shot = 0; shot < Shots; ++shot) {
    // Before the sixth of eight pictures the unit takes its whole remaining life as damage, so the
    // last three show its death. It may already have fallen in the fight, hence the check.
    if (!options.feats && shot == Shots - 3 && unit.Alive)
      unit.unitLife->TakeUnresistableDamage(unit, unit.unitLife->currentLife());
    // Pauses before each picture, not moments. They add up to 0.2, 1.1, 1.8, 2.3, 2.8, 3.4, 5.0
    // and 5.9 seconds; the longest one falls within the death.
    constexpr double pause[Shots] = {0.2, 0.9, 0.7, 0.5, 0.5, 0.6, 1.6, 0.9};
    // --every takes precedence over the even pace of --feats, and that over the list.
    stage.Run(options.every > 0 ? options.every : options.feats ? 1.37 : pause[shot]);
    client.drawer.Draw();
    sheet.Paste(client, 0, 0, Wide, High, shot * Wide, row * High);
  }
}

}  // namespace

int main(int count, char** values) {
  const CommandLine words(count, values, Usage, {"--feats", "--near"});
  const Options options{.feats = words.Has("--feats"),
                        .near = words.Has("--near"),
                        .after = words.Number("--after", 0.0),
                        .every = words.Number("--every", 0.0)};
  const std::string folder = words.Text("--out", "sheets");
  words.AllowOthers(UnitId::Names().subspan(1));  // without "None"
  std::vector<std::string> names = words.others;
  // Without names on the command line, every unit is drawn but the two buildings of a kingdom.
  if (names.empty())
    for (int id = 1; id < UnitId::Count; ++id)
      if (id != UnitId::KingdomTower && id != UnitId::KingdomCastle) names.emplace_back(UnitId::NameOf(id));
  for (size_t first = 0; first < names.size(); first += Rows) {
    const size_t rows = std::min<size_t>(Rows, names.size() - first);
    // The last page is only as high as its rows: two units left over make 600 pixels instead of
    // 2100.
    Sheet sheet(Wide * Shots, High * int(rows));
    // The side follows the number in the whole list, not the row. As a page holds seven, the first
    // unit of the second page is number 7 and plays on side 1.
    for (size_t row = 0; row < rows; ++row) Draw(names[first + row], int((first + row) % 2), options, sheet, int(row));
    sheet.Save(folder + "/" + names[first] + ".png");
  }
}
