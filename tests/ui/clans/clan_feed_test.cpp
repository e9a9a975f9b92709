// How the clan's hall selects and shows messages.
#include "ui/clans/hall/clan_feed.h"

#include "catalogue/cards.h"
#include "core/format.h"
#include "core/texts.h"
#include "shared_data/player/player.h"
#include "tests/app/offline_client.h"
#include "ui/clans/find/choices.h"
#include "ui/clans/find/clan_filters.h"

namespace {

using Type = ClanMessageType;
using Kind = FeedEntry::Kind;

// Leading zeros make the ids sort as text just as they do as numbers. Message 1 is "0008999999",
// and message -1, which is older, is "0009000001".
std::string Id(int number) { return Format("{0:D10}", 9'000'000 - number); }  // newer messages have lower ids

// A message from "bo" with the current date; tests overwrite the type, the sender and whatever
// else they need. With earlier set it counts as history that is loaded afterwards.
ClanMessage Said(int number, const std::string& text, bool earlier = false) {
  return {.id = Id(number),
          .InitiatingPlayer = std::string("bo"),
          .Date = DateTime::UtcNow(),
          .MessageText = text,
          .PlayerName = std::string("Bo"),
          .isHistoricalMessage = earlier};
}

// A client with a feed that fills its window. The session is marked as ready before the feed is
// built, so messages are shown from the start.
struct Hall : OfflineClient {
  Hall() {
    Session().readyForNewMessages = true;
    feed = Root().Make([](Site at) { return BuildClanFeed(at, {.fill = true}); });
    Run(0.1);
  }
  void Hear(const ClanMessage& message) { Session().ReceiveClanMessage(message); }
  // Announces a change by hand and leaves half a second for layout and scrolling.
  void Look() { Session().changed.Raise(), Run(0.5); }
  // How far the view is from the newest message. A list 1000 high in a window of 400 has 600 to
  // scroll: at position 600 this is 0, at 550 it is 50.
  float FromEnd() const {
    return feed->list->rect.Height() - feed->window->rect.Height() - feed->list->rect.position.y;
  }
  Ref<ClanFeed> feed;
};

TEST(ClanFeed, SelectsWhatToShow) {
  const auto request = [](int number, const char* who, int given, int allowed) {
    ClanMessage message = Said(number, "");
    message.messageType = Type::DonationRequest, message.InitiatingPlayer = std::string(who);
    message.CardRequest = CardId::Swordsman, message.TotalDonated = given, message.TotalAllowed = allowed;
    return message;
  };
  const auto replay = [](int number, const char* match) {
    ClanMessage message = Said(number, "");
    message.messageType = Type::ShareReplay, message.ReplayID = std::string(match);
    return message;
  };
  // Messages run from the oldest to the newest, and so do the ids expected. Of repeated requests
  // the last one stays, but of repeated replays the first.
  const struct {
    const char* what;
    std::vector<ClanMessage> talk;
    std::vector<std::string> shown;
  } cases[] = {
      {"a member's latest request only",
       {request(1, "a", 1, 5), request(2, "b", 0, 5), request(3, "a", 0, 5)},
       {Id(2), Id(3)}},
      {"the latest three completed requests",
       {request(1, "a", 2, 0), request(2, "b", 2, 0), request(3, "c", 2, 0), request(4, "d", 2, 0)},
       {Id(2), Id(3), Id(4)}},
      {"no request that was fulfilled before", {request(1, "a", 5, 5)}, {}},
      {"each battle once", {replay(1, "m"), replay(2, "m"), replay(3, "n")}, {Id(1), Id(3)}},
  };
  for (const auto& c : cases) {
    // A feed remembers what it has shown, so every case needs a new one.
    Feed feed;
    const std::deque<ClanMessage> talk(c.talk.begin(), c.talk.end());
    feed.Fill(talk, {}, "me");
    std::vector<std::string> shown;
    for (const FeedEntry& entry : feed.entries) shown.push_back(entry.id);
    EXPECT_EQ(shown, c.shown) << c.what;
  }
  Feed feed;  // a request that is fulfilled while the player watches stays
  std::deque<ClanMessage> talk{request(1, "a", 4, 5)};
  feed.Fill(talk, {}, "me");
  // The same feed saw this request at 4 of 5, so it stays at 5 of 5. The new feed in the table,
  // which first meets it at 5 of 5, leaves it out.
  talk[0].TotalDonated = 5;
  feed.Fill(talk, {}, "me");
  EXPECT_EQ(feed.entries.size(), 1u);

  talk = {request(1, "a", 1, 5), request(2, "a", 2, 0)};  // the one before a hidden one is shown
  // Without this, request 2 would replace request 1 as the member's latest.
  feed.PutAway(Id(2));
  feed.Fill(talk, {}, "me");
  EXPECT_EQ(feed.entries.at(0).id, Id(1));
}

TEST(ClanFeed, KeepsItsPositionAmongThousands) {
  Hall hall;
  for (int i = 0; i < 5000; ++i) hall.Hear(Said(i, "word " + std::to_string(i)));
  hall.Look();
  EXPECT_EQ(hall.feed->list->Count(), 5000);
  // Only the rows near the window are made, not one for each of the 5000 messages.
  EXPECT_LT(hall.feed->list->RowsMade(), 60u);
  EXPECT_NEAR(hall.FromEnd(), 0, 1) << "the newest message is at the bottom";

  // Goes to the oldest messages, where earlier ones are put in above what is being read.
  hall.feed->window->SetPosition({0, 1});
  hall.Run(0.1);
  // Fifty rows added above must move the list by exactly their height, which is where row 50 now
  // begins.
  const float before = hall.feed->list->rect.position.y;
  for (int i = 1; i <= 50; ++i) hall.Hear(Said(-i, "earlier", true));
  hall.Look();
  EXPECT_NEAR(hall.feed->list->rect.position.y - before, hall.feed->list->TopOf(50), 1)
      << "what the player reads stays in place";
  // Older rows come in above, so the distance to the end is what has to stay the same, whether or
  // not they have been laid out yet.
  const float fromEnd = hall.FromEnd();
  hall.Session().readyForNewMessages = false;  // more are about to arrive
  for (int i = 51; i <= 100; ++i) hall.Hear(Said(-i, "earlier", true));
  hall.feed->rect.Set({.fill = true, .inset = {100, 0, 0, 0}});
  hall.Run(0.1);
  EXPECT_NEAR(hall.FromEnd(), fromEnd, 1) << "also when the window changes its size meanwhile";
  hall.Session().readyForNewMessages = true;

  // The view is still far from the end here, so it is the sender's id, the player's own, that
  // makes the feed scroll down.
  ClanMessage own = Said(6000, "me again");
  own.InitiatingPlayer = hall.Player().PublicProfileID;
  hall.Hear(own);
  hall.Look();
  EXPECT_NEAR(hall.FromEnd(), 0, 1) << "the player's own message scrolls to the end";

  Pointer& finger = hall.engine.interface.pointer;
  for (const Type type : {Type::Chat, Type::SystemNotification}) {
    ClanMessage next = Said(6001 + int(type), "the next one takes more lines in a narrow window");
    next.messageType = type;
    // A tenth of a second leaves the scrolling to the new row unfinished, so the press has to hold
    // the list in mid-course.
    hall.Hear(next), hall.Run(0.1);
    const float before = hall.FromEnd();
    finger.Press({1, 1}), hall.Run(0.5);
    EXPECT_NEAR(hall.FromEnd(), before, 9) << "nothing moves under the finger";
    finger.Release({1, 1}), hall.Run(0.5);
    EXPECT_NEAR(hall.FromEnd(), 0, 1) << "and then it goes on";
  }
  // The window shrinks on one side, then on another, and finally fills its place again. A new
  // width can change the height of every row, yet the end must stay in view.
  for (const Edges& inset : {Edges(0, 0, 100, 0), Edges(300, 0, 0, 0), Edges()}) {
    hall.feed->rect.Set({.fill = true, .inset = inset});
    hall.Run(0.1);
    EXPECT_NEAR(hall.FromEnd(), 0, 1) << "also when the window changes its size";
  }
  hall.feed->object.SetActive(false);
  hall.feed->rect.Set({.fill = true, .inset = {0, 0, 300, 0}});
  hall.Look();
  hall.feed->object.SetActive(true), hall.Run(0.1);
  EXPECT_NEAR(hall.FromEnd(), 0, 1) << "also while another page is shown";

  hall.feed->rect.Set({.fill = true});  // room for more rows, whose messages are gone
  // Comes before the next frame, so the feed meets the larger window and the empty talk at once.
  hall.Session().ForgetClanTalk();
  hall.Run(0.2);
  EXPECT_EQ(hall.feed->list->Count(), 0);
}

TEST(ClanFeed, MakesRowsHighEnoughForTheirText) {
  Hall hall;
  // Single letters with spaces between them can break anywhere. Each message is one "i " longer
  // than the last, from 132 to 146 characters, so that the tries cover lengths around a line's
  // end.
  std::string text(130, 'i');
  for (size_t i = 1; i < text.size(); i += 2) text[i] = ' ';
  for (int i = 0; i < 8; ++i) hall.Hear(Said(i, text += "i "));
  hall.Look();
  // Guards against a loop that passes because it found no label to measure.
  size_t seen = 0;
  for (const Ref<Label>& label : hall.feed->object.FindAllBelow<Label>())
    if (label->Text().starts_with("i i")) {
      ++seen;
      EXPECT_LE(label->TextSize(label->rect.Width()).y, label->rect.Height()) << label->Text();
    }
  EXPECT_GT(seen, 3u);
}

// Members can send anything that fits into a message.
TEST(ClanFeed, ShowsAnythingAsPlainText) {
  Hall hall;
  int number = 0;
  // Six types with five texts each: markup, nothing but line breaks, one endless word,
  // placeholders of a format, and nothing.
  for (const Type type : {Type::Chat, Type::ShareReplay, Type::DonationRequest, Type::SystemNotification,
                          Type::RuneUpgraded, Type::JoinFriendlyBattle})
    for (const std::string& text : {std::string("<size=900><color=#FF0000FF>huge"), std::string(3000, '\n'),
                                    std::string(3000, 'W'), std::string("{0}{1}{2:D999}"), std::string()}) {
      ClanMessage message = Said(++number, text);
      message.messageType = type;
      message.InitiatingPlayerRank = ClanRank(-7), message.affectedPlayerRank = ClanRank(99);
      message.PlayerName = message.affectedPlayerName = text;
      // The message names itself as its target, so code that followed targets would go round in a
      // circle.
      message.MessageHeader = std::string("create"), message.targetClanMessageId = message.id;
      // Numbers may be negative or close to the limit of an int, where adding to them could
      // overflow.
      message.CardRequest = 12345, message.TotalAllowed = -3, message.TotalDonated = 2'000'000'000;
      message.RuneId = -1, message.RuneLevel = 2'000'000'000;
      hall.Hear(message);
      hall.Look();  // an exception here fails the test
    }
  // Of the 30 messages some may be left out by the feed's own selection, such as repeated
  // requests.
  EXPECT_GT(hall.feed->list->Count(), 20);
  // A run of blanks becomes one space; it is dropped at the start but kept at the end.
  EXPECT_EQ(InOnePiece(" a \n\n\t b "), "a b ");
  // After 22 letters without a gap comes a space of no width, at which a long word can break.
  EXPECT_EQ(InOnePiece(std::string(30, 'w')), std::string(22, 'w') + "\u200B" + std::string(8, 'w'));
}

// The same text goes to all four setters and ends at one of the choices offered. "80" becomes 40
// as the lower limit of members and 50 as the upper, while "nonsense" gives 1 and 10. Scores are
// kept as places in a list, so "2500" and "2700" both give 5.
TEST(ClanFilters, ReadTypedNumbers) {
  const struct {
    const char* typed;
    int minMembers, maxMembers, minScore, maxScore;
  } cases[] = {{"0", 1, 10, 0, 0},     {"nonsense", 1, 10, 0, 0}, {"80", 40, 50, 0, 0},       {"2700", 40, 50, 5, 5},
               {"2500", 40, 50, 5, 5}, {"9900", 40, 50, 0, 19},   {">20 000", 40, 50, 0, 41}, {"-4", 1, 10, 0, 19}};
  for (const auto& c : cases) {
    // Two filters, so that neither limit can influence the other.
    ClanFilters min, max;
    min.SetMinMembers(c.typed), max.SetMaxMembers(c.typed);
    EXPECT_EQ(min.minMembers, c.minMembers) << c.typed;
    EXPECT_EQ(max.maxMembers, c.maxMembers) << c.typed;
    min.SetMinScore(c.typed), max.SetMaxScore(c.typed);
    EXPECT_EQ(min.minScoreIndex, c.minScore) << c.typed;
    EXPECT_EQ(max.maxScoreIndex, c.maxScore) << c.typed;
  }
  for (const char* key : {"_Any", "_International", "Continent_EU", "Country_FR"})
    EXPECT_EQ(ClanRegion::Of(key).Key(), key);
  EXPECT_EQ(ClanRegion::Of("Moon_X").Key(), "_International");
}

TEST(ClanFilters, ListCountriesByTheirNameInThePlayersLanguage) {
  // The language belongs to the whole process, so it is set back at the end for the tests that
  // follow.
  Texts::Instance().SetLanguage("de");
  std::string shown;
  const Regions regions = RegionsOfClans(true);
  // Picks the two general entries, the first and last continent and the first four countries. Ä
  // and Å sort as A, whereas an order by bytes would put them after Z.
  for (const size_t place : {0u, 1u, 2u, 7u, 8u, 9u, 10u, 11u}) shown += regions[place].second + " ";
  EXPECT_EQ(shown, "Überall International Afrika Südamerika Afghanistan Ägypten Ålandinseln Albanien ");
  Texts::Instance().SetLanguage("en");
}

}  // namespace
