// The effects of replies: what changes in the session, and which events follow, in order.
#include "core/texts.h"
#include "tests/webapi/web_stage.h"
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

// A player record as servers send it.
std::string New(int level = 0, int experience = 0) {
  // Doubled braces stand for single ones in the pattern. New(1, 5) gives "Level":1 and
  // "Experience":5 with an empty list of cards.
  return Line(R"({{"DisplayName":"new","PlayerProgress":{{"Level":{0},"Experience":{1},"Cards":[]}}}})", level,
              experience);
}

// A stage whose session already has a player and rules, so that a single reply has something to
// change. After sends one request, lets it finish and returns the events it caused.
struct ReplyStage : WebStage {
  ReplyStage() {
    auto player = std::make_shared<Player>();
    // Servers send "new" in these tests, so "now old" in the events shows that the former record
    // was kept.
    player->DisplayName = "old";
    player->PlayerProgress = Empty;
    // The base for experience gained: a reply with 37 at the same level means 7 xp.
    player->PlayerProgress.Experience = 30;
    player->PlayerProgress.Cards = {Card{.CardId = 14, .Level = 4}};
    // The slot's rarity is what "opens chest 2" shows for the chest in slot 0.
    player->PlayerProgress.CurrentChests = {ChestSlot{.Rarity = 2}};
    session->player = player;
    auto rules = std::make_shared<MetaRuleset>();
    // The first level takes 40. Going from 30 at level 0 to 5 at level 1 therefore earns 10 + 5 =
    // 15 xp, as the level-up case expects.
    rules->ProgressionRules = {40, 60};
    rules->ChestRewardRuleset.ChestRewardsV2.resize(1);
    rules->ChestRewardRuleset.ChestRewardsV2[0].ChestName = "Clan";
    // The clan chest is announced by this number, hence "opens chest 9".
    rules->ChestRewardRuleset.ChestRewardsV2[0].ChestId = 9;
    session->metaRuleset = rules;
  }
  // The events caused by a request with this reply.
  Events After(const std::function<void()>& send, const std::string& body, int status = 200) {
    // Only the events are cleared; the recorded requests pile up until a test clears them itself.
    events.clear();
    // Body and status are captured by value, because this answer stays in place after the call
    // returns.
    answer = [=](const auto&) { return HttpServer::Reply{.status = status, .body = body}; };
    send();
    EXPECT_TRUE(Settle());
    return events;
  }
  // Returns a function that records the event when called, so it can be passed as a callback; the
  // text is copied into it.
  auto Records(const std::string& what) {
    return [this, what] { events.push_back(what); };
  }
  // Only the final yes or no is recorded. The refused callback stays unset, so refusals show up as
  // the usual messages and notices.
  Asker Asks() {
    return {.answered = [this](bool granted) { events.push_back(granted ? "granted" : "not granted"); }};
  }
};

