/*
 * Runs the encoders and decoders over tables of input, buffer size and expected outcome.
 * outcome_of() folds the result, the stored size and errno into one string, so that success, a
 * small buffer and broken input fit into the same column. expect_texts() does this for the URL
 * functions, which only tell success from failure.
 */
#include "commlib/qollib/text/encoders.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <string>
#include <vector>

namespace QOL_LIB {
namespace {

using namespace std::string_literals;

struct Case {
  std::string input;
  size_t room;  // the size of the buffer
  // The expected result, or "needs N" with the size asked for, "error N" with errno, or "fails"
  // for the URL functions.
  std::string outcome;
};

// Returns what `coder` wrote, or how it failed.
template <class Coder>
std::string outcome_of(Coder coder, const Case& c) {
  // With '?' in each byte, a NUL behind the result can only come from the coder.
  std::vector<char> buffer(c.room, '?');
  size_t size = c.room;
  // base64_decode() leaves errno alone if the text is broken, so an old ENOMEM would look like a
  // small buffer.
  errno = 0;
  // A NUL right behind the result is taken into the string. Encoders therefore show a "\0" at the
  // end in the tables, and decoders must not.
  if (coder(c.input.data(), c.input.size(), buffer.data(), &size) == 0)
    return std::string(buffer.data(), size + (size < c.room && buffer[size] == '\0'));
  return errno == ENOMEM ? "needs " + std::to_string(size) : "error " + std::to_string(errno);
}

template <class Coder>
void expect_outcomes(Coder coder, std::initializer_list<Case> cases) {
  for (const Case& c : cases) EXPECT_EQ(outcome_of(coder, c), c.outcome) << c.input;
}

void expect_texts(decltype(url_encode) coder, std::initializer_list<Case> cases) {
  for (const Case& c : cases) {
    std::vector<char> buffer(c.room, '?');
    const int result = coder(c.input.data(), c.input.size(), buffer.data(), c.room);
    // The buffer is read up to its first NUL, so the bytes behind it play no part.
    EXPECT_EQ(result == 0 ? buffer.data() : "fails"s, c.outcome) << c.input;
  }
}

TEST(Encoders, Hex) {
  // The suffix s keeps the final "\0", which would be lost if a plain literal became a
  // std::string.
  expect_outcomes(hex_encode, {{"J\xFF", 5, "4aff\0"s}, {"", 1, "\0"s}, {"J\xFF", 4, "needs 5"}});
  // On Linux, 22 is EINVAL.
  expect_outcomes(hex_decode, {
                                  {"4A6b", 9, "Jk"},
                                  {"4A6b", 1, "needs 2"},
                                  {"4g", 9, "error 22"},
                                  {"!4", 9, "error 22"},
                                  {"4A6", 9, "error 22"},
                              });
}

TEST(Encoders, Base64) {
  expect_outcomes(base64_encode, {
                                     {"", 1, "\0"s},
                                     {"f", 5, "Zg==\0"s},
                                     {"fo", 5, "Zm8=\0"s},
                                     {"foo\xFB\xFF", 9, "Zm9v+/8=\0"s},
                                     {"foo", 4, "needs 5"},
                                 });
  // "Zg==" gives one byte but needs room for 4 / 4 * 3 = 3, since padding isn't considered in
  // advance. "error 0" shows that errno was left alone: for text after padding, for an incomplete
  // group and for a fourth '='.
  expect_outcomes(base64_decode, {
                                     {"Zg==", 3, "f"},
                                     {"Zm9v+/8=", 6, "foo\xFB\xFF"},
                                     {"Zm\n9v", 3, "foo"},
                                     {"Zg==", 2, "needs 3"},
                                     {"Zg==Zg==", 9, "error 0"},
                                     {"Zm9vZ", 9, "error 0"},
                                     {"====", 9, "error 0"},
                                 });
}

TEST(Encoders, Url) {
  // The pairs of sizes mark the limits: 4 and 3 for "abc", 5 and 4 for a blank, 6 and 5 for
  // another escape.
  expect_texts(url_encode, {
                               {"a b&c", 99, "a%20b%26c"},
                               {"Z9*-._~\xE4", 99, "Z9*-._%7E%E4"},
                               {"ab\0cd"s, 99, "ab"},
                               {"abc", 4, "abc"},
                               {"abc", 3, "fails"},
                               {" ", 5, "%20"},
                               {" ", 4, "fails"},
                               {"&", 6, "%26"},
                               {"&", 5, "fails"},
                               {"", 99, "fails"},
                           });
  // In "%zz" each 'z' counts as 35. 35 << 4 | 35 is 0x233, of which the char keeps 0x33.
  expect_texts(url_decode, {
                               {"a+b%41", 7, "a bA"},
                               {"a+b%41", 6, "fails"},
                               {"%4", 99, "4"},
                               {"%zz", 99, "\x33"},
                               {"a%4!b", 99, "ab"},
                               {"ab\0cd"s, 99, "ab"},
                               {"", 99, "fails"},
                           });
}

}  // namespace
}  // namespace QOL_LIB
