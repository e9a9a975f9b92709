// A heap whose smallest entry comes first. It knows the index of every entry, so Contains needs no search, and Update
// can move an entry whose priority has changed. Entries of equal priority come in no particular order.
#pragma once

#include <compare>
#include <concepts>
#include <functional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "lockstep/collections/ordered_dictionary.h"

namespace lockstep {

template <class T>
class PriorityQueue {
 public:
  using Comparer = std::function<int(const T&, const T&)>;  // returns a negative number, zero or a positive number

  PriorityQueue() requires std::totally_ordered<T> : comparer([](const T& a, const T& b) {
    return a < b ? -1 : b < a ? 1 : 0;
  }) {}
  explicit PriorityQueue(Comparer comparer) : comparer(std::move(comparer)) {}
  virtual ~PriorityQueue() = default;

  virtual void Push(const T& entry) {
    innerList.push_back(entry);
    setIndex(entry, Count() - 1);
    heapUp(Count() - 1);
  }
  virtual T Pop() {  // returns a default value if the queue is empty
    if (innerList.empty()) return T{};
    T least = innerList.front();
    innerList.front() = innerList.back();
    setIndex(innerList.front(), 0);
    innerList.pop_back();
    clearIndex(least);
    if (!innerList.empty()) heapDown(0);
    return least;
  }
  T Peek() const { return innerList.empty() ? T{} : innerList.front(); }

  // Call this after the priority of an entry has changed.
  void Update(const T& entry) {
    if (const int index = getIndex(entry); index >= 0) UpdateAt(index);
  }
  void UpdateAt(int index) {
    if (index < 0 || index >= Count()) throw std::out_of_range("index");
    if (heapUp(index) == index) heapDown(index);
  }

  virtual bool Contains(const T& entry) const { return getIndex(entry) != -1; }
  virtual void Clear() {
    for (const T& entry : innerList) clearIndex(entry);
    innerList.clear();
  }
  int Count() const { return static_cast<int>(innerList.size()); }
  const std::vector<T>& getInnerList() const { return innerList; }  // in heap order, not sorted

 protected:
  virtual void setIndex(const T& entry, int index) { indexMap[entry] = index; }
  virtual int getIndex(const T& entry) const {
    const auto found = indexMap.find(entry);
    return found == indexMap.end() ? -1 : found->second;
  }
  virtual void clearIndex(const T& entry) { indexMap.erase(entry); }
  virtual int Compare(int i, int j) const { return comparer(innerList[i], innerList[j]); }

  std::vector<T> innerList;

 private:
  void SwitchElements(int i, int j) {
    std::swap(innerList[i], innerList[j]);
    setIndex(innerList[i], i);
    setIndex(innerList[j], j);
  }
  int heapUp(int child) {  // this and heapDown return the new index of the entry
    while (child != 0) {
      const int parent = (child - 1) / 2;
      if (Compare(child, parent) >= 0) break;
      SwitchElements(child, parent);
      child = parent;
    }
    return child;
  }
  int heapDown(int parent) {
    while (true) {
      int least = parent;
      for (const int child : {2 * parent + 1, 2 * parent + 2})
        if (child < Count() && Compare(least, child) > 0) least = child;
      if (least == parent) return parent;
      SwitchElements(least, parent);
      parent = least;
    }
  }

  std::unordered_map<T, int> indexMap;
  Comparer comparer;
};

// Base class for the entries of a HasIndexPriorityQueue. Index is the position in the heap, or -1.
struct HasIndex {
  int Index = -1;
};

// A queue of pointers, ordered by the objects they point to. The entries store their own index, so no hashing is
// needed.
template <class T>
requires std::derived_from<T, HasIndex> && std::three_way_comparable<T>
class HasIndexPriorityQueue final : public PriorityQueue<T*> {
 protected:
  void setIndex(T* const& entry, int index) override { entry->Index = index; }
  int getIndex(T* const& entry) const override { return entry->Index; }
  void clearIndex(T* const& entry) override { entry->Index = -1; }
  int Compare(int i, int j) const override {
    const auto order = *this->innerList[i] <=> *this->innerList[j];
    return order < 0 ? -1 : order > 0 ? 1 : 0;
  }
};

// A queue that ignores an entry it already holds.
template <class T>
class PrioritySet final : public PriorityQueue<T> {
 public:
  using PriorityQueue<T>::PriorityQueue;

  void Push(const T& entry) override {
    if (set.Add(entry)) PriorityQueue<T>::Push(entry);
  }
  T Pop() override {
    if (this->Count() == 0) return T{};
    T least = PriorityQueue<T>::Pop();
    set.Remove(least);
    return least;
  }
  bool Contains(const T& entry) const override { return set.Contains(entry); }
  void Clear() override {
    PriorityQueue<T>::Clear();
    set.Clear();
  }

 private:
  OrderedSet<T> set;
};

}  // namespace lockstep
