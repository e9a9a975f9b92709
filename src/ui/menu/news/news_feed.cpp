/*
 * Asks the server for the news at intervals and keeps the last readable answer in `document`.
 * Everything else is worked out anew from that document at the time of the call: which items are
 * current, the letters to display, the newest date and whether something is unread. What the
 * player has read or visited is kept in the session's store, so it does not depend on this
 * component's life. `changed` tells listeners to call Letters again.
 */
#include "ui/menu/news/news_feed.h"

#include "app/client_settings.h"
#include "app/social_manager.h"
#include "core/letters.h"
#include "core/log.h"
#include "core/texts.h"
#include "ui/menu/news/seen.h"
#include "webapi/daily_requests.h"
#include "webapi/device_facts.h"

namespace {

constexpr const char* LatestNews = "LatestNewsSeen";
// Two separate marks in the store: the first ends the unread state of the invitation, the second
// ends the invitation itself.
constexpr const char *InvitationSeen = "hasViewedFB", *InvitationTaken = "hasVisitedFB";
constexpr double Interval = 300;

DateTime DateOf(const Json& item, std::string_view key) {
  return DateTime::Read(item[key].Text()).value_or(DateTime());
}

// The beginning is inclusive and the end exclusive. Without an "endDate" an item runs for 365 days
// from its date. DateOf turns an unreadable date into the default DateTime, which hides the item
// here. An empty platform means everywhere.
bool IsShown(const Json& item, DateTime now) {
  const DateTime begins = DateOf(item, "date"),
                 ends = item.Find("endDate") ? DateOf(item, "endDate") : begins + TimeSpan::Days(365);
  const std::string platform = item["platform"].Text();
  return begins != DateTime() && begins <= now && now < ends &&
         (platform.empty() || SameIgnoringCase(platform, "all") || SameIgnoringCase(platform, GetPlatform())) &&
         !SameIgnoringCase(item["build"].Text(), "chinaonly");
}

// In the player's language, or else in English. Later entries of the list override earlier ones.
LetterRef Write(const Json& item, std::function<void(const std::string&)> openAddress) {
  const auto letter = std::make_shared<Letter>(Letter{.date = DateOf(item, "date"), .linked = true});
  std::string button, link;
  const Json& languages = item["languages"];
  for (size_t i = 0; i < languages.Count(); ++i) {
    const Json& words = languages[i];
    const std::string language = words["language"].Text();
    // With entries "en" then "de", a German player first gets the English words and then the
    // German ones over them, so English has to come first in the list.
    if (language != "en" && language != Texts::Instance().Language()) continue;
    letter->headline = words["headline"].Text(), letter->text = words["text"].Text();
    // Button and link are taken as a pair. A translation that lacks them, or lacks an image, keeps
    // those of the entry before it.
    if (words.Find("button") && words.Find("link")) button = words["button"].Text(), link = words["link"].Text();
    if (words.Find("image")) letter->image = words["image"].Text();
  }
  if (letter->headline.empty()) return nullptr;
  if (!button.empty())
    letter->answers = {{button, kit::Press::Offer, [link, openAddress](const Ref<Rect>&) { openAddress(link); }}};
  if (letter->image.empty()) letter->film = link;
  // Made from the content, so the same item keeps its id from one fetch to the next.
  letter->id = letter->date.Write() + letter->headline + letter->text;
  return letter;
}

}  // namespace

void NewsFeed::EachFrame() {
  // At time 0 the difference is exactly 300 and still too small; the first request leaves as soon
  // as the clock has moved on.
  if (Time().unscaled - lastCheckedNews <= Interval || Session::Now()->offlineMode) return;
  // Noted before the answer is known, so a failed request also waits for the next interval.
  lastCheckedNews = Time().unscaled;
  GetNewsWebRequest::Send(WhileAlive([this](const std::string& json) { GotTheNews(json); }), {.quiet = true});
}

void NewsFeed::GotTheNews(const std::string& json) {
  Json read;
  std::string problem;
  // Parsed into a local first: a failure leaves the previous document in place.
  if (!Json::Read(json, read, problem)) return LogWarning("the news cannot be read: " + problem);
  document = std::move(read);
  changed.Raise();
}

// The pointers lead into `document` and are good until GotTheNews replaces it, so use them at once
// and don't store them.
std::vector<const Json*> NewsFeed::Current() const {
  std::vector<const Json*> items;
  const Json& news = document["news"];
  for (size_t i = 0; i < news.Count(); ++i)
    if (IsShown(news[i], Session::Now()->ClientTimeUTC())) items.push_back(&news[i]);
  return items;
}

DateTime NewsFeed::Newest() const {
  DateTime newest;
  for (const Json* item : Current()) newest = std::max(newest, DateOf(*item, "date"));
  return newest;
}
bool NewsFeed::HasUnread() const {
  return IsNewerThan(LatestNews, Newest()) || (Invites() && !Session::Now()->TheStore().GetInt(InvitationSeen));
}
void NewsFeed::MarkAsRead() const {
  // The check keeps the mark from moving back when the newest item has expired and Newest falls to
  // an older date.
  if (IsNewerThan(LatestNews, Newest())) MarkAsSeen(LatestNews, Newest());
  if (Invites()) Session::Now()->TheStore().Set(InvitationSeen, 1);
}

// Whether to invite the player to the game's page on the friends' network: until they have visited it.
bool NewsFeed::Invites() const {
  return !engine.Use<ClientSettings>().servers.friendsPage.empty() && SocialManager::Now()->ShowsFacebook() &&
         !Session::Now()->TheStore().GetInt(InvitationTaken);
}
LetterRef NewsFeed::Invitation() {
  const auto goThere = [this](const Ref<Rect>&) {
    const ClientSettings& settings = engine.Use<ClientSettings>();
    // Marked before `changed` is raised, so that listeners who rebuild their letters no longer get
    // the invitation.
    Session::Now()->TheStore().Set(InvitationTaken, 1);
    settings.openAddress(settings.servers.friendsPage);
    changed.Raise();
  };
  return std::make_shared<Letter>(
      Letter{.id = InvitationTaken,
             .headline = Localised("LikeOnFBTitle"),
             .text = Localised("LikeOnFBMessage"),
             .answers = {{Localised("LikeOnFBButton"), kit::Press::Offer, WhileAlive(goThere)}}});
}

std::vector<LetterRef> NewsFeed::Letters() {
  std::vector<LetterRef> letters;
  for (const Json* item : Current())
    if (LetterRef letter = Write(*item, engine.Use<ClientSettings>().openAddress)) letters.push_back(std::move(letter));
  if (Invites()) letters.push_back(Invitation());
  return letters;
}
