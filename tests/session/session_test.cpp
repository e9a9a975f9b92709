// What follows from what: the session without anybody who asks or shows.
#include "session/session.h"

#include "core/format.h"
#include "shared_data/rules/clan.h"
#include "tests/engine/stage.h"

namespace {

using Told = std::vector<std::string>;

struct Heard : Session {
  Heard(Engine& engine, Preferences& store) : Session(engine, store, "") { readyForNewMessages = true; }
  using Session::TakeRuneUpgrade;
  Told told;
  Subscription changes = changed.Subscribe([this] { told.push_back("changed"); });
  Subscription clans = clanChanged.Subscribe([this] { told.push_back(playerClan ? "clan" : "no clan"); });
  Subscription points = runePointsDonated.Subscribe([this](int) { told.push_back("points"); });
  Subscription notices = clanSpoke.Subscribe([this](const ClanMessage&) { told.push_back("notice"); });
};

struct SessionStage : Stage {
  Preferences store{""};
  Heard session{engine, store};
};

TEST(Session, KeepsTheClanOnlyWhileThePlayerIsInIt) {
  SessionStage s;
  const auto in = [](const char* clan) {
    auto player = std::make_shared<Player>();
    player->ClanID = std::string(clan);
    return player;
  };
  s.session.GotRemotePlayer(in("a"));
  s.session.playerClan = std::make_shared<Clan>();
  s.session.playerClan->id = "a";
  const struct {
    const char* what;
    std::shared_ptr<Player> record;
    Told told;
  } cases[] = {{"nothing", nullptr, {}},
               {"the same clan", in("a"), {"changed"}},
               {"another one", in("b"), {"no clan", "changed"}},
               {"none", in(""), {"no clan", "changed"}}};
  for (const auto& c : cases) {
    s.session.told.clear();
    s.session.RefreshRemotePlayer(c.record);
    EXPECT_EQ(s.session.told, c.told) << c.what;
  }
}

// Both records that the notice speaks of must be here, whichever comes first.
TEST(Session, TellsOfARuneWhenItCanBeSeen) {
  for (const bool playerFirst : {true, false}) {
    SessionStage s;
    s.session.TakeRuneUpgrade({.RuneId = 6});
    s.session.RuneUpgradeUpdateReceived(6, playerFirst, !playerFirst);
    EXPECT_EQ(s.session.told, Told{});
    s.session.RuneUpgradeUpdateReceived(6, !playerFirst, playerFirst);
    EXPECT_EQ(s.session.told, (Told{"points", "notice"}));
  }
}

TEST(Session, GoesByTheServersClock) {
  SessionStage s;
  const DateTime then(2031, 5, 1, 12, 0, 0, DateTime::Zone::Utc);
  s.session.SetServerTime(then);
  s.Run(2);
  EXPECT_NEAR((s.session.ClientTimeUTC() - then).TotalSeconds(), 2, 0.01);
}

}  // namespace
