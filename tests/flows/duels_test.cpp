// Duels between members of a clan.
#include "app/battles.h"
#include "app/replays.h"
#include "battle/coordinators/battle_relay_game_coordinator.h"
#include "catalogue/runes.h"
#include "replies/battle_payloads.h"
#include "replies/clan_payloads.h"
#include "tests/flows/game.h"
#include "ui/kit/buttons.h"

namespace {

// Wren's clan, points and runes are set on the servers before the client starts, and the player is
// left in the clan's hall with the chat ready. Ben has no client: the test acts for him by web
// calls and chat, and token carries the duel's id from his offer or answer to BenEnters.
struct DuelGame : Game {
  explicit DuelGame(bool hasRunes = false) {
    PutInClan();
    PlayerProgress& progress = Record().PlayerProgress;
    // Tiers count from 0, so this 4 is what a row later shows as Tier 5.
    progress.Tier = progress.HighestTier = 4, progress.VictoryPoints = 345;
    if (hasRunes) SetLevel(realm.state.meta.RuneUnlockLevel + 1);
    Start();
    Tap("Clan");
    WaitFor([] { return Session::Now()->readyForNewMessages; });
  }
  Account& Ben() { return Person("Ben"); }
  auto& Offers() { return realm.chat.rooms[Ben().player->ClanID].offers; }

