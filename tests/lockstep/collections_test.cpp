/*
 * Pins down the exact behaviour of the lockstep collections: the order in which they give out
 * their entries, the kind of error they raise, and what happens at their limits. Each test fills a
 * small container, changes it and compares the whole result, mostly as text or as a list, so that
 * a change of order shows up as well as a wrong value. Later steps in a test build on the state
 * left by earlier ones, so lines cannot be moved freely.
 */
#include <gtest/gtest.h>

#include <array>
#include <optional>

#include "lockstep/collections/matrix.h"
#include "lockstep/collections/ordered_dictionary.h"
#include "lockstep/collections/priority_queue.h"
#include "lockstep/collections/sequences.h"
#include "lockstep/collections/tuple.h"

namespace lockstep {
namespace {

// Writes the pairs in the order of iteration, so one comparison checks keys, values and order.
template <class Dictionary>
std::string Text(const Dictionary& dictionary) {
  std::string text;
  for (const auto& [key, value] : dictionary) text += TextOf(key) + "=" + TextOf(value) + " ";
  return text;
}

TEST(OrderedDictionary, KeepsInsertionOrder) {
  OrderedDictionary<int, std::string> dictionary;
  for (const int key : {3, 1, 2}) dictionary.Add(key, "a");
  // Set keeps the place of a key that is there and appends one that is not, while Add refuses a
  // duplicate.
  dictionary.Set(1, "b");
  dictionary.Set(9, "c");
  EXPECT_EQ(Text(dictionary), "3=a 1=b 2=a 9=c ");
  EXPECT_THROW(dictionary.Add(2, "x"), std::invalid_argument);
  EXPECT_TRUE(dictionary.Remove(3));
  EXPECT_FALSE(dictionary.Remove(3));
  // A key that was removed has lost its place and comes back at the end.
  dictionary.Add(3, "d");
  EXPECT_EQ(Text(dictionary), "1=b 2=a 9=c 3=d ");
  EXPECT_EQ(dictionary[9], "c");
  EXPECT_THROW(dictionary[4], std::out_of_range);
  EXPECT_EQ(dictionary.TryGetValue(4), std::nullopt);
  // The first removal takes effect before the loop fails: key 1 is gone, which is why the copy
  // below finds just 2, 9 and 3.
  EXPECT_THROW(
      {
        for (const auto& pair : dictionary) dictionary.Remove(pair.first);
      },
      std::logic_error);

  std::array<int, 5> keys{};
  dictionary.Keys().CopyTo(std::span(keys), 2);
  EXPECT_EQ(keys, (std::array{0, 0, 2, 9, 3}));
  // Three keys from index 3 would need six places, and there are five. A negative index is a
  // different error from too little room.
  EXPECT_THROW(dictionary.Keys().CopyTo(std::span(keys), 3), std::invalid_argument);
  EXPECT_THROW(dictionary.Keys().CopyTo(std::span(keys), -1), std::out_of_range);
}

TEST(OrderedDictionary, UsesCustomHashAndEquality) {
  const auto hash = [](const std::string& text) { return text.size(); };
  // Setting bit 32 turns an ASCII capital into its small letter: 75 for K becomes 107, as for k.
  // Keys that count as equal must also have equal hashes, which holds here since both have length
  // 1.
  const auto equal = [](const std::string& a, const std::string& b) { return (a[0] | 32) == (b[0] | 32); };
  OrderedDictionary<std::string, int, decltype(hash), decltype(equal)> dictionary;
  dictionary.Add("k", 1);
  // Replaces the stored key along with the value, so the text shows the capital.
  dictionary.Set("K", 2);
  EXPECT_EQ(Text(dictionary), "K=2 ");
  EXPECT_TRUE(dictionary.ContainsKey("k"));
  // The view of the keys compares with plain equality and not with the dictionary's own.
  EXPECT_FALSE(dictionary.Keys().Contains("k"));
}

TEST(OrderedDictionary, KeyEnumeratorToleratesChanges) {
  OrderedDictionary<int, int> dictionary;
  dictionary.Add(1, 10);
  auto keys = dictionary.Keys().GetEnumerator();
  EXPECT_TRUE(keys.MoveNext());
  EXPECT_FALSE(keys.MoveNext());
  // The enumerator had already reached the end, yet it goes on when a key is appended.
  dictionary.Add(2, 20);
  EXPECT_TRUE(keys.MoveNext());
  EXPECT_EQ(keys.Current(), 2);
  dictionary.Add(3, 30);
  // The removal moves key 3 up to the second place, which the enumerator has passed already. It
  // therefore ends without having visited that key.
  dictionary.Remove(2);
  EXPECT_FALSE(keys.MoveNext());
}

TEST(OrderedSet, IsAQueueWithoutDuplicates) {
  OrderedSet<std::string> set;
  for (const char* item : {"a", "b", "a", "c"}) set.Enqueue(item);
  EXPECT_EQ(set.Count(), 3);
  // Braces guarantee evaluation from left to right, which the order of these calls relies on.
  EXPECT_EQ((std::vector{set.Dequeue(), set.Dequeue(), set.Dequeue()}), (std::vector<std::string>{"a", "b", "c"}));
  EXPECT_THROW(set.Dequeue(), std::logic_error);
}

// An entry that carries its own Index in the queue. Comparison looks at the priority alone, so two
// different tickets of equal priority count as equal; the queue holds pointers and tells them
// apart by address.
struct Ticket : HasIndex {
  int priority;
  explicit Ticket(int priority) : priority(priority) {}
  auto operator<=>(const Ticket& other) const { return priority <=> other.priority; }
  bool operator==(const Ticket& other) const { return priority == other.priority; }
};

TEST(PriorityQueue, PopsTheSmallestEntryFirst) {
  PriorityQueue<int> queue;
  for (const int entry : {5, 3, 8, 1}) queue.Push(entry);
  std::vector<int> popped;
  // The fifth call meets an empty queue and gets 0 instead of an exception.
  for (int i = 0; i < 5; ++i) popped.push_back(queue.Pop());
  EXPECT_EQ(popped, (std::vector{1, 3, 5, 8, 0}));

  // With equal entries the order is not that of insertion. After a is popped, the last entry, c,
  // moves to the top and stays there, as b is not smaller.
  PriorityQueue<char> equals([](char, char) { return 0; });
  for (const char entry : {'a', 'b', 'c'}) equals.Push(entry);
  EXPECT_EQ((std::string{equals.Pop(), equals.Pop(), equals.Pop()}), "acb");
}

TEST(PriorityQueue, MovesAnEntryWhosePriorityChanged) {
  Ticket a(1), b(2), c(3), stranger(0);
  HasIndexPriorityQueue<Ticket> queue;
  for (Ticket* ticket : {&a, &b, &c}) queue.Push(ticket);
  // The queue does not notice a changed priority by itself, so Update has to follow each change,
  // up or down.
  c.priority = 0;
  queue.Update(&c);
  EXPECT_EQ(queue.Peek(), &c);
  c.priority = 9;
  queue.Update(&c);
  // A ticket that was never pushed is ignored. With priority 0 it would otherwise be popped ahead
  // of a.
  queue.Update(&stranger);
  EXPECT_EQ(queue.Pop(), &a);
  EXPECT_EQ(a.Index, -1);
  EXPECT_FALSE(queue.Contains(&a));
  EXPECT_EQ(queue.Pop(), &b);
  queue.Clear();
  // Clear also resets the index of entries that were still inside, so they do not look as if they
  // were queued.
  EXPECT_EQ(c.Index, -1);
}

TEST(PrioritySet, IgnoresDuplicates) {
  PrioritySet<int> set;
  for (const int entry : {2, 1, 2}) set.Push(entry);
  EXPECT_EQ(set.Count(), 2);
  EXPECT_EQ(set.Pop(), 1);
  set.Push(1);
  EXPECT_EQ(set.Pop(), 1);
  set.Clear();
  // The 2 was still inside when the set was cleared, so this works only if Clear forgets the known
  // entries too.
  set.Push(2);
  EXPECT_EQ(set.Pop(), 2);
}

TEST(Tuple, ComparesAndHashesItemByItem) {
  // Each step is hash * 31 + item: 1 * 31 + 2 = 33. The sum wraps at 32 bits, as the case with the
  // highest int shows.
  EXPECT_EQ(Tuple(1, 2).GetHashCode(), 33);
  EXPECT_EQ(Tuple(2, 1).GetHashCode(), 63);
  EXPECT_EQ(Tuple(std::numeric_limits<int>::max(), 0).GetHashCode(), 2147483617);
  EXPECT_EQ(Vector2Int(1, 2).GetHashCode(), 33);
  EXPECT_EQ(Vector2Fixed(int64_t{1} << 32, 0).GetHashCode(), 31);
  // A missing item hashes as 0 and sorts before a present one, even a negative.
  EXPECT_EQ(Tuple(std::optional<int>(), 5).GetHashCode(), 5);
  EXPECT_LT(Tuple(1, 2), Tuple(1, 3));
  EXPECT_LT(Tuple(std::optional<int>()), Tuple(std::optional(-7)));
  EXPECT_NE(Tuple(1, 2), Tuple(2, 1));
  // The eighth item sits in a tuple of its own, hence the inner brackets.
  EXPECT_EQ(CreateTuple(1, 2, 3, 4, 5, 6, 7, 8).ToString(), "(1, 2, 3, 4, 5, 6, 7, (8))");

  struct Lengths {
    int Compare(const std::string& a, const std::string& b) const { return int(a.size()) - int(b.size()); }
  };
  EXPECT_EQ(Tuple(std::string("b")).CompareTo(Tuple(std::string("a")), Lengths()), 0);
}

TEST(Matrix, SurvivesARoundTrip) {
  Matrix<int> matrix({3, 2});
  int next = 0;
  for (int& element : matrix) element = next++;
  // The first coordinate runs fastest: in rows of 3, element (1, 1) is number 1 * 3 + 1 = 4.
  EXPECT_EQ((matrix[{1, 1}]), 4);
  EXPECT_EQ(matrix.ToSerialForm(), "(3, 2)\n0\n1\n2\n3\n4\n5\n");
  EXPECT_EQ(Matrix<int>::MatrixFromSerialForm(matrix.ToSerialForm())->ToSerialForm(), matrix.ToSerialForm());
  try {
    // Each coordinate is checked by itself. As a plain offset, 3 would still lie within the six
    // elements.
    matrix[{3, 0}] = 1;
    FAIL();
  } catch (const std::out_of_range& error) {
    EXPECT_STREQ(error.what(), "index (3, 0) must be positive and less than (3, 2)");
  }

  // A copy shares its elements with the original, while Clone has its own. The write below is seen
  // through the first only.
  const Matrix<int> shared = matrix, clone = matrix.Clone();
  matrix[{0, 0}] = 7;
  EXPECT_EQ((shared[{0, 0}]), 7);
  EXPECT_EQ((clone[{0, 0}]), 0);

  // Windows line ends and a missing last one are accepted, and a line that is no number counts as
  // 0.
  EXPECT_EQ(Matrix<int>::MatrixFromSerialForm("(2, 1)\r\nabc\r\n5")->ToSerialForm(), "(2, 1)\n0\n5\n");
  EXPECT_EQ(Matrix<bool>::MatrixFromSerialForm("(2, 1)\nTRUE\nFalse\n")->ToSerialForm(), "(2, 1)\nTrue\nFalse\n");
  // Too few lines or a huge size give an empty result, while a negative size or an unsupported
  // element type throws.
  EXPECT_FALSE(Matrix<int>::MatrixFromSerialForm("(2, 1)\n1\n"));
  EXPECT_FALSE(Matrix<int>::MatrixFromSerialForm("(2000000000, 2000000000)\n1\n"));
  EXPECT_THROW(Matrix<int>::MatrixFromSerialForm("(-2, 1)\n1\n"), std::invalid_argument);
  EXPECT_THROW(Matrix<float>::MatrixFromSerialForm("(1, 1)\n1\n"), std::invalid_argument);
}

TEST(Sequences, ChainAndZip) {
  const std::vector<int> one{1, 2}, none, three{3};
  std::string text;
  // A null part is skipped like an empty one.
  for (const int item : ChainedEnumerable<std::vector<int>>{&one, nullptr, &none, &three}) text += TextOf(item);
  for (const int item : ChainedEnumerable<std::vector<int>>{}) text += TextOf(item);
  EXPECT_EQ(text, "123");

  text.clear();
  const std::string letters = "abc";
  // Ends with the shorter sequence, so the c is left out.
  for (const auto& entry : Zip(letters, one)) text += TextOf(entry.Index) + entry.Value1 + TextOf(entry.Value2) + " ";
  EXPECT_EQ(text, "0a1 1b2 ");
}

}  // namespace
}  // namespace lockstep
