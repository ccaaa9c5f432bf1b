/*
 * Turns the text of a vocabulary file into sorted words, their rules and a search table. Each line
 * is parsed, and its word goes in lower case into one long string. Sorting the lines by word and
 * then by rules brings equal words together, so that one pass can make a single Word of them, with
 * its rules side by side in infos_. A word's number in the search table is its index in words_,
 * which leads from a hit to its rules.
 */
#include "derivuz/kyt_sdk/uic/engine/vocabulary/vocabulary.h"

#include <algorithm>
#include <string>

#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/uic/engine/characters/letters.h"
#include "derivuz/kyt_sdk/uic/engine/characters/next_character.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kLongestWord = 511;  // in bytes, so in 16-bit units too

// Adds the word to `texts`, in lower case. Returns false if the word is empty, too long or not
// UTF-8.
bool add_word(std::string_view word, std::u16string* texts) {
  if (word.empty() || word.size() > kLongestWord) return false;
  const char* end = word.data() + word.size();
  for (const char* next = word.data(); next != end;) {
    const Character character = Utf8Reader()(next, end);
    // The units written so far stay in `texts`: read_lines() logs how many there are, then cuts
    // them off.
    if (character.size == 0 || character.value == kStrayByte) return false;
    char16_t units[2];
    const size_t count = write_utf16(character.value, units);
    for (size_t i = 0; i < count; ++i) *texts += lower_case(units[i]);
    next += character.size;
  }
  return true;
}

// Keeps a place in `texts` rather than a view, because `texts` may move in memory while it grows.
struct Line {
  size_t text;  // where the line's word begins in `texts`
  size_t length;
  WordInfo info;
};

void log_bad_line(uint32_t number, const std::optional<VocabularyLine>& line, size_t units_read) {
  if (!line) {
    SDK_LOG(kLogError, "format error in line %u", number);
    return;
  }
  SDK_LOG(kLogError,
          "in UicMydirty::reload_vocabulary, utf8_to_unicode failed, sensitive word "
          "utf8_to_unicode failed, word|%.*s, word_utf8_len|%zu, word_unicode_len|%zu",
          static_cast<int>(std::min(line->word.size(), kLongestWord)), line->word.data(),
          line->word.size(), units_read);
}

// Returns the lines that can be used. Their words go into `texts`, one behind the other.
std::vector<Line> read_lines(std::string_view file, std::u16string* texts) {
  // In a file with another encoding than UTF-8, thousands of lines may be bad.
  constexpr uint32_t kMostBadLinesLogged = 100;
  std::vector<Line> lines;
  uint32_t bad_lines = 0;
  for (uint32_t number = 1; !file.empty(); ++number) {
    QOL_OS::throw_if_interrupted();
    const std::string_view line = file.substr(0, file.find('\n'));
    file.remove_prefix(std::min(line.size() + 1, file.size()));
    const auto parsed = parse_vocabulary_line(line);
    const size_t text = texts->size();
    if (parsed && add_word(parsed->word, texts)) {
      lines.push_back({text, texts->size() - text, parsed->info});
      continue;
    }
    if (++bad_lines <= kMostBadLinesLogged) log_bad_line(number, parsed, texts->size() - text);
    texts->resize(text);
  }
  if (bad_lines > kMostBadLinesLogged) {
    SDK_LOG(kLogError, "%u lines in all can't be used", bad_lines);
  }
  return lines;
}

}  // namespace

Vocabulary::Vocabulary(std::string_view file) {
  std::u16string texts;
  std::vector<Line> lines = read_lines(file, &texts);
  for (const char16_t unit : texts) units_.set(unit);

  const auto text_of = [&texts](const Line& line) {
    return std::u16string_view(texts).substr(line.text, line.length);
  };
  std::sort(lines.begin(), lines.end(), [&](const Line& left, const Line& right) {
    // Throwing from the comparison is the way to leave a long sort early.
    QOL_OS::throw_if_interrupted();
    const int order = text_of(left).compare(text_of(right));
    return order != 0 ? order < 0 : left.info < right.info;
  });

  std::vector<std::u16string_view> different_words;
  // The lines "12 bad 2", "12 bad 1" and once more "12 bad 1" give one Word with two rules, type 1
  // before type 2.
  for (const Line& line : lines) {
    const std::u16string_view text = text_of(line);
    if (different_words.empty() || different_words.back() != text) {
      different_words.push_back(text);
      // The cast loses nothing, since add_word() accepts no more than 511 units.
      words_.push_back({static_cast<uint32_t>(infos_.size()), 0, static_cast<uint16_t>(text.size()),
                        std::all_of(text.begin(), text.end(), is_letter)});
    }
    Word& word = words_.back();
    // The count is asked first: for a new word, infos_ may be empty, or end with an equal rule
    // that belongs to the word before.
    if (word.info_count == 0 || infos_.back() != line.info) {
      infos_.push_back(line.info);
      ++word.info_count;
    }
  }
  words_.shrink_to_fit();
  infos_.shrink_to_fit();
  // The views point into the local `texts`. They may end with it, because each WordTable copies
  // its words.
  match_ = QuickMatch(different_words);
}

bool Vocabulary::has_words(std::u16string_view text) const {
  bool found = false;
  match_.search(text, [&found](uint32_t, size_t) {
    found = true;
    return false;
  });
  return found;
}

}  // namespace kyt_sdk_impl
