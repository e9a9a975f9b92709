// The stand-in for the web API: it plays by the rules, and believes nobody.
#include "servers/web_server.h"

#include <thread>

#include "engine/web/http.h"
#include "shared_data/json.h"
#include "tests/engine/stage.h"
#include "webapi/battle_payloads.h"
#include "webapi/clan_payloads.h"
#include "webapi/reward_payloads.h"
#include "webapi/session_payloads.h"

namespace {

struct ServerStage : Stage {
  WebServer server{engine};
  ServerStage() {
    server.relayToken = [](const auto& player, const auto& match, const std::string& guid) {
      return player.profileKey + ":127.0.0.1:1:" + match.bracket + ":" + guid + ":1";
    };
  }

  HttpReply Ask(HttpMethod method, const std::string& path,
                std::vector<std::pair<std::string, std::string>> form = {}) {
    const auto reply =
        engine.Use<Http>().Ask({.address = server.Settings().APIUrl + path, .method = method, .form = std::move(form)});
    while (!reply->done) {
      Frame();
      server.Process();
      std::this_thread::sleep_for(std::chrono::microseconds(100));
    }
    return *reply;
  }
  HttpReply Get(const std::string& path) { return Ask(HttpMethod::Get, path); }
  template <class Payload>
  Payload GetAs(const std::string& path) {
    Read<Payload> payload{std::string_view(Get(path).body)};
    EXPECT_TRUE(payload) << path << ": " << payload.Problem();
    return std::move(*payload);
  }
  std::string Login(const std::string& device) {
    const HttpReply reply =
        Ask(HttpMethod::Post, "authenticate",
            {{"deviceID", device}, {"platform", "x"}, {"build", "x"}, {"language", "en"}, {"buildRegion", "global"}});
    Read<LoginPayload> login{std::string_view(reply.body)};
    EXPECT_TRUE(login) << login.Problem();
    return login->sessionToken;
  }
};

TEST(WebServer, RefusesWhatAPlayerMayNotDo) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.server.AccountOf("a").player;
  const struct {
    const char* what;
    std::string path;
    int status;
  } cases[] = {
      {"no session", "player/nobody/joinbattle/0", 401},
      {"an empty session", "player//joinbattle/0", 401},
      {"no such call", "player/" + me + "/fly", 404},
      {"no number", "player/" + me + "/levelupcard/x/True", 400},
      {"a card he does not have", "player/" + me + "/swapcard/0/0/80/0", 400},
      {"a deck that is not there", "player/" + me + "/swapcard/9/0/1/0", 400},
      {"a kingdom he has not won", "player/" + me + "/setkingdom/4", 403},
      {"an empty chest slot", "player/" + me + "/openchest/1/True", 400},
      {"a chest slot that is not there", "player/" + me + "/openchest/-1/True", 400},
      {"a chest he cannot pay", "purchasechest/" + me + "/3", 402},
      {"a rune without points", "upgraderune/" + me + "/1", 403},
      {"a battle of others", "player/" + me + "/cancelbattle/x", 403},
      {"a reward of no battle", "player/" + me + "/getmatchreward/ranked/x", 404},
  };
  player.PlayerProgress.Gems = 0;
  const std::string before = WriteJson(player);
  for (const auto& c : cases) EXPECT_EQ(s.Get(c.path).status, c.status) << c.what;
  EXPECT_EQ(WriteJson(player), before);
  EXPECT_EQ(s.Ask(HttpMethod::Post, "player/" + me + "/joinbattle/0").status, 404);
  // A social id is only a name.
  EXPECT_EQ(s.Ask(HttpMethod::Post, "player/" + me + "/movesocialidtoplayer/FB", {{"socialID", "7"}}).status, 403);
}

TEST(WebServer, PaysForAndHandsOutChests) {
  ServerStage s;
  const std::string me = s.Login("a");
  Player& player = *s.server.AccountOf("a").player;
  player.PlayerProgress.CurrentChests[0] = ChestSlot{.Rarity = 2};
  const int gold = player.PlayerProgress.Gold, gems = player.PlayerProgress.Gems;
  EXPECT_EQ(s.Get("player/" + me + "/openchest/0/False").status, 403);
  const auto chest = s.GetAs<ChestOpenPayload>("player/" + me + "/openchest/0/True");
  ASSERT_TRUE(chest.Reward);
  EXPECT_GT(chest.gemsSpent, 0);
  EXPECT_EQ(player.PlayerProgress.Gems, gems - chest.gemsSpent + chest.Reward->Gems);
  EXPECT_EQ(player.PlayerProgress.Gold, gold + chest.Reward->Gold);
  EXPECT_FALSE(chest.Reward->CardRewards.empty());
  EXPECT_FALSE(player.PlayerProgress.CurrentChests[0]);
}

TEST(WebServer, BringsTwoPlayersTogether) {
  ServerStage s;
  const std::string ann = s.Login("a"), bo = s.Login("b");
  const auto first = s.GetAs<BattleTokenPayload>("player/" + ann + "/joinbattle/0");
  const auto second = s.GetAs<BattleTokenPayload>("player/" + bo + "/joinbattle/0");
  EXPECT_NE(first.battleToken, second.battleToken);  // each with his own key
  ASSERT_EQ(s.server.matches.size(), 1u);
  auto& [guid, match] = *s.server.matches.begin();
  EXPECT_EQ(match.players.size(), 2u);
  EXPECT_FALSE(
      s.GetAs<GenericResultPayload>("player/" + ann + "/cancelbattle/" + std::string(first.battleToken)).Succeeded);

  match.winner = 1;
  const std::string reward = "/getmatchreward/ranked/" + guid;
  EXPECT_FALSE(s.GetAs<PlayerBattleRewardPayload>("player/" + ann + reward).PlayerWon);
  const auto won = s.GetAs<PlayerBattleRewardPayload>("player/" + bo + reward);
  EXPECT_TRUE(won.PlayerWon && won.Chest);
  EXPECT_EQ(s.GetAs<PlayerBattleRewardPayload>("player/" + bo + reward).VictoryPoints, 0);  // once only
}

}  // namespace
