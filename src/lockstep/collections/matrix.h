// A two-dimensional array, with a text form of one element per line. Copies share their elements; Clone copies them.
#pragma once

#include <algorithm>
#include <charconv>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

#include "lockstep/collections/text_of.h"
#include "lockstep/math/vectors.h"

namespace lockstep {

// Stores the elements in one shared array, column by column, while Iterator visits them row by
// row. Writing and reading the text form both go through Iterator, so their order agrees whatever
// the layout of the array. Reading takes the size from the first line, creates the matrix and then
// fills it line by line.
template <class T>
class Matrix {
 public:
  explicit Matrix(Vector2Int size) : size(size) {
    if (!size.IsPositive()) throw std::invalid_argument("size must be positive (in both X and Y values)");
    // The new elements are value-initialized, so numbers start at 0 and bools at false.
    matrix = std::make_shared<T[]>(ElementCount(size));
  }
  // Takes over the array without copying it: element (x, y) is at x * height + y.
  Matrix(std::shared_ptr<T[]> elements, Vector2Int size) : size(size), matrix(std::move(elements)) {}

  Vector2Int Length() const { return size; }
  bool Contains(Vector2Int index) const { return index.IsPositive() && index.WithinRangeExclusive(size); }
  // A const matrix still hands out writable elements, and a write shows in all copies that share
  // the array.
  T& operator[](Vector2Int index) const {
    if (!Contains(index))
      throw std::out_of_range("index " + index.ToString() + " must be positive and less than " + size.ToString());
    // With a size of (4, 3), index (2, 1) is at 2 * 3 + 1 = 7.
    return matrix[static_cast<size_t>(index.X) * size.Y + index.Y];
  }

  Matrix Clone() const {
    Matrix clone(size);
    std::copy_n(matrix.get(), ElementCount(size), clone.matrix.get());
    return clone;
  }

  // Iterates over all elements, row by row.
  class Iterator {
   public:
    // Keeps a pointer to the matrix, which must outlive the iterator.
    explicit Iterator(const Matrix& matrix) : matrix(&matrix), at(matrix.size) {}
    T& operator*() const { return (*matrix)[*at]; }
    Iterator& operator++() {
      ++at;
      return *this;
    }
    bool operator==(std::nullptr_t end) const { return at == end; }

   private:
    const Matrix* matrix;
    RectanglePoints<Vector2Int> at;
  };
  Iterator begin() const { return Iterator(*this); }
  std::nullptr_t end() const { return nullptr; }

  std::string ToSerialForm() const {
    std::string text = size.ToString() + "\n";
    for (const T& element : *this) text += TextOf(element) + "\n";
    return text;
  }

  // Returns nothing if the size is invalid or lines are missing. An element that cannot be parsed keeps its default.
  static std::optional<Matrix> MatrixFromSerialForm(std::string_view text) {
    const auto first = NextLine(text);
    Vector2Int size;
    if (!first || !Vector2Int::TryParse(*first, size)) return {};
    // Checked before the array is allocated: a size of 1000 by 1000 with 50 characters left is
    // refused here.
    if (size.IsPositive() && ElementCount(size) > text.size()) return {};  // every element needs at least a line break
    Matrix matrix(size);
    for (T& element : matrix) {
      const auto line = NextLine(text);
      if (!line) return {};
      ReadElement(*line, element);
    }
    return matrix;
  }

 private:
  // Widens before multiplying, as 70000 * 70000 does not fit in 32 bits.
  static size_t ElementCount(Vector2Int size) { return static_cast<size_t>(size.X) * static_cast<size_t>(size.Y); }

  // Cuts the first line off the text. An empty line gives an empty view, and only an exhausted
  // text gives nothing, so "5\n" holds one line, not two.
  static std::optional<std::string_view> NextLine(std::string_view& text) {
    if (text.empty()) return {};
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    const std::string_view line = text.substr(0, end);
    text.remove_prefix(end);
    text.remove_prefix(text.starts_with("\r\n") ? 2 : text.empty() ? 0 : 1);
    return line;
  }

  static void ReadElement(std::string_view text, T& element) {
    if constexpr (std::is_same_v<T, int>) {
      int value = 0;
      const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
      // The whole line must be a number: "7x", " 7" and "+7" all leave the element as it was.
      if (error == std::errc() && end == text.data() + text.size()) element = value;
    } else if constexpr (std::is_same_v<T, Vector2Int> || std::is_same_v<T, Vector2Fixed>) {
      T::TryParse(text, element);
    } else if constexpr (std::is_same_v<T, bool>) {
      // Accepts "true" in upper or lower case; other texts give false.
      element = std::ranges::equal(text, std::string_view("true"),
                                   [](char a, char b) { return a == b || (a >= 'A' && a <= 'Z' && a + 32 == b); });
    } else {
      // Raised only when an element is read, so matrices of other types work as long as they are
      // not read from text.
      throw std::invalid_argument("Matrix cannot deserialize type yet");
    }
  }

  Vector2Int size;
  std::shared_ptr<T[]> matrix;
};

}  // namespace lockstep
