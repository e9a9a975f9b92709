// Every program, and every tool of the workbench, is started off screen and does a small job.
#include <gtest/gtest.h>
#include <signal.h>

#include <cstdio>
#include <set>

#include "core/files.h"
#include "core/format.h"
#include "engine/draw/bitmap.h"
#include "tests/temporary_folder.h"

namespace {

// A shell command that runs in a folder of the test, and finds the programs of this build.
class Command {
 public:
  Command(const TemporaryFolder& folder, const std::string& line) {
    std::filesystem::create_directories(folder.path);
    // The paths travel as variables, so the script can quote them and needs no escaping of its
    // own. They are set in the test's own process, where the next Command overwrites them, but a
    // shell that already runs keeps its copy.
    setenv("FOLDER", folder.path.c_str(), 1), setenv("PROGRAMS", PROGRAMS, 1), setenv("BATTLES", REFERENCE_BATTLES, 1);
    // Programs of this build come first in PATH, ahead of installed ones with the same name.
    // Temporary files and saved data end up in the folder of the test too.
    const std::string start =
        R"(cd "$FOLDER" && export TMPDIR="$FOLDER" XDG_DATA_HOME="$FOLDER/data" PATH="$PROGRAMS:$PATH" && )";
    // Only standard output arrives here. A job that wants to check error messages has to add 2>&1.
    output = popen((start + line).c_str(), "r");
  }
  // Two copies would close the same stream twice.
  Command(const Command&) = delete;
  // Waits until the process ends, so a process that runs on must be stopped first.
  ~Command() { Finish(); }

  // Reads what it prints, up to this text or to the end.
  std::string Read(const std::string& last = "") {
    std::string text;
    // Reads single characters so that nothing after the wanted text is taken from the stream; a
    // later Read continues there. If the process ends early, the text read so far is returned. The
    // letter is an int because EOF must differ from all 256 bytes.
    for (int letter; (last.empty() || !text.ends_with(last)) && (letter = std::fgetc(output)) != EOF;)
      text += char(letter);
    return text;
  }
  // Waits for the shell and returns its status, which is 0 only if the last command succeeded. The
  // exchange leaves null behind, so the destructor does not close the stream again and a second
  // call returns 0.
  int Finish() { return output ? pclose(std::exchange(output, nullptr)) : 0; }

