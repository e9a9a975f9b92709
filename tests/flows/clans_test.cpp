// Finding, founding and running a clan, and what its members do in the hall.
#include "app/client_settings.h"
#include "app/replays.h"
#include "app/sprite_manager.h"
#include "catalogue/cards.h"
#include "engine/draw/pictures.h"
#include "engine/ui/image.h"
#include "tests/flows/hall_game.h"
#include "ui/clans/find/clan_form.h"
#include "ui/clans/people/member_row.h"
#include "ui/kit/popup.h"
#include "ui/kit/words.h"
#include "webapi/clan_requests.h"

namespace {

TEST(ClanFlow, FindsAClanByNameOrFiltersAndJoins) {
  HallGame game(std::nullopt);
  game.Start();
  game.Fail("defaultclansearch"), game.Forgive("defaultclansearch");
  game.Taps({"Clan", "Try again"});
  // An empty result and a failed search have to look different, or the player would give up
  // instead of trying again.
  EXPECT_FALSE(game.Said("No clan found")) << "the search has failed";
  game.Me().language = "de", game.Tap("Hearth and Hammer");
  EXPECT_TRUE(game.Shows("Neue sind willkommen"));
  game.Back();
  // Tiers are stored from 0 and shown from 1, so the 4 here is read as "From tier 5" in the row.
  game.clan.MinimumTier = 4;
  game.Fill("Name of the clan", "test"), game.PressKey(Key::Enter);
  EXPECT_TRUE(game.Shows("Testers") && game.ShowsRow("[Emblem 1 1 1] Testers 2 of 50 [Cup] 0 From tier 5"));
  EXPECT_FALSE(game.Says("Hearth and Hammer")) << "it has another name";
  // The end of the first round prepares the second: the tier limit falls to 0 and the clan closes,
  // so the same tap is refused for the other reason.
  for (const char* why : {"Your tier is too low for this clan.", "This clan takes no new members."}) {
    game.Taps({"Testers", "Join"});
    EXPECT_TRUE(game.Shows(why));
    game.Back();
    game.clan.MinimumTier = 0, game.clan.Recruitment = ClanRecruitmentType::Closed;
  }
  game.clan.Recruitment = ClanRecruitmentType::Public;

  game.Tap("Filters");
  game.Tap("Sign Right", "Order");
  game.Tap("Search", "Foot");
  // Testers has 2 members and the filters ask for 10 to 40. Searching by name again, just below,
  // finds it because the filters are then out of use.
  EXPECT_TRUE(game.Shows("No clan found") && game.Shows("Open clans, Anywhere, 10 to 40 members"));
  game.Tap("Sign Find");
  EXPECT_TRUE(game.Shows("Testers")) << "the closed filters no longer apply";
  game.Tap("Filters");
  // Both lower limits go down to 0, so that from here on the entry setting and the upper limits
  // alone decide whether the clan is found.
  for (const char* filter : {"Members from", "Score from"}) game.Tap("Text", filter), game.Type("0"), game.Tap("OK");
  for (const auto entry : {ClanRecruitmentType::Closed, ClanRecruitmentType::Private}) {
    game.clan.Recruitment = entry;
    game.Tap("Search", "Foot");
    EXPECT_TRUE(game.Shows("No clan found")) << "only open ones are wanted";
    // The search has closed the filters, so they are opened again for the next round and for the
    // limits after it.
    game.Tap("Filters");
  }
  game.clan.Recruitment = ClanRecruitmentType::Public;
  game.clan.Score = 600;
  // Each limit is tried first below and then at or above the clan's value: 1 and 2 for its 2
  // members, 500 and 1000 for its score of 600. The upper limit itself is still included.
  const std::array<const char*, 3> limits[] = {{"Members up to", "1", "2"}, {"Score up to", "500", "1000"}};
  for (const auto& [limit, tooLow, enough] : limits) {
    game.Tap("Text", limit), game.Type(tooLow), game.Tap("OK"), game.Tap("Search", "Foot");
    EXPECT_TRUE(game.Shows("No clan found")) << limit << " " << tooLow;
    // The sufficient value stays entered before the next limit is tried, so any later failure
    // comes from the new limit alone. The filters are left open for the next round.
    game.Tap("Filters"), game.Tap("Text", limit), game.Type(enough), game.Tap("OK");
  }
  game.Tap("Search", "Foot");
  EXPECT_TRUE(game.ShowsRow("[Emblem 1 1 1] Testers 2 of 50 [Cup] 600 Open to all"));
  game.Tap("Testers");
  EXPECT_TRUE(game.Shows("Cleo"));
  game.Tap("Join");
  EXPECT_EQ(game.Record().ClanID, game.clan.id);
  EXPECT_TRUE(game.Shows("Wren has joined"));
}

TEST(ClanFlow, FoundsAClanChangesItAndLeaves) {
  HallGame game(std::nullopt);
  game.Start();
  // Without gold and without a name there are two reasons to refuse. The missing name has to come
  // first, as nobody should be asked for gems for a clan that cannot be founded.
  game.Record().PlayerProgress.Gold = 0, game.Sync();
  game.Taps({"Clan", "Create a clan", "Create clan"});
  EXPECT_TRUE(game.Shows("Your clan needs a name")) << "before it offers to pay in gems";
  // Exactly the price, so the gold must be 0 once the clan exists.
  game.Record().PlayerProgress.Gold = game.realm.state.meta.clanRuleset.creationGoldCost, game.Sync();
  game.Fill("Field", "Owls");
  const auto chooseShield = [&] {
    const Ref<ClanForm> form = game.Seen("Shield and words")->Find<ClanForm>();
    // The emblem is drawn at random, so it is drawn again while its colour and its sign have the
    // same value.
    do game.Taps({"Paint pot", "Surprise me", "Take this one"});
    while (form->emblem.colour == form->emblem.sign);
    // The picture shown in the form is returned, to be compared later with the one built from the
    // clan in the realm.
    return form->shield->picture;
  };
  PictureRef shield = chooseShield();
  game.Taps({"International", "Europe", "Create clan"});
  const std::string id = game.Record().ClanID;
  // The reference is good only as long as the clan exists. After leaving, the test goes by the id.
  const Clan& owls = game.realm.state.clans.at(id);
  EXPECT_EQ(kit::EmblemPicture(SpriteManager::ClanArt(&owls)), shield);
  EXPECT_EQ(owls.Name, "Owls");
  EXPECT_EQ(owls.Location, "EU");
  EXPECT_EQ(game.Record().PlayerProgress.Gold, 0);

  game.Taps({"Sign Info", "Change"});
  game.Fill("What you stand for", "We sleep by day");
  shield = chooseShield();
  // One step to the right for each setting: the entry goes from public to private, the days from 0
  // to 1.
  for (const char* setting : {"Entry", "Days away allowed"}) game.Tap("Sign Right", setting);
  game.Tap("Save");
  EXPECT_EQ(kit::EmblemPicture(SpriteManager::ClanArt(&owls)), shield);
  EXPECT_EQ(owls.Recruitment, ClanRecruitmentType::Private);
  // The form shows this tier as 1. Saving must write back the stored 0 and not the number on the
  // screen.
  EXPECT_EQ(owls.MinimumTier, 0) << "shown as 1";
  EXPECT_EQ(owls.InactiveDaysAutoKick, 1);
  EXPECT_EQ(owls.Location, "EU");
  EXPECT_TRUE(game.Shows("We sleep by day"));

  game.Tap("Leave");
  EXPECT_TRUE(game.Shows(Localised("ClanLeaveText")));
  game.Tap("Yes");
  // The founder was the only member, so the clan goes when she leaves.
  EXPECT_FALSE(game.realm.state.clans.contains(id));
  EXPECT_TRUE(game.Shows("Find a clan"));

  // The order is kept from one search to the next: one step right sorts from A to Z, a second
  // leaves that order and one step left returns to it. The y axis points up, so the greater y is
  // the higher row.
  for (const auto& [way, fromAToZ] : {std::pair{"Sign Right", true}, {"Sign Right", false}, {"Sign Left", true}}) {
    game.Tap("Filters"), game.Tap(way, "Order"), game.Tap("Search", "Foot");
    EXPECT_EQ(game.Reach("Hearth and Hammer").y > game.Reach("The Quiet Owls").y, fromAToZ) << way;
  }
  game.Taps({"Hearth and Hammer", "Join", "Need cards"});
  EXPECT_TRUE(game.Shows("You can ask again in")) << "whoever changes clans has to wait";
}

TEST(ClanFlow, TownsfolkComeToANewClan) {
  HallGame game(std::nullopt);
  game.Record().PlayerProgress.Gold = game.realm.state.meta.clanRuleset.creationGoldCost;
  game.Start();
  // Sends the request directly with nothing but a name, as the form has a test of its own.
  CreateClanWebRequest::Send({.name = "Owls"}, {});
  game.realm.clanLife.pace = 1;
  // An ASSERT, because the lookup that follows would throw for a player without a clan.
  ASSERT_TRUE(game.PassUntil([&] { return game.Record().ClanID != ""; }, 5));
  Clan& owls = game.realm.state.clans.at(game.Record().ClanID);
  EXPECT_TRUE(game.PassUntil([&] { return owls.MemberCount() == 2; }, 600));

  // In a private clan newcomers cannot simply walk in. They have to write a letter, and the player
  // must accept it before the third member arrives.
  owls.Recruitment = ClanRecruitmentType::Private;
  ASSERT_TRUE(game.PassUntil([&] { return game.LetterOf(game.Me(), InboxEntryType::JoinClanRequest); }, 600));
  game.Taps({"Sign Letter", "Inbox", "Accept"});
  EXPECT_TRUE(game.PassUntil([&] { return owls.MemberCount() == 3; }, 60));
}

TEST(ClanFlow, AppliesAndAcceptsTheInvitation) {
  HallGame game(std::nullopt);
  // Joining a private clan asks for confirmation and sends a request to its people instead of
  // making the player a member.
  game.clan.Recruitment = ClanRecruitmentType::Private;
  game.Start();
  game.Taps({"Clan", "Testers", "Join", "Yes"});
  EXPECT_TRUE(game.Shows("Request sent"));
  ASSERT_TRUE(game.LetterOf(game.ben, InboxEntryType::JoinClanRequest));
  game.Orders(game.ben, ClanMessageType::InvitePlayer, game.Me());
  // Set after the invitation was sent. Either condition would stop an ordinary applicant, as the
  // search test shows, but the invitation goes before both.
  game.clan.Recruitment = ClanRecruitmentType::Closed, game.clan.MinimumTier = 4;  // which no longer matters
  // Half a minute lets the client hear of the letter by its regular update, without a Sync.
  game.CloseAll(), game.Pass(31);
  game.Taps({"Sign Letter", "Inbox", "Accept"});
  EXPECT_EQ(game.Record().ClanID, game.clan.id);
  // A used invitation has to disappear from the inbox, or it could be accepted twice.
  EXPECT_FALSE(game.LetterOf(game.Me(), InboxEntryType::ClanInvite));
}

TEST(ClanFlow, AdmitsAnApplicant) {
  HallGame game(ClanRank::Moderator);
  game.clan.Recruitment = ClanRecruitmentType::Private;
  game.Start();
  Account& dora = game.AddPerson("Dora");
  game.Call(dora, "clans/joinclan/" + std::string(game.clan.id) + "/$");
  game.Taps({"Sign Letter", "Inbox", "Accept"});
  // Accepting does not make Dora a member yet. It sends her an invitation and takes her request
  // out of the player's inbox.
  EXPECT_TRUE(game.LetterOf(dora, InboxEntryType::ClanInvite));
  EXPECT_FALSE(game.LetterOf(game.Me(), InboxEntryType::JoinClanRequest));
  // The very call that was only an application before now lets her in, because she holds an
  // invitation.
  game.Call(dora, "clans/joinclan/" + std::string(game.clan.id) + "/$");
  EXPECT_EQ(dora.player->ClanID, game.clan.id);
}

TEST(ClanFlow, PromotesDemotesAndRemoves) {
  HallGame game(ClanRank::Leader);
  // The clan's score equals Cleo's points, as the others add nothing. It must drop to 0 when she
  // is removed and return to 40 when she joins again.
  game.clan.Score = game.cleo.player->PlayerProgress.VictoryPoints = 40;
  game.Start();
  game.Taps({"Clan", "Sign Info", "Cleo", "Promote"});
  EXPECT_EQ(game.RankOf(game.cleo), ClanRank::Veteran);
  game.Taps({"Cleo", "Demote"});
  EXPECT_EQ(game.RankOf(game.cleo), ClanRank::Member);
  game.Taps({"Cleo", "Remove", "Yes"});
  EXPECT_EQ(game.cleo.player->ClanID, "");
  EXPECT_FALSE(game.Says("Cleo"));
  EXPECT_EQ(game.clan.Score, 0);
  // Three steps lead from Member over Veteran and Moderator to Leader. The last one changes the
  // player's own rank as well, so it alone asks first.
  game.Taps({"Ben", "Promote", "Ben", "Promote", "Ben", "Promote"});
  EXPECT_TRUE(game.Shows("Make Ben the new leader?"));
  game.Tap("Yes");
  EXPECT_EQ(game.RankOf(game.ben), ClanRank::Leader);
  // There is one leader, so the former one steps down to Moderator.
  EXPECT_EQ(game.RankOf(game.Me()), ClanRank::Moderator);
  game.Call(game.cleo, "clans/joinclan/" + std::string(game.clan.id) + "/$");
  EXPECT_EQ(game.clan.Score, 40);
  // With Ben gone the clan needs a leader. It passes to the Moderator and not to Cleo, who came
  // back as a plain Member.
  game.Leaves(game.ben);
  EXPECT_EQ(game.RankOf(game.Me()), ClanRank::Leader) << "the next in rank";
  EXPECT_EQ(game.RankOf(game.cleo), ClanRank::Member);
}

TEST(ClanFlow, WritesLetters) {
  HallGame game(ClanRank::Moderator);
  game.Start();
  game.Taps({"Clan", "Sign Info", "Cleo", "Write a letter"});
  game.Type("Well played"), game.Tap("Send");
  EXPECT_TRUE(game.Shows("Message sent"));
  const PlayerInboxEntry* letter = game.LetterOf(game.cleo, InboxEntryType::ClanMessageDirect);
  ASSERT_TRUE(letter);
  // The heading is composed of the writer's rank and name, so the reader knows who speaks.
  EXPECT_EQ(letter->UserHeading, "Moderator Wren writes");
  EXPECT_EQ(letter->UserText, "Well played");
  EXPECT_FALSE(game.LetterOf(game.ben, InboxEntryType::ClanMessageDirect));
  game.Tap("Letter"), game.Type("Fill the chest");
  // Sending depends on a reply that is held back for 2 seconds. The popup is closed before it
  // comes, and the letter must go out all the same.
  game.Delay("getclaninfo", 2), game.Tap("Send");
  game.CloseAll(), game.Run(2);
  EXPECT_TRUE(game.LetterOf(game.ben, InboxEntryType::ClanMessage)) << "also if its popup closes first";
  // A letter to the whole clan reaches its writer too.
  game.Taps({"Sign Letter", "Inbox"});
  EXPECT_TRUE(game.Shows("Fill the chest") && game.Shows("Moderator Wren writes"));
}

TEST(ClanFlow, AsksForCardsAndGivesSome) {
  HallGame game(ClanRank::Member);
  const int card = game.CommonCards().at(0);
  // Huntress is owned so that her absence from the list of cards to ask for is due to the day and
  // not to the collection.
  game.Copies(game.Me(), card) = 5, game.Copies(game.cleo, card) = 0, game.Copies(game.Me(), CardId::Huntress) = 1;
  game.Start();
  game.SetLevel(4), game.Sync(), game.CloseAll();
  game.Asks(game.cleo, card);
  const int gold = game.Record().PlayerProgress.Gold;
  // The delay makes the time between tap and reply visible: the button has to be gone meanwhile
  // and come back afterwards.
  game.Delay("donatecards", 2);
  game.Taps({"Clan", "Give 1"});
  EXPECT_FALSE(game.Says("Give 1")) << "a gift is on its way";
  EXPECT_TRUE(game.Shows("Level 4 reached!")) << "a goal that the gift completes";
  EXPECT_TRUE(game.Shows("Give 1"));
  EXPECT_EQ(game.Copies(game.cleo, card), 1);
  EXPECT_GT(Mine().PlayerProgress.Gold, gold);
  // These texts float by and may have gone by now, so Said is used, which also knows what was
  // shown earlier.
  EXPECT_TRUE(game.Said("+5") && game.Said("+1")) << "gold and experience";

  // The name is passed as a plain pointer. It stays valid, since even a temporary lives to the end
  // of the full statement.
  game.Taps({"Need cards", SpriteManager::CardOf(card).name.c_str()});
  EXPECT_FALSE(game.Says("Heroic") || game.Says("Huntress")) << "not on this day of the week";
  game.Tap("Ask for 10 × " + SpriteManager::CardOf(card).name);
  // Cleo's request is still open, as 1 copy does not fill it, so the player's own makes two.
  ASSERT_EQ(game.realm.state.donationRequests.size(), 2u);
  EXPECT_TRUE(game.ShowsRow("[Swordsman] Wren asks for Swordsman just now 0/10"));
  game.Copies(game.ben, card) = 10;
  game.Call(game.ben, "player/$/donatecards/" + game.realm.state.donationRequests.begin()->first + "/10");
  EXPECT_TRUE(game.Shows("Thank you!"));
  game.Tap("Need cards");
  EXPECT_TRUE(game.Shows("You can ask again in"));
  // 5 at first, less the 1 given to Cleo, plus the 10 from Ben make 14.
  EXPECT_EQ(Mine().GetCardById(card)->Quantity, 14);
  game.Leaves(game.cleo);
  // A request ends when its owner leaves the clan. The player's own stays on the list.
  EXPECT_EQ(game.realm.state.donationRequests.size(), 1u) << "hers is over";
}

TEST(ClanFlow, OpensTheChestOnce) {
  HallGame game(ClanRank::Member);
  game.FillClanChest();
  game.Start();
  const int gold = game.Record().PlayerProgress.Gold;
  game.Taps({"Clan", "Chest banner"});
  EXPECT_TRUE(game.Shows("Cleo"));
  game.Tap("Picture");
  EXPECT_TRUE(game.Shows("Tier 9"));
  game.Back();
  game.Tap("Open now");
  // Leaves the hall and enters it again, so that the missing button is no mere leftover of the
  // popup's closing.
  game.CloseAll(), game.Tap("Clan");
  EXPECT_GT(Mine().PlayerProgress.Gold, gold);
  EXPECT_FALSE(game.Says("Open now"));
  game.Tap("Chest banner");
  // After the chest is opened, further towers count towards the next one, and the popup has to say
  // so.
  EXPECT_TRUE(game.Shows("Towers you topple count from the next chest on"));
}

TEST(ClanFlow, TheFeedShowsWhatHappened) {
  HallGame game(ClanRank::Member, {.screen = {1280, 720}});  // where the clan's header and chest stand beside it
  const int card = game.CommonCards().at(0);
  game.Asks(game.cleo, card), game.Copies(game.ben, card) = 3;
  // Ben gives all 3 of his copies, which later shows as 3/10 in Cleo's row. Hers is the only
  // request, so it is the first in the list.
  game.Call(game.ben, "player/$/donatecards/" + game.realm.state.donationRequests.begin()->first + "/3");
  game.Orders(game.ben, ClanMessageType::PromotePlayer, game.cleo);
  game.Says(game.Me(), "You're welcome"), game.Says(game.cleo, "Thanks!");
  // The newest message at this point is Cleo's "Thanks!". Dating it 125 minutes back makes its row
  // say "2h 5m".
  game.realm.chat.rooms[game.clan.id].history.back().Date = DateTime::UtcNow() - TimeSpan::Minutes(125);
  Account& dora = game.AddPerson("Dora");
  game.Call(dora, "clans/joinclan/" + std::string(game.clan.id) + "/$");
  game.Orders(game.ben, ClanMessageType::DemotePlayer, game.cleo);
  game.Orders(game.ben, ClanMessageType::KickPlayer, dora);
  // The game starts only after all of this has happened, so the feed has to be built from the
  // history and not from live events.
  game.Start();
  // With 6 of the daily 200 gold earned, the request's page must show 194 left.
  game.Record().Stats.DonationGoldEarnedToday = 6, game.Sync();
  game.Tap("Clan");
  const std::string name = SpriteManager::CardOf(card).name;
  for (const std::string& row : {std::string("You just now You're welcome"), std::string("[Swords] Cleo 2h 5m Thanks!"),
                                 "[Swordsman] Cleo asks for " + name + " just now 3/10 You have 0/2 Give 1"})
    EXPECT_TRUE(game.ShowsRow(row));
  for (const char* notice : {"Ben has promoted Cleo to Veteran.", "Ben has demoted Cleo to Member.",
                             "Dora has joined. Say hello!", "Ben has removed Dora."})
    EXPECT_TRUE(game.Shows(notice));
  // The rectangle is held by reference and moves with the list, while end keeps a copy of where it
  // stood before the wheel was turned.
  const Rect& talk = game.Seen("Feed")->FindBelow<kit::RowList>()->rect;
  const float end = talk.position.y;
  game.Move({300, 300}), game.client.engine.interface.pointer.Wheel(1), game.Run(0.1);
  EXPECT_LT(talk.position.y, end) << "the mouse wheel also works beside it";
  game.Tap("Cleo asks for " + name);
  EXPECT_TRUE(game.Shows("Gold left to earn today: 194 of 200"));
}

// No two numbers are the same, so that each can only stand for itself.
TEST(ClanFlow, ItsPagesShowWhatIsTrue) {
  HallGame game(ClanRank::Moderator);
  Clan& clan = game.clan;
  game.RankOf(game.cleo) = ClanRank::Veteran;
  clan.Score = 1'000'000, clan.MinimumTier = 3, clan.InactiveDaysAutoKick = 1;
  clan.Recruitment = ClanRecruitmentType::Private, clan.Description = "We knit", clan.ClanTag = "KNIT";
  const DateTime now = DateTime::UtcNow();
  clan.CreationDate = game.Record().ClanJoinDate = game.ben.player->ClanJoinDate = now - TimeSpan::Days(30);
  clan.ClanChestProgress = {{game.cleo.player->PublicProfileID, 55}, {game.Record().PublicProfileID, 16}};
  // The tens tell the figure and the last digit the person: 1 is the player, 2 is Ben and 3 is
  // Cleo. Thus 43 can only be Cleo's wins and 112 only Ben's points.
  int number = 0;
  for (Account* member : {&game.Me(), &game.ben, &game.cleo}) {
    ++number;
    PlayerProgress& progress = member->player->PlayerProgress;
    progress.VictoryPoints = 110 + number, progress.PrestigePoints = 200 + number;
    progress.BestSeasonRank = 80 + number, progress.LastSeasonRank = 90 + number;
    PlayerStats& stats = member->player->Stats;
    // The weekly reset lies ahead, so the weekly figures set here still count as those of this
    // week.
    stats.NextWeeklyStatReset = now + TimeSpan::Days(3);
    stats.WeeklyDonated = 20 + number, stats.TotalDonated = 30 + number, stats.WeeklyWins = 60 + number;
    stats.Wins = 40 + number, stats.Losses = 50 + number, stats.HighestVictoryPoints = 770 + number;
  }
  // Levels are stored from 0 as well, so this 6 appears as "Level 7" on the card's page.
  game.cleo.player->GetCardById(CardId::Swordsman, true)->Level = 6;
  game.ben.lastCall = -1000;  // he is away
  // Both logged in equally long ago, yet only Ben may be shown as last seen 5h ago. Cleo is still
  // calling in, which outweighs the old login.
  game.ben.player->Stats.LastLogin = game.cleo.player->Stats.LastLogin = now - TimeSpan::Minutes(310);
  // The place remembered from an earlier visit. The clan's score now puts it first, and the header
  // shows the climb as "#1 +20".
  game.client.engine.Use<ClientSettings>().Store().Set("ClanHubRank", 20);
  game.Start();
  const auto shows = [&](std::initializer_list<const char*> rows) {
    for (const char* row : rows) EXPECT_TRUE(game.ShowsRow(row));
  };
  game.Tap("Clan");
  // The chest holds 55 + 16 = 71 shields. Of these, 40 went into what is already reached, which
  // leaves 31 of the 35 for the next level.
  shows({"[Clan chest] Level 2/9 31/35 Ends in 4d 0h"});
  // The ring must agree with the text, at 31/35 or about 0.886. Pictures that are not filled
  // radially pass unchecked.
  for (const Ref<Image>& part : game.Seen("Chest")->FindAllBelow<Image>())
    EXPECT_TRUE(part->fillKind != Image::Fill::Radial || std::abs(part->fill - 31 / 35.0f) < 0.01f) << part->fill;
  EXPECT_TRUE(game.ShowsRow("[Cup] " + kit::Grouped(clan.Score) + " #1 +20"));
  // An empty leaderboard takes the clan off the board. Without a place there can be no climb, so
  // the "+20" must go when the hall is opened again.
  game.Reply("leaderboards", "[]"), game.Tap("Battle"), game.Tap("Clan");
  EXPECT_FALSE(game.Says("+20")) << "it is not on the board";
  EXPECT_TRUE(game.Shows("2 of 3 are here"));
  game.Tap("Chest banner");
  EXPECT_TRUE(game.Shows("71 shields in all") && game.Shows("31/35"));
  EXPECT_TRUE(game.Shows("Every tower you topple adds a shield"));
  // Ordered by shields: 55, 16 and 0. The player's own row shows the 16 set above.
  shows({"1 [Swords] Cleo Veteran · Level 3 [Tower shield] 55", "2 [Banner] Wren Moderator · Level 3 [Tower shield] 16",
         "3 [Crown] Ben Leader · Level 3 [Tower shield] 0"});
  game.Back(), game.Tap("Sign Info");
  EXPECT_TRUE(game.Shows("International · members may be away for 1 day") && game.Shows("We knit"));
  EXPECT_TRUE(game.Shows("Tag KNIT"));
  // The people's page orders by points instead, so Ben with 112 stands right behind Cleo with 113.
  // The tier limit of 3 reads "From tier 4".
  shows({"Entry On request", "Members 3 of 50", "Here now 2", "From tier 4",
         "1 [Swords] Cleo Veteran · Level 3 [Cup] 113 [Cards] 23",
         "2 [Crown] Ben Leader · Level 3 [Cup] 112 [Cards] 22"});
  // The dot has no text, so its colour is read from the picture. The cast relies on the status
  // picture being a Plate with at least one piece, and more green than red stands for online.
  for (const Ref<MemberRow>& row : kit::TopPopup(game.client.engine)->object.FindAllBelow<MemberRow>()) {
    const Color dot = static_cast<const Plate&>(*row->status->picture).pieces.at(0).top;
    EXPECT_EQ(dot.g > dot.r, row->member.DisplayName != "Ben") << "green: online";
  }
  game.Tap("Ben");
  EXPECT_TRUE(game.Shows("Last seen 5h ago"));
  game.Back(), game.Tap("Cleo");
  EXPECT_TRUE(game.Shows("Here now"));
  // Cleo's figures all end in 3. Any other last digit would mean that the page mixes up two
  // members.
  shows({"[Swords] Wins 43", "[Tower shield] Losses 53", "[Swords] Wins 63", "[Cards] Cards given 23",
         "[Sign Letter] Cards given 33", "[Cup] Most points 773", "[Crown] Best place 83", "[Cup] Last season 93",
         "[Crown of laurels] Prestige 203"});
  game.Tap("Swordsman");
  EXPECT_TRUE(game.Shows("Level 7")) << "hers";
}

TEST(ClanFlow, ReplaysABattleFromTheFeedAndFromTheProfile) {
  HallGame game(ClanRank::Member);
  game.Start();
  game.Tap("Battle"), game.EndBattle(Ending::Victory), game.CloseAll();
  const battle::BattleHeader header = game.realm.state.battleLogs.back().header;
  // The comparison serves as an index: if the first player is Wren it is true and picks player 1,
  // otherwise it picks player 0.
  const std::string opponent = header.players[header.players[0].DisplayName == "Wren"].DisplayName;
  // Cleo shares the battle in the clan's chat, so the player meets it as a row of the feed.
  game.realm.chat.Act(game.cleo, Replays::ForClan(header.matchGUID, {header.players[0], header.players[1]}, "Look"));
  game.Taps({"Clan", "Cleo: Look"});
  EXPECT_TRUE(game.Shows(opponent));
  EXPECT_TRUE(game.Shows("3 - 0") && game.ShowsRow("[Emblem 1 1 1] Wren Testers [Cup] +30"));
  // The same battle is reached a second time over the player's profile, and it is this way that
  // starts the replay.
  game.Taps({"Wren", ("vs " + opponent).c_str()});
  // Both must hold: the replay has been marked as watched and the session is in a battle.
  EXPECT_TRUE(game.WaitFor([&] { return Replays::Watched(header.matchGUID) && Session::Now()->isInABattle(); }));
  EXPECT_TRUE(game.Shows("Replay: Wren", 15));
}

// Each gift makes the client fetch the clan, which takes several milliseconds.
TEST(ClanFlow, TownsfolkPayForRunesOneAfterAnother) {
  Game game;
  game.Start();
  // Joins the first clan of the ordinary game world, as this test needs its townsfolk and not the
  // small cast of the hall tests.
  game.Call(game.Me(), "clans/joinclan/" + game.realm.state.clans.begin()->first + "/$");
  // A new day begins, and the townsfolk's gifts become due.
  game.Sync(), game.PassMidnight();
  const int before = game.Calls("getclaninfo");
  for (int i = 0; i < 4; ++i) {
    const int calls = game.Calls("getclaninfo");
    game.Run(5);
    // At most one fetch in any stretch of 5 seconds shows that the gifts are spread out.
    EXPECT_LE(game.Calls("getclaninfo"), calls + 1);
  }
  // At least two fetches over the 20 seconds. Without this, the limit above would also hold if
  // nobody paid at all.
  EXPECT_GT(game.Calls("getclaninfo"), before + 1);
}

}  // namespace
