// Finds records in lists: by id, where the first match is returned, or by level or tier, where an index beyond the end
// returns nothing.
#pragma once

#include <cstddef>

template <class List, class Record, class Id>
auto FindBy(List& list, Id Record::*id, Id wanted) -> decltype(&list[0]) {
  for (auto& item : list)
    if (item.*id == wanted) return &item;
  return nullptr;
}

template <class List, class Record, class Id>
Record& Append(List& list, Id Record::*id, Id value) {
  Record& item = list.emplace_back();
  item.*id = value;
  return item;
}

template <class List>
auto EntryAt(List& list, int index) -> decltype(&list[0]) {
  return index >= 0 && size_t(index) < list.size() ? &list[size_t(index)] : nullptr;
}

template <class List>
auto ValueAt(const List& list, int index) -> std::remove_cvref_t<decltype(list[0])> {
  const auto* entry = EntryAt(list, index);
  return entry ? *entry : std::remove_cvref_t<decltype(list[0])>{};
}
