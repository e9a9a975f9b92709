// The clan's hall in a complete client, with its servers.
#include "ui/clans/hall/clan_hall.h"

#include "app/clan_connection.h"
#include "servers/clan_chat_server.h"
#include "servers/web_server.h"
#include "tests/app/offline_client.h"
#include "tests/stepped_time.h"
#include "tests/temporary_folder.h"
#include "tests/wait_until.h"
#include "ui/clans/clan_page.h"
#include "ui/clans/hall/clan_feed.h"
#include "ui/kit/popup.h"

namespace {

// A client and its servers in one process, on separate engines. The servers refer to engine and
// realm, which therefore have to be declared before them. The chat server is held by pointer so
// that a test can take it away and start another.
struct Member {
  static constexpr double Step = 0.02;
  SteppedTime time{Step};
  Engine engine;  // of the servers
  RealmState realm;
  WebServer web{engine, realm};
  std::unique_ptr<ClanChatServer> chat = std::make_unique<ClanChatServer>(engine, realm);
  const TemporaryFolder folder;
  Engine client;

  Member() {
    // One source of time for both engines, so that servers and client agree on it.
    engine.clock.realSource = client.clock.realSource = SecondsSinceStart;
    client.Use<ClientSettings>().servers = web.Settings();
    client.Use<ClientSettings>().dataFolder = folder.path;
    client.Use<UIFactory>().mainMenuUI = OfflineClient::BuildTestMenu;
    StartClient(client);
  }

  // Each round lets the servers work before the client's frame. With no chat server the round goes
  // on without it, which is how a lost connection is played.
  bool RunUntil(const std::function<bool()>& done) {
    return WaitUntil(done, LongEnough, [&] {
      engine.Frame(0.001), web.Process();
      if (chat) chat->Process();
      client.Frame(Step);
    });
  }
  Ref<ClanPage> page;
  void OpenPage() {
    page = client.scenes.Active().Make([](Site at) {
      return Ref<ClanPage>(BuildClanPage(at.Add<Canvas>("Canvas", {}, Vec2{720, 1280})));
    });
  }
  bool Seen(const char* name) {
    const Ref<Object> thing = page->object.FindObject(name);
    return thing && thing->ActiveInScene();
  }
};

TEST(ClanHall, ReconnectsByItselfAndKeepsTypedText) {
  Member me;
  ASSERT_TRUE(me.RunUntil([] { return GameMaster::Now() && GameMaster::Now()->ReadyToJoinBattle(); }));
  Session& session = *Session::Now();
  // Changes the realm's own record first and then hands the client a copy, so that both sides
  // agree on the clan and the rank.
  Player& player = *me.realm.Find(session.player->PublicProfileID)->player;
  player.PlayerProgress.Level = 5;
  player.ClanID = me.realm.clans["owls"].id = "owls";
  me.realm.clans["owls"].Members[player.PublicProfileID] = ClanRank::Leader;
  session.RefreshRemotePlayer(std::make_shared<Player>(player));
  me.OpenPage();
  const Ref<ClanPage> page = me.page;
  ASSERT_TRUE(me.RunUntil([&] { return me.Seen("Buttons"); }));

  // A connection alone is not enough: the session must also be ready to take new messages.
  const auto connected = [&] { return ClanConnection::Now()->ClanChatIsAvailable() && session.readyForNewMessages; };
  ASSERT_TRUE(me.RunUntil(connected));

  const Ref<kit::RowList> rows = page->object.FindBelow<ClanFeed>()->list;
  const Ref<TextInput> words = page->object.FindObject("Typing")->FindBelow<TextInput>();
  const auto open = [&] { page->object.FindObject("Chat")->Find<kit::PushButton>()->Click(); };
  const auto send = [&] { words->entered.Raise(words->Text()); };
  open(), words->SetText("first"), send();
  EXPECT_TRUE(me.RunUntil([&] { return rows->Count() == 1; }));
  EXPECT_EQ(words->Text(), "");

  open(), words->SetText("second");
  // Kept from the old server and given to the new one. Otherwise "first" would be lost and the
  // counts below would be one short.
  const auto rooms = me.chat->rooms;
  me.chat.reset();
  ASSERT_TRUE(me.RunUntil([&] { return !connected(); }));
  // Sent while there is no server, so the field must not be emptied. The last send() relies on
  // finding "second" there without typing it again.
  send();
  kit::BackKey::Press(me.client);
  EXPECT_TRUE(me.RunUntil([&] { return me.Seen("No connection"); }));

  me.chat = std::make_unique<ClanChatServer>(me.engine, me.realm);
  me.chat->rooms = rooms;
  // Nothing is pressed in between; the client has to find the new server by itself.
  EXPECT_TRUE(me.RunUntil([&] { return connected() && me.Seen("Buttons") && rows->Count() == 1; }));
  open(), send();  // the text is still there
  EXPECT_TRUE(me.RunUntil([&] { return rows->Count() == 2; }));
}

}  // namespace