 private:
  FILE* output;
};

// A job passes if its command line succeeds, each text in prints occurs somewhere in its output,
// and each picture can be read from the test's folder. The order of the texts does not matter, but
// that of the pictures does.
struct Job {
  const char *name, *command;
  std::vector<const char*> prints;
  // None is blank, and each shows something else than the one before. What is in them is printed by "see" and
  // battle_pictures.
  std::vector<const char*> pictures = {};
};

// GoogleTest finds this function by its name and the type of the argument. Without it, a failing
// test would show the bytes of the struct instead of the job's name.
void PrintTo(const Job& job, std::ostream* out) { *out << job.name; }

// A pixel takes 4 values, of which the first three are packed into one number and the fourth is
// ignored.
size_t CountColours(const Bitmap& picture) {
  std::set<int> colours;
  for (size_t i = 0; i < picture.pixels.size(); i += 4)
    colours.insert(picture.pixels[i] << 16 | picture.pixels[i + 1] << 8 | picture.pixels[i + 2]);
  return colours.size();
}

// The result is the share of single values, not of pixels, that differ by more than 16, so slight
// noise does not count. Pictures of different sizes count as changed entirely.
double ChangedPart(const Bitmap& before, const Bitmap& after) {
  constexpr int Visible = 16;
  if (before.pixels.size() != after.pixels.size()) return 1;
  int changed = 0;
  for (size_t i = 0; i < after.pixels.size(); ++i) changed += std::abs(after.pixels[i] - before.pixels[i]) > Visible;
  return changed / double(after.pixels.size());
}

class Program : public testing::TestWithParam<Job> {};

TEST_P(Program, DoesItsJob) {
  const Job& job = GetParam();
  const TemporaryFolder folder;
  Command command(folder, job.command);
  // Has to come before Finish: a program that prints more than the pipe holds would otherwise
  // block or fail when the pipe is closed.
  const std::string printed = command.Read();
  ASSERT_EQ(command.Finish(), 0) << printed;
  for (const char* part : job.prints) EXPECT_NE(printed.find(part), printed.npos) << part << " is not in:\n" << printed;
  // Starts without pixels, so the first picture differs in size and passes the comparison.
  Bitmap before;
  for (const char* file : job.pictures) {
    // A missing file is read as empty text, which gives no picture and fails below with the name
    // of the file.
    const std::optional<Bitmap> picture = ReadBitmap(ReadFile(folder.path + file).value_or(""));
    ASSERT_TRUE(picture) << file;
    EXPECT_GT(CountColours(*picture), 200u) << file;
    // A picture of 180x320 has 230400 values, so at least 461 of them must have changed visibly.
    EXPECT_GT(ChangedPart(before, *picture), 0.002) << file;
    before = *picture;
  }
}

// These jobs are judged by their output alone. Where a program is meant to fail, "echo" prints its
// code and also lets the line as a whole succeed; the changed winner must give code 1 and the
// unknown unit code 2. In "compile", the sleep keeps the folder "busy" in place long enough for a
// second target to collide with it. The parallel level is unset because a value from the
// environment would decide how many targets are built at once, and "wait $!" passes on the result
// of the build in the background.
const Job Texts[] = {
    {"replay",
     R"(headless-battle replay "$BATTLES/battle-1.json" --rules "$BATTLES/rules.json")",
     {"ends as recorded"}},
    {"replay_ends_otherwise",
     R"(sed 's/"winningPlayer":1/"winningPlayer":2/' "$BATTLES/battle-1.json" > log.json; )"
     R"(headless-battle replay log.json --rules "$BATTLES/rules.json"; echo "code $?")",
     {"ENDS OTHERWISE", "code 1\n"}},
    // A seed means the same battle with any compiler.
    {"bots",
     R"(headless-battle bots --seed 8801 --rules "$BATTLES/rules.json")",
     {"seed 8801 winner 0 frames 4800 hash 811776644471628888"}},
    {"impossible_rules",
     R"(sed 's/"CastleUnit":[0-9]*/"CastleUnit":999/' "$BATTLES/rules.json" > rules.json; )"
     R"(headless-battle bots --rules rules.json 2>&1; echo "code $?")",
     {"Unit 999 has no rule\ncode 2\n"}},
    {"balance", "headless-battle balance lengths --count 1", {"| levels |", "| 16 to 20 |"}},
    {"days", "headless-battle days --count 1 --battles 2", {"day battles wins", "\n  1       2 "}},
    // A copy of a built project builds itself, not the first one, even if two terminals start at once. There is memory
    // for one compiler only, and "mkdir busy" fails if two targets are built at once.
    {"compile",
     R"(project="$BATTLES/../../../.."; mkdir first; cp "$project/compile" "$project/CMakePresets.json" first; )"
     R"(sed -i 's|/proc/||' first/compile; echo 'MemAvailable: 1100000 kB' > first/meminfo; )"
     R"(unset CMAKE_BUILD_PARALLEL_LEVEL; )"
     R"(ln -s /bin/true first/install; ln -s first/compile link; printf 'cmake_minimum_required(VERSION 3.25)\n)"
     R"(project(game NONE)\nforeach(name one two)\n )"
     R"(add_custom_target(${name} ALL COMMAND mkdir busy COMMAND sleep 0.3 COMMAND rmdir busy COMMAND pwd)\n)"
     R"(endforeach()' > first/CMakeLists.txt; ./link release && )"
     R"(cp -r first copy && { copy/compile release & copy/compile release && wait $!; })",
     {"/copy/build/release\n"}},
    {"censor", "workbench censor bullshit '*ttle*'", {"********  (no name)", "would hide en Battle: Ba****"}},
};

// Most of these jobs also leave pictures, listed in the order in which they are compared. In
// "skarnfall" the 0 counts the files left in the folder, so measuring must not save anything,
// while "skarnfall_at_home" gets no --data and must save below XDG_DATA_HOME. The "|| exit" in a
// loop ends the job at the first failure; otherwise only the last round would count. "RIFF" is how
// a WAV file begins, so "head -c 4" shows that a sound was written. Sizes are small to keep the
// jobs quick.
const Job Pictures[] = {
    {"skarnfall", "skarnfall --data . --measure --size 90x160 && ls -A | wc -l", {"the menu can be used\n", "\n0\n"}},
    {"skarnfall_at_home",
     "skarnfall --picture menu.png --size 90x160 && ls data/skarnfall",
     {"realm.json\n"},
     {"menu.png"}},
    {"speed",  // the other commands of the README's section
     "battle_session_speed '80 units' && workbench battle --crowd 80 --spells --measure --size 90x160",
     {"four minutes with 80 units", "a picture: best "}},
    {"skarnfall_offline",
     "for s in 0.1 2; do skarnfall --data . --offline --size 180x320 --seconds $s --picture $s.png || exit; done",
     {},
     {"0.1.png", "2.png"}},
    {"walk",
     "walk --size 180x320 'picture home.png' see 'tap Sign Gear' 'wait 0.5' 'picture options.png' see",
     {" castle, ", " | Champion Chest | ", " | Credits | "},
     {"home.png", "options.png"}},
    // A swipe and a key right after a tap each close the options.
    {"walk_at_once",
     "walk --size 180x320 'tap Sign Gear' 'drag 90 160 90 40' 'tap Sign Gear' 'key back' 'key back' 'wait 0.5' see",
     {" | Leaving?\n"}},
    {"gallery",
     "gallery --size 180x320 --pictures .",
     {"buttons: ", " | Collect | Info | ", "\ncards: ", " | Werewolf | 4 | 18/24 | 5 | ", "\nreward: "},
     {"buttons.png", "cards.png", "notices.png", "reward.png", "many-rows.png"}},
    {"sheets",
     "sheets --out . bodies clips cards Archer && sheets --out . spells Fireball",
     {"bodies-1.png: 4 Archer\n", "clips-Archer.png: 9 Archer | ", "cards.png: Archer | 3\n", " 1 Comet, "},
     {"bodies-1.png", "clips-Archer.png", "cards.png", "spells-1.png"}},
    {"unit_sheets",
     "unit_sheets --out a Archer && unit_sheets --out b Boar",
     {"Archer.png: 1 Archer, 2 Swordsman\n", "Boar.png: 1 Boar, "},
     {"a/Archer.png", "b/Boar.png"}},
    {"spell_sheets", "spell_sheets --out . Fireball", {" 1 Comet, "}, {"Fireball.png"}},
    {"battle_pictures",
     "battle_pictures . --size 180x320",
     {"loading: Pip Barleycorn | ",
      " | Reinforce",
      "gates-closed: ",
      " | Get ready!\n",
      "start: 2 AncientRuins tower, ",
      " | Now tap the field | Not enough mana\n",
      " | Drop here to keep it | ",
      "kingdom: ",
      " | Your opponent lost the connection. | ",
      " | Faster! | 120 seconds left: everything speeds up!\n",
      " | Use | 3\n",
      " | Still a tie: 60 seconds more\n",
      " | Used\n",
      " | Victory! | ",
      " | Silver Chest | +28 | 120 | 03:05 | Continue\n",
      " | Defeat | ",
      " | -12 | 40 | Train | 03:05 | ",
      " | Draw | ",
      " | Replay: You\n",
      " | Replay: Pip Barleycorn\n",
      " | Player 1 has no card 93\n"},
     {"gates-closed.png", "start.png", "drag-2.png", "victory.png", "defeat.png", "menu.png", "replay.png",
      "replay-other-side.png", "broken-off.png"}},
    {"measure_sounds",
     "measure_sounds --only Archer --save . && head -c 4 'Archer hit 0.wav'",
     {"\n0 to fix", "RIFF"},
     {"sheet 0.png"}},

    // The tools of the workbench.
    {"battle",
     "battle='workbench battle --calm --at 1 --every 0.5 --size 180x320' && $battle --picture empty.png && "
     "$battle --cards Hydra --tell Position --picture hydra.png",
     {},
     {"empty.png", "hydra.png"}},
    {"battle_sound",
     "workbench battle --at 1 --crowd 10 --listen a.wav --seconds 1 && head -c 4 a.wav",
     {"LUFS", "RIFF"}},
    {"two_players", "workbench two-players 'wait 8' 'hold =' 'until Continue' 'picture won.png'", {}, {"won.png"}},
    {"bare_battle",
     "workbench bare-battle 'wait 1' 'picture before.png' 'hold 1' 'picture chosen.png' names",
     {" Mock battle screen\n", " KingdomCastle\n"},
     {"before.png", "chosen.png"}},
    {"titan", "workbench crowd 'wait 0.5' 'hold Z' 'wait 2' see", {" 1 TolvarkGolem, "}},
    // Its battle begins anew when it is over. Chance decides who is in the picture.
    {"crowd",
     "workbench crowd 'wait 0.5' 'hold Z' 'wait 300' 'hold Up' 'wait 1' 'picture crowd.png' see 'drag 360 900 360 200' "
     "'wait 1' "
     "'picture dragged.png'",
     {" Archer, ", "Up, Down: 40 units   Z: 1 titans"},
     {"crowd.png", "dragged.png"}},
    {"units",
     "workbench units 'wait 0.1' 'picture one.png' see 'hold Up' 'picture ten.png' see",
     {"1 Swordsman | ", "10 Swordsman | "},
     {"one.png", "ten.png"}},
    {"kingdom",
     "workbench kingdom 'wait 0.1' 'hold Right' 'hold F' 'wait 1' 'picture ruins.png' names",
     {" Desert tuft\n", " Ruin\n"},
     {"ruins.png"}},
    {"paint",
     "workbench paint 'wait 0.1' 'picture bare.png' 'hold 2' 'drag 100 600 600 600' 'picture path.png'",
     {},
     {"bare.png", "path.png"}},
    {"grid", "workbench grid 'wait 0.1' 'picture start.png' 'wait 2' 'picture met.png'", {}, {"start.png", "met.png"}},
    // No heading for cards that have not been found.
    {"all_cards",
     "workbench all-cards 'wait 1' 'tap Decks' 'wait 1' names | grep Heading | paste -s | tr -s ' \\t' ' '",
     {" Heading Library Heading Universal cards\n"}},
    {"game",
     "workbench game 'until Login' 'wait 0.5' 'type Wren' 'tap OK' 'until Sign Gear' names && ls data/*",
     {" Debug options\n", " Main menu\n", "realm.json\n"}},
};

// Each element becomes a test of its own, so one failing job does not stop the others.
INSTANTIATE_TEST_SUITE_P(Texts, Program, testing::ValuesIn(Texts));
INSTANTIATE_TEST_SUITE_P(Pictures, Program, testing::ValuesIn(Pictures));

TEST(LocalServers, ServeAClientInAnotherProcess) {
  const TemporaryFolder folder;
  for (int attempt = 0; attempt < 10; ++attempt) {  // the ports may be taken
    // A random port makes it unlikely that tests running at the same time meet, and a taken one
    // just costs an attempt.
    const int port = Random().Whole(20000, 30000);
    // The shell prints its process number and is then replaced by timeout, which keeps that
    // number. The signal below thus reaches timeout, which passes it on to the servers. The limit
    // of 600 seconds ends them even if this test crashes.
    Command servers(folder, Format("echo $$ && exec timeout 600 local-servers {0}", port));
    const pid_t process = std::stoi(servers.Read("\n"));
    // The servers keep running, so reading to the end would not return. The settings end with a
    // brace on a line of its own.
    const std::string settings = servers.Read("\n}\n");
    // Nothing printed means that the servers have ended, probably because of the port. Leaving
    // this round closes their stream before the next attempt.
    if (settings.empty()) continue;
    // Both commands run in this folder, so the client can name the file without a path.
    WriteFile(folder.path + "servers.json", settings);
    Command client(folder,
                   "walk --servers servers.json 'until Login' 'wait 0.5' 'type Wren' 'tap OK' 'until Sign Gear'");
    const std::string printed = client.Read();
    EXPECT_EQ(client.Finish(), 0) << printed;
    // Has to happen before the return, because the destructor of servers waits for the process and
    // would otherwise take up to 10 minutes.
    kill(process, SIGTERM);
    return;
  }
  // Reached only if all 10 attempts ended without settings.
  FAIL() << "the servers do not start";
}

}  // namespace
