// Players keep their saved games: what earlier versions have stored must not get lost.
#include <gtest/gtest.h>

#include "core/files.h"
#include "core/format.h"
#include "core/split.h"
#include "servers/realm.h"
#include "tests/standing_time.h"
#include "tests/temporary_folder.h"

namespace {

Json Saved(const std::string& folder) {
  Json all = Json::Record(), message, talk = Json::List();
  std::string problem;
  Json::Read(ReadFile(folder + "realm.json").value_or(""), all, problem);
  const std::string lines = ReadFile(folder + "talk.jsonl").value_or("");
  for (const std::string_view line : Split(lines, '\n'))
    if (Json::Read(line, message, problem)) talk.Add(message);
  all.Set("talk", talk);
  return all;
}

// What `before` has and `after` lacks, with its place. There may be more in `after`.
std::string Lost(const Json& before, const Json& after, const std::string& place = "") {
  const bool list = before.GetKind() == Json::Kind::List;
  if (before.GetKind() != after.GetKind() || (!list && before.GetKind() != Json::Kind::Record))
    return before.Write() == after.Write() ? "" : Format("{0} was {1}\n", place, before.Write());
  std::string lost;
  for (size_t i = 0; i < before.Count(); ++i) {
    const std::string inner = place + "/" + (list ? std::to_string(i) : std::string(before.KeyAt(i)));
    const Json* found = !list ? after.Find(before.KeyAt(i)) : i < after.Count() ? &after[i] : nullptr;
    lost += found ? Lost(before[i], *found, inner) : inner + "\n";
  }
  return lost;
}

// The game in saved_game/ was saved on 25 December 2026 after a month of play, and cut to one player and one clan. It
// has no running timers and no `seasonDays`, since these follow the rules. New fields may be added to it. If one is
// renamed on purpose, its old name must still be read: test that first, then rename it there.
TEST(SavedGame, IsKeptInFull) {
  const TemporaryFolder folder;
  std::filesystem::copy(SAVED_GAME, folder.path);
  const Json before = Saved(folder.path);
  const StandingTime time(DateTime(2026, 12, 25, 21));
  {
    Engine engine;
    const Realm realm(engine, {.folder = folder.path});
    EXPECT_EQ(realm.Found(), BackedUpFile::Found::Intact);
  }
  EXPECT_EQ(Lost(before, Saved(folder.path)), "");
}

}  // namespace
