#include "ui/clans/hall/clan_feed.h"

#include "app/clan_connection.h"
#include "core/texts.h"
#include "engine/ui/interface.h"
#include "engine/ui/motions.h"
#include "shared_data/player/player.h"
#include "shared_data/rules/meta_ruleset.h"
#include "ui/clans/hall/feed_rows.h"
#include "ui/kit/notices.h"

using namespace kit;

namespace {

constexpr double SlideSeconds = 0.25, AgesChange = 60;

}  // namespace

void ClanFeed::WhenCreated() {
  Session& session = *Session::Now();
  Listen(session.changed, &ClanFeed::Refresh);
  Listen(session.clanTalkChanged, &ClanFeed::Refresh);
  Listen(session.clanMessageArrived, [this, &session](const ClanMessage& message) {
    const bool anothersTalk = message.messageType == ClanMessageType::Chat && !session.IsMine(message);
    const bool oneRow = anothersTalk || engine.interface.pointer.down;
    follows = std::max(follows, oneRow ? Follows::OneRow : Follows::ToTheEnd);
  });
}

void ClanFeed::Arrange() {
  if (FitSize()) list->Recycle();
}

// The rows are as high as their texts at this width. When the window changes its size, its last row stays in place. A
// message that is still sliding in is shown at once.
bool ClanFeed::FitSize() {
  const bool wasAtEnd = IsAtEnd();
  const float before = window->rect.Height(), bottom = list->rect.position.y + before;
  FitWindow();
  if (window->rect.Height() == before && measuredFor == list->rect.Width()) return false;
  int next = 0;  // the first row below the window
  while (next < list->Count() && list->TopOf(next) < bottom) ++next;
  const float distance = next > 0 ? list->TopOf(next) - bottom : 0;
  sliding.Kill();
  if (std::exchange(measuredFor, list->rect.Width()) != list->rect.Width()) {
    const std::string below = next < list->Count() ? At(next).id : "";
    heights.clear(), Refresh();  // this may also add older messages
    next = int(std::ranges::find(feed.entries, below, &FeedEntry::id) - feed.entries.begin());
  }
  const float end = list->TopOf(next) - distance;
  list->rect.position.y = wasAtEnd ? Room() : std::clamp(end - window->rect.Height(), 0.0f, Room());
  return true;
}

// If the messages do not fill the window, they are placed at its bottom, where new ones appear.
void ClanFeed::FitWindow() {
  const float high = std::min(list->rect.Height(), rect.Height());
  if (window->rect.Height() != high) window->rect.SetHeight(high);
}

// A message that slides in, or is held while it does, counts as being there.
bool ClanFeed::IsAtEnd() const {
  const float scrolled = list->rect.position.y;
  return sliding.Playing() || heldAt == scrolled ? isAtEnd : Room() - scrolled < 1;
}

void ClanFeed::MeasureRows() {
  for (FeedEntry& entry : feed.entries) {
    const auto [known, isNew] = heights.try_emplace(entry.id);
    if (isNew) known->second = HeightOf(engine, entry, measuredFor);
    entry.height = known->second;
  }
}

void ClanFeed::Refresh() {
  if (measuredFor == 0) return;  // not laid out yet
  // The window may have changed its size while another page was shown. Rows are filled only after `feed`: the messages
  // that it knows may be gone.
  FitSize();
  const Session& session = *Session::Now();
  // The reading position: the first visible row, and how much of it is hidden above.
  const float scrolled = list->rect.position.y;
  isAtEnd = IsAtEnd();
  std::string firstVisible;
  float hiddenPart = 0;
  for (int i = 0; i < list->Count() && firstVisible.empty(); ++i)
    if (list->TopOf(i + 1) > scrolled) firstVisible = At(i).id, hiddenPart = scrolled - list->TopOf(i);

  const bool wasEmpty = list->Count() == 0;
  if (wasEmpty) lastAskedFrom.clear();  // each connection starts with the latest messages only
  for (const ClanMessage& message : session.clanTalk.GetMessageHistory())
    if (message.messageType == ClanMessageType::DonationRequest && !Rules().GetCardRule(message.CardRequest))
      feed.PutAway(message.id);  // its card has been withdrawn
  feed.Fill(session.clanTalk.GetMessageHistory(), session.friendlyOffers, session.player->PublicProfileID);
  MeasureRows();
  const int count = int(feed.entries.size());
  list->SetCount(count);
  FitWindow();
  waiting->SetActive(!session.readyForNewMessages && count == 0);
  silence->SetActive(session.readyForNewMessages && count == 0);
  if (count == 0) return;
  if (wasEmpty) return list->ShowRow(count - 1, 1);
  const auto same = std::ranges::find(feed.entries, firstVisible, &FeedEntry::id);
  if (same != feed.entries.end() && !sliding.Playing())
    list->rect.position.y = list->TopOf(int(same - feed.entries.begin())) + hiddenPart;
  ScrollToNew();
}