// Runs a table of requests, each with one canned reply, and compares the complete list of events.
// An event too many, one missing or a changed order therefore fails as well.
TEST(Replies, ChangeTheSessionAndRaiseEvents) {
  const std::string P = New(), reward = R"("Reward":{"Gold":5},"ChestId":2)";
  // Puts the fields before the player's record and adds the comma only if there are fields, so
  // with("") is still valid JSON.
  const auto with = [&](const std::string& fields) {
    return "{" + fields + (fields.empty() ? "" : ",") + R"("Player":)" + P + "}";
  };
  // The table is built before any stage exists. Its lambdas capture this pointer by reference and
  // read it when they run, so it must be set before a case is sent.
  ReplyStage* s = nullptr;  // the current case's
  const struct {
    const char* what;
    std::function<void()> send;
    // Replies may hold entries that must not count: the deal sends two chests and two
    // achievements, but the empty chest is left out of "1 chests" and only the achievement with
    // new progress is told.
    std::string body;
    // Order matters here. Gains come before "now new", and the caller's "granted" comes last. A
    // chest that was announced must be followed by its contents or by "chest stays shut", even if
    // the reply can't be read, or its opening would never end.
    Events events;
    // Comes last so that cases with a successful status can leave it out.
    int status = 200;
  } cases[] = {
      {"a level-up",
       [&] { LevelUpCardWebRequest::Send(14, false, s->Asks()); },
       R"({"Succeeded":true,"PlayerLeveledUp":true,"Player":)" + New(1, 5) + "}",
       {"now new", "card upgraded, 15 xp", "granted"}},
      {"an upgrade",
       [] { LevelUpCardWebRequest::Send(14, false, {}); },
       R"({"Succeeded":true,"Player":)" + New(0, 37) + "}",
       {"now new", "card upgraded, 7 xp"}},
      {"a refused upgrade",
       [&] { LevelUpCardWebRequest::Send(14, false, s->Asks()); },
       with(R"("Succeeded":false)"),
       {"notice " + Localised("NotPossibleNow"), "not granted"}},
      {"crafting",
       [&] {
         // Records only builds the function; the second pair of parentheses calls it.
         AttemptCraftWebRequest::Send(
             1, CraftingType::Dust, 1, [&](auto&) { s->Records("made")(); }, s->Asks());
       },
       with(R"("Succeeded":true)"),
       {"now new", "made", "granted"}},
      {"refused crafting, by an error",
       [&] {
         // Status 400 with a readable body still counts as an answer: its error text is shown
         // instead of the notice that the server is unavailable.
         AttemptCraftWebRequest::Send(
             1, CraftingType::Dust, 1, [&](auto&) { s->Records("made")(); }, s->Asks());
       },
       R"({"Succeeded":false,"ErrorMessage":"OK"})",
       {"message " + Localised("GenericProblemHeader") + "|OK", "not granted"},
       400},
      {"crafting without an answer",
       [&] {
         // "null" is valid JSON but holds no record, so it is treated like no answer at all.
         AttemptCraftWebRequest::Send(
             1, CraftingType::Dust, 1, [&](auto&) { s->Records("made")(); }, s->Asks());
       },
       "null",
       {"notice " + Localised("DefaultServerUnavailable"), "not granted"}},
      {"a card swap", [] { SwapCardWebRequest::Send(0, CardType::Troop, 1, 1, {}); }, P, {"now new"}},
      {"a card swap that fails",
       [] { SwapCardWebRequest::Send(0, CardType::Troop, 1, 1, {}); },
       "{}",
       {"now old", "notice " + Localised("DefaultServerUnavailable")},
       404},

      {"a chest from a slot",
       [] { OpenChestWebRequest::Send(0, true, {}); },
       with(reward),
       {"opens chest 2", "chest holds 5 gold", "now new"}},
      {"a free chest",
       [] { OpenFreeChestWebRequest::Send({}); },
       with(reward),
       {"opens chest 1", "chest holds 5 gold", "now new"}},
      {"a clan chest that is empty",
       [] { OpenClanChestWebRequest::Send({}); },
       with(""),
       {"opens chest 9", "chest stays shut", "now new", "notice " + Localised("NotPossibleNow")}},
      {"a champion chest without an answer",
       [] { OpenChampionChestWebRequest::Send({}); },
       "<html>",
       {"opens chest 0", "chest stays shut", "notice " + Localised("DefaultServerUnavailable")}},

      {"gold bought",
       [&] { PurchaseGoldWebRequest::Send(GoldStoreItemId::GoldStoreItem3, s->Asks()); },
       with(R"("Succeeded":true,"GoldAmount":70)"),
       {"gains 70 gold 0 gems 0 cards 0 chests", "now new", "granted"}},
      {"a chest that is too expensive",
       [&] { PurchaseChestWebRequest::Send(4, s->Asks()); },
       R"({"Succeeded":false,"ErrorMessage":"NotEnoughGems"})",
       {"opens chest 4", "chest stays shut", "not enough gems", "not granted"}},
      {"a deal of gold, a card and a chest",
       [&] { PurchaseDailyDealWebRequest::Send(0, 1, false, s->Asks()); },
       with(R"("Succeeded":true,"GoldAwarded":3,"CardPayloads":[{"CardId":1}],"ChestPayloads":[{},{)" + reward +
            R"(}],"AchievementPayloads":[{"NewProgress":true},{}])"),
       {"gains 3 gold 0 gems 1 cards 1 chests", "now new", "achievement", "granted"}},
      {"a deal that is gone",
       [&] { PurchaseDailyDealWebRequest::Send(0, 1, false, s->Asks()); },
       with(R"("ErrorMessage":"Gone")"),
       {"now new", "message " + Localised("IAPErrorTitle") + "|Gone", "not granted"}},
      {"an offer without an answer",
       [&] { PurchaseOfferWebRequest::Send("t", "o", "", false, s->Asks()); },
       "<html>",
       {"notice " + Localised("DefaultServerUnavailable"), "not granted"}},
      {"old shop contents", [] { FetchStoreContentsWebRequest::Send(); }, with(R"("NewStoreContent":false)"), {}},

      {"a message with gold only",
       [&] { RemoveInboxMessageRequest::Send("m", s->Asks()); },
       with(R"("Succeeded":true,"GoldAwarded":3)"),
       {"gains 3 gold 0 gems 0 cards 0 chests", "now new", "granted"}},
      {"a message with nothing",
       [&] { RemoveInboxMessageRequest::Send("m", {}); },
       with(R"("Succeeded":true)"),
       {"now new"}},
      {"a rune", [&] { UpgradeRuneWebRequest::Send(1, s->Asks()); }, P, {"now new", "granted"}},
      {"a tutorial's chest", [] { AwardTutorialChestWebRequest::Send(2); }, P, {"now new", "tutorial 7"}},
      {"no such chest", [] { AwardTutorialChestWebRequest::Send(3); }, P, {}},
      {"a tutorial's gems",
       [] { AwardTutorialGemsWebRequest::Send({}); },
       with(R"("Succeeded":true,"GemsAmount":10)"),
       {"gains 0 gold 10 gems 0 cards 0 chests", "now new", "tutorial 8"}},
      {"a repaired tutorial", [] { FixTutorialWebRequest::Send(Tutorial::None, 0); }, "whatever", {"restart"}},

      {"the action queue",
       [] { ProcessActionQueueWebRequest::Send(true, 6); },
       with(R"("ProcessedActions":[{"donationXPReward":1,"donationGoldReward":4},{"donationGoldReward":5}])"),
       {"donated for 4 gold", "donated for 5 gold", "now new", "rune 6 has its points"}},
      {"the action queue, lost",
       [] { ProcessActionQueueWebRequest::Send(true, 6); },
       "",
       {"now old", "rune 6 has its points"},
       500},
      {"no news", [&] { GetNewsWebRequest::Send([](auto&) {}, s->Asks()); }, "<html>", {"not granted"}, 404},

      {"joining a clan",
       [&] { JoinClanWebRequest::Send("c", "", s->Asks()); },
       R"({"result":0,"Clan":{"id":"c"},"Player":{"ClanID":"c","DisplayName":"new","PlayerProgress":{}}})",
       {"another clan", "now new", "granted"}},
      {"a clan that is full",
       [&] { JoinClanWebRequest::Send("c", "", s->Asks()); },
       with(R"("result":1)"),
       {"message " + Localised("ClanFullTitle") + "|" + Localised("ClanFullDesc"), "not granted"}},
      {"a private clan",
       [&] { JoinClanWebRequest::Send("c", "", s->Asks()); },
       with(R"("result":3)"),
       {"message " + Localised("ClanRequestSentTitle") + "|" + Localised("ClanRequestSentDesc"), "not granted"}},
      {"a clan that could not be created",
       [&] { CreateClanWebRequest::Send({}, s->Asks()); },
       R"({"Succeeded":false,"Error":"NotEnoughGoldTitle"})",
       {"message " + Localised("GenericProblemHeader") + "|" + Localised("NotEnoughGoldTitle"), "not granted"}},
      {"a donation",
       [] { DonateCardWebRequest::Send("m", 1, {}); },
       with(R"("donatedCardCount":1,"donationGoldReward":5,"donationMessage":{"id":"m"})"),
       {"donated for 5 gold", "clan message", "now new"}},

      {"too few gems for a challenge",
       [&] { JoinChallengeWebRequest::Send("c", s->Asks()); },
       R"({"ErrorMessage":"NotEnoughGems"})",
       {"not enough gems", "not granted"}},
      {"a friend's battle that has begun",
       [&] {
         JoinFriendlyBattleQueuedWebRequest::Send(
             "t", 0, [](auto&) {}, s->Asks());
       },
       R"({"Succeeded":false})",
       {"message " + Localised("GenericProblemHeader") + "|" + Localised("FriendlyBattleGone"), "not granted"}},
      {"a device link", [&] { LinkDeviceWebRequest::Send("1", s->Asks()); }, "OK", {"restart", "granted"}},
      {"a wrong device link",
       [&] {
         Asker asker = s->Asks();
         // With its own refused callback the caller gets the reason, and the usual message is not
         // shown. Here "ok" is refused because only "OK" in capitals is accepted.
         asker.refused = [&](const std::string& why) { s->Records(why)(); };
         LinkDeviceWebRequest::Send("1", asker);
       },
       "ok",
       {Localised("NewPhoneError"), "not granted"}},
      {"a replay that is gone",
       [] { FetchBattleLog::Send<PlayerProfile>("g", [](auto&) {}, {}); },
       "",
       {"notice " + Localised("ReplayUnavailable")}},
  };
  for (const auto& c : cases) {
    // Each case gets a new stage, so a player or flag changed by one can't affect the next.
    ReplyStage stage;
    // Must precede After, which calls the lambdas that read this pointer.
    s = &stage;
    EXPECT_EQ(stage.After(c.send, c.body, c.status), c.events) << c.what;
    // The former player is at level 0, so the flag may be up only after the reply that brings
    // level 1, and must be down for the others.
    EXPECT_EQ(stage.session->levelUpPending, stage.session->player->PlayerProgress.Level > 0) << c.what;
    // Neither mark of an action under way may remain, whether the reply granted, refused or was
    // lost; this is checked for every case.
    EXPECT_FALSE(stage.session->cardLevelUpPending || stage.session->donationOutstanding) << c.what;
  }
}