  // Only for players without runes; with them the rune page comes first and the offer goes out at
  // its Battle button. The wait is for any offer, so one from Ben already meets it.
  void Offer() {
    Tap("Duel", "Buttons"), Tap(Localised("OfferDuel"));
    WaitFor([this] { return !Offers().empty(); });
  }
  void BenOffers(const std::string& words = "") {
    token = Read<BattleTokenPayload>(std::string_view(Call(Ben(), "player/$/createfriendlybattle").body))->battleToken;
    ClanMessage offer{.messageType = ClanMessageType::JoinFriendlyBattle};
    offer.MessageHeader = "create", offer.chatGUID = token;
    offer.MessageText = WriteJson(FriendlyBattleMessagePayload{.ChallengeText = words});
    realm.chat.Act(Ben(), offer);
  }
  // Needs an open offer and answers the first one, on a copy in which only the header changes.
  void BenAccepts() {
    ClanMessage answer = Offers().begin()->second;
    token = answer.chatGUID, answer.MessageHeader = "join";
    realm.chat.Act(Ben(), answer);
  }
  // Without a client he can reach the relay only as a bot.
  void BenEnters(bool reachesRelay) {
    Run(1);
    // Person passes over bots, so Ben is looked up before the flag is set, and the flag is cleared
    // right after the call or the next Ben() would throw.
    Account& ben = Ben();
    ben.bot = reachesRelay;
    Call(ben, "player/$/joinfriendlybattle/0", {{"token", token}});
    ben.bot = false;
  }
  std::string token;
};

TEST(DuelFlow, IsFoughtWhoeverOffersIt) {
  DuelGame game(true);
  game.Record().Season.Runes = {RuneStat{.RuneId = RuneId::LongReign}}, game.Sync();
  for (const bool offers : {true, false}) {
    offers ? (game.Tap("Duel", "Buttons"), game.Tap(Localised("OfferDuel"))) : (game.BenOffers(), game.Tap("Accept"));
    game.CloseRuneNews();
    for (const char* thing : {"Long Reign", "Take into battle", "Battle"}) game.Tap(thing);
    if (offers) game.BenAccepts();
    game.BenEnters(true);
    game.WaitForBattle();
    const auto& players = BattleRelayGameCoordinator::Now()->Context()->playerProfiles;
    // Picks Wren on whichever side: if player 0 is Ben the comparison gives index 1, otherwise 0.
    EXPECT_EQ(players[players[0].DisplayName == "Ben"].ActiveDeck.RuneId, RuneId::LongReign);
    game.EndBattle(offers ? Ending::Victory : Ending::Defeat);
    EXPECT_TRUE(game.Says(offers ? "Victory" : "Defeat") && game.Says("Ben")) << game.Screen();
    game.Tap("Continue");
    EXPECT_TRUE(game.Shows(Localised("CheckoutThisReplay")));
    EXPECT_EQ(game.realm.state.battleLogs.back().header.matchBracket, "friendly");
    // CloseAll ends on the battle page, so the next round has to go back to the hall.
    game.CloseAll(), game.Tap("Clan");
  }
  EXPECT_EQ(game.Record().PlayerProgress.VictoryPoints, 345);
}

TEST(DuelFlow, AnOfferLeavesTheRestOfTheHallOpenAndCanBeTakenBack) {
  DuelGame game;
  const std::string words = "Who dares? I have three new titans, and I will bring down both of your towers twice.";
  game.realm.chat.Act(game.Ben(), Replays::ForClan("some battle", {}, words));
  game.BenOffers(words);
  EXPECT_TRUE(game.Shows("Ben: " + words) && game.Shows(words)) << "they are never cut";
  const auto looks = [&](const char* button) { return game.Seen(button)->Find<kit::PushButton>()->press; };
  EXPECT_EQ(looks("Watch"), kit::Press::Offer);
  game.Offer();
  EXPECT_TRUE(game.Shows(Localised("WaitsForDuel")));
  EXPECT_TRUE(game.ShowsRow("[Swords] [Tier 5] Wren wants a duel Who dares to fight me? [Cup] 345 · Member just now"));
  for (const char* greyed : {"Watch", "Accept"}) EXPECT_EQ(looks(greyed), kit::Press::Quiet) << greyed;
  game.Tap("Chat"), game.Type("Anybody there?"), game.PressKey(Key::Enter);
  EXPECT_TRUE(game.Shows("Anybody there?") && game.CanTap("Need cards"));
  game.Tap("Cancel");
  EXPECT_EQ(game.Offers().size(), 1u) << "only Ben's is left";
  EXPECT_TRUE(game.CanTap("Duel", "Buttons"));
}

TEST(DuelFlow, EndsIfTheOtherPlayerNeverArrives) {
  DuelGame game;
  game.Call(game.AddPerson("Stranger"), "player/$/createfriendlybattle");
  // First Ben joins over the web but does not reach the relay, then he only answers in the chat;
  // the wait must end the same way for both.
  for (const bool enters : {true, false}) {
    game.Offer(), game.BenAccepts();
    if (enters) game.BenEnters(false);
    ASSERT_TRUE(game.Shows(Localised("DuelPartnerAwaited")));
    EXPECT_TRUE(game.PassUntil([&] { return game.Says(Localised("DuelPartnerMissing")); }, 45)) << game.Screen();
    game.CloseAll(), game.Tap("Clan");
    for (const auto& [guid, match] : game.realm.state.matches)
      EXPECT_EQ(std::ranges::count(match.players, &game.Me()), 0);
  }
}

TEST(DuelFlow, TheWayToOneEndsWithTheMembership) {
  for (const int steps : {1, 2, 3, 4}) {  // the sheet, the rune page, the sheet of a rune, the wait
    DuelGame game(true);
    // Being kicked breaks the chat's connection, and the logged error would otherwise fail the
    // test in the destructor of Game.
    game.Forgive("ClanChat connection failed");
    game.Tap("Duel");
    // Steps 3 and 4 both pass through the rune page and then part; only 4 sends the offer.
    if (steps > 1) game.Tap(Localised("OfferDuel")), game.CloseRuneNews();
    if (steps == 3) game.Tap("Long Reign");
    if (steps == 4) game.Tap("Battle");
    EXPECT_EQ(game.Offers().size(), size_t(steps == 4));
    ClanMessage kick{.messageType = ClanMessageType::KickPlayer};
    kick.affectedPlayerId = game.Record().PublicProfileID;
    game.realm.chat.Act(game.Ben(), kick);
    // Nothing is tapped here: the open sheets and the wait have to close by themselves.
    EXPECT_TRUE(game.WaitFor([&] { return game.MenuIsFree(); })) << steps << game.Screen();
    EXPECT_TRUE(game.Offers().empty());
  }
}

}  // namespace
