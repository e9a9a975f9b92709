// What replies do: who is told, with what, and in which order.
#include "core/texts.h"
#include "tests/webapi/fake_shell.h"
#include "webapi/battle_requests.h"
#include "webapi/card_requests.h"
#include "webapi/challenge_requests.h"
#include "webapi/chest_requests.h"
#include "webapi/clan_requests.h"
#include "webapi/daily_requests.h"
#include "webapi/leaderboard_requests.h"
#include "webapi/replay_requests.h"
#include "webapi/report_requests.h"
#include "webapi/rune_requests.h"
#include "webapi/session_requests.h"
#include "webapi/social_requests.h"
#include "webapi/store_requests.h"
#include "webapi/tutorial_requests.h"

namespace {

struct Screens final : IMainMenuUI,
                       IHeaderStatAnimationUI,
                       IShopUI,
                       IChestPopupUI,
                       ITutorialUI,
                       IInfoPanelUI,
                       ICraftingUI,
                       IClanUI,
                       IClanHubUI,
                       IBrowseClansUI,
                       IRuneInfoUI,
                       INewsUI,
                       ILeaderboardUI,
                       INotEnoughGemsPopup,
                       IBattleRelayGameCoordinator,
                       IChallengesUI {
  explicit Screens(Told& told) : told(told) {}
  Told& told;
  std::function<void()> headerEnded;
  bool clientWon = true;

  void AddHeaderStats(const HeaderStats& added, std::function<void()> ended) override {
    told.push_back(Line("header {0} gold {1} gems {2} dust {3} runes, gold from {4:F0}", added.gold, added.gems,
                        added.dust, added.runes, added.goldOrigin.x));
    headerEnded = std::move(ended);
  }
  void SetScrollLock(bool on, int id) override { told.push_back(Line("scroll lock {0} {1}", id, on ? "on" : "off")); }
  void ShowFloatingText(const std::string& text, Color) override { told.push_back("floats " + text); }
  void AddXPDiff(int xp) override { told.push_back(Line("xp {0}", xp)); }
  void AddGoldDiff(int gold) override { told.push_back(Line("pending gold {0}", gold)); }
  void CancelUpdateXPDisplay() override {}
  void AddGemDiff(int gems) override { told.push_back(Line("pending gems {0}", gems)); }
  Vec3 GoldItemPosition(size_t index) const override { return {float(index), 0, 0}; }
  Vec3 FirstGemPosition() const override { return {}; }
  bool IsDisplayed() const override { return true; }
  void Initialize(int chest, int tier) override { told.push_back(Line("chest popup {0} {1}", chest, tier)); }
  void ReceiveChestReward(const ChestReward& reward, const std::shared_ptr<Player>&) override {
    told.push_back(Line("chest holds {0} gold", reward.Gold));
  }
  void QueueRewards(const std::vector<CardRewardObject>& cards, const std::vector<ChestOpenPayload>& chests,
                    const std::shared_ptr<Player>&, Ref<ISpecialOfferUI>) override {
    told.push_back(Line("reveals {0} cards {1} chests", cards.size(), chests.size()));
  }
  void CloseUI() override { told.push_back("chest popup closes"); }
  void TriggerTutorialEvent(Tutorial tutorial, TutorialAction action) override {
    told.push_back(Line("tutorial {0} {1}", int(tutorial), int(action)));
  }
  void SetClickBlock(bool on) override { told.push_back(on ? "clicks blocked" : "clicks free"); }
  int ShownCardId() const override { return 14; }
  void ShowUpgrade(int xp, const std::optional<Card>& before) override {
    told.push_back(Line("upgrade {0} xp, level was {1}", xp, before ? before->Level : -1));
  }
  void OnWebRequestSuccess(const CraftingPayload&) override { told.push_back("crafted"); }
  void OnWebRequestFailed() override { told.push_back("not crafted"); }
  void Initialize() override { told.push_back("clan screen"); }
  void AnimateDonationReward(const std::string& id, int gold, int xp) override {
    told.push_back(Line("donation {0} {1} {2}", id, gold, xp));
  }
  void AnimateDonationRewards(const std::vector<ProcessedAction>& all) override {
    told.push_back(Line("{0} donations", all.size()));
  }
  void SetDonateButtonInteractability(bool on) override { told.push_back(on ? "may donate" : "may not donate"); }
  void OnFriendlyBattleCancel() override { told.push_back("no friendly battle"); }
  void GotClans(const std::vector<Clan>& clans) override {
    std::string line = "clans";
    for (const Clan& clan : clans) line += " " + std::string(clan.Name);
    told.push_back(line);
  }
  bool IsShown() const override { return true; }
  void UpgradeEnded() override { told.push_back("upgrade over"); }
  void ShowUpgradeRunePoints() override { told.push_back("rune points spent"); }
  void ShowDonateRunePoints() override { told.push_back("rune points donated"); }
  void GotTheNews(const std::string& json) override { told.push_back("news " + json); }
  void GotNoNews() override { told.push_back("no news"); }
  void Show(bool) override { told.push_back("news screen"); }
  void GotLeaderboardData(const Json& rows, LeaderboardView view) override {
    told.push_back(Line("leaderboard {0} of {1}", int(view), rows.Count()));
  }
  void GotFriendLeaderboardData(const Json& rows, LeaderboardView) override {
    told.push_back(Line("friends {0}", rows.Count()));
  }
  void ShowTopLastSeason() override { told.push_back(Line("last season {0}", lastSeasonResults.Count())); }
  void ShowPopup() override { told.push_back("not enough gems"); }
  void ShowChallengeSelectionScreen() override { told.push_back("challenges"); }

  std::string PlayerId(int index) const override { return std::to_string(index); }
  void SetPlayerProfile(int index, const PlayerProfile& profile) override {
    told.push_back(Line("profile {0} {1}", index, profile.DisplayName));
  }
  void HandleIncreaseMatchMakingResponse(bool good, const BattleTokenPayload* token) override {
    told.push_back(good ? "wider " + std::string(token->battleToken) : "not wider");
  }
  bool ClientWonBattle() const override { return clientWon; }
  void MatchmakingIsNotCancelled() override { told.push_back("search goes on"); }
  void BattleResultsFromServer(const PlayerBattleRewardPayload& reward) override {
    told.push_back(Line("battle results {0}", reward.VictoryPoints));
  }
  void LeaveBattle() override { told.push_back("leaves the battle"); }
};

// A record as servers send it.
std::string New(int level = 0, int experience = 0) {
  return Line(R"({{"DisplayName":"new","PlayerProgress":{{"Level":{0},"Experience":{1},"Cards":[]}}}})", level,
              experience);
}

struct ReplyStage : WebStage {
  Screens screens{told};
  ReplyStage() {
    auto player = std::make_shared<Player>();
    player->DisplayName = "old";
    player->PlayerProgress = Empty;
    player->PlayerProgress.Experience = 30;
    player->PlayerProgress.Cards = {Card{.CardId = 14, .Level = 4}};
    player->PlayerProgress.CurrentChests = {ChestSlot{.Rarity = 2}};
    shell->session.player = player;
    auto rules = std::make_shared<MetaRuleset>();
    rules->ProgressionRules = {40, 60};
    rules->ChestRewardRuleset.ChestRewardsV2.resize(1);
    rules->ChestRewardRuleset.ChestRewardsV2[0].ChestName = "Clan";
    rules->ChestRewardRuleset.ChestRewardsV2[0].ChestId = 9;
    shell->metaRuleset = rules;
  }
  // What is told when this is the reply, up to the end of the header's animation.
  Told After(const std::function<void()>& send, const std::string& body, int status = 200) {
    told.clear();
    answer = [=](const auto&) { return HttpServer::Reply{.status = status, .body = body}; };
    send();
    EXPECT_TRUE(Settle());
    if (auto ended = std::exchange(screens.headerEnded, nullptr)) ended();
    return told;
  }
};

TEST(Replies, TellTheScreensInOrder) {
  const std::string P = New(), reward = R"("Reward":{"Gold":5},"ChestId":2)";
  const auto with = [&](const std::string& fields) {
    return "{" + fields + (fields.empty() ? "" : ",") + R"("Player":)" + P + "}";
  };
  const struct {
    const char* what;
    std::function<void()> send;
    std::string body;
    Told told;
    int status = 200;
  } cases[] = {
      {"a level-up",
       [] { LevelUpCardWebRequest::Send(14, false); },
       R"({"Succeeded":true,"PlayerLeveledUp":true,"Player":)" + New(1, 5) + "}",
       {"upgrade over", "xp 15", "player new", "upgrade 15 xp, level was 4"}},
      {"an upgrade",
       [] { LevelUpCardWebRequest::Send(14, false); },
       R"({"Succeeded":true,"Player":)" + New(0, 37) + "}",
       {"upgrade over", "xp 7", "player new", "upgrade 7 xp, level was 4"}},
      {"a refused one", [] { LevelUpCardWebRequest::Send(14, false); }, with(R"("Succeeded":false)"), {"upgrade over"}},
      {"crafting",
       [] { AttemptCraftWebRequest::Send(1, CraftingType::Dust, 1); },
       with(R"("Succeeded":true)"),
       {"player new", "crafted"}},
      {"refused crafting, by an error",
       [] { AttemptCraftWebRequest::Send(1, CraftingType::Dust, 1); },
       R"({"Succeeded":false,"ErrorMessage":"OK"})",
       {"not crafted", "info " + Localised("GenericProblemHeader") + "|OK"},
       400},
      {"crafting without an answer",
       [] { AttemptCraftWebRequest::Send(1, CraftingType::Dust, 1); },
       "null",
       {"not crafted"}},
      {"a card swap",
       [] { SwapCardWebRequest::Send(0, CardType::Troop, 1, 1); },
       P,
       {"player new", "tutorial 3 20", "tutorial 4 20"}},
      {"a card swap that fails", [] { SwapCardWebRequest::Send(0, CardType::Troop, 1, 1); }, "{}", {"player old"}, 404},

      {"a chest of a slot",
       [] { OpenChestWebRequest::Send(0, true); },
       with(reward),
       {"chest popup 2 0", "chest holds 5 gold", "player new", "tutorial 3 19", "tutorial 4 19"}},
      {"a free chest",
       [] { OpenFreeChestWebRequest::Send(); },
       with(reward),
       {"chest popup 1 0", "chest holds 5 gold", "player new"}},
      {"a clan chest that is empty",
       [] { OpenClanChestWebRequest::Send(); },
       with(""),
       {"chest popup 9 0", "chest popup closes", "player new"}},
      {"a champion chest without an answer",
       [] { OpenChampionChestWebRequest::Send(); },
       "<html>",
       {"chest popup 0 0", "chest popup closes"}},
      {"a challenge's chest",
       [] { OpenChallengeChestWebRequest::Send(false); },
       with(reward),
       {"chest popup 0 0", "chest holds 5 gold", "challenges", "player new"}},

      {"gold bought",
       [] { PurchaseGoldWebRequest::Send(GoldStoreItemId::GoldStoreItem3); },
       with(R"("Succeeded":true,"GoldAmount":70)"),
       {"header 70 gold 0 gems 0 dust 0 runes, gold from 2", "player new"}},
      {"a chest not sold",
       [] { PurchaseChestWebRequest::Send(4); },
       with(R"("Succeeded":false)"),
       {"chest popup 4 0", "chest popup closes"}},
      {"a deal of gold and a card",
       [] { PurchaseDailyDealWebRequest::Send(0, 1, false); },
       with(R"("Succeeded":true,"GoldAwarded":3,"CardPayloads":[{"CardId":1}],"AchievementPayloads":[{}])"),
       {"clicks blocked", "scroll lock -100 on", "header 3 gold 0 gems 0 dust 0 runes, gold from 0", "player new",
        "1 achievements", "clicks free", "scroll lock -100 off", "reveals 1 cards 0 chests"}},
      {"a deal that is gone",
       [] { PurchaseDailyDealWebRequest::Send(0, 1, false); },
       with(R"("ErrorMessage":"Gone")"),
       {"info " + Localised("IAPErrorTitle") + "|Gone", "player new"}},
      {"old shop contents", [] { FetchStoreContentsWebRequest::Send(); }, with(R"("NewStoreContent":false)"), {}},

      {"a message with gold only",
       [] { RemoveInboxMessageRequest::Send("m", nullptr); },
       with(R"("Succeeded":true,"GoldAwarded":3)"),
       {"header 3 gold 0 gems 0 dust 0 runes, gold from 0", "player new"}},
      {"a message with nothing",
       [] { RemoveInboxMessageRequest::Send("m", nullptr); },
       with(R"("Succeeded":true)"),
       {"player new"}},
      {"a rune", [] { UpgradeRuneWebRequest::Send(1); }, P, {"rune points spent", "player new"}},
      {"a tutorial's chest", [] { AwardTutorialChestWebRequest::Send(2); }, P, {"player new", "tutorial 4 14"}},
      {"no such chest", [] { AwardTutorialChestWebRequest::Send(3); }, P, {}},
      {"a tutorial's gems",
       [] { AwardTutorialGemsWebRequest::Send(); },
       with(R"("Succeeded":true,"GemsAmount":10)"),
       {"tutorial 4 25", "header 0 gold 10 gems 0 dust 0 runes, gold from 0", "player new"}},
      {"a repaired tutorial", [] { FixTutorialWebRequest::Send(Tutorial::None, 0); }, "whatever", {"restart"}},

      {"the action queue",
       [] { ProcessActionQueueWebRequest::Send(true, 6); },
       with(R"("ProcessedActions":[{"donationXPReward":1}])"),
       {"1 donations", "player new", "may donate", "rune points donated", "rune 6 updated: player"}},
      {"the action queue, lost", [] { ProcessActionQueueWebRequest::Send(true, 6); }, "", {"may donate"}, 500},
      {"news", [] { GetNewsWebRequest::Send(); }, "{}", {"news {}"}},
      {"no news", [] { GetNewsWebRequest::Send(); }, "<html>", {"no news"}, 404},

      {"a clan entered",
       [] { JoinClanWebRequest::Send("c"); },
       with(R"("result":0,"Clan":{"id":"c"})"),
       {"player new", "clan screen"}},
      {"a clan that is full",
       [] { JoinClanWebRequest::Send("c"); },
       with(R"("result":1)"),
       {"info " + Localised("ClanFullTitle") + "|" + Localised("ClanFullDesc")}},
      {"clans by members",
       [] { SearchClansDefaultWebRequest::Send(ClanLocationType::All, "", "", ClanSearchSortOrder::Members); },
       R"({"Clans":[{"Name":"a","Members":{"1":0}},{"Name":"b","Members":{"1":0,"2":1}}]})",
       {"clans b a"}},
      {"clans by name",
       [] { SearchClansDefaultWebRequest::Send(ClanLocationType::All, "", "", ClanSearchSortOrder::NameAZ); },
       R"({"Clans":[{"Name":"b"},{"Name":"C"},{"Name":"a"}]})",
       {"clans a b C"}},
      {"a search without an answer",
       [] { SearchClansDefaultWebRequest::Send(ClanLocationType::All, "", "", ClanSearchSortOrder::Score); },
       "",
       {"clans"},
       502},
      {"a chat token", [] { JoinClanChatWebRequest::Send(); }, "clan:host:1:chat", {"chat clan:host:1:chat TOKEN"}},
      {"no chat token", [] { JoinClanChatWebRequest::Send(); }, "sorry", {"chat again in 10"}},
      {"a clan's news of a rune",
       [] { ClanInfoWebRequest::Send("c", nullptr, 6); },
       R"({"clan":{"id":"c"}})",
       {"rune 6 updated: clan"}},

      {"a leaderboard",
       [] { LeaderboadWebRequest::Send(LeaderboardView::Clans, LeaderboardFilter::Global, Player(), nullptr); },
       "[{},{}]",
       {"leaderboard 1 of 2"}},
      {"friends",
       [] { LeaderboadWebRequest::Send(LeaderboardView::Friends, LeaderboardFilter::Global, Player(), nullptr); },
       "[{}]",
       {"friends 1"}},
      {"an error in place of a leaderboard", [] { LastSeasonLeaderboadWebRequest::Send(); }, "[1]", {}, 500},
      {"last season", [] { LastSeasonLeaderboadWebRequest::Send(); }, "[1,2]", {"last season 2"}},

      {"too few gems for a challenge",
       [] { JoinChallengeWebRequest::Send("c"); },
       R"({"ErrorMessage":"NotEnoughGems"})",
       {"not enough gems"}},
      {"a device link", [] { LinkDeviceWebRequest::Send("1"); }, "OK", {"restart"}},
      {"a wrong device link", [] { LinkDeviceWebRequest::Send("1"); }, "ok", {"link refused"}},

      {"a wider search", [] { IncreaseMatchmakingWebRequest::Send("t", 2); }, R"({"battleToken":"u"})", {"wider u"}},
      {"a cancelled search",
       [] { CancelMatchmakingWebRequest::Send("t"); },
       R"({"Succeeded":true})",
       {"leaves the battle"}},
      {"a search that goes on", [] { CancelMatchmakingWebRequest::Send("t"); }, R"({"Succeeded":false})", {"search goes on"}},
      {"a friendly battle",
       [] { JoinFriendlyBattleQueuedWebRequest::Send("t", 0); },
       R"({"battleToken":"u"})",
       {"battle scene u"}},
      {"a replay that is gone",
       [] { FetchBattleLog::Send<PlayerProfile>("g", [](auto) {}); },
       "",
       {"floats " + Localised("ReplayUnavailable")}},
  };
  for (const auto& c : cases) {
    ReplyStage s;
    EXPECT_EQ(s.After(c.send, c.body, c.status), c.told) << c.what;
  }
}

// Their scene loads while the token is on its way, and waits for it.
TEST(Battles, AlwaysHearOfAToken) {
  ReplyStage s;
  s.shell->inABattle = true;
  int lost = 1;
  s.answer = [&](const auto&) {
    return lost-- > 0 ? HttpServer::Reply{.body = "cut", .manner = HttpServer::Manner::Half}
                      : HttpServer::Reply{.body = R"({"battleToken":"t"})"};
  };
  const auto join = [&] {
    s.told.clear();
    JoinBattleWebRequest::Send([&](const BattleTokenPayload& got) { s.told.push_back("token " + got.battleToken); }, 0);
    EXPECT_TRUE(s.Settle());
  };
  join();
  EXPECT_EQ(s.told, Told{"token t"});
  lost = 100;
  join();
  EXPECT_EQ(s.told, Told{"token "});
}

TEST(Battles, AreLeftWithoutTheirProfiles) {
  ReplyStage s;
  s.shell->inABattle = true;
  EXPECT_EQ(s.After([] { BattleProfileWebRequest::FetchBattlePlayerProfiles(); }, R"({"DisplayName":"x"})"),
            (Told{"profile 0 x", "profile 1 x"}));
  int lost = 2;
  s.told.clear(), s.asked.clear();
  s.answer = [&](const auto&) {
    return lost-- > 0 ? HttpServer::Reply{.body = "cut", .manner = HttpServer::Manner::Half}
                      : HttpServer::Reply{.body = "{}"};
  };
  BattleProfileWebRequest::Send(1);
  ASSERT_TRUE(s.Settle());
  EXPECT_EQ(s.told, (Told{"profile 1 "}));
  EXPECT_EQ(s.After([] { BattleProfileWebRequest::Send(1); }, "{}", 404), (Told{"leaves the battle"}));
}

TEST(Battles, EndWithTheirReward) {
  const std::string chests =
      R"("ChallengeRewards":{"ChestPayloads":[{"Reward":{"Gold":4}},{"Reward":{"Gems":2}},{}]},)";
  ReplyStage s;
  std::vector<PlayerProfile> profiles(2);
  profiles[0].ClanID = profiles[1].ClanID = "c";
  s.shell->session.playerClan = std::make_shared<Clan>();
  s.shell->session.playerClan->id = "c";
  s.shell->session.player->PlayerProgress.Tier = 5;
  const auto send = [&] { MatchRewardWebRequest::Send("ranked", "G", profiles); };

  EXPECT_EQ(s.After(send, "{" + chests + R"("VictoryPoints":30,"TierChanged":true,"Player":)" + New() + "}"),
            (Told{"battle results 30", "pending gold 4", "pending gems 2", "player new"}));
  EXPECT_TRUE(std::exchange(ITierUI::tierChangeAnimationPending, false));
  EXPECT_EQ(ITierUI::PreviousTier, 5);
  // Won, but nothing for it: the server should know. Not after a friendly battle, which the clan may see again.
  s.asked.clear();
  s.After(send, R"({"VictoryPoints":0})");
  EXPECT_EQ(s.asked.at(1),
            "GET maintenance/trace/TOKEN/Client:%20Empty%20Match%20Rewards message=Client thought they won "
            "match G but got 0 victory points.");
  s.shell->inFriendlyBattle = true;
  s.asked.clear();
  EXPECT_EQ(s.After(send, R"({"VictoryPoints":0})"), (Told{"battle results 0", "shares G"}));
  EXPECT_EQ(s.asked.size(), 1u);
  EXPECT_FALSE(s.shell->inFriendlyBattle);
}

TEST(CardOfTheDay, IsAskedForUntilItTurns) {
  ReplyStage s;
  const auto reply = [](int card) {
    return Line(R"({{"CardOfTheDay":{0},"TimeStamp":"2026-05-01T11:59:58Z"}})", card);
  };
  const auto send = [] { GetCardOfTheDayWebRequest::Send(true); };
  EXPECT_EQ(s.After(send, reply(7)), (Told{"new card 7", "card of the day again in 43202.0"}));  // at midnight
  EXPECT_EQ(s.After(send, reply(7)), (Told{"card of the day again in 2.1", "same card 7"}));
  EXPECT_EQ(s.After(send, reply(7)), (Told{"card of the day again in 4.2", "same card 7"}));
  for (int i = 0; i < 5; ++i) s.After(send, reply(7));
  EXPECT_EQ(s.told[0], "card of the day again in 60.0");
  EXPECT_EQ(s.After(send, "{}", 500), Told{});
  EXPECT_FALSE(GetCardOfTheDayWebRequest::RequestInProgress());
  EXPECT_EQ(s.After(send, reply(8))[0], "new card 8");
}

TEST(SocialIds, AreNotOfferedTwice) {
  ReplyStage s;
  const auto send = [](const std::string& id) { return [id] { AssociateSocialIDWebRequest::Send("FB", id); }; };
  s.After(send("51234"), R"({"ReturnCode":"CrossLinkNotAllowed"})");
  EXPECT_EQ(s.told.size(), 1u);
  s.asked.clear();
  EXPECT_EQ(s.After(send("51234"), "{}"), Told{});
  EXPECT_TRUE(s.asked.empty());
  s.After(send("1234"), "{}");  // another one, though its digits stand in the list
  EXPECT_EQ(s.asked.size(), 1u);
}

}  // namespace
