/*
 * Turns the entries of the player's inbox into letters, and the answers to them into requests.
 * Refresh runs at the start and whenever the session changes: it drops redundant invitations,
 * sorts the rest with the newest first, lets Write choose texts and answers, and gives the result
 * to the list. An answer marks its letter as busy through Answering and sends a request; the
 * letter goes once a later Refresh no longer finds its entry. The static methods work on the
 * player's data alone and need no open inbox.
 */
#include "ui/menu/news/inbox.h"

#include <algorithm>

#include "app/clan_connection.h"
#include "app/parts/info_popup_ui.h"
#include "core/censor.h"
#include "core/texts.h"
#include "session/session.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/clan.h"
#include "shared_data/rules/find.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/people/member_row.h"
#include "ui/clans/people/view.h"
#include "ui/kit/notices.h"
#include "ui/menu/news/seen.h"
#include "webapi/clan_requests.h"
#include "webapi/daily_requests.h"
#include "webapi/localized_message.h"

using kit::Press;
using Type = InboxEntryType;

namespace {

constexpr const char* LatestSeen = "LatestInboxSeen";

// An invitation to the clan that the player is already in.
bool IsRedundant(const PlayerInboxEntry& entry) {
  return entry.EntryType == Type::ClanInvite && entry.ClanID == Mine().ClanID;
}

// Null if the inbox is empty. The pointer leads into the player's own data, so it is for immediate
// use and must not be kept across a change of the session.
const PlayerInboxEntry* Newest() {
  const auto& entries = Mine().Inbox.entries;
  const auto newest = std::ranges::max_element(entries, {}, &PlayerInboxEntry::Created);
  return newest == entries.end() ? nullptr : &*newest;
}

std::string InWords(const std::vector<Gift>& gifts) {
  std::string words;
  for (const Gift& gift : gifts) words += (words.empty() ? "" : ", ") + gift.InWords();
  return words;
}

}  // namespace

bool Inbox::HasUnread() {
  const PlayerInboxEntry* newest = Newest();
  // Only the newest entry counts. If it is a redundant invitation, a daily bonus or a prestige
  // award, the answer is false, whatever lies below it.
  return newest && !IsRedundant(*newest) && newest->EntryType != Type::DailyLoginBonus &&
         newest->EntryType != Type::PrestigeAward && IsNewerThan(LatestSeen, newest->Created);
}
bool Inbox::HasGifts() {
  return std::ranges::any_of(Mine().Inbox.entries, [](const PlayerInboxEntry& entry) {
    return entry.EntryType == Type::CustomerServiceMessage || entry.EntryType == Type::DailyLoginBonus;
  });
}
void Inbox::MarkAsRead() {
  if (const PlayerInboxEntry* newest = Newest()) MarkAsSeen(LatestSeen, newest->Created);
}

void Inbox::WhenCreated() {
  Listen(Session::Now()->changed, &Inbox::Refresh);
  Refresh();
}

void Inbox::Refresh() {
  std::vector<const PlayerInboxEntry*> entries;
  for (const PlayerInboxEntry& entry : Mine().Inbox.entries) {
    // The entry stays in the inbox until its removal has come through, and Refresh may run several
    // times before that. The set of ids makes sure that the request is sent only once.
    if (!IsRedundant(entry))
      entries.push_back(&entry);
    else if (useless.insert(entry.id).second)
      RemoveInboxMessageRequest::Send(entry.id, {.quiet = true});
  }
  // Stable, so that entries created at the same moment don't change places from one refresh to the
  // next.
  std::ranges::stable_sort(entries, std::ranges::greater(), &PlayerInboxEntry::Created);
  std::vector<LetterRef> letters;
  for (const PlayerInboxEntry* entry : entries) letters.push_back(Write(*entry));
  list->Show(std::move(letters));
}

// ---- Texts