// Covers requests that hand their result to a callback. The callbacks write to one string, which
// is compared with the expected answer.
TEST(Replies, AnswerTheCaller) {
  ReplyStage s;
  std::string found;
  // Starts with "clans", so an empty result list can be told from a callback that was not called.
  const auto clans = [&](const std::vector<Clan>& all) {
    found = "clans";
    for (const Clan& clan : all) found += " " + std::string(clan.Name);
  };
  const auto search = [&](ClanSearchSortOrder order) {
    // The order is captured by value, because the returned function outlives the parameter; the
    // shared string is captured by reference.
    return [&, order] { SearchClansDefaultWebRequest::Send(ClanLocationType::All, "", "", order, clans, {}); };
  };
  const auto board = [&](LeaderboardView view) {
    return [&, view] {
      LeaderboardWebRequest::Send(view, LeaderboardFilter::Global, Player(),
                                  [&](const Json& rows) { found = Line("leaderboard of {0}", rows.Count()); }, {});
    };
  };
  const auto name = [&] {
    // The verdict is appended and the reason assigned, so a refusal leaves the reason alone
    // whichever callback comes first.
    SetPlayerNameWebRequest::Send("Wren", {.answered = [&](bool good) { found += good ? "accepted" : ""; },
                                           .refused = [&](const std::string& why) { found = why; }});
  };
  const auto chat = [&] {
    // The token comes through the first callback. A good verdict adds nothing to it, and a bad one
    // leaves "later".
    JoinClanChatWebRequest::Send([&](const std::string& token) { found = token; },
                                 {.answered = [&](bool good) { found += good ? "" : "later"; }});
  };
  const auto cancel = [&] {
    CancelMatchmakingWebRequest::Send("t", {.answered = [&](bool done) { found = done ? "over" : "on"; }});
  };
  const auto wider = [&] {
    IncreaseMatchmakingWebRequest::Send("t", 2, [&](const BattleTokenPayload& token) { found = token.battleToken; },
                                        {});
  };
  // The clan cases show the sorting: by members, b with two comes before a with one; by name,
  // capitals and accents do not separate letters, so the result is Ä, b, C. The failed leaderboard
  // has a readable list as its body, so the status alone must keep it from the caller.
  const struct {
    const char* what;
    std::function<void()> send;
    std::string body, answer;
    int status = 200;
  } cases[] = {
      {"clans by members", search(ClanSearchSortOrder::Members),
       R"({"Clans":[{"Name":"a","Members":{"1":0}},{"Name":"b","Members":{"1":0,"2":1}}]})", "clans b a"},
      {"clans by name", search(ClanSearchSortOrder::NameAZ), R"({"Clans":[{"Name":"b"},{"Name":"C"},{"Name":"Ä"}]})",
       "clans Ä b C"},
      {"a search without an answer", search(ClanSearchSortOrder::Score), "", "", 502},
      {"a leaderboard", board(LeaderboardView::Clans), "[{},{}]", "leaderboard of 2"},
      {"friends", board(LeaderboardView::Friends), "[{}]", "leaderboard of 1"},
      {"an error instead of a leaderboard", board(LeaderboardView::Clans), "[1]", "", 500},
      {"a name", name, R"({"Succeeded":true,"Player":)" + New() + "}", "accepted"},
      {"a bad name", name, R"({"Succeeded":false,"errorCode":"NameTaken"})", "NameTaken"},
      {"a name without an answer", name, "", Localised("DefaultServerUnavailable"), 502},
      {"a chat token", chat, "clan:host:1:chat", "clan:host:1:chat"},
      {"no chat token", chat, "sorry", "later"},
      {"a wider search", wider, R"({"battleToken":"u"})", "u"},
      {"a cancelled search", cancel, R"({"Succeeded":true})", "over"},
      {"a search that goes on", cancel, R"({"Succeeded":false})", "on"},
  };
  for (const auto& c : cases) {
    // The stage is shared by these cases, so the string is emptied each time; an expected "" then
    // proves that no callback wrote to it.
    found.clear();
    s.After(c.send, c.body, c.status);
    EXPECT_EQ(found, c.answer) << c.what;
  }
}

