/*
 * Cuts the content into tokens in one pass: it skips blanks and comments, then lets the next
 * character decide between a text, a word or number, and a sign. Each reader takes what it has
 * used off the front of `rest_`, so the loop moves on, and add() stamps the token with the current
 * line. Input that fits nothing throws a Fault, and then no tokens are returned at all.
 */
#include "commlib/ksb/compiler/lexer.h"

#include <cctype>
#include <charconv>

namespace ksbc {
namespace {

bool is_word_letter(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// The first sign that fits is taken, so "..." must stand before "..", and ".." before ".".
constexpr std::string_view kSigns[] = {"...", "..", "=>", "<=", "{", "}", "[", "]",
                                       "(",   ")",  ":",  "=",  ",", ".", "-"};

// For a sign that other languages have and this one doesn't: what to write in its place.
const char* hint(char sign) {
  // A '/' or '<' gets here only when it stands alone: `//` was skipped as a comment, and `<=` is a
  // sign itself.
  switch (sign) {
    case '#':
    case '/':
    case '*':
      return "; a comment starts with //";
    case '<':
      return "; a bound is written '<= 16'";
    case '>':
      return "; a member is written '1 => name_: type'";
    case ';':
      return "; fields need no separator";
    default:
      return "";
  }
}

class Lexer {
 public:
  // The content is only viewed and must live until read() returns. The tokens hold copies.
  Lexer(const std::string& file, std::string_view content) : place_{file, 1}, rest_(content) {}

  std::vector<Token> read() {
    while (skip_blanks(), !rest_.empty()) {
      if (rest_[0] == '"') {
        add(Token::text, read_text());
      } else if (is_word_letter(rest_[0])) {
        read_word_or_number();
      } else {
        read_sign();
      }
    }
    add(Token::end, "the end of the file");
    return std::move(tokens_);
  }

 private:
  void skip_blanks() {
    while (!rest_.empty()) {
      if (rest_[0] == '\n') {
        ++place_.line;
        at_line_start_ = true;
        rest_.remove_prefix(1);
      } else if (std::isspace(static_cast<unsigned char>(rest_[0]))) {
        rest_.remove_prefix(1);
      } else if (rest_.starts_with("//")) {
        // The newline stays, so that the next round counts the line. A comment that ends the file
        // has none: find() returns npos, and the size takes its place.
        rest_.remove_prefix(std::min(rest_.find('\n'), rest_.size()));
      } else {
        return;
      }
    }
  }

  std::string read_text() {
    std::string text;
    for (size_t i = 1; i < rest_.size() && rest_[i] != '\n'; ++i) {
      if (rest_[i] == '"') {
        rest_.remove_prefix(i + 1);
        return text;
      }
      // The character behind a backslash is taken without a look at it, so `\"` doesn't end the
      // text.
      if (rest_[i] == '\\' && i + 1 < rest_.size()) ++i;
      text += rest_[i];
    }
    throw Fault(place_, "this text has no closing quote");
  }

  void read_word_or_number() {
    size_t length = 1;
    while (length < rest_.size() && is_word_letter(rest_[length])) ++length;
    const std::string spelling(rest_.substr(0, length));
    rest_.remove_prefix(length);
    if (!std::isdigit(static_cast<unsigned char>(spelling[0]))) return add(Token::word, spelling);

    // from_chars accepts no prefix, so it is skipped here: `0x10` is read as `10` in base 16 and
    // gives 16.
    const bool hex = spelling.starts_with("0x");
    const char* end = spelling.data() + spelling.size();
    uint64_t value = 0;
    const auto [stop, error] =
        std::from_chars(spelling.data() + (hex ? 2 : 0), end, value, hex ? 16 : 10);
    // Both tests are needed. `12monkeys` stops at the 'm' without an error, while a bare `0x` or a
    // number beyond 64 bits stops at the end with one.
    if (stop != end || error != std::errc()) {
      throw Fault(place_, quoted(spelling) + " is no number");
    }
    add(Token::number, spelling);
    tokens_.back().value = value;
  }

  void read_sign() {
    for (std::string_view sign : kSigns) {
      if (!rest_.starts_with(sign)) continue;
      rest_.remove_prefix(sign.size());
      return add(Token::sign, std::string(sign));
    }
    throw Fault(place_, std::string("'") + rest_[0] + "' means nothing here" + hint(rest_[0]));
  }

  void add(Token::Kind kind, std::string spelling) {
    tokens_.push_back({kind, std::move(spelling), 0, place_, at_line_start_});
    at_line_start_ = false;
  }

  Place place_;
  std::string_view rest_;
  bool at_line_start_ = true;
  std::vector<Token> tokens_;
};

}  // namespace

std::vector<Token> read_tokens(const std::string& file, std::string_view content) {
  return Lexer(file, content).read();
}

}  // namespace ksbc
