// The feed in the clan's hall. Rows exist only for what is visible. New messages appear at the bottom; older ones are
// requested when the player scrolls up to them, without moving what is being read.
#pragma once

#include <optional>
#include <unordered_map>

#include "ui/clans/hall/feed.h"
#include "ui/kit/flow.h"

class ClanFeed final : public Widget {
 public:
  Ref<kit::RowList> list;
  Ref<ScrollView> window;
  Ref<Rect> waiting, silence;
  const FeedEntry& At(int index) const { return feed.entries[size_t(index)]; }
  void PutAway(const std::string& request) { feed.PutAway(request), Refresh(); }

 private:
  enum class Follows { Nothing, OneRow, ToTheEnd };
  void WhenCreated() override;
  void Arrange() override;
  void EachFrame() override;
  void Refresh();
  bool FitSize();  // returns whether it has changed
  void FitWindow();
  bool IsAtEnd() const;
  void MeasureRows();
  void ScrollToNew();
  void SlideTo(float end);
  void HoldStill();
  void AskForOlder();
  float Room() const { return std::max(list->rect.Height() - window->rect.Height(), 0.0f); }

  Feed feed;
  std::unordered_map<std::string, float> heights;  // by the message's id
  float measuredFor = 0;                           // the list's width; 0: not laid out yet
  Follows follows = Follows::Nothing;
  bool isAtEnd = true;          // or scrolling there; new messages are then scrolled into view
  std::optional<float> heldAt;  // where a touch has stopped that
  std::string lastAskedFrom;  // the oldest known message when older ones were last requested
  bool startAnnounced = false;
  double nextMinute = 0;
  Tween sliding;
};
Ref<ClanFeed> BuildClanFeed(Site at, const Placement& placement);
