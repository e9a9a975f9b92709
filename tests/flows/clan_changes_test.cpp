// The clan changes while its screens are open.
#include "app/sprite_manager.h"
#include "tests/flows/hall_game.h"

namespace {

// The button is pressed while the letter could still be sent, and released after the clan has
// changed. What counts is the state at the release.
TEST(ClanChangeFlow, ALetterThatCannotArriveIsNotCalledSent) {
  const struct {
    const char* why;
    std::function<void(HallGame&)> happens;
  } cases[] = {
      {"You are no longer in your clan.",
       [](HallGame& game) { game.Orders(game.ben, ClanMessageType::KickPlayer, game.Me()); }},
      {"Your rank in the clan does not allow", [](HallGame& game) { game.RankOf(game.Me()) = ClanRank::Veteran; }},
      {"This player is no longer in your clan.", [](HallGame& game) { game.Leaves(game.cleo); }}};
  for (const auto& c : cases) {
    HallGame game(ClanRank::Moderator);
    game.Start();
    game.Taps({"Clan", "Sign Info", "Cleo", "Write a letter"}), game.Type("Hello");
    // Hold presses without letting go. The change and half a second pass before LetGo completes
    // the tap.
    game.Hold("Send", "");
    c.happens(game), game.Run(0.5);
    game.LetGo();
    EXPECT_TRUE(game.Shows(c.why));
    // Besides the false success message, the Send button must be gone too, so the letter cannot be
    // tried again in vain.
    EXPECT_FALSE(game.Said("Message sent") || game.CanTap("Send")) << c.why;
  }
}

TEST(ClanChangeFlow, OnlyAnInvitationThatArrivesIsAnnounced) {
  HallGame game(ClanRank::Veteran);
  // Cleo leaves before the start, so the notice with its Invite button is in the feed from the
  // beginning.
  game.Leaves(game.cleo);
  game.Start();
  game.Taps({"Clan", "Cleo has left the clan."});
  game.RankOf(game.Me()) = ClanRank::Member;  // the client has not heard of it
  game.Tap("Invite");
  EXPECT_TRUE(game.Shows("Your rank in the clan does not allow that."));
  EXPECT_FALSE(game.Said("has been invited"));

  game.Back(), game.Back();
  // This promotion goes through Ben's order, unlike the rank written directly above, so the client
  // learns of it and the same button now works.
  game.Orders(game.ben, ClanMessageType::PromotePlayer, game.Me());
  game.Taps({"Cleo has left the clan.", "Invite"});
  EXPECT_TRUE(game.Shows("Cleo has been invited."));
  const PlayerInboxEntry* invitation = game.LetterOf(game.cleo, InboxEntryType::ClanInvite);
  ASSERT_TRUE(invitation);

  // She declines, and can be invited again.
  game.Call(game.cleo, "player/$/removeinboxmessage/" + std::string(invitation->id));
  // The client is not told at once that the invitation is gone. It may take until its next regular
  // update, hence up to 35 seconds.
  EXPECT_TRUE(game.PassUntil([&] { return game.CanTap("Invite"); }, 35));
}

// To the client, Cleo is a Veteran, and promoting her makes a Moderator. In the realm she already
// is one, so carrying out the same order would hand over the clan without a question.
TEST(ClanChangeFlow, TheClanIsNeverHandedOverWithoutTheWarning) {
  HallGame game(ClanRank::Leader);
  game.RankOf(game.cleo) = ClanRank::Veteran;
  game.Start();
  game.Taps({"Clan", "Sign Info", "Cleo"});
  game.RankOf(game.cleo) = ClanRank::Moderator;  // the client has not heard of it
  game.Tap("Promote");
  EXPECT_TRUE(game.Shows("In your clan: Moderator"));
  // The sheet now shows her true rank, so this second tap means the leadership, and the question
  // has to come.
  game.Tap("Promote");
  EXPECT_TRUE(game.Shows("Make Cleo the new leader?"));
  // She leaves while the question is open. Both it and the button behind it must go, as there is
  // nobody left to promote.
  game.Leaves(game.cleo), game.Run(1);
  EXPECT_FALSE(game.CanTap("Yes") || game.CanTap("Promote"));
  EXPECT_EQ(game.RankOf(game.Me()), ClanRank::Leader);
}

TEST(ClanChangeFlow, AHeldButtonGivesOnlyToTheRequestThatWasPressed) {
  // Either Ben's request moves away and shifts the pressed one, or the pressed one itself moves.
  for (const bool pressedOneGoes : {false, true}) {
    HallGame game(ClanRank::Member);
    Account& dora = game.AddPerson("Dora");
    game.Call(dora, "clans/joinclan/" + std::string(game.clan.id) + "/$");
    const int card = game.CommonCards().at(0);
    game.Copies(game.Me(), card) = 3;
    // Cleo asks second of three, so the row under the finger has neighbours on both sides,
    // whichever request moves to the end.
    for (Account* member : {&game.ben, &game.cleo, &dora}) game.Copies(*member, card) = 0, game.Asks(*member, card);
    game.Start();
    game.Tap("Clan");
    game.Hold("Give 1", "Cleo asks for " + SpriteManager::CardOf(card).name);
    Account& asksAgain = pressedOneGoes ? game.cleo : game.ben;  // which moves the request to the end
    // Clearing the waiting time lets the member ask again at once.
    asksAgain.player->NextDonationRequestTime = {}, game.Asks(asksAgain, card);
    game.Run(3), game.LetGo();
    // A held button goes on giving, so Cleo gets all 3 copies if her request stays. If it is
    // replaced, the hold ends with nothing given, and in neither case may a neighbour receive any.
    EXPECT_EQ(game.Copies(game.cleo, card), pressedOneGoes ? 0 : 3);
    EXPECT_EQ(game.Copies(game.ben, card) + game.Copies(dora, card), 0);
  }
}

TEST(ClanChangeFlow, OlderMessagesLoadAgainAfterAReconnection) {
  HallGame game(ClanRank::Member);
  // Words 0 to 69 are written and 30 come at a time, so the first load holds 40 to 69. Word 39 can
  // appear only if an older portion is fetched.
  for (int i = 0; i < 70; ++i) game.Says(game.ben, "Word " + std::to_string(i));
  game.Start();
  game.Tap("Clan");
  for (int connection = 0; connection < 2; ++connection) {
    for (int i = 0; i < 12 && !game.Says("Word 39"); ++i) game.Drag({360, 900}, {360, 400}), game.Run(0.5);
    EXPECT_TRUE(game.Says("Word 39")) << "30 come at a time; connection " << connection;
    // The interruption is long enough to need a new connection. The second round then has to fetch
    // the older words again.
    game.Suspend(45), game.Run(5);
  }
}

TEST(ClanChangeFlow, RefusalsSayWhy) {
  const struct {
    const char* why;
    // No rank means that the player is in no clan, as needed for the two cases about joining.
    std::optional<ClanRank> rank;
    std::vector<const char*> taps;  // it happens just before the last one
    std::function<void(HallGame&)> happens;
  } cases[] = {{"You are no longer in your clan.",
                ClanRank::Member,
                {"Clan", "Give 1"},
                [](HallGame& game) { game.Record().ClanID = {}; }},
               {"This request is over.",
                ClanRank::Member,
                {"Clan", "Give 1"},
                [](HallGame& game) { game.realm.state.donationRequests.begin()->second.TotalAllowed = 0; }},
               {"You have earned all your gold for gifts today.",
                ClanRank::Member,
                {"Clan", "Give 1"},
                [](HallGame& game) { game.Record().Stats.DonationGoldEarnedToday = 1'000'000, game.Sync(); }},
               {"to spare.",
                ClanRank::Member,
                {"Clan", "Give 1"},
                [](HallGame& game) { game.Copies(game.Me(), game.CommonCards().at(0)) = 0, game.Sync(); }},
               {"There is no clan chest for you",
                ClanRank::Member,
                {"Clan", "Open now"},
                [](HallGame& game) { game.clan.ClanChestProgress.clear(); }},
               {"This clan no longer exists.",
                std::nullopt,
                {"Clan", "Testers"},
                [](HallGame& game) { game.Leaves(game.cleo), game.Leaves(game.ben); }},
               {"This clan no longer exists.", std::nullopt, {"Clan", "Testers", "Join"}, [](HallGame& game) {
                  // When both members have left, the clan is empty and ceases to exist. Here its
                  // page is already open, while in the case above it is just a row in the list.
                  game.Leaves(game.cleo), game.Leaves(game.ben);
                }}};
  for (const auto& c : cases) {
    HallGame game(c.rank);
    const int card = game.CommonCards().at(0);
    // Sets up what the taps of any case need: copies to give, a request to answer and a full
    // chest.
    game.Copies(game.Me(), card) = 3, game.Asks(game.cleo, card), game.FillClanChest();
    game.Start();
    for (size_t i = 0; i + 1 < c.taps.size(); ++i) game.Tap(c.taps[i]);
    c.happens(game);
    // Counted after the change, as one case takes the copies away. A refused gift must then leave
    // the number as it is.
    const int copies = game.Copies(game.Me(), card);
    game.Tap(c.taps.back());
    EXPECT_TRUE(game.Shows(c.why));
    // A refusal is an answer from the server and must not be passed off as a lost connection.
    EXPECT_FALSE(game.Said("Cannot reach")) << c.why;
    EXPECT_EQ(game.Copies(game.Me(), card), copies);
  }
}

}  // namespace
