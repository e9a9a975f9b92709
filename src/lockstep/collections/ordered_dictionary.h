// A map that keeps its entries in insertion order, and a set that does the same and doubles as a queue without
// duplicates. Adding, looking up and removing take constant time.
#pragma once

#include <cstdint>
#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace lockstep {

// Each entry is a node shared by a hash map, which finds it by key, and a list, which holds the
// order. The node knows its place in the list, so it can be unlinked without a search. Adding and
// removing raise a version number that Iterator checks, while the enumerators of the key and value
// views rely on the removed flag of a node instead. OrderedSet is built on the same dictionary,
// with an empty value per key.
template <class TKey, class TValue, class Hash = std::hash<TKey>, class Equal = std::equal_to<TKey>>
class OrderedDictionary {
 public:
  using Pair = std::pair<TKey, TValue>;

  // The capacity is only the initial number of buckets in the hash map.
  explicit OrderedDictionary(int capacity = 0, const Hash& hash = {}, const Equal& equal = {})
      : nodes(static_cast<size_t>(capacity), hash, equal) {}
  // A copy of the nodes would keep places that point into the list of the original.
  OrderedDictionary(const OrderedDictionary&) = delete;
  OrderedDictionary& operator=(const OrderedDictionary&) = delete;

  void Add(const TKey& key, TValue value) {
    if (ContainsKey(key)) throw std::invalid_argument("the key already exists");
    Append(key, std::move(value));
  }
  // An existing key keeps its position.
  void Set(const TKey& key, TValue value) {
    if (const auto found = nodes.find(key); found != nodes.end()) {
      // The version stays the same, so a running Iterator carries on and sees the new value.
      found->second->pair = {key, std::move(value)};
    } else {
      Append(key, std::move(value));
    }
  }
  bool Remove(const TKey& key) {
    const auto found = nodes.find(key);
    if (found == nodes.end()) return false;
    // An enumerator may still hold this node, and the flag tells it that the place is no longer
    // valid. The list entry goes first, because its place is read through the map entry. The key
    // is not used after the lookup, so it may refer to the entry being removed.
    found->second->removed = true;
    order.erase(found->second->place);
    nodes.erase(found);
    ++version;
    return true;
  }
  void Clear() {
    // Enumerators keep their current node alive beyond this point, so each node has to be flagged
    // before the list lets go of it.
    for (const auto& node : order) node->removed = true;
    nodes.clear();
    order.clear();
    ++version;
  }

  // The reference is valid until the entry is removed; TryGetValue returns a copy instead.
  const TValue& operator[](const TKey& key) const {
    const auto found = nodes.find(key);
    if (found == nodes.end()) throw std::out_of_range("no such key");
    return found->second->pair.second;
  }
  std::optional<TValue> TryGetValue(const TKey& key) const {
    const auto found = nodes.find(key);
    return found == nodes.end() ? std::nullopt : std::optional(found->second->pair.second);
  }
  bool ContainsKey(const TKey& key) const { return nodes.contains(key); }
  int Count() const { return static_cast<int>(order.size()); }

 private:
  struct Node {
    Pair pair;
    bool removed = false;
    // Stays valid while other entries come and go, as list iterators do.
    typename std::list<std::shared_ptr<Node>>::iterator place{};
  };
  using Order = std::list<std::shared_ptr<Node>>;

  void Append(const TKey& key, TValue value) {
    const auto node = std::make_shared<Node>(Node{{key, std::move(value)}});
    // The place exists only after the insertion, so it is filled in afterwards.
    node->place = order.insert(order.end(), node);
    nodes.emplace(key, node);
    ++version;
  }

  std::unordered_map<TKey, std::shared_ptr<Node>, Hash, Equal> nodes;
  Order order;
  uint64_t version = 0;

 public:
  // Iterates over the pairs. Raises if entries are added or removed meanwhile.
  class Iterator {
   public:
    const Pair& operator*() const { return (*at)->pair; }
    const Pair* operator->() const { return &(*at)->pair; }
    Iterator& operator++() {
      // Must come before the step: if the current entry was removed, its list node is gone and
      // cannot be stepped from.
      if (version != dictionary->version) throw std::logic_error("the dictionary changed during an iteration");
      ++at;
      return *this;
    }
    bool operator==(const Iterator& other) const { return at == other.at; }

   private:
    friend OrderedDictionary;
    Iterator(const OrderedDictionary& dictionary, typename Order::const_iterator at)
        : dictionary(&dictionary), at(at), version(dictionary.version) {}
    const OrderedDictionary* dictionary;
    typename Order::const_iterator at;
    uint64_t version;
  };
  Iterator begin() const { return {*this, order.begin()}; }
  Iterator end() const { return {*this, order.end()}; }

