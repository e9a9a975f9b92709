// After a lost reply or a gap in the chat, the client's player and clan equal the server's.
#include "shared_data/player/crafting.h"
#include "shared_data/rules/find.h"
#include "tests/flows/game.h"
#include "webapi/card_requests.h"
#include "webapi/chest_requests.h"
#include "webapi/clan_requests.h"
#include "webapi/rune_requests.h"
#include "webapi/session_requests.h"
#include "webapi/store_requests.h"

namespace {

// Tests pass a little more than this, so that a lost reply has been given up and the record
// fetched before they check anything.
constexpr double ReplyTimeout = 21;  // seconds
constexpr int OwnRune = 1, ClanRune = 2;

// Compares the serialised forms, so any field that is written to JSON counts, not just those a
// call was meant to change. A missing clan becomes an empty string on either side: no clan on both
// passes, a clan on only one fails.
void ExpectCaughtUp(Game& game) {
  EXPECT_EQ(WriteJson(Mine()), WriteJson(game.Record()));
  const Clan* known = Session::Now()->playerClan.get();
  const auto clan = game.realm.state.clans.find(game.Record().ClanID);
  EXPECT_EQ(known ? WriteJson(*known) : "", clan != game.realm.state.clans.end() ? WriteJson(clan->second) : "");
  EXPECT_FALSE(game.Said("Cannot reach"));
}

// Posts the request through the clan chat as the given member and returns its key. The key is that
// of the first entry in the map, so this only identifies the right request while no other is open;
// each test calls it once.
std::string AskForCards(Game& game, Account& member, int card) {
  ClanMessage request;
  request.messageType = ClanMessageType::DonationRequest, request.CardRequest = card, request.TotalAllowed = 10;
  game.realm.chat.Act(member, request);
  return game.realm.state.donationRequests.begin()->first;
}

// Runs every call against one and the same record, which is never reset, so effects add up from
// case to case. The record is stocked beforehand so that each call can be granted.
TEST(CatchUpFlow, ACallWhoseReplyIsLostCountsOnce) {
  Game game;
  game.PutInClan();
  Player& player = game.Record();
  const int card = player.Decks[0].TroopCards[0];
  constexpr int spare = 2;  // owned from the start, but in no deck
  player.FreeChestCount = player.ChampionChestCount = 1, player.ChampionChestPoints = 100;
  player.GetCardById(card, false)->Quantity = 200, player.PlayerProgress.Gold = 50'000;
  player.PlayerProgress.Gems = player.PlayerProgress.PermanentRunePoints = 1000;
  player.PlayerProgress.CurrentChests[0] = ChestSlot{.Rarity = game.realm.state.meta.GetChestIDByName("Silver")};
  Append(player.Season.Runes, &RuneStat::RuneId, OwnRune).LastUsed = DateTime::UtcNow();
  player.ChallengeState = {.id = "CHALLENGE_WINTERFEAST", .Wins = 1, .Complete = true};  // with a draft chest
  const std::string request = AskForCards(game, game.Person("Ben"), card);
  game.Start();
  // Copied rather than referenced, so that the arguments of the purchase stay the same whatever
  // happens to the record in the cases before it.
  const CurrentOffer offer = *player.OfferState.GetCurrentOffer("gift");
  // The endpoint must be the one that its send really calls, as it is used both to lose the reply
  // and to count the calls. Order matters too: draftselection needs the chest from
  // openchallengechest, and openchest works on slot 0 after startunlockchest.
  const struct {
    const char* endpoint;
    std::function<void(Asker)> send;
  } cases[] = {
      {"levelupcard", [&](Asker asker) { LevelUpCardWebRequest::Send(card, false, asker); }},
      {"performcrafting",
       [&](Asker asker) { AttemptCraftWebRequest::Send(card, CraftingType::Salvage, 1, nullptr, asker); }},
      {"swapcard", [&](Asker asker) { SwapCardWebRequest::Send(0, CardType::Troop, spare, 1, asker); }},
      {"donatecards", [&](Asker asker) { DonateCardWebRequest::Send(request, 1, asker); }},
      {"upgraderune", [](Asker asker) { UpgradeRuneWebRequest::Send(OwnRune, asker); }},
      {"boostrune", [](Asker asker) { BoostRuneWebRequest::Send(OwnRune, asker); }},
      {"setnamev2", [](Asker asker) { SetPlayerNameWebRequest::Send("Robin", asker); }},
      {"purchasegold",
       [](Asker asker) { PurchaseGoldWebRequest::Send(Rules().StoreRules.GoldItems[0].GoldId, asker); }},
      {"purchasechest", [](Asker asker) { PurchaseChestWebRequest::Send(Rules().GetChestIDByName("Magic"), asker); }},
      {"purchasedailydeal",
       [](Asker asker) { PurchaseDailyDealWebRequest::Send(0, Mine().StoreContents.RotationCount, false, asker); }},
      {"purchaseoffer",
       [&](Asker asker) { PurchaseOfferWebRequest::Send(offer.Track, offer.Offer, "", false, asker); }},
      {"openchallengechest", [](Asker asker) { OpenChallengeChestWebRequest::Send(true, asker); }},
      {"draftselection",
       [](Asker asker) {
         ApplyDraftChoices::Send({{0, 0, 0}}, asker);
       }},
      {"openfreechest", OpenFreeChestWebRequest::Send},
      {"openchampionchest", OpenChampionChestWebRequest::Send},
      {"startunlockchest", [](Asker asker) { StartUnlockChestWebRequest::Send(0, asker); }},
      {"openchest", [](Asker asker) { OpenChestWebRequest::Send(0, true, asker); }},
  };
  int goldRevealed = 0, goldBefore = 0;
  // A null chest is noted as -1, which keeps it apart from a chest without gold.
  const Subscription reveals = Session::Now()->chestOpened.Subscribe(
      [&](const OpenedChest* chest) { goldRevealed = chest ? chest->reward.Gold : -1; });
  for (const auto& c : cases) {
    SCOPED_TRACE(c.endpoint);
    // A list instead of a flag, so that a missing answer, a refusal and a second answer all fail
    // the comparison with a single true.
    std::vector<bool> answers;
    goldBefore = player.PlayerProgress.Gold;
    game.Lose(c.endpoint);
    c.send({.answered = [&](bool granted) { answers.push_back(granted); }});
    game.Pass(ReplyTimeout + 1);
    EXPECT_EQ(answers, std::vector{true});
    // A second call here would mean that the client repeated something the server had already
    // carried out, and the player would pay twice.
    EXPECT_EQ(game.Calls(c.endpoint), 1);
    ExpectCaughtUp(game);
  }
  // Both values are left over from the last case, openchest: the chest revealed must hold the gold
  // that was credited, although its reply never came. A case added after openchest would break
  // this check.
  EXPECT_EQ(goldRevealed, player.PlayerProgress.Gold - goldBefore);

  // A call that has not arrived is repeated, but only once the record has shown that.
  game.Drop("upgraderune"), game.Lose("checkchallenges");
  UpgradeRuneWebRequest::Send(OwnRune, {});
  // Two timeouts, one for the dropped upgrade and one for the lost look at the record; only after
  // both can the upgrade be sent again.
  game.Pass(2 * ReplyTimeout + 1);
  // The loop made the first upgrade and this call the second. A 1 would mean that it was never
  // repeated, a 3 that it was repeated once too often.
  EXPECT_EQ(player.GetRuneLevel(OwnRune), 2);
  ExpectCaughtUp(game);
}

// The craft never arrives, but meanwhile Ben donates the same card, so its count changes anyway.
// The client must not read that change as proof of its craft, and has to answer false.
TEST(CatchUpFlow, DonatedCardsAreNotTakenForCraftedOnes) {
  Game game;
  game.PutInClan();
  Account& ben = game.Person("Ben");
  const int card = game.Record().Decks[0].TroopCards[0];
  // Exactly the one card that he gives away below.
  ben.player->GetCardById(card, true)->Quantity = 1;
  const std::string request = AskForCards(game, game.Me(), card);
  game.Start();
  std::vector<bool> answers;
  game.Drop("performcrafting");
  AttemptCraftWebRequest::Send(card, CraftingType::Dust, 1, nullptr,
                               {.answered = [&](bool granted) { answers.push_back(granted); }});
  game.Call(ben, "player/$/donatecards/" + request + "/1");
  game.Pass(ReplyTimeout + 1);
  EXPECT_EQ(answers, std::vector{false});
}

TEST(CatchUpFlow, ALostUpgradeIsNotRepeatedInTheNextSeason) {
  // The clock starts at 86400 - 15 = 86385 seconds, or 23:59:45. The reply timeout of 21 seconds
  // therefore runs out after midnight, when the season has changed, and the upgrade must not be
  // sent again.
  Game game({.seasonEndsTonight = true, .timeOfDay = TimeSpan::Seconds(24 * 3600 - 15)});
  game.Record().PlayerProgress.PermanentRunePoints = 1000;
  game.Start();
  game.Lose("upgraderune");
  UpgradeRuneWebRequest::Send(OwnRune, {});
  game.Pass(ReplyTimeout + 1);
  EXPECT_EQ(game.Calls("upgraderune"), 1);
  EXPECT_TRUE(game.Said(Localised("SeasonIsTurning")));
}

// The limit lies somewhere between 280 and 320: the shorter absence keeps the session, the longer
// one starts a new run.
TEST(CatchUpFlow, OnlyALongAbsenceStartsTheGameAfresh) {
  Game game;
  game.Start();
  const int run = Session::Runs();
  // The short run afterwards gives a wrong restart the time to show up in the counter.
  game.Suspend(280), game.Run(2);
  EXPECT_EQ(Session::Runs(), run);
  game.Suspend(320);
  EXPECT_TRUE(game.WaitFor([&] { return Session::Runs() > run && game.MenuIsFree(); }, 20)) << game.Screen();
}

// The battle begins while the purchase is still unanswered. ExpectCaughtUp also checks that no
// connection failure was announced on the way.
TEST(CatchUpFlow, AReplyLostAsABattleBeginsIsNoFailure) {
  Game game;
  game.Start();
  game.Lose("purchasegold");
  PurchaseGoldWebRequest::Send(Rules().StoreRules.GoldItems[0].GoldId, {});
  game.Tap("Battle"), game.EndBattle(Ending::Draw), game.CloseAll();
  ExpectCaughtUp(game);
}

TEST(CatchUpFlow, AClanFoundedWithoutAReplyIsFetched) {
  Game game;
  game.SetLevel(SharedConstants::MinClanPlayerLevel + 1);
  game.Record().PlayerProgress.Gold = 50'000;
  game.Start();
  game.Tap("Clan");
  // The clan is founded on the server, but the reply is lost and fetching the clan fails as well,
  // so it can only turn up through a further attempt.
  game.Lose("createclan"), game.Fail("getclaninfo"), game.Forgive("getclaninfo");
  CreateClanWebRequest::Send({.name = "Latecomers"}, {});
  game.Pass(ReplyTimeout + 5);
  ExpectCaughtUp(game);
  // The clan page was opened before there was a clan, so it has to refresh itself without another
  // tap.
  EXPECT_TRUE(game.Shows("Latecomers"));
}

// Fewer than ten calls in 300 seconds means an average pause of over 30 seconds, which a client
// that retried at a short fixed interval would miss.
TEST(CatchUpFlow, AnEndpointThatKeepsFailingIsAskedLessAndLess) {
  Game game;
  game.PutInClan();
  game.Start();
  game.Fail("getclaninfo", 500, 1000), game.Forgive("getclaninfo");
  Session::Now()->behind = true;
  // Start may already have called the endpoint, so only the calls from here on are counted.
  const int before = game.Calls("checkchallenges");
  game.Pass(300);
  EXPECT_LT(game.Calls("checkchallenges"), before + 10);
  game.MendLine();
  // Has to outlast the longest pause that the client has worked up to, or the mended line would
  // not have been tried yet.
  game.Pass(130);
  ExpectCaughtUp(game);
}

TEST(CatchUpFlow, WhatHappenedWhileTheChatWasDownIsFetched) {
  Game game;
  game.PutInClan();
  Account& ben = game.Person("Ben");
  const int card = game.Record().Decks[0].TroopCards[0];
  // Enough for the three cards and the 100 rune points that Ben gives below.
  ben.player->GetCardById(card, true)->Quantity = 5, ben.player->PlayerProgress.PermanentRunePoints = 100;
  const std::string request = AskForCards(game, game.Me(), card);
  game.Start();
  game.Forgive("ClanChat");
  const Clan& clan = *Session::Now()->playerClan;
  // Both messages are built from the client's clan before the servers run on. The reference is not
  // used after that, when catching up may have replaced the clan.
  const ClanMessage promotion = clan.GeneratePromotePlayerMessage(*ben.player, Mine().PublicProfileID),
                    gift = clan.GenerateSpendRunePointsMessage(ClanRune, 100);
  game.RunServers(45);
  // The donation changes the player while the promotion and the gift change the clan, so fetching
  // only one of the two would not be enough.
  game.Call(ben, "player/$/donatecards/" + request + "/3");
  game.realm.chat.Act(ben, promotion), game.realm.chat.Act(ben, gift);
  game.Pass(5);
  EXPECT_TRUE(Mine().IsRuneUnlocked(ClanRune));
  ExpectCaughtUp(game);
}

}  // namespace
