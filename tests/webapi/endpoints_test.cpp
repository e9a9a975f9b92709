// The exact paths and fields of all requests, as the servers expect them.
#include "engine/window/device.h"
#include "servers/web_server.h"
#include "shared_data/player/identity.h"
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

// Sends each request of two tables and compares the first thing that reaches the server with the
// text beside it. The first pass answers everything with an error during a battle and also checks
// what the log gives away. The second pass sends the requests of the second table again for six
// kinds of replies and counts how often the caller hears back.
TEST(Endpoints, SendTheExactPathsAndFields) {
  WebStage s;
  // These ids come back as the list ["7","8"] in both requests for the leaderboards of friends.
  s.session->friendIds = {"7", "8"};
  const auto first = std::make_shared<Player>();  // kept here, since some replies replace the session's own
  s.session->player = first;
  // The leaderboard entries capture this reference. It stays valid to the end of the test because
  // the pointer above shares ownership of the player, whatever happens to the session's pointer.
  Player& player = *first;
  player.PlayerProgress = Empty;
  // Place 0 is empty and place 1 holds a chest, the number that startunlockchest/1 and openchest/1
  // name.
  player.PlayerProgress.CurrentChests = {{}, ChestSlot()};
  // Three decks make the indices 0 to 2 valid, and switchdeck/2 needs the last of them.
  player.Decks = std::vector<Deck>(3);
  player.Info = Empty;
  // The country ends the paths leaderboards/0/2/DE and lastseasoncountry/DE, while the requests
  // for a region end in "null" even though it is set.
  player.Info.CountryCode = "DE";
  // The stored token differs from the session's, so the texts show which one a request takes: the
  // login and clearsessiontoken send the stored one, the paths with TOKEN the other.
  s.store->Set("lastKnownSessionToken", "OLDTOKEN");
  // The expected texts are built from the facts of the machine that runs the test, so they fit on
  // any device.
  const Device device = Device::Facts();
  const std::string id = DeviceIdentifier(), platform = GetPlatform();
  // Both requests that link a device send these four fields in this order. The login has its own
  // text, because its build comes between the platform and the system's version.
  const std::string facts =
      "deviceID=" + id + " platform=" + platform + " osVersion=" + device.system + " deviceModel=" + device.model;
  // Each number is different, so two swapped fields would show. Only closed is set among the kinds
  // of recruitment; the expected text has open=1 and private=1 from the defaults.
  const ClanSearch search{.text = "a b",
                          .minScore = 1,
                          .maxScore = 2,
                          .locationType = ClanLocationType::Country,
                          .country = "DE",
                          .continent = "EU",
                          .minMembers = 3,
                          .maxMembers = 4,
                          .closed = false};
  // The kind of location is left at its default, which is why the request says
  // locationType=International next to location=DE.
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
  // The callbacks in the tables ignore what they are given, since the first pass is about what is
  // sent and the second only counts answers.
  const auto token = [](const BattleTokenPayload&) {};
  const auto headers = [](const std::vector<PlayerProfile>&) {};

  // An expected text is the method, the path without its leading slash, and then the fields as
  // name=value, parted by spaces. Paths keep their escapes, as in Client:%20Trouble, while fields
  // are shown as plain text, as in "Ann & Bo". A GET can have fields too. The entries of this
  // table take no Asker, so they have no part in the second pass.
  const std::pair<std::function<void()>, std::string> calls[] = {
      {[] { ServerStatusWebRequest::Send([](const auto&) {}); }, "GET status.json"},
      {[] { VersionCheckWebRequest::Send("KEY", "Android", [](const auto&) {}); },
       "POST versioncheck3/1.19.230/Android/KEY buildRegion=global"},
      {[&] { LoginWebRequest::Send(id, platform, "1.19.230"); },
       "POST authenticate deviceID=" + id + " platform=" + platform + " build=1.19.230 osVersion=" + device.system +
           " deviceModel=" + device.model + " language=en lastKnownSessionToken=OLDTOKEN buildRegion=global"},
      {[] { ServerPingWebRequest::Send(); },
       "POST player/TOKEN/ping buildRegion=global challengesHash=nocache hintsHash=nocache"},
      {[] { ClearSessionTokenWebRequest::Send(); }, "GET clearsessiontoken/OLDTOKEN"},
      {[] { CurrentMetaRulesetWebRequest::Send(nullptr); }, "GET currentmetarules/TOKEN/nocache"},
      {[] { CurrentChallengeRulesWebRequest::Send(nullptr); }, "POST currentchallengerules/nocache buildRegion=global"},
      {[] { CurrentHintsWebRequest::Send(nullptr); }, "GET ruleset/getcurrenthints/nocache"},
      {[] { CurrentBattleRulesetWebRequest::Send(nullptr); }, "GET currentbattlerules/TOKEN/nocache"},
      {[] {
         LoadBattleRulesetWebRequest::Send(
             "12", [](auto) {}, nullptr);
       },
       "GET battlerules/12"},
      {[] { WebTraceMessage::Send("Client: Trouble", "much"); },
       "GET maintenance/trace/TOKEN/Client:%20Trouble message=much"},
      {[] { AttributionDataUpdateWebRequest::Send({.Network = "Friends"}, [] {}); },
       "POST player/TOKEN/attributiondataupdate "
       "attributionData={\"AdGroup\":null,\"Campaign\":null,\"ClickLabel\":null,"
       "\"Creative\":null,\"Network\":\"Friends\",\"TrackerName\":null,\"TrackerToken\":null} platform=" +
           platform},
      {[] { SessionCheckWebRequest::Send([](bool) {}); }, "GET player/TOKEN/refreshsession"},
      {[] { PushTokenUpdateWebRequest::Send("Android", "PUSHTOKEN"); },
       "GET player/TOKEN/pushtokenupdate/Android/PUSHTOKEN"},
      {[] { RatedGameWebRequest::Send(); }, "GET player/TOKEN/hasratedgame/1.19.230"},
      {[] { ProcessFreeChestsWebRequest::Send(); }, "GET player/TOKEN/processfreechests"},
      {[] { ProcessChampionChestsWebRequest::Send(); }, "GET player/TOKEN/processchampionchests"},
      {[] { FetchStoreContentsWebRequest::Send(); }, "GET fetchstorecontents/TOKEN"},
      {[] { CheckNewOffersRequest::Send(); }, "GET player/TOKEN/checknewoffers"},
      {[] { UpdateTutorialWebRequest::Send(Tutorial::TutorialFirstMetagame, 5); }, "GET player/TOKEN/settutorial/3/5"},
      {[] { FixTutorialWebRequest::Send(Tutorial::None, 0); }, "GET player/TOKEN/fixtutorial/0/0"},
      {[] { AwardTutorialChestWebRequest::Send(1); }, "GET player/TOKEN/tutorialonechest/"},
      {[] { AwardTutorialChestWebRequest::Send(2); }, "GET player/TOKEN/tutorialtwochest/"},
      {[] { AwardTutorialGemsWebRequest::Send({}); }, "GET player/TOKEN/awardtutorialgems/"},
      {[] { GetCardOfTheDayWebRequest::Send(true); }, "GET getcardoftheday"},
      {[] { ProcessActionQueueWebRequest::Send(false, 0); }, "GET player/TOKEN/processactionqueue"},
      {[&] { JoinBattleWebRequest::Send(token, 4); }, "GET player/TOKEN/joinbattle/4"},
      {[&] { JoinChallengeBattleWebRequest::Send(token, 4); }, "GET player/TOKEN/joinchallengebattle/4"},
      {[] {
         BattleProfileWebRequest::Send(
             "bo", [](const auto&) {}, nullptr);
       },
       "GET getbattleprofile/bo"},
      {[] {
         // The two strings of the match become two parts of the path, in the order given here.
         MatchRewardWebRequest::Send(
             {"ranked", "GUID"}, [](const auto&) {}, nullptr);
       },
       "GET player/TOKEN/getmatchreward/ranked/GUID"},
      {[] { CheckChallengesWebRequest::Send(); }, "GET player/TOKEN/checkchallenges"},
  };
  // Requests made by the player.
  const std::pair<std::function<void(const Asker&)>, std::string> requests[] = {
      {[](const Asker& asker) { SetPlayerNameWebRequest::Send("Ann & Bo", asker); },
       "POST player/TOKEN/setnamev2 newName=Ann & Bo"},
      {[](const Asker& asker) { LevelUpCardWebRequest::Send(14, true, asker); },
       "GET player/TOKEN/levelupcard/14/True"},
      {[](const Asker& asker) { AttemptCraftWebRequest::Send(5, CraftingType::Salvage, 3, nullptr, asker); },
       "POST player/TOKEN/performcrafting craftingType=2 cardId=5 quantity=3"},
      {[](const Asker& asker) { SwapCardWebRequest::Send(1, CardType::Spell, 14, 7, asker); },
       "GET player/TOKEN/swapcard/1/1/14/7"},
      {[](const Asker& asker) { SwitchDeckWebRequest::Send(2, asker); }, "GET player/TOKEN/switchdeck/2"},
      {[](const Asker& asker) {
         // The cards travel as JSON lists in two fields, spells before troops, and keep their
         // order: {3, 7, 12, 25} becomes [3,7,12,25].
         CopyDeckWebRequest::Send(0, {3, 7, 12, 25}, {1}, asker);
       },
       "GET player/TOKEN/copydeck/0 spells=[3,7,12,25] troops=[1]"},
      {[](const Asker& asker) {
         // A choice without cards is still sent, as an empty list, so the choices after it would
         // keep their places.
         ApplyDraftChoices::Send({{0, 1}, {}}, asker);
       },
       "GET player/TOKEN/draftselection draftChoices=[[0,1],[]]"},
      {[](const Asker& asker) { SetKingdomWebRequest::Send(3, asker); }, "GET player/TOKEN/setkingdom/3"},
      {[](const Asker& asker) { StartUnlockChestWebRequest::Send(1, asker); }, "GET player/TOKEN/startunlockchest/1"},
      {[](const Asker& asker) { OpenChestWebRequest::Send(1, false, asker); }, "GET player/TOKEN/openchest/1/False"},
      {[](const Asker& asker) { OpenChampionChestWebRequest::Send(asker); }, "GET player/TOKEN/openchampionchest"},
      {[](const Asker& asker) { OpenFreeChestWebRequest::Send(asker); }, "GET player/TOKEN/openfreechest"},
      {[](const Asker& asker) { OpenClanChestWebRequest::Send(asker); }, "GET player/TOKEN/openclanchest"},
      {[](const Asker& asker) { OpenChallengeChestWebRequest::Send(true, asker); },
       "GET player/TOKEN/openchallengechest"},
      {[](const Asker& asker) { PurchaseGoldWebRequest::Send(GoldStoreItemId::GoldStoreItem3, asker); },
       "GET purchasegold/TOKEN/3"},
      {[](const Asker& asker) { PurchaseChestWebRequest::Send(4, asker); }, "GET purchasechest/TOKEN/4"},
      {[](const Asker& asker) { PurchaseDailyDealWebRequest::Send(2, 99, true, asker); },
       "GET purchasedailydeal/TOKEN/2/True/99"},
      {[](const Asker& asker) { PurchaseOfferWebRequest::Send("track", "offer/1", "", false, asker); },
       "POST purchaseoffer/TOKEN/track/offer%2F1/False verificationData="},
      {[](const Asker& asker) { UpgradeRuneWebRequest::Send(6, asker); }, "GET upgraderune/TOKEN/6"},
      {[](const Asker& asker) { BoostRuneWebRequest::Send(6, asker); }, "GET boostrune/TOKEN/6"},
      {[](const Asker& asker) { CollectRuneRankAwardWebRequest::Send(2, asker); },
       "GET player/TOKEN/collectrunerankaward/2"},
      {[](const Asker& asker) { VoteForCardOfDayWebRequest::Send(2, asker); }, "GET cardoftheday/TOKEN/2"},
      {[](const Asker& asker) { GetNewsWebRequest::Send([](const auto&) {}, asker); }, "GET news.json"},
      {[](const Asker& asker) { RemoveInboxMessageRequest::Send("a/../b", asker); },
       "GET player/TOKEN/removeinboxmessage/a%2F..%2Fb"},
      {[&](const Asker& asker) {
         // The path of a battle log ends with the build number after the battle's id; the path of
         // a header, in the next entry, ends with the id.
         FetchBattleLog::Send<PlayerProfile>(
             "GUID", [](auto&) {}, asker);
       },
       "GET getbattlelogwithversion/GUID/1.19.230"},
      {[&](const Asker& asker) {
         GetBattleHeaderWebRequest::Send<PlayerProfile>(
             "GUID", [](auto&) {}, asker);
       },
       "GET getbattleheader/GUID"},
      {[&](const Asker& asker) { FetchReplayHeaders::Send<PlayerProfile>("ann", headers, asker); },
       "GET getplayerbattleheaders/ann"},
      {[&](const Asker& asker) { FetchReplayHeaders::Send<PlayerProfile>("ann", headers, 3, "1.19.230", asker); },
       "POST getplayerbattleheaderscount/ann/3/1.19.230 secretKey="},
      {[](const Asker& asker) {
         PublicProfileWebRequest::Send(
             "ann", [](const auto&) {}, asker);
       },
       "GET playerpublicprofile/ann"},
      {[&](const Asker& asker) {
         // The fields are sent in another order than the members above, with the members' limits
         // before the scores. The three kinds of recruitment are written as 1 or 0, unlike the
         // True and False of other requests.
         SearchClansWebRequest::Send(
             search, [](const auto&) {}, asker);
       },
       "POST clans/searchclans/TOKEN searchString=a b locationType=Country locationCountry=DE locationContinent=EU "
       "minMembers=3 maxMembers=4 minScore=1 maxScore=2 open=1 private=1 closed=0"},
      {[](const Asker& asker) {
         // The sort order that is passed here does not appear among the fields of the request.
         SearchClansDefaultWebRequest::Send(
             ClanLocationType::All, "DE", "EU", ClanSearchSortOrder::Score, [](const auto&) {}, asker);
       },
       "POST clans/defaultclansearch/TOKEN locationType=All locationCountry=DE locationContinent=EU"},
      {[&](const Asker& asker) { CreateClanWebRequest::Send(clan, asker); },
       "POST clans/createclan/TOKEN clanName=n locationType=International location=DE clanDesc=d icon=1 background=2 "
       "border=3 minTier=4 recruitment=Closed inactiveDaysAutoKick=5 inactiveDaysAutoDemote=6 useGems=True"},
      {[](const Asker& asker) { JoinClanWebRequest::Send("clan 1", "", asker); }, "GET clans/joinclan/clan%201/TOKEN"},
      {[](const Asker& asker) { ClanInfoWebRequest::Send("c", nullptr, asker); }, "GET clans/getclaninfo/c/TOKEN"},
      {[](const Asker& asker) { JoinClanChatWebRequest::Send([](const auto&) {}, asker); },
       "GET clans/getclanchattoken/TOKEN"},
      {[](const Asker& asker) { DonateCardWebRequest::Send("m", 1, asker); }, "GET player/TOKEN/donatecards/m/1"},
      {[&](const Asker& asker) {
         // The path holds the number of the view, the number of the filter and a country. The
         // country is "null" for the global and the regional filter and is filled in for the
         // filter by country: 0/0/null, 1/1/null and 0/2/DE.
         LeaderboardWebRequest::Send(LeaderboardView::Player, LeaderboardFilter::Global, player, nullptr, asker);
       },
       "GET leaderboards/0/0/null"},
      {[&](const Asker& asker) {
         LeaderboardWebRequest::Send(LeaderboardView::Clans, LeaderboardFilter::Regional, player, nullptr, asker);
       },
       "GET leaderboards/1/1/null"},
      {[&](const Asker& asker) {
         LeaderboardWebRequest::Send(LeaderboardView::Player, LeaderboardFilter::Country, player, nullptr, asker);
       },
       "GET leaderboards/0/2/DE"},
      {[&](const Asker& asker) {
         // Friends have a path of their own, without the numbers and without the country, although
         // the filter by country is passed. The list of ids goes along as a field.
         LeaderboardWebRequest::Send(LeaderboardView::Friends, LeaderboardFilter::Country, player, nullptr, asker);
       },
       "POST leaderboards/friends/TOKEN friends=[\"7\",\"8\"]"},
      {[](const Asker& asker) { LastSeasonLeaderboardWebRequest::Send(nullptr, asker); },
       "GET leaderboards/lastseason"},
      {[](const Asker& asker) { LastSeasonClanLeaderboardWebRequest::Send(nullptr, asker); },
       "GET leaderboards/lastseasonclan"},
      {[](const Asker& asker) { LastSeasonRegionLeaderboardWebRequest::Send(nullptr, asker); },
       "GET leaderboards/lastseasonregion/null"},
      {[](const Asker& asker) { LastSeasonCountryLeaderboardWebRequest::Send(nullptr, asker); },
       "GET leaderboards/lastseasoncountry/DE"},
      {[](const Asker& asker) { LastSeasonFriendLeaderboardWebRequest::Send(nullptr, asker); },
       "GET leaderboards/lastseasonfriend/TOKEN friends=[\"7\",\"8\"]"},
      {[](const Asker& asker) { SeasonStatsWebRequest::Send(nullptr, asker); }, "GET player/TOKEN/getseasonstats"},
      {[](const Asker& asker) { GenerateDeviceLinkWebRequest::Send([](const auto&) {}, asker); },
       "GET player/TOKEN/generatedevicelink"},
      {[](const Asker& asker) { LinkDeviceWebRequest::Send("LINKCODE", asker); },
       "POST player/TOKEN/linkdevicetoplayer/LINKCODE " + facts},
      {[](const Asker& asker) { LinkDeviceSocialWebRequest::Send("FB", "77", asker); },
       "POST player/TOKEN/linkdevicetoplayersocial/FB " + facts + " socialID=77"},
      {[](const Asker& asker) { AssociateSocialIDWebRequest::Send("GP", "77", nullptr, asker); },
       "POST player/TOKEN/associatesocialidV2/GP socialID=77"},
      {[](const Asker& asker) { MoveSocialIDToPlayerWebRequest::Send("GP", "77", asker); },
       "POST player/TOKEN/movesocialidtoplayer/GP socialID=77"},
      {[](const Asker& asker) { JoinChallengeWebRequest::Send("C 1", asker); }, "GET player/TOKEN/joinchallenge/C%201"},
      {[](const Asker& asker) { LeaveChallengeWebRequest::Send(asker); }, "GET player/TOKEN/leavechallenge"},
      {[](const Asker& asker) { IncreaseMatchmakingWebRequest::Send("KEY:1.2.3.4:5:r:G:1", 2, nullptr, asker); },
       "GET player/TOKEN/increasematchmaking/KEY:1.2.3.4:5:r:G:1/2"},
      {[](const Asker& asker) { CancelMatchmakingWebRequest::Send("KEY:1.2.3.4:5:r:G:1", asker); },
       "GET player/TOKEN/cancelbattle/KEY:1.2.3.4:5:r:G:1"},
      {[](const Asker& asker) { CreateFriendlyBattleQueuedWebRequest::Send([](auto&) {}, asker); },
       "GET player/TOKEN/createfriendlybattle"},
      {[&](const Asker& asker) { JoinFriendlyBattleQueuedWebRequest::Send("KEY:x", 4, token, asker); },
       "POST player/TOKEN/joinfriendlybattle/4 token=KEY:x"},
  };

  // During a battle, errors cause no alerts or restarts, and each is logged with the request's address.
  s.session->inABattle = true;
  // The realm is declared before the server that is built on it and so is destroyed after it.
  RealmState realm;
  // This server is only asked whether it knows a request; the replies come from the function
  // below. A request that the client sends but the server has no route for fails here, even if its
  // text is as expected.
  const WebServer standIn(s.engine, realm);
  s.answer = [&](const HttpServer::Request& request) {
    EXPECT_TRUE(standIn.Knows(request)) << request.target;
    // The error makes each request fail, which puts its address into the log that is searched
    // further down.
    return HttpServer::Reply{.status = 404, .body = "[]"};
  };
  // The text is declared before the listener that appends to it, so it is still there when the
  // listener ends. It gathers the lines of both tables.
  std::string logged;
  LogListener log([&](const LogLine& line) { logged += std::string(line.text) + "\n"; });
  // A failed ASSERT leaves only this lambda, so the requests after it are still sent and checked.
  const auto leaves = [&](const std::function<void()>& send, const std::string& expected) {
    // With the list cleared, the first entry belongs to the request that is sent next.
    s.requests.clear();
    send();
    ASSERT_TRUE(s.Settle()) << expected;
    ASSERT_FALSE(s.requests.empty()) << expected;
    // Only the first request is compared; others that may follow from its reply are left alone.
    EXPECT_EQ(s.requests[0], expected);
  };
  for (const auto& [send, expected] : calls) leaves(send, expected);
  // The Asker is empty here, so the requests must also work for a caller that wants no answer.
  for (const auto& [send, expected] : requests) leaves([&] { send({}); }, expected);
  // This shows that addresses do reach the log, with stars in place of the token and the rest
  // readable. Without it, the search below would also succeed on an empty log.
  EXPECT_NE(logged.find("player/***/joinbattle/4"), logged.npos);
  // The search is for parts of words, so "TOKEN" also finds OLDTOKEN and PUSHTOKEN, and "KEY"
  // finds the keys of battles, such as KEY:x. The device's id is sent by the login and by both
  // requests that link a device.
  for (const std::string& secret : {std::string("TOKEN"), std::string("KEY"), std::string("LINKCODE"), id})
    EXPECT_EQ(logged.find(secret), logged.npos) << secret << " in " << logged;

  // Whatever happens, the caller is answered exactly once.
  const struct {
    const char* what;
    HttpServer::Reply reply;
    // Only the last row sets this; in all others the session is online and gets the reply of its
    // row.
    bool offline = false;
  } ends[] = {{"an error", {.status = 404}},
              {"nothing to read", {.body = "<html>"}},
              {"an empty record", {.body = "{}"}},
              {"an empty list", {.body = "[]"}},
              {"silence", {.body = "cut", .manner = HttpServer::Manner::Half}},
              {"no server", {}, true}};
  // Outside a battle the handling of errors is no longer held back, so the alerts and restarts
  // that the first pass left out can now happen while the answers are counted.
  s.session->inABattle = false;
  s.session->metaRuleset = std::make_shared<MetaRuleset>();
  // Each ending is tried with each of the player's requests; the expected text now serves only to
  // name the request in a failure.
  for (const auto& end : ends)
    for (const auto& [send, expected] : requests) {
      // The mode is set again for each request, so a change made while the one before it was
      // handled cannot carry over.
      s.session->offlineMode = end.offline;
      s.answer = [&](const auto&) { return end.reply; };
      // The callback writes to this local, so the request has to be over before the round ends;
      // the wait for Settle comes first for that reason.
      int answers = 0;
      // Whether the request succeeded does not matter here, only that the callback runs.
      send({.answered = [&](bool) { ++answers; }});
      // The answer must not come from within the call itself, not even offline, where there is no
      // server to wait for.
      EXPECT_EQ(answers, 0) << "the caller may still be setting up its waiting state";
      ASSERT_TRUE(s.Settle()) << expected;
      // With no answer the caller would wait forever, and with two it would act twice on one
      // request.
      EXPECT_EQ(answers, 1) << expected << " and " << end.what;
    }
}

}  // namespace
