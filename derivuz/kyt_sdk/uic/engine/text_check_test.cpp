// The engine beside a slow, obvious one, on random texts and vocabularies.
#include "derivuz/kyt_sdk/uic/engine/text_check.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>
#include <string>
#include <vector>

#include "derivuz/kyt_sdk/uic/engine/uic_mydirty.h"

namespace {

using namespace kyt_sdk_impl;

// Words and texts are made of few characters, so that the words are often found.
const std::u32string kWordCharacters = U"aaabb1\u4e71\u4e71\u56fd\u4e82\U0001F595-*";
const std::u32string kTextCharacters =
    U"aaabbAB11\uff21\uff42\u4e71\u4e71\u4e82\u56fd\u570b\U0001F595  -*\u3002x";

// Only the pairs that occur in the two strings above; any other Chinese character stays as it is.
const std::map<char32_t, char32_t> kSimplified = {{U'\u4e82', U'\u4e71'}, {U'\u570b', U'\u56fd'}};

bool is_ascii_letter(char32_t c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool is_han(char32_t c) { return c >= 0x4e00 && c <= 0x9fa5; }
char32_t lower(char32_t c) { return c >= 'A' && c <= 'Z' ? c + 32 : c; }

std::string to_utf8(const std::u32string& text) {
  std::string utf8;
  for (const char32_t c : text) {
    if (c < 0x80) {
      utf8 += static_cast<char>(c);
    } else {
      const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
      // The cast keeps the low eight bits, where the shift has left the mark of the length. U+4E71
      // has more = 2, so 0x1E0 | 4 becomes 0xE4, and 0xB9 and 0xB1 follow.
      utf8 += static_cast<char>((0xF0 << (3 - more)) | c >> (6 * more));
      for (int i = more - 1; i >= 0; --i) utf8 += static_cast<char>(0x80 | (c >> (6 * i) & 0x3F));
    }
  }
  return utf8;
}

// Compares every word with every place of what a look sees, then judges the hits one by one. It
// counts in whole characters, while the engine counts in units of UTF-16, so U+1F595 is one
// character here and two units there.
struct SlowEngine {
  // The rules of each word: level, type, language, anywhere, word type.
  std::map<std::u32string, std::set<std::vector<int>>> words;

  struct Verdict {
    uint32_t result = 0, level = 0;
    std::u32string text;
  };

  struct Hit {
    std::u32string word;
    size_t first, last;  // in the text
  };

  // Returns what the look with this number, counted as in TextCheck::run(), makes of a character.
  static char32_t seen(int look, char32_t c) {
    switch (look) {
      case 0:
        return lower(c);
      case 1:
        if ((c >= 0xff21 && c <= 0xff3a) || (c >= 0xff41 && c <= 0xff5a)) c -= 0xfee0;
        return is_ascii_letter(c) ? lower(c) : 0;
      case 2:
        if (!is_han(c)) return 0;
        return kSimplified.count(c) ? kSimplified.at(c) : c;
      default:
        // The asterisk is left out too, so this look also joins what stands on both sides of an
        // earlier mask: "a**b" reads "ab".
        return std::u32string(U" -*\u3002").find(c) != std::u32string::npos ? 0 : lower(c);
    }
  }

  // Hits point into the text, not into what the look sees. In "a-b", the look at the mixture sees
  // "ab" at places 0 and 2, so the hit spans the hyphen and a mask covers it.
  std::vector<Hit> find(const std::u32string& text, int look) const {
    std::u32string reduced;
    std::vector<size_t> places;
    for (size_t i = 0; i < text.size(); ++i) {
      if (!seen(look, text[i])) continue;
      reduced += seen(look, text[i]);
      places.push_back(i);
    }
    std::vector<Hit> hits;
    // The order of the hits matters: the word judged last gives the level, and without masks the
    // first dirty word ends the look.
    for (const bool one_unit : {true, false}) {  // words of one unit are reported first
      for (size_t i = 0; i < reduced.size(); ++i) {
        for (const auto& [word, infos] : words) {  // in order, so the shorter first
          const bool is_one_unit = word.size() == 1 && word[0] < 0x10000;
          // Near the end, compare() takes only the characters that are left, so a word that is too
          // long is unequal and places[] isn't read beyond its end.
          if (is_one_unit != one_unit || reduced.compare(i, word.size(), word) != 0) continue;
          hits.push_back({word, places[i], places[i + word.size() - 1]});
        }
      }
    }
    return hits;
  }

  bool stands_alone(const std::u32string& text, const Hit& hit) const {
    for (const char32_t c : hit.word) {
      if (!is_ascii_letter(c)) return true;
    }
    if (hit.first > 0 && is_ascii_letter(text[hit.first - 1])) return false;
    if (hit.last + 1 < text.size() && is_ascii_letter(text[hit.last + 1])) return false;
    for (size_t i = hit.first; i <= hit.last; ++i) {
      if (is_han(text[i])) return false;
    }
    return true;
  }

  Verdict check(std::u32string text, int door_level, bool replace, int language,
                const std::set<int>& types) const {
    Verdict verdict;
    int highest = 0;
    for (int look = 0; look < 4; ++look) {
      // Set anew for each look: without masks, a dirty word ends its own look, but a later look
      // can still change the level or raise the highest one.
      bool settled = false;
      for (const Hit& hit : find(text, look)) {
        for (const std::vector<int>& info : words.at(hit.word)) {
          if (settled || info[0] < door_level) continue;
          if (info[2] != 0 && info[2] != language) continue;
          if (info[4] != 0 && !types.empty() && !types.count(info[4])) continue;
          // The hits were found before this look masked anything, but their neighbours are read
          // from the text as masked so far. In "ab", if "a" may stand anywhere and is masked
          // first, "b" then stands alone.
          if (info[3] == 0 && !stands_alone(text, hit)) {
            verdict.level = 0;
            continue;
          }
          verdict.level = info[0];
          highest = std::max(highest, info[0]);
          verdict.result = highest == 15 ? 1 : 2;
          settled = !replace;
          if (replace) std::fill(&text[hit.first], &text[hit.last] + 1, U'*');
        }
      }
    }
    verdict.text = text;
    return verdict;
  }
};

TEST(TextCheck, AgreesWithASlowObviousEngine) {
  std::mt19937 random(1);
  const auto any_of = [&](const std::u32string& characters, size_t longest) {
    std::u32string text(1 + random() % longest, 0);
    for (char32_t& c : text) c = characters[random() % characters.size()];
    return text;
  };
  int dirty = 0;
  for (int round = 0; round < 500; ++round) {
    SlowEngine slow;
    std::string file;
    for (int line = 0; line < 12; ++line) {
      const std::u32string word = any_of(kWordCharacters, 5);
      // Three rules in eight have level 15 (1/3 + 2/3 * 1/16), so that both dirty results come up.
      const std::vector<int> info = {random() % 3 ? int(random() % 16) : 15, int(random() % 2),
                                     int(random() % 2), int(random() % 2), int(random() % 3)};
      // The set sorts the rules of a word by level first and drops duplicates. The engine must
      // judge them in an order that gives the same last level.
      slow.words[word].insert(info);
      file += std::to_string(info[0]) + " " + to_utf8(word);
      for (int i = 1; i < 5; ++i) file += " " + std::to_string(info[i]);
      file += "\n";
    }
    const UicMydirty engine{
        std::make_shared<Vocabulary>(file), std::make_shared<SpecialCharacters>(), {}};
    for (int i = 0; i < 10; ++i) {
      const std::u32string text = any_of(kTextCharacters, random() % 8 ? 30 : 300);
      UicCheckRequest request{.door_level = int(random() % 12),
                              .if_replace = random() % 3 != 0,
                              .local_language = uint32_t(random() % 2)};
      std::set<int> types;
      // Half of the requests name no type, so that all rules count; the others leave out the rules
      // of type 2.
      if (random() % 2) types.insert(1);
      for (const int type : types) request.word_types.insert(type);

      std::string bytes = to_utf8(text);
      SCOPED_TRACE(file + bytes);
      const UicVerdict verdict = engine.uic_check(request, bytes.data());
      const SlowEngine::Verdict expected =
          slow.check(text, request.door_level, request.if_replace, request.local_language, types);
      // Compared up to the NUL, because a masked text can be shorter than its buffer: a Chinese
      // character of three bytes becomes one asterisk.
      ASSERT_EQ(bytes.c_str(), to_utf8(expected.text));
      ASSERT_EQ(verdict.result, expected.result);
      ASSERT_EQ(verdict.level, expected.level);
      dirty += verdict.result != 0;
    }
  }
  // Of 5000 texts, between a fifth and nine tenths must be dirty, or the comparison would say
  // little about one kind.
  EXPECT_GT(dirty, 1000) << "too few texts have words in them";
  EXPECT_LT(dirty, 4500) << "too few texts are clean";
}

}  // namespace