// Opens each chest with a first reply that breaks off, and expects the request to be repeated
// until the player's record arrives.
TEST(Chests, CountEvenIfTheirReplyIsLost) {
  for (void (*open)(Asker) : {&OpenChampionChestWebRequest::Send, &OpenClanChestWebRequest::Send}) {
    ReplyStage s;
    bool lost = true;
    s.answer = [&](const auto&) {
      // The exchange returns true once and then false: the first reply is cut in the middle and
      // later ones are complete.
      return std::exchange(lost, false) ? HttpServer::Reply{.body = "cut", .manner = HttpServer::Manner::Half}
                                        : HttpServer::Reply{.body = New()};
    };
    open({});
    EXPECT_TRUE(s.Settle());
    // Only the second reply carries this name, so it shows that the repeat was sent and its record
    // was used.
    EXPECT_EQ(s.session->player->DisplayName, "new");
  }
}

// The battle's scene waits for the token, so even a failure must be reported.
TEST(Battles, AlwaysReceiveAToken) {
  ReplyStage s;
  s.session->inABattle = true;
  // How many replies are still to be cut. With 1, the first try fails and the second delivers the
  // token.
  int lost = 1;
  s.answer = [&](const auto&) {
    // Compares before decreasing, so exactly as many replies are cut as the counter held.
    return lost-- > 0 ? HttpServer::Reply{.body = "cut", .manner = HttpServer::Manner::Half}
                      : HttpServer::Reply{.body = R"({"battleToken":"t"})"};
  };
  const auto join = [&] {
    // Needed because this test sends by itself instead of through After, which would clear the
    // events.
    s.events.clear();
    JoinBattleWebRequest::Send([&](const BattleTokenPayload& got) { s.events.push_back("token " + got.battleToken); },
                               0);
    EXPECT_TRUE(s.Settle());
  };
  join();
  EXPECT_EQ(s.events, Events{"token t"});
  // More losses than the request has tries, so it has to give up.
  lost = 100;
  join();
  // After giving up, the callback still runs, with an empty token, and the notice follows it.
  EXPECT_EQ(s.events, (Events{"token ", "notice " + Localised("BattleUnreachable")}));
}

