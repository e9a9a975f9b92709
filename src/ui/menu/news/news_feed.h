// The game's news, fetched every five minutes while the menu is open.
#pragma once

#include "core/json.h"
#include "engine/object/component.h"
#include "ui/menu/news/letter.h"

class NewsFeed final : public Component {
 public:
  Event<> changed;
  bool HasUnread() const;
  void MarkAsRead() const;
  std::vector<LetterRef> Letters();  // in the document's order

  void GotTheNews(const std::string& json);  // an unreadable document is ignored

 private:
  void EachFrame() override;
  std::vector<const Json*> Current() const;  // items of the document to be shown now
  bool Invites() const;
  LetterRef Invitation();
  DateTime Newest() const;
  Json document;
  double lastCheckedNews = -300;
};
