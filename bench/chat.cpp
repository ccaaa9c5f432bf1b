#include "bench/chat.h"

#include <cmath>
#include <random>
#include <set>

#include "derivuz/kyt_sdk/uic/engine/characters/uic_transcoding.h"
#include "derivuz/kyt_sdk/uic/engine/looks.h"

namespace {

using namespace kyt_sdk_impl;

constexpr size_t kCharactersInUse = 3000;
constexpr uint32_t kAllChinese = 20900;
// This has no common divisor with kAllChinese, so the steps reach all characters.
constexpr uint32_t kStride = 6971;

std::string to_utf8(const std::u16string& text) {
  std::string utf8(3 * text.size() + 1, 0);
  size_t length = utf8.size();
  UicTranscoding::unicode_to_utf8(text.data(), text.size(), utf8.data(), &length);
  utf8.resize(length);
  return utf8;
}

class Writer {
 public:
  Writer() {
    for (uint32_t i = 0; chinese_.size() < kCharactersInUse; ++i) {
      const auto character = static_cast<char16_t>(kFirstChinese + i * kStride % kAllChinese);
      if (simplified(character) == character) chinese_ += character;
    }
  }

  std::u16string line() {
    const bool latin = random_() % 4 == 0;
    std::u16string text;
    while (text.size() < 60) {
      const size_t length = latin ? 2 + random_() % 7 : 3 + random_() % 10;
      for (size_t i = 0; i < length; ++i) text += latin ? letter() : frequent_chinese();
      text += latin ? u' ' : u'\uff0c';
    }
    text.resize(60);
    return text;
  }

  std::u16string word() {
    const bool latin = random_() % 10 == 0;
    std::u16string text(latin ? 5 + random_() % 6 : 2 + random_() % 4, 0);
    for (char16_t& unit : text) unit = latin ? letter() : chinese_[random_() % chinese_.size()];
    return text;
  }

 private:
  char16_t letter() {  // each letter comes as often as in English
    static constexpr char kLetters[] =
        "eeeeeeeeeeeetttttttttaaaaaaaaooooooooiiiiiiinnnnnnnsssssshhhhhhrrrrrrddddllllccc"
        "uuummmwwffggyyppbbvkjxqz";
    return kLetters[random_() % (sizeof(kLetters) - 1)];
  }
  char16_t frequent_chinese() {  // the n-th character comes 1/n as often as the first
    const double place = std::uniform_real_distribution<>(0, 1)(random_);
    return chinese_[static_cast<size_t>(std::pow(kCharactersInUse, place)) - 1];
  }

  std::mt19937 random_{1};
  std::u16string chinese_;
};

}  // namespace

Chat::Chat(size_t word_count) {
  Writer writer;
  std::vector<std::u16string> chat;
  // All pieces of the lines that could be words. The lines are to be clean, so none of these may
  // become a dirty word.
  std::set<std::u16string> in_chat;
  for (int i = 0; i < 4096; ++i) {
    chat.push_back(writer.line());
    for (size_t first = 0; first < 60; ++first) {
      for (size_t length = 2; length <= 10; ++length)
        in_chat.insert(chat.back().substr(first, length));
    }
  }
  std::set<std::u16string> dirty;
  while (dirty.size() < word_count) {
    std::u16string word = writer.word();
    if (!in_chat.count(word)) dirty.insert(std::move(word));
  }
  auto dirty_word = dirty.begin();
  for (size_t i = 0; i < chat.size(); i += 50)
    chat[i].replace(20, dirty_word->size(), *dirty_word++);
  for (const std::u16string& line : chat) lines.push_back(to_utf8(line));

  // Words in Latin letters without a space between them. A word inside of a longer one isn't dirty,
  // so the check finds each word, drops it, and searches on. It does so three times, since three of
  // the four looks at a text (looks.h) see Latin letters.
  for (const std::u16string& word : dirty) {
    if (worst_text.size() + word.size() < 2047 && is_letter(word[0])) worst_text += to_utf8(word);
  }

  for (const std::u16string& word : dirty) {
    words.push_back(to_utf8(word));
    vocabulary += "12 " + words.back() + " 1\n";
  }
}