TEST(Battles, RequestTheirProfilesUntilTheyArrive) {
  ReplyStage s;
  s.session->inABattle = true;
  const auto send = [&] {
    BattleProfileWebRequest::Send(
        "bo", [&](const PlayerProfile& p) { s.events.push_back("profile " + std::string(p.DisplayName)); },
        s.Records("no profile"));
  };
  // Two replies are cut, so the profile arrives with the third request, and the callback must run
  // once only.
  int lost = 2;
  s.answer = [&](const auto&) {
    return lost-- > 0 ? HttpServer::Reply{.body = "cut", .manner = HttpServer::Manner::Half}
                      : HttpServer::Reply{.body = R"({"DisplayName":"x"})"};
  };
  send();
  ASSERT_TRUE(s.Settle());
  EXPECT_EQ(s.events, (Events{"profile x"}));
  // A complete reply with status 404 is final: the failure callback runs and nothing is repeated.
  // After also replaces the answer that counted the losses.
  EXPECT_EQ(s.After(send, "{}", 404), (Events{"no profile"}));
}

TEST(Battles, EndWithTheirReward) {
  // Both fragments end in a comma, so they can be placed before further fields.
  const std::string chests = R"("ChallengeRewards":{"ChestPayloads":[{"Reward":{"Gold":4}}]},)";
  ReplyStage s;
  // The reply's player has no tier, so the 5 expected below can come only from the record that was
  // replaced.
  s.session->player->PlayerProgress.Tier = 5;
  s.session->battle.kind = BattleKind::Relay;
  const auto send = [&] {
    MatchRewardWebRequest::Send(
        {.bracket = "ranked", .guid = "G", .won = true},
        [&](const PlayerBattleRewardPayload& reward) { s.events.push_back(Line("won {0}", reward.VictoryPoints)); },
        s.Records("leaves"));
  };
  s.session->BattleBegins();
  const std::string goals = R"("achievementPayloads":[{"NewProgress":true,"GoldReward":7}],)";
  // The reward's callback comes first, before the new player and the achievement are announced.
  EXPECT_EQ(s.After(send, "{" + chests + goals + R"("VictoryPoints":30,"TierChanged":true,"Player":)" + New() + "}"),
            (Events{"won 30", "now new", "achievement"}));
  // From the achievement's GoldReward; gold in the challenge's chests is kept apart, in
  // oneTimeReward.
  EXPECT_EQ(s.session->battle.goldOfGoals, 7);
  EXPECT_EQ(s.session->battle.formerTier, 5);
  EXPECT_EQ(s.session->battle.oneTimeReward->GoldInAll(), 4);
  // A victory without a reward is reported to the server, except after friendly battles.
  s.requests.clear();
  s.After(send, R"({"VictoryPoints":0})");
  // Entry 0 is the request for the reward, and entry 1 the report that follows it. The title is
  // escaped because it is part of the path, while the message is a form field and is recorded as
  // plain text.
  EXPECT_EQ(s.requests.at(1),
            "GET maintenance/trace/TOKEN/Client:%20Empty%20Match%20Rewards message=Client thought they won "
            "match G but got 0 victory points.");
  s.session->battle.kind = BattleKind::Friendly;
  // After leaves the requests alone, so without this the count below would include the earlier
  // ones.
  s.requests.clear();
  EXPECT_EQ(s.After(send, R"({"VictoryPoints":0})"), (Events{"won 0"}));
  // Just the request for the reward, hence no report.
  EXPECT_EQ(s.requests.size(), 1u);
  s.session->inABattle = true;
  // If the reward is refused during a battle, the second callback runs so that the player can
  // still leave.
  EXPECT_EQ(s.After(send, "{}", 404), (Events{"leaves"}));
}

