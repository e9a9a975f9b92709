// News and letters.
#include "shared_data/player/player.h"
#include "tests/app/offline_client.h"
#include "ui/menu/news/news_ui.h"

namespace {

// Joins the headlines in list order, each followed by a space, with a plus after those that have
// answers. One string thus checks selection, order and answers together.
std::string Headlines(const std::vector<LetterRef>& letters) {
  std::string all;
  for (const LetterRef& letter : letters) all += letter->headline + (letter->answers.empty() ? "" : "+") + " ";
  return all;
}

TEST(News, ShowsCurrentItemsAndIgnoresUnreadableDocuments) {
  OfflineClient client;
  const DateTime now = client.Session().ClientTimeUTC();
  // The English text comes second, so finding the name in the result shows that the language was
  // looked for and not just the first entry taken. Extra fields go in before the closing brace and
  // must bring their own leading comma.
  const auto item = [&](const std::string& name, double fromDays, const std::string& more = "") {
    return R"({"date": ")" + (now + TimeSpan::Days(fromDays)).Write() + R"(", "languages": [{"language": "de",
      "headline": "D", "text": ""}, {"language": "en", "headline": ")" +
           name + R"(", "text": "", "link": "https://example.org"}])" + more + "}";
  };
  const Ref<NewsFeed> feed = client.Root().AddComponent<NewsFeed>();
  EXPECT_FALSE(feed->HasUnread());
  // Only two items qualify. The others lie in the future, are 366 days old, have ended or are for
  // another platform. The last two entries are malformed and must be skipped without losing the
  // rest.
  feed->GotTheNews(R"({"news": [)" + item("new", -1) + "," + item("tomorrow", 1) + "," + item("old", -366) + "," +
                   item("over", -2, R"(, "endDate": ")" + (now - TimeSpan::Days(1)).Write() + "\"") + "," +
                   item("all", -3, R"(, "platform": "ALL")") + "," + item("other", -3, R"(, "platform": "Abacus")") +
                   R"(, 7, {"date": 3}]})");
  EXPECT_EQ(Headlines(feed->Letters()), "new all ");
  EXPECT_TRUE(feed->HasUnread());
  feed->MarkAsRead();
  EXPECT_FALSE(feed->HasUnread());
  // An answer that is not JSON leaves the earlier letters in place.
  feed->GotTheNews("<html>503</html>");
  EXPECT_EQ(Headlines(feed->Letters()), "new all ");
}

TEST(Inbox, ShowsLettersOfAllKindsAndMarksUnreadOnes) {
  OfflineClient client;
  Player& me = *client.Session().player;
  const DateTime now = client.Session().ClientTimeUTC();
  // The id is the number of entries so far, which keeps ids distinct while entries are only added.
  const auto add = [&](InboxEntryType type, double hoursAgo, const std::string& clan = "") {
    me.Inbox.entries.push_back({.EntryType = type,
                                .Created = now - TimeSpan::Hours(hoursAgo),
                                .id = std::to_string(me.Inbox.entries.size()),
                                .PlayerName = "<b>Ann",
                                .ClanID = clan});
  };
  me.ClanID = "mine";
  // A higher type is a newer letter: type 0 is ten hours old, type 1 nine. The daily gift is thus
  // the newest of them, yet does not count as unread.
  for (int type = 0; type <= int(InboxEntryType::DailyLoginBonus); ++type)
    add(InboxEntryType(type), 10 - type, "other");
  add(InboxEntryType::ClanInvite, 20, "mine");
  EXPECT_FALSE(Inbox::HasUnread()) << "the daily gift has been offered already";
  EXPECT_TRUE(Inbox::HasGifts());
  add(InboxEntryType::ClanMessage, 0.5);
  EXPECT_TRUE(Inbox::HasUnread());

  const Ref<NewsFeed> feed = client.Root().AddComponent<NewsFeed>();
  // Having the inbox open for a second is enough to mark its letters as read.
  const Ref<kit::Popup> popup = kit::OpenPopup(client.engine, BuildNews, feed);
  client.Run(1);
  EXPECT_FALSE(Inbox::HasUnread()) << "the inbox is open";
  const Ref<LetterList> letters = popup->object.Find<Inbox>()->list;
  EXPECT_EQ(letters->rows->Count(), 9) << "no invitation to the player's own clan";
  const std::vector<Ref<Label>> texts = letters->rect.FindAllBelow<Label>();
  // Gives the position of a text among the labels, which were collected from the list in order, so
  // a smaller one means further up.
  const auto place = [&](const std::string& text) { return std::ranges::find(texts, text, &Label::Text); };
  EXPECT_LT(place("Day 1"), place("Season reward")) << "the newest first";
  // Keeps just the first entry. The list follows after the change is raised, and needs the second
  // that runs below to fold up the rows.
  me.Inbox.entries.erase(me.Inbox.entries.begin() + 1, me.Inbox.entries.end());
  client.Session().changed.Raise();
  client.Run(1);
  EXPECT_EQ(letters->rows->Count(), 1) << "the others have folded up";
}

}  // namespace
