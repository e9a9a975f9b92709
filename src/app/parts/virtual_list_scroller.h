// Long lists of rows that are records of several kinds, some of them hidden: a clan's talk, its people. Only the rows
// that can be seen exist. (Rows that are all alike need no records: AddList, ui/kit/flow.h.)
#pragma once

#include <memory>

#include "ui/kit/flow.h"

struct VirtualEntryData {
  float EntryHeight = 0;  // 0: the list's own
  int UiPrefabIndex = 0;  // which kind of row shows it
  bool enabled = true;    // hidden ones take no room
  virtual ~VirtualEntryData() = default;
};
using VirtualEntries = std::vector<std::shared_ptr<VirtualEntryData>>;

// A row. It is filled again and again, with one record after the other.
class VirtualListEntry : public Widget {
 public:
  std::shared_ptr<VirtualEntryData> data;
  virtual void SetupItemData(const std::shared_ptr<VirtualEntryData>& item) { data = item; }
};

// Fills its rectangle. Derive from it, or use it as it is.
class VirtualListScroller : public Widget {
 public:
  std::vector<Template<VirtualListEntry>> entryPrefabs;
  float defaultEntryHeight = 84, entrySpacing = 8;
  const VirtualEntries& EntryData() const { return entryData; }

  void Initialize(VirtualEntries data);
  void AddData(std::shared_ptr<VirtualEntryData> item, bool insertAtTop);
  void ClearContents() { Initialize({}); }
  void ForceDisplayRefresh();             // after records were changed, hidden or shown
  void ScrollToBottom(bool forceScroll);  // not under the player's finger, unless forced
  void ShowEntry(const VirtualEntryData& item);
  float CalculateContentHeight() const;
  std::vector<Ref<VirtualListEntry>> EntryUIs() const;  // those that can be seen

 protected:
  void WhenCreated() override;

 private:
  VirtualEntries entryData;
  std::vector<size_t> shown;  // the enabled ones
  Ref<kit::RowList> rows;
};
