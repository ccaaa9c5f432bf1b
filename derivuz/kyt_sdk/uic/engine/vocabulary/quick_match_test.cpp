/*
 * Checks the hits and their order, once by hand and once against a plain comparison at every place
 * of random texts.
 */
#include "derivuz/kyt_sdk/uic/engine/vocabulary/quick_match.h"

#include <gtest/gtest.h>

#include <random>
#include <set>
#include <utility>

namespace {

using kyt_sdk_impl::QuickMatch;
using Hits = std::vector<std::pair<std::u16string, size_t>>;

Hits search(const std::vector<std::u16string>& words, std::u16string_view text,
            size_t limit = SIZE_MAX) {
  const QuickMatch match(std::vector<std::u16string_view>(words.begin(), words.end()));
  Hits hits;
  match.search(text, [&](uint32_t word, size_t offset) {
    hits.emplace_back(words[word], offset);
    // The hit is already stored when this is asked, so a limit of 3 gives three hits, not two.
    return hits.size() < limit;
  });
  return hits;
}

TEST(QuickMatch, ReportsOneUnitWordsFirstAndShorterWordsBeforeLonger) {
  // In u"xabcbd", "ab" and "abcbd" both begin at 1, and the shorter one leads. "b" at 4 still
  // comes before them, because words of one unit have a pass of their own.
  const Hits all = {{u"b", 2}, {u"b", 4}, {u"ab", 1}, {u"abcbd", 1}, {u"cb", 3}};
  EXPECT_EQ(search({u"abcbd", u"cb", u"ab", u"b"}, u"xabcbd"), all);
  EXPECT_EQ(search({u"abcbd", u"cb", u"ab", u"b"}, u"xabcbd", 3),
            Hits(all.begin(), all.begin() + 3));
  EXPECT_EQ(search({}, u"xabcbd"), Hits());
}

TEST(QuickMatch, FindsWhatComparingAtEveryPlaceFinds) {
  std::mt19937 random(1);
  const auto random_text = [&random](size_t longest) {
    std::u16string text(1 + random() % longest, 0);
    for (char16_t& unit : text) unit = u"aab\u4e2d"[random() % 4];
    return text;
  };
  for (int round = 0; round < 300; ++round) {
    // The set drops duplicates, which QuickMatch doesn't allow.
    std::set<std::u16string> words;
    for (int i = 0; i < 40; ++i) words.insert(random_text(7));
    const std::u16string text = random_text(60);

    Hits one_unit, longer;
    for (size_t i = 0; i < text.size(); ++i) {
      for (const std::u16string& word : words) {  // in order: the shorter first
        // compare() cuts the text off at its end, so a word that would run past it counts as
        // different.
        if (text.compare(i, word.size(), word) != 0) continue;
        (word.size() == 1 ? one_unit : longer).emplace_back(word, i);
      }
    }
    one_unit.insert(one_unit.end(), longer.begin(), longer.end());
    ASSERT_EQ(search({words.begin(), words.end()}, text), one_unit);
  }
}

}  // namespace