// New messages slide in from below.
void ClanFeed::ScrollToNew() {
  const Follows how = std::exchange(follows, Follows::Nothing);
  if (how == Follows::Nothing) return;
  const float step = feed.entries.back().height + list->spacing;
  isAtEnd |= how == Follows::ToTheEnd;
  SlideTo(isAtEnd ? Room() : std::min(list->rect.position.y + step, Room()));
}

void ClanFeed::SlideTo(float end) {
  sliding.Kill();
  sliding = Play(MoveYTo(list->rect, end, SlideSeconds).Eased(Ease::OutCubic).RealTime());
}

// While the player touches something, it stays where it is. Then new messages go on sliding in, unless the player has
// scrolled away from them.
void ClanFeed::HoldStill() {
  const float scrolled = list->rect.position.y;
  if (engine.interface.pointer.down) {
    if (sliding.Playing()) sliding.Kill(), heldAt = scrolled;
  } else if (std::exchange(heldAt, {}) == scrolled && isAtEnd) {
    SlideTo(Room());
  }
}

void ClanFeed::EachFrame() {
  HoldStill();
  AskForOlder();
  if (Time().unscaled < nextMinute) return;
  nextMinute = Time().unscaled + AgesChange;
  list->Refresh();
}

void ClanFeed::AskForOlder() {
  constexpr float Ahead = 600, Pull = -70;
  const Session& session = *Session::Now();
  const auto& talk = session.clanTalk.GetMessageHistory();
  const float scrolled = list->rect.position.y;
  const bool pulls = scrolled < Pull;
  if (!pulls) startAnnounced = false;
  if (!session.readyForNewMessages || talk.empty() || measuredFor == 0 || scrolled > Ahead || (Room() == 0 && !pulls))
    return;
  const bool isYoung =
      session.playerClan && session.playerClan->CreationDate + TimeSpan::Days(7) >= session.ClientTimeUTC();
  if (Room() == 0 && isYoung) return;
  const std::string oldest = talk.front().id;
  if (oldest != lastAskedFrom && ClanConnection::Now()->GetOldClanMessages()) {
    lastAskedFrom = oldest;
  } else if (pulls && !std::exchange(startAnnounced, true)) {
    Say(engine, Localised("CantLoadMessages"));
  }
}

Ref<ClanFeed> BuildClanFeed(Site at, const Placement& placement) {
  auto feed = at.Add<ClanFeed>("Feed", placement);
  const Ref<ClanFeed> self = feed;
  auto list = AddRowList(feed, {.anchor = Anchor::AcrossBottom, .pivot = Pivot::Bottom}, 0);
  list->spacing = 10;
  list->kindOf = [self](int index) { return int(self->At(index).kind); };
  list->keyOf = [self](int index) { return self->At(index).id; };
  list->heightOf = [self](int index) { return self->At(index).height; };
  AddFeedRows(*list, self);
  feed->list = list;
  feed->window = list->rect.ParentRect()->Find<ScrollView>();
  feed->waiting = AddWaiting(feed, Middle({}, {90, 90}));
  feed->silence =
      AddEmpty(feed, Middle({}, {700, 400}), "Sign Speech", Localised("ClanIsSilent"), Localised("ClanIsSilentHint"));
  return self;
}
