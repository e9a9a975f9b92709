/*
 * Keeps all records in entryData and the indexes of the enabled ones in `shown`; the row list
 * knows only positions in `shown`. Its callbacks translate a position into a record to find the
 * kind, the height and the contents of a row. Whatever changes the records must therefore end in
 * ForceDisplayRefresh, which rebuilds the indexes and sets the count.
 */
#include "app/parts/virtual_list_scroller.h"

#include <algorithm>

#include "engine/object/engine.h"
#include "engine/ui/interface.h"

void VirtualListScroller::WhenCreated() {
  rows = rect.Make([this](Site at) { return kit::AddRowList(at, kit::All(), defaultEntryHeight); });
  rows->spacing = entrySpacing;
  rows->kindOf = [this](int row) { return entryData[shown[size_t(row)]]->UiPrefabIndex; };
  rows->heightOf = [this](int row) {
    const float own = entryData[shown[size_t(row)]]->EntryHeight;
    return own > 0 ? own : defaultEntryHeight;
  };
  // A record's UiPrefabIndex is an index into these kinds, so they keep the order of entryPrefabs.
  for (const Template<VirtualListEntry>& prefab : entryPrefabs)
    rows->kinds.push_back({[prefab](Site at) -> Ref<Widget> { return prefab(at); },
                           [this](Widget& row, int index) {
                             static_cast<VirtualListEntry&>(row).SetupItemData(entryData[shown[size_t(index)]]);
                           }});
  ForceDisplayRefresh();
}

void VirtualListScroller::Initialize(VirtualEntries data) {
  entryData = std::move(data);
  ForceDisplayRefresh();
}

void VirtualListScroller::AddData(std::shared_ptr<VirtualEntryData> item, bool insertAtTop) {
  entryData.insert(insertAtTop ? entryData.begin() : entryData.end(), std::move(item));
  ForceDisplayRefresh();
}

void VirtualListScroller::ForceDisplayRefresh() {
  // Before WhenCreated there is no list yet: data given earlier is only stored, and the refresh at
  // the end of WhenCreated shows it.
  if (!rows) return;
  shown.clear();
  // With records 0 and 2 enabled, `shown` is {0, 2}, and row 1 shows record 2.
  for (size_t i = 0; i < entryData.size(); ++i)
    if (entryData[i]->enabled) shown.push_back(i);
  rows->SetCount(int(shown.size()));
}

void VirtualListScroller::ScrollToBottom(bool forceScroll) {
  if (!shown.empty() && (forceScroll || !engine.interface.pointer.down)) rows->ShowRow(int(shown.size()) - 1, 1);
}

void VirtualListScroller::ShowEntry(const VirtualEntryData& item) {
  // Compares addresses, not contents; a hidden record is not found, and the list stays where it
  // is.
  for (size_t i = 0; i < shown.size(); ++i)
    if (entryData[shown[i]].get() == &item) rows->ShowRow(int(i));
}

float VirtualListScroller::CalculateContentHeight() const { return rows ? rows->rect.PreferredSize().y : 0; }

std::vector<Ref<VirtualListEntry>> VirtualListScroller::EntryUIs() const {
  std::vector<Ref<VirtualListEntry>> seen;
  for (const Object* row : rows ? rows->rect.Children() : std::vector<Object*>())
    if (row->Active())
      if (const Ref<VirtualListEntry> entry = row->Find<VirtualListEntry>()) seen.push_back(entry);
  return seen;
}