LetterRef Inbox::Write(const PlayerInboxEntry& entry) {
  // LetterList goes on using the old letter for an id it already shows, so this one only matters
  // for new entries. Letters outlive the entry they were written from, which is why the callbacks
  // below hold copies of ids or of the whole entry.
  const auto letter = std::make_shared<Letter>(Letter{.id = entry.id, .token = "Letter", .date = entry.Created});
  Letter& l = *letter;
  l.gifts = GiftsOf(entry);
  const std::string player = CleanupString(entry.PlayerName), clan = CleanupString(entry.ClanName);
  switch (entry.EntryType) {
    case Type::JoinClanRequest:
      l.token = "Swords";
      l.headline = Localised("JoinRequestHeader", player), l.text = Localised("JoinRequest", player);
      l.opens = [this, id = std::string(entry.PlayerPublicProfileID)] { ViewProfile(*this, id); };
      l.answers = {{Localised("Accept"), Press::Offer, [this, entry](const Ref<Rect>& from) { Invite(entry, from); }},
                   Removes("Decline", Press::Quiet, entry)};
      break;
    case Type::ClanInvite:
      l.token = "Banner";
      l.opens = [this, id = std::string(entry.ClanID)] { ViewClan(*this, id); };
      l.headline = Localised("ClanInviteHeader", clan), l.text = Localised("ClanInviteMessage", clan, player);
      l.answers = {{Localised("Accept"), Press::Offer, [this, entry](const Ref<Rect>& from) { Join(entry, from); }},
                   Removes("Decline", Press::Quiet, entry)};
      break;
    case Type::ClanMessage:
    case Type::ClanMessageDirect: {
      const Clan* own = Session::Now()->playerClan.get();
      // Without a loaded clan the sender's rank cannot be looked up, and the headline calls him a
      // plain member.
      const ClanRank rank = own ? RankIn(*own, entry.PlayerPublicProfileID) : ClanRank::Member;
      l.token = "Banner";
      l.headline = Localised("MessageTitle", RankName(rank), player), l.text = CleanupString(entry.UserText);
      break;
    }
    case Type::CustomerServiceMessage:
      l.headline = ExtractLocalizedMessage::Extract(entry.UserHeading);
      l.text = ExtractLocalizedMessage::Extract(entry.UserText), l.linked = true;
      l.answers = {l.gifts.empty() ? Removes("Ok", Press::Offer, entry) : Removes("Collect", Press::Call, entry)};
      break;
    case Type::KickNotification:
      l.headline = Localised("KickNotificationTitle"), l.text = Localised("KickNotification", clan, player);
      l.answers = {Removes("Ok", Press::Offer, entry)};
      break;
    case Type::PrestigeAward: {
      // The tier selects one of nine texts: 11 is cut to "PrestigeTier_8", and an award without
      // any tier reads "PrestigeTier_0".
      const int* tier = EntryAt(entry.ChestAwardTiers, 0);
      l.headline = Localised("PrestigeRewardTitle");
      l.text = Localised("PrestigeRewardDescription",
                         Localised("PrestigeTier_" + std::to_string(tier ? std::clamp(*tier, 0, 8) : 0)));
      l.answers = {Removes("Collect", Press::Call, entry)};
      break;
    }
    case Type::DailyLoginBonus:
      AddGiftOfTheDay(l, entry);
      l.answers = {Removes("Collect", Press::Call, entry)};
      break;
  }
  return letter;
}

void Inbox::AddGiftOfTheDay(Letter& letter, const PlayerInboxEntry& entry) const {
  // Days are counted from 0 in the entry and from 1 in the heading: a DayAward of 0 is shown as 1.
  letter.headline = Localised("LoginRewardHeading", entry.DayAward + 1);
  letter.text = Localised("LoginRewardToday") + ": " + InWords(letter.gifts);
  const std::string tomorrow = InWords(GiftsOfNextDay(entry));
  // Tomorrow's gift is promised only on the day the letter was created. In a letter opened later,
  // "tomorrow" would name the wrong day.
  if (!tomorrow.empty() && entry.Created.Date() == Session::Now()->ClientTimeUTC().Date())
    letter.text += "\n" + Localised("LoginRewardTomorrow") + " " + tomorrow;
}

// ---- Answers

// An answered letter folds up, and ignores further taps.
Asker Inbox::Answering(const std::string& id, const Ref<Rect>& from, bool leaves) {
  // Busy before the request goes out, so that a second tap cannot send it again. A refusal frees
  // the letter; after a success it stays busy until its entry is gone.
  list->SetBusy(id, true);
  return {.from = from, .answered = WhileAlive([this, id, leaves](bool granted) {
                          if (!granted) list->SetBusy(id, false);
                          if (granted && leaves) popup->Close();
                        })};
}

// The popup closes if the reward is revealed on a screen of its own.
Letter::Answer Inbox::Removes(const std::string& key, Press press, const PlayerInboxEntry& entry) {
  const bool leaves = !entry.ChestAwards.empty() || !entry.CardAwards.empty();
  return {Localised(key), press, [this, id = std::string(entry.id), leaves](const Ref<Rect>& from) {
            RemoveInboxMessageRequest::Send(id, Answering(id, from, leaves));
          }};
}

void Inbox::Join(const PlayerInboxEntry& entry, const Ref<Rect>& from) {
  // Checked here, so that the player gets an explanation at once and the letter is neither marked
  // busy nor sent off.
  if (!Mine().ClanID.empty())
    return InfoPopupUI::Now()->ShowInfo(
        {.info = Localised("JoinClanFail_InClan"), .title = Localised("JoinClanFail_Header")});
  JoinClanWebRequest::Send(entry.ClanID, entry.id, Answering(entry.id, from));
}

// The letter stays if the clan cannot be reached.
void Inbox::Invite(const PlayerInboxEntry& entry, const Ref<Rect>& from) {
  // Answering is called only if the invitation could be sent. Otherwise the letter is not marked
  // busy, and the player can tap again.
  if (ClanConnection::Now()->SendInviteMessage(entry.PlayerPublicProfileID))
    RemoveInboxMessageRequest::Send(entry.id, Answering(entry.id, from));
}
