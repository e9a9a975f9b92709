// Every call as it leaves the client, to the letter: servers know them by these paths and fields.
#include "engine/window/device.h"
#include "servers/web_server.h"
#include "tests/webapi/web_stage.h"
#include "webapi/battle_requests.h"
#include "webapi/card_requests.h"
#include "webapi/challenge_requests.h"
#include "webapi/chest_requests.h"
#include "webapi/clan_requests.h"
#include "webapi/daily_requests.h"
#include "webapi/device_facts.h"
#include "webapi/leaderboard_requests.h"
#include "webapi/replay_requests.h"
#include "webapi/report_requests.h"
#include "webapi/ruleset_requests.h"
#include "webapi/rune_requests.h"
#include "webapi/session_requests.h"
#include "webapi/social_requests.h"
#include "webapi/store_requests.h"
#include "webapi/tutorial_requests.h"

namespace {

TEST(Endpoints, LeaveTheClientToTheLetter) {
  WebStage s;
  s.session->friendIds = {"7", "8"};
  s.session->player = std::make_shared<Player>();
  Player& player = *s.session->player;
  player.PlayerProgress = Empty;
  player.PlayerProgress.CurrentChests = {{}, ChestSlot()};
  player.Info = Empty;
  player.Info.CountryCode = "DE";
  s.store->Set("lastKnownSessionToken", "OLDTOKEN");
  const Device device = Device::Facts();
  const std::string id = DeviceIdentifier(), platform = GetPlatform();
  const std::string facts =
      "deviceID=" + id + " platform=" + platform + " osVersion=" + device.system + " deviceModel=" + device.model;
  const ClanSearch search{.text = "a b",
                          .minScore = 1,
                          .maxScore = 2,
                          .locationType = ClanLocationType::Country,
                          .country = "DE",
                          .continent = "EU",
                          .minMembers = 3,
                          .maxMembers = 4,
                          .closed = false};
  const NewClan clan{.name = "n",
                     .location = "DE",
                     .description = "d",
                     .icon = 1,
                     .background = 2,
                     .border = 3,
                     .minTier = 4,
                     .recruitment = ClanRecruitmentType::Closed,
                     .inactiveDaysAutoKick = 5,
                     .inactiveDaysAutoDemote = 6,
                     .useGems = true};
  const auto token = [](const BattleTokenPayload&) {};
  const auto headers = [](std::vector<PlayerProfile>) {};

  const std::pair<std::function<void()>, std::string> calls[] = {
      {[] { ServerStatusWebRequest::Send([](const auto&) {}); }, "GET status.json"},
      {[] { VersionCheckWebRequest::Send("KEY", "Android", [](const auto&) {}); },
       "POST versioncheck3/1.19.230/Android/KEY buildRegion=global"},
      {[] { UseChinaRouteWebRequest::Send(); }, "GET usechinaroute"},
      {[&] { LoginWebRequest::Send(id, platform, "1.19.230"); },
       "POST authenticate deviceID=" + id + " platform=" + platform + " build=1.19.230 osVersion=" + device.system +
           " deviceModel=" + device.model + " language=en lastKnownSessionToken=OLDTOKEN buildRegion=global"},
      {[] { ServerPingWebRequest::Send(); },
       "POST player/TOKEN/ping buildRegion=global challengesHash=nocache hintsHash=nocache"},
      {[] { SessionCheckWebRequest::Send([](bool) {}); }, "GET player/TOKEN/refreshsession"},
      {[] { ClearSessionTokenWebRequest::Send(); }, "GET clearsessiontoken/OLDTOKEN"},
      {[] { SetPlayerNameWebRequest::Send("Ann & Bo", [](bool, const auto&) {}); },
       "POST player/TOKEN/setnamev2 newName=Ann & Bo"},

      {[] { CurrentMetaRulesetWebRequest::Send(nullptr); }, "GET currentmetarules/TOKEN/nocache"},
      {[] { CurrentChallengeRulesWebRequest::Send(nullptr, false); },
       "POST currentchallengerules/nocache buildRegion=global"},
      {[] { CurrentHintsWebRequest::Send(nullptr, false); }, "GET ruleset/getcurrenthints/nocache"},
      {[] { CurrentBattleRulesetWebRequest::Send(nullptr); }, "GET currentbattlerules/TOKEN/nocache"},
      {[] {
         LoadBattleRulesetWebRequest::Send(
             "12", [](auto) {}, nullptr);
       },
       "GET battlerules/12"},

      {[] { WebTraceMessage::Send("Client: Trouble", "much"); },
       "GET maintenance/trace/TOKEN/Client:%20Trouble message=much"},
      {[] { PushTokenUpdateWebRequest::Send("Android", "PUSHTOKEN"); },
       "GET player/TOKEN/pushtokenupdate/Android/PUSHTOKEN"},
      {[] { RatedGameWebRequest::Send(); }, "GET player/TOKEN/hasratedgame/1.19.230"},

      {[] { LevelUpCardWebRequest::Send(14, true); }, "GET player/TOKEN/levelupcard/14/True"},
      {[] { AttemptCraftWebRequest::Send(5, CraftingType::Salvage, 3, [](auto*) {}); },
       "POST player/TOKEN/performcrafting craftingType=2 cardId=5 quantity=3"},
      {[] { SwapCardWebRequest::Send(1, CardType::Spell, 14, 7); }, "GET player/TOKEN/swapcard/1/1/14/7"},
      {[] { SwitchDeckWebRequest::Send(2); }, "GET player/TOKEN/switchdeck/2"},
      {[] {
         CopyDeckWebRequest::Send(0, {3, 7, 12, 25}, {1});
       },
       "GET player/TOKEN/copydeck/0 spells=[3,7,12,25] troops=[1]"},
      {[] {
         ApplyDraftChoices::Send({{0, 1}, {}});
       },
       "GET player/TOKEN/draftselection draftChoices=[[0,1],[]]"},
      {[] { SetKingdomWebRequest::Send(3); }, "GET player/TOKEN/setkingdom/3"},

      {[] { StartUnlockChestWebRequest::Send(1); }, "GET player/TOKEN/startunlockchest/1"},
      {[] { OpenChestWebRequest::Send(1, false); }, "GET player/TOKEN/openchest/1/False"},
      {[] { OpenChampionChestWebRequest::Send(); }, "GET player/TOKEN/openchampionchest"},
      {[] { OpenFreeChestWebRequest::Send(); }, "GET player/TOKEN/openfreechest"},
      {[] { OpenClanChestWebRequest::Send(); }, "GET player/TOKEN/openclanchest"},
      {[] { OpenChallengeChestWebRequest::Send(true); }, "GET player/TOKEN/openchallengechest"},
      {[] { ProcessFreeChestsWebRequest::Send(); }, "GET player/TOKEN/processfreechests"},
      {[] { ProcessChampionChestsWebRequest::Send(); }, "GET player/TOKEN/processchampionchests"},

      {[] { PurchaseGoldWebRequest::Send(GoldStoreItemId::GoldStoreItem3, {}); }, "GET purchasegold/TOKEN/3"},
      {[] { PurchaseChestWebRequest::Send(4); }, "GET purchasechest/TOKEN/4"},
      {[] { PurchaseDailyDealWebRequest::Send(2, 99, true, {}); }, "GET purchasedailydeal/TOKEN/2/True/99"},
      {[] { PurchaseOfferWebRequest::Send("track", "offer/1", "", false, {}); },
       "POST purchaseoffer/TOKEN/track/offer%2F1/False verificationData="},
      {[] { FetchStoreContentsWebRequest::Send(); }, "GET fetchstorecontents/TOKEN"},
      {[] { CheckNewOffersRequest::Send(); }, "GET player/TOKEN/checknewoffers"},

      {[] { UpgradeRuneWebRequest::Send(6, nullptr); }, "GET upgraderune/TOKEN/6"},
      {[] { BoostRuneWebRequest::Send(6, nullptr); }, "GET boostrune/TOKEN/6"},
      {[] { CollectRuneRankAwardWebRequest::Send(2, {}); }, "GET player/TOKEN/collectrunerankaward/2"},

      {[] { UpdateTutorialWebRequest::Send(Tutorial::TutorialFirstMetagame, 5); }, "GET player/TOKEN/settutorial/3/5"},
      {[] { FixTutorialWebRequest::Send(Tutorial::None, 0); }, "GET player/TOKEN/fixtutorial/0/0"},
      {[] { AwardTutorialChestWebRequest::Send(1); }, "GET player/TOKEN/tutorialonechest/"},
      {[] { AwardTutorialChestWebRequest::Send(2); }, "GET player/TOKEN/tutorialtwochest/"},
      {[] { AwardTutorialGemsWebRequest::Send({}); }, "GET player/TOKEN/awardtutorialgems/"},

      {[] { GetCardOfTheDayWebRequest::Send(true); }, "GET getcardoftheday"},
      {[] { VoteForCardOfDayWebRequest::Send(2, nullptr); }, "GET cardoftheday/TOKEN/2"},
      {[] { GetNewsWebRequest::Send([](const auto&) {}); }, "GET news.json"},
      {[] { RemoveInboxMessageRequest::Send("a/../b", {}); }, "GET player/TOKEN/removeinboxmessage/a%2F..%2Fb"},
      {[] { ProcessActionQueueWebRequest::Send(false, 0); }, "GET player/TOKEN/processactionqueue"},

      {[&] { JoinBattleWebRequest::Send(token, 4); }, "GET player/TOKEN/joinbattle/4"},
      {[&] { JoinChallengeBattleWebRequest::Send(token, 4); }, "GET player/TOKEN/joinchallengebattle/4"},
      {[] { IncreaseMatchmakingWebRequest::Send("KEY:1.2.3.4:5:r:G:1", 2, [](auto*) {}); },
       "GET player/TOKEN/increasematchmaking/KEY:1.2.3.4:5:r:G:1/2"},
      {[] { CancelMatchmakingWebRequest::Send("KEY:1.2.3.4:5:r:G:1"); },
       "GET player/TOKEN/cancelbattle/KEY:1.2.3.4:5:r:G:1"},
      {[] { CreateFriendlyBattleQueuedWebRequest::Send([](const auto&) {}); }, "GET player/TOKEN/createfriendlybattle"},
      {[&] { JoinFriendlyBattleQueuedWebRequest::Send("KEY:x", 4, token); },
       "POST player/TOKEN/joinfriendlybattle/4 token=KEY:x"},
      {[] {
         BattleProfileWebRequest::Send(
             "bo", [](const auto&) {}, nullptr);
       },
       "GET getbattleprofile/bo"},
      {[] {
         MatchRewardWebRequest::Send(
             {"ranked", "GUID"}, [](const auto&) {}, nullptr);
       },
       "GET player/TOKEN/getmatchreward/ranked/GUID"},

      {[&] { FetchBattleLog::Send<PlayerProfile>("GUID", [](auto) {}); }, "GET getbattlelogwithversion/GUID/1.19.230"},
      {[&] { GetBattleHeaderWebRequest::Send<PlayerProfile>("GUID", [](auto) {}); }, "GET getbattleheader/GUID"},
      {[&] { FetchReplayHeaders::Send<PlayerProfile>("ann", headers); }, "GET getplayerbattleheaders/ann"},
      {[&] { FetchReplayHeaders::Send<PlayerProfile>("ann", headers, 9, "v"); },
       "POST getplayerbattleheaderscount/ann/9/v secretKey=open sesame"},
      {[] { PublicProfileWebRequest::Send("ann", [](const auto&) {}); }, "GET playerpublicprofile/ann"},

      {[&] { SearchClansWebRequest::Send(search, [](const auto&) {}); },
       "POST clans/searchclans/TOKEN searchString=a b locationType=Country locationCountry=DE locationContinent=EU "
       "minMembers=3 maxMembers=4 minScore=1 maxScore=2 open=1 private=1 closed=0"},
      {[] {
         SearchClansDefaultWebRequest::Send(ClanLocationType::All, "DE", "EU", ClanSearchSortOrder::Score,
                                            [](const auto&) {});
       },
       "POST clans/defaultclansearch/TOKEN locationType=All locationCountry=DE locationContinent=EU"},
      {[&] { CreateClanWebRequest::Send(clan, nullptr); },
       "POST clans/createclan/TOKEN clanName=n locationType=International location=DE clanDesc=d icon=1 background=2 "
       "border=3 minTier=4 recruitment=Closed inactiveDaysAutoKick=5 inactiveDaysAutoDemote=6 useGems=True"},
      {[] { JoinClanWebRequest::Send("clan 1"); }, "GET clans/joinclan/clan%201/TOKEN"},
      {[] { ClanInfoWebRequest::Send("c", nullptr, 0); }, "GET clans/getclaninfo/c/TOKEN"},
      {[] { JoinClanChatWebRequest::Send([](const auto&) {}, [] {}); }, "GET clans/getclanchattoken/TOKEN"},
      {[] { DonateCardWebRequest::Send("m", 1); }, "GET player/TOKEN/donatecards/m/1"},

      {[&] { LeaderboadWebRequest::Send(LeaderboardView::Player, LeaderboardFilter::Global, player, nullptr); },
       "GET leaderboards/0/0/null"},
      {[&] { LeaderboadWebRequest::Send(LeaderboardView::Clans, LeaderboardFilter::Regional, player, nullptr); },
       "GET leaderboards/1/1/null"},
      {[&] { LeaderboadWebRequest::Send(LeaderboardView::Player, LeaderboardFilter::Country, player, nullptr); },
       "GET leaderboards/0/2/DE"},
      {[&] { LeaderboadWebRequest::Send(LeaderboardView::Friends, LeaderboardFilter::Country, player, nullptr); },
       "POST leaderboards/friends/TOKEN friends=[\"7\",\"8\"]"},
      {[] { LastSeasonLeaderboadWebRequest::Send(nullptr); }, "GET leaderboards/lastseason"},
      {[] { LastSeasonClanLeaderboadWebRequest::Send(nullptr); }, "GET leaderboards/lastseasonclan"},
      {[] { LastSeasonRegionLeaderboadWebRequest::Send(nullptr); }, "GET leaderboards/lastseasonregion/null"},
      {[] { LastSeasonCountryLeaderboadWebRequest::Send(nullptr); }, "GET leaderboards/lastseasoncountry/DE"},
      {[] { LastSeasonFriendLeaderboadWebRequest::Send(nullptr); },
       "GET leaderboards/lastseasonfriend/TOKEN friends=[\"7\",\"8\"]"},
      {[] { SeasonStatsWebRequest::Send(nullptr); }, "GET player/TOKEN/getseasonstats"},

      {[] { GenerateDeviceLinkWebRequest::Send([](const auto&) {}); }, "GET player/TOKEN/generatedevicelink"},
      {[] { LinkDeviceWebRequest::Send("LINKCODE", [] {}); }, "POST player/TOKEN/linkdevicetoplayer/LINKCODE " + facts},
      {[] { LinkDeviceSocialWebRequest::Send("FB", "77"); },
       "POST player/TOKEN/linkdevicetoplayersocial/FB " + facts + " socialID=77"},
      {[] { AssociateSocialIDWebRequest::Send("GP", "77", nullptr); },
       "POST player/TOKEN/associatesocialidV2/GP socialID=77"},
      {[] { MoveSocialIDToPlayerWebRequest::Send("GP", "77"); },
       "POST player/TOKEN/movesocialidtoplayer/GP socialID=77"},

      {[] { CheckChallengesWebRequest::Send(); }, "GET player/TOKEN/checkchallenges"},
      {[] { JoinChallengeWebRequest::Send("C 1"); }, "GET player/TOKEN/joinchallenge/C%201"},
      {[] { LeaveChallengeWebRequest::Send(); }, "GET player/TOKEN/leavechallenge"},
  };

  // In a battle errors are handed on without alerts or restarts, and each is logged with its address.
  s.session->inABattle = true;
  const WebServer standIn(s.engine);
  s.answer = [&](const HttpServer::Request& request) {
    EXPECT_TRUE(standIn.Knows(request)) << request.target;
    return HttpServer::Reply{.status = 404, .body = "[]"};
  };
  std::string logged;
  LogListener log([&](const LogLine& line) { logged += std::string(line.text) + "\n"; });
  for (const auto& [send, expected] : calls) {
    s.asked.clear();
    send();
    ASSERT_TRUE(s.Settle()) << expected;
    ASSERT_FALSE(s.asked.empty()) << expected;
    EXPECT_EQ(s.asked[0], expected);
  }
  EXPECT_NE(logged.find("player/***/joinbattle/4"), logged.npos);
  for (const std::string& secret : {std::string("TOKEN"), std::string("KEY"), std::string("LINKCODE"), id})
    EXPECT_EQ(logged.find(secret), logged.npos) << secret << " in " << logged;
}

}  // namespace