// Sends the same request again and again and follows the waiting times: until midnight after a new
// card, short but growing while the card stays the same, and a fixed one after an error.
TEST(CardOfTheDay, IsRequestedUntilItChanges) {
  ReplyStage s;
  // A clock that stands still keeps elapsed time out of the waits, so they can be compared to a
  // tenth of a second.
  s.engine.clock.realSource = [] { return 1.0; };
  s.session->SetServerTime(DateTime(2026, 5, 1, 12, 0, 0, DateTime::Zone::Utc));
  const auto reply = [](int card) {
    return Line(R"({{"CardOfTheDay":{0},"TimeStamp":"2026-05-01T11:59:58Z"}})", card);
  };
  const auto send = [] { GetCardOfTheDayWebRequest::Send(true); };
  // From the stamp, 11:59:58, to midnight it is 12 hours and 2 seconds, or 43202 seconds.
  EXPECT_EQ(s.After(send, reply(7)),
            (Events{"new card 7", "card of the day again in 43202.0", "now old"}));  // midnight
  // The same card again means that the server has not changed it yet, so the next try comes after
  // about two seconds instead of at midnight.
  EXPECT_EQ(s.After(send, reply(7)), (Events{"card of the day again in 2.1", "same card 7", "now old"}));
  // Twice the previous wait of 2.1.
  EXPECT_EQ(s.After(send, reply(7))[0], "card of the day again in 4.2");
  // Further doubling would give 8.4, 16.8, 33.6 and then 67.2, which is beyond the limit of 60.
  // The events are those of the last of the five rounds.
  for (int i = 0; i < 5; ++i) s.After(send, reply(7));
  EXPECT_EQ(s.events[0], "card of the day again in 60.0");
  // An error gives its own short wait, and the player is not announced again.
  EXPECT_EQ(s.After(send, "{}", 500), Events{"card of the day again in 5.0"});
  // The mark must be cleared after a failure too, so that later requests are not taken for
  // duplicates.
  EXPECT_FALSE(GetCardOfTheDayWebRequest::RequestInProgress());
  EXPECT_EQ(s.After(send, reply(8))[0], "new card 8");
}

TEST(SocialIds, AreNotOfferedTwice) {
  ReplyStage s;
  const auto send = [](const std::string& id) {
    return [id] { AssociateSocialIDWebRequest::Send("FB", id, nullptr, {}); };
  };
  // This refusal is final for the identifier, so it is remembered, and the caller's request raises
  // a single event.
  s.After(send("51234"), R"({"ReturnCode":"CrossLinkNotAllowed"})");
  EXPECT_EQ(s.events.size(), 1u);
  s.requests.clear();
  // The identifier is already known as refused, so nothing happens: neither an event nor, as the
  // next line checks, a request.
  EXPECT_EQ(s.After(send("51234"), "{}"), Events{});
  EXPECT_TRUE(s.requests.empty());
  s.After(send("1234"), "{}");  // another code, although its digits are in the list
  // Known identifiers must be compared as a whole: "1234" is contained in "51234" but still has to
  // be sent.
  EXPECT_EQ(s.requests.size(), 1u);
}

}  // namespace
