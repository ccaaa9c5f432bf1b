// WordTable<N>: words of at least N 16-bit units, found by their first N.
//
//   const WordTable<2> table({{u"ab", 0}, {u"abc", 1}});
//   if (table.may_begin(first_units(text.data(), text.size()))) {
//     table.report(text, [](uint32_t number) { return true; });
//   }
//
// Most places in a text begin no word, and may_begin() tells so from a small table of
// bits that stays in the processor's cache. A WordTable never changes, so any number of threads may
// read it.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <numeric>
#include <string>
#include <string_view>
#include <vector>

#include "commlib/qollib/os/thread/interruption.h"

namespace kyt_sdk_impl {

struct NumberedWord {
  std::u16string_view text;
  uint32_t number;
};

// All numbers with one bit set in their lower half and one in their upper half. It costs less to
// look up such a number than to make it.
inline constexpr auto kBitPairs = [] {
  std::array<uint64_t, 1024> pairs{};
  for (size_t i = 0; i < pairs.size(); ++i) {
    pairs[i] = uint64_t{1} << (i % 32) | uint64_t{1} << (32 + i / 32);
  }
  return pairs;
}();

// Returns the first four units of a text in one number. For a shorter text, the rest of the number
// is 0.
inline uint64_t first_units(const char16_t* text, size_t length) {
  uint64_t units = 0;
  if (length >= 4) {
    memcpy(&units, text, 4 * sizeof(char16_t));  // compiles to one load
  } else {
    memcpy(&units, text, length * sizeof(char16_t));
  }
  return units;
}

template <size_t N>
class WordTable {
  static_assert(std::endian::native == std::endian::little,
                "first_units() must have the first unit in the lowest bits");

 public:
  // The words must differ from each other.
  explicit WordTable(const std::vector<NumberedWord>& words);

  bool empty() const { return words_.empty(); }

  // Returns false if a text with these first units begins with no word. True may be wrong, once in
  // a few hundred times.
  bool may_begin(uint64_t first_units) const {
    const uint64_t hash = hash_of(first_units);
    return (~filter_[hash >> 32 & last_in_filter_] & kBitPairs[hash >> 54]) == 0;
  }

  // Calls on_word(number) for each word that `text` begins with, the shortest word first. When
  // on_word returns false, report() ends and returns false, too. `text` must have at least N units.
  template <typename OnWord>
  bool report(std::u16string_view text, OnWord&& on_word) const {
    return report_from(longest_in(text), on_word);
  }

 private:
  static constexpr uint32_t kNone = UINT32_MAX;

  struct Word {
    uint32_t number;
    uint32_t text;  // where it begins in texts_
    uint32_t length;
    uint32_t shorter;  // the longest other word that this one begins with, or kNone
  };

  // Only the upper bits of the result are used: all of the first N units have a part in them.
  static uint64_t hash_of(uint64_t first_units) {
    constexpr uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;  // times 2 to the power of 64
    return (first_units & (~uint64_t{0} >> (64 - 16 * N))) * kGoldenRatio;
  }

  // Texts are compared as bytes, because the C library compares many bytes at a time. Unit by unit,
  // it would take long to search a text in which the beginning of a long word stands at every
  // place, such as "aaaaaa". The words are sorted by their bytes, too. This isn't the order of the
  // alphabet, but each word stands behind the words that it begins with, which is all that matters.
  static std::string_view bytes_of(std::u16string_view text) {
    return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)};
  }
  std::string_view bytes_of(const Word& word) const {
    return bytes_of(std::u16string_view(texts_.data() + word.text, word.length));
  }

  // Returns the longest word that `text` begins with, or kNone.
  uint32_t longest_in(std::u16string_view text) const {
    const size_t bucket = hash_of(first_units(text.data(), text.size())) >> bucket_shift_;
    const auto first = words_.begin() + buckets_[bucket];
    const auto last = words_.begin() + buckets_[bucket + 1];
    const std::string_view bytes = bytes_of(text);
    const auto greater = std::upper_bound(
        first, last, bytes,
        [this](std::string_view left, const Word& right) { return left < bytes_of(right); });
    if (greater == first) return kNone;
    // This is the last word that isn't greater than the text. Every word that the text begins with
    // is this word, or a beginning of it.
    auto word = static_cast<uint32_t>(greater - 1 - words_.begin());
    while (word != kNone && !bytes.starts_with(bytes_of(words_[word]))) word = words_[word].shorter;
    return word;
  }

  template <typename OnWord>
  bool report_from(uint32_t word, OnWord& on_word) const {
    return word == kNone ||
           (report_from(words_[word].shorter, on_word) && on_word(words_[word].number));
  }

  std::vector<uint64_t> filter_;  // a Bloom filter; both bits of a word are in one number
  uint64_t last_in_filter_;
  std::vector<uint32_t> buckets_;  // where each begins in words_, and where the last one ends
  int bucket_shift_;
  std::vector<Word> words_;  // sorted by their bucket, then by their bytes
  std::u16string texts_;
};

template <size_t N>
WordTable<N>::WordTable(const std::vector<NumberedWord>& words)
    : filter_(std::bit_ceil(std::max<size_t>(words.size() / 2, 1024))),
      last_in_filter_(filter_.size() - 1) {
  const size_t bucket_count = std::bit_ceil(std::max<size_t>(words.size(), 2));
  bucket_shift_ = 64 - std::countr_zero(bucket_count);
  buckets_.resize(bucket_count + 1);

  struct Place {
    uint64_t bucket;
    const NumberedWord* word;
  };
  std::vector<Place> places;
  places.reserve(words.size());
  size_t units = 0;
  for (const NumberedWord& word : words) {
    const uint64_t hash = hash_of(first_units(word.text.data(), word.text.size()));
    filter_[hash >> 32 & last_in_filter_] |= kBitPairs[hash >> 54];
    places.push_back({hash >> bucket_shift_, &word});
    units += word.text.size();
  }
  std::sort(places.begin(), places.end(), [](const Place& left, const Place& right) {
    QOL_OS::throw_if_interrupted();
    return left.bucket != right.bucket ? left.bucket < right.bucket
                                       : bytes_of(left.word->text) < bytes_of(right.word->text);
  });

  words_.reserve(words.size());
  texts_.reserve(units);
  for (const auto& [bucket, word] : places) {
    // The longest shorter word that this word begins with is the word before it, or a beginning of
    // that one.
    uint32_t shorter = words_.empty() ? kNone : static_cast<uint32_t>(words_.size() - 1);
    while (shorter != kNone && !bytes_of(word->text).starts_with(bytes_of(words_[shorter]))) {
      shorter = words_[shorter].shorter;
    }
    words_.push_back({word->number, static_cast<uint32_t>(texts_.size()),
                      static_cast<uint32_t>(word->text.size()), shorter});
    texts_ += word->text;
    ++buckets_[bucket + 1];
  }
  std::partial_sum(buckets_.begin(), buckets_.end(), buckets_.begin());
}

}  // namespace kyt_sdk_impl
