// Two lazy sequences: one concatenates several sequences, the other pairs two. They only refer to the underlying
// sequences, which must outlive them.
#pragma once

#include <initializer_list>
#include <iterator>
#include <ranges>
#include <vector>

namespace lockstep {

template <std::ranges::input_range Sequence>
class ChainedEnumerable {
 public:
  ChainedEnumerable(std::initializer_list<const Sequence*> sequences) {
    for (const Sequence* sequence : sequences)
      if (sequence) enumerators.push_back(sequence);
  }

  class Iterator {
   public:
    explicit Iterator(const std::vector<const Sequence*>& sequences) : sequences(&sequences) { Open(); }
    decltype(auto) operator*() const { return *at; }
    Iterator& operator++() {
      if (++at == std::ranges::end(*(*sequences)[current])) {
        ++current;
        Open();
      }
      return *this;
    }
    bool operator==(std::default_sentinel_t) const { return current == sequences->size(); }

   private:
    void Open() {  // moves on to the next sequence that is not empty
      for (; current < sequences->size(); ++current)
        if ((at = std::ranges::begin(*(*sequences)[current])) != std::ranges::end(*(*sequences)[current])) return;
    }
    const std::vector<const Sequence*>* sequences;
    size_t current = 0;
    std::ranges::iterator_t<const Sequence> at{};
  };
  Iterator begin() const { return Iterator(enumerators); }
  std::default_sentinel_t end() const { return {}; }

 private:
  std::vector<const Sequence*> enumerators;
};

template <class T1, class T2>
struct ZipEntry {
  int Index;
  T1 Value1;
  T2 Value2;
};

// Ends with the shorter sequence. Once the first one has ended, the second is not advanced any more.
template <std::ranges::input_range First, std::ranges::input_range Second>
class Zip {
 public:
  Zip(const First& collection1, const Second& collection2) : collection1(&collection1), collection2(&collection2) {}

  class Iterator {
   public:
    explicit Iterator(const Zip& zip)
        : zip(&zip), at1(std::ranges::begin(*zip.collection1)), at2(std::ranges::begin(*zip.collection2)) {}
    auto operator*() const {
      return ZipEntry<std::ranges::range_value_t<First>, std::ranges::range_value_t<Second>>{index, *at1, *at2};
    }
    Iterator& operator++() {
      ++index;
      if (++at1 != std::ranges::end(*zip->collection1)) ++at2;
      return *this;
    }
    bool operator==(std::default_sentinel_t) const {
      return at1 == std::ranges::end(*zip->collection1) || at2 == std::ranges::end(*zip->collection2);
    }

   private:
    const Zip* zip;
    std::ranges::iterator_t<const First> at1;
    std::ranges::iterator_t<const Second> at2;
    int index = 0;
  };
  Iterator begin() const { return Iterator(*this); }
  std::default_sentinel_t end() const { return {}; }

 private:
  const First* collection1;
  const Second* collection2;
};

}  // namespace lockstep