  // Only the keys, or only the values. Unlike Iterator, its enumerator tolerates changes: it includes entries appended
  // meanwhile, and ends if the current entry is removed.
  template <auto Part>
  class View {
   public:
    using Element = std::remove_cvref_t<decltype(std::declval<Pair>().*Part)>;
    // Starts before the first entry, so MoveNext must have succeeded once before Current is read.
    class Enumerator {
     public:
      explicit Enumerator(const OrderedDictionary& parent) : parent(&parent) {}
      bool MoveNext() {
        if (current && current->removed) return false;
        // The next entry is looked up only now, so entries appended in the meantime are found,
        // even after MoveNext has returned false at the end.
        const auto next = current ? std::next(current->place) : parent->order.begin();
        if (next == parent->order.end()) return false;
        current = *next;
        return true;
      }
      const auto& Current() const { return current->pair.*Part; }
      void Reset() { current = nullptr; }

     private:
      const OrderedDictionary* parent;
      // Shares ownership, so Current can still be read after the entry has been removed.
      std::shared_ptr<Node> current;
    };

    // Only refers to the dictionary, which must outlive the view.
    explicit View(const OrderedDictionary& parent) : parent(parent) {}
    int Count() const { return parent.Count(); }
    Enumerator GetEnumerator() const { return Enumerator(parent); }
    bool Contains(const Element& item) const {  // compares with ==, not with the dictionary's own equality
      for (const Pair& pair : parent)
        if (pair.*Part == item) return true;
      return false;
    }
    void CopyTo(std::span<Element> array, int arrayIndex) const {
      // Checked before the first write, so an array that is too small stays untouched.
      CheckRoom(array.size(), arrayIndex, Count());
      for (const Pair& pair : parent) array[arrayIndex++] = pair.*Part;
    }

   private:
    const OrderedDictionary& parent;
  };
  View<&Pair::first> Keys() const { return View<&Pair::first>(*this); }
  View<&Pair::second> Values() const { return View<&Pair::second>(*this); }

  void CopyTo(std::span<Pair> array, int arrayIndex) const {
    CheckRoom(array.size(), arrayIndex, Count());
    for (const Pair& pair : *this) array[arrayIndex++] = pair;
  }

  static void CheckRoom(size_t size, int arrayIndex, int count) {
    if (arrayIndex < 0) throw std::out_of_range("arrayIndex");
    // Signed, so that an index past the end gives a negative room: size 2 and index 4 give -2.
    // With size 5 and index 3 there is room for 2, so a count of 3 is refused.
    if (static_cast<int64_t>(size) - arrayIndex < count)
      throw std::invalid_argument("array does not have enough space starting at arrayIndex");
  }
};

// Wraps an OrderedDictionary whose keys are the items, which gives it the order, the lookup and
// the checks during iteration. Add and Enqueue are the same operation, and Dequeue takes from the
// front.
template <class T, class Hash = std::hash<T>, class Equal = std::equal_to<T>>
class OrderedSet {
 public:
  explicit OrderedSet(const Hash& hash = {}, const Equal& equal = {}) : items(0, hash, equal) {}

  bool Add(const T& item) {  // false if the item is already there
    // An item that is already there keeps its place: after enqueuing A, B and A, Dequeue returns
    // A, then B.
    if (items.ContainsKey(item)) return false;
    items.Add(item, {});
    return true;
  }
  bool Enqueue(const T& item) { return Add(item); }
  T Dequeue() {  // removes the oldest item
    if (Count() == 0) throw std::logic_error("the set is empty");
    // Copied first, because Remove destroys the entry that holds it.
    T oldest = items.begin()->first;
    items.Remove(oldest);
    return oldest;
  }
  bool Remove(const T& item) { return items.Remove(item); }
  bool Contains(const T& item) const { return items.ContainsKey(item); }
  int Count() const { return items.Count(); }
  void Clear() { items.Clear(); }
  void CopyTo(std::span<T> array, int arrayIndex) const { items.Keys().CopyTo(array, arrayIndex); }

 private:
  struct Nothing {};
  using Items = OrderedDictionary<T, Nothing, Hash, Equal>;
  Items items;

 public:
  // Shows only the key of each pair. Like the dictionary's own iterator, it raises when advanced
  // after an item was added or removed.
  struct Iterator {
    typename Items::Iterator at;
    const T& operator*() const { return at->first; }
    Iterator& operator++() {
      ++at;
      return *this;
    }
    bool operator==(const Iterator&) const = default;
  };
  Iterator begin() const { return {items.begin()}; }
  Iterator end() const { return {items.end()}; }
};

}  // namespace lockstep
