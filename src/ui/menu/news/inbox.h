// The player's inbox, as letters: gifts, invitations, messages from the clan. A letter disappears once it has been
// answered.
#pragma once

#include <set>

#include "session/gains.h"
#include "shared_data/player/inbox.h"
#include "ui/kit/popup.h"
#include "ui/menu/news/letter.h"

class Inbox final : public Component {
 public:
  Ref<kit::Popup> popup;
  Ref<LetterList> list;

  static bool HasUnread();  // the newest letter is unread, and not just a gift that has already been offered
  static bool HasGifts();
  static void MarkAsRead();

 private:
  void WhenCreated() override;
  void Refresh();
  LetterRef Write(const PlayerInboxEntry& entry);
  void AddGiftOfTheDay(Letter& letter, const PlayerInboxEntry& entry) const;
  Letter::Answer Removes(const std::string& key, kit::Press press, const PlayerInboxEntry& entry);
  Asker Answering(const std::string& id, const Ref<Rect>& from, bool leaves = false);
  void Join(const PlayerInboxEntry& entry, const Ref<Rect>& from);
  void Invite(const PlayerInboxEntry& entry, const Ref<Rect>& from);

  std::set<std::string> useless;  // letters that are being removed without telling the player
};
