/*
 * Builds the popup in which news and inbox letters share one area, and keeps its tabs, title and
 * badges in step. A change in the feed rebuilds the news list, while a change in the session
 * updates just the badges. Inbox is a component of its own on the same popup and is given the
 * second list.
 */
#include "ui/menu/news/news_ui.h"

#include "core/texts.h"
#include "session/session.h"
#include "ui/kit/page.h"
#include "ui/kit/popup_frame.h"

using namespace kit;

namespace {

enum Tab { News, Letters };

class NewsUI final : public Component {
 public:
  Ref<NewsFeed> feed;
  Ref<Tabs> tabs;
  Ref<LetterList> news, letters;
  Ref<Label> title;

 private:
  // Reads fields that BuildNews fills in after adding the component, so they must be set by the
  // time this runs.
  void WhenCreated() override {
    Listen(tabs->chosen, [this](int tab) { SetTab(tab); });
    Listen(feed->changed, [this] { Refresh(); });
    Listen(Session::Now()->changed, [this] { ShowBadges(); });
    Refresh();
    SetTab(tabs->here);
  }
  void Refresh() {
    news->Show(feed->Letters());
    ShowBadges();
  }
  // An open letter counts as read.
  void ShowBadges() {
    // Marking comes first, so that the two HasUnread checks below already take the open tab into
    // account.
    tabs->here == News ? feed->MarkAsRead() : Inbox::MarkAsRead();
    tabs->badges[News]->count = feed->HasUnread() ? -1 : 0;
    tabs->badges[Letters]->count = Inbox::HasUnread() ? -1 : 0;
  }
  void SetTab(int tab) {
    title->SetText(tabs->names[size_t(tab)]->Text());
    news->object.SetActive(tab == News), letters->object.SetActive(tab == Letters);
    ShowBadges();
  }
};

}  // namespace

Ref<Popup> BuildNews(Site at, const Ref<NewsFeed>& feed) {
  auto popup = AddPopup(at, {.title = Localised("News"), .size = {692, 1140}});
  // Opens on the letters if one is unread or holds gifts, otherwise on the news.
  const int first = Inbox::HasUnread() || Inbox::HasGifts() ? Letters : News;
  auto tabs = AddTabs(popup, FromTop({0, 94}, {632, 76}), {Localised("News"), Localised("Inbox")}, first);
  const Placement page = All({30, 30, 146, 32});
  auto news = AddLetters(popup, page, Localised("NoNews"), "");
  auto letters = AddLetters(popup, page, Localised("NoLetters"), Localised("NoLettersHint"));
  auto inbox = popup.AddComponent<Inbox>();
  inbox->popup = popup, inbox->list = letters;
  auto self = popup.AddComponent<NewsUI>();
  self->feed = feed, self->tabs = tabs, self->news = news, self->letters = letters;
  self->title = popup->frame->head->FindBelow<Label>();
  return popup;
}
