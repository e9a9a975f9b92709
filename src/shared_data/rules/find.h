// Lists of records with ids: the first one of an id counts.
#pragma once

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
