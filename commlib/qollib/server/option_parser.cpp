#include "commlib/qollib/server/option_parser.h"

#include <algorithm>
#include <cctype>
#include <cstdarg>
#include <cstdlib>
#include <cstring>

#include "commlib/qollib/log.h"

namespace {

bool is_option(const char* argument) { return argument[0] == '-' && argument[1] != '\0'; }
bool has_two_dashes(std::string_view argument) { return argument.starts_with("--"); }
bool ends_options(std::string_view argument) { return argument == "--"; }

// Returns which argument an option takes. `letter` points into the text of letters.
QOL_Option_Parser::ArgumentKind kind_of(const char* letter) {
  if (letter[1] != ':') return QOL_Option_Parser::NO_ARG;
  return letter[2] == ':' ? QOL_Option_Parser::ARG_OPTIONAL : QOL_Option_Parser::ARG_REQUIRED;
}

}  // namespace

QOL_Option_Parser::QOL_Option_Parser(int argc, char** argv, std::string_view letters,
                                     int skip_count, bool report_errors, Ordering ordering,
                                     bool long_only)
    : argc_(argc),
      argv_(argv),
      ordering_(std::getenv("POSIXLY_CORRECT") ? kRequireOrder : ordering),
      report_errors_(report_errors),
      long_only_(long_only),
      index_(skip_count),
      skipped_begin_(skip_count),
      skipped_end_(skip_count) {
  const std::string_view prefix = letters.substr(0, letters.find_first_not_of("+-:"));
  for (const char sign : prefix) {
    if (sign == '+') ordering_ = kRequireOrder;
    if (sign == '-') ordering_ = kReturnInOrder;
    if (sign == ':') reports_missing_ = true;
  }
  letters_ = letters.substr(prefix.size());
}

int QOL_Option_Parser::long_option(std::string_view name, int value, ArgumentKind kind) {
  Long_Option option{std::string(name), kind, value};
  if (value > 0 && value < 128 && std::isalnum(value)) {
    const char* letter = find_letter(static_cast<char>(value));
    if (!letter) {
      letters_ += static_cast<char>(value);
      letters_.append(kind, ':');
    } else if (const ArgumentKind has = kind_of(letter); has != kind) {
      constexpr const char* kTakes[] = {"does not accept an argument", "requires an argument",
                                        "takes optional argument"};
      constexpr const char* kNeeds[] = {"NO_ARG", "ARG_REQUIRED.", "ARG_OPTIONAL"};
      report("[TAG:][qollib] Existing short option '%c' %s; adding %s requires %s\n", value,
             kTakes[has], option.name.c_str(), kNeeds[has]);
      return -1;
    }
  }
  long_options_.push_back(std::move(option));
  return 0;
}

const char* QOL_Option_Parser::long_option_name() const {
  return found_ < 0 ? nullptr : long_options_[found_].name.c_str();
}

int QOL_Option_Parser::next_option() {
  argument_ = nullptr;
  found_ = -1;
  if (!argv_) {
    index_ = 0;
    return -1;
  }
  if (next_) return parse_short();  // the next letter of an argument such as -abc
  if (const int result = scan_next(); result != 0) return result;
  return long_only_ || has_two_dashes(argv_[index_]) ? parse_long() : parse_short();
}

const char* QOL_Option_Parser::find_letter(char letter) const {
  return letter == ':' || letter == '\0' ? nullptr : std::strchr(letters_.c_str(), letter);
}

// Goes to the next option, and sets next_ to its first character. Returns 0, or the result of
// next_option() if there is no option.
int QOL_Option_Parser::scan_next() {
  if ((ordering_ == kPermute && !permute()) || index_ >= argc_) return -1;
  const char* argument = argv_[index_];
  if (ends_options(argument)) {
    ++index_;
    return -1;
  }
  if (!is_option(argument)) {
    if (ordering_ != kReturnInOrder) return -1;
    argument_ = argv_[index_++];
    return kNoOption;
  }
  // If there are no long options, last_option() begins with the second dash. Callers may rely on
  // that.
  next_ = argument + (has_two_dashes(argument) && !long_options_.empty() ? 2 : 1);
  return 0;
}

// Skips arguments until the next option. Returns false if there is none: index_ is then at the
// first argument that is no option.
bool QOL_Option_Parser::permute() {
  rotate_args();
  while (index_ < argc_ && !is_option(argv_[index_])) ++index_;
  skipped_end_ = index_;
  if (index_ < argc_) {
    if (!ends_options(argv_[index_])) return true;
    ++index_;
    rotate_args();
  }
  index_ = skipped_end_ = skipped_begin_;
  return false;
}

// Moves the skipped arguments behind the options that were read after them.
void QOL_Option_Parser::rotate_args() {
  std::rotate(argv_ + skipped_begin_, argv_ + skipped_end_, argv_ + index_);
  skipped_begin_ += index_ - skipped_end_;
  skipped_end_ = index_;
}

void QOL_Option_Parser::finish_argument() {
  next_ = nullptr;
  ++index_;
}

int QOL_Option_Parser::parse_short() {
  const char typed = *next_++;
  last_text_ = typed;
  if (*next_ == '\0') finish_argument();
  const char* letter = find_letter(typed);
  if (!letter) {
    report("[TAG:][qollib] %s: illegal short option -- %c\n", argv_[0], typed);
    return '?';
  }

  last_value_ = typed;
  const bool names_long_option = typed == 'W' && letter[1] == ';';
  const ArgumentKind kind = names_long_option ? ARG_REQUIRED : kind_of(letter);
  if (kind == NO_ARG || (kind == ARG_OPTIONAL && !next_)) return typed;
  if (!next_ && index_ >= argc_) {
    report("[TAG:][qollib] %s: short option requires an argument -- %c", argv_[0], typed);
    return missing_argument();
  }
  if (!next_) next_ = argv_[index_];
  if (names_long_option) return parse_long();
  argument_ = next_;
  finish_argument();
  return typed;
}

int QOL_Option_Parser::parse_long() {
  const char* const typed = next_;
  const char* const argument = argv_[index_];
  const char* const equals = std::strchr(typed, '=');
  last_text_ = equals ? std::string(typed, equals) : typed;

  const Long_Option* match = nullptr;
  int matches = 0;
  for (const Long_Option& option : long_options_) {
    if (!option.name.starts_with(last_text_)) continue;
    match = &option;
    if (option.name == last_text_) {
      matches = 1;
      break;
    }
    ++matches;
  }
  const bool may_be_short = long_only_ && typed == argument + 1 && !has_two_dashes(argument);
  if (matches == 0 && may_be_short && find_letter(*typed)) return parse_short();

  finish_argument();
  if (matches == 1) return take_long(*match, equals ? equals + 1 : nullptr);
  if (matches == 0) report("[TAG:][qollib] %s: illegal long option '--%s'", argv_[0], typed);
  if (matches > 1) report("[TAG:][qollib] %s: option `%s' is ambiguous", argv_[0], argument);
  return '?';
}

int QOL_Option_Parser::take_long(const Long_Option& option, const char* value) {
  last_value_ = option.value;
  if (value && option.kind == NO_ARG) {
    report("[TAG:][qollib] %s: long option `--%s' doesn't allow an argument", argv_[0],
           option.name.c_str());
  } else if (value) {
    argument_ = value;
  } else if (option.kind == ARG_REQUIRED) {
    if (index_ >= argc_) {
      report("[TAG:][qollib] %s: long option '--%s' requires an argument\n", argv_[0],
             option.name.c_str());
      return missing_argument();
    }
    argument_ = argv_[index_++];
  }
  found_ = static_cast<int>(&option - long_options_.data());
  return option.value;
}

void QOL_Option_Parser::report(const char* format, ...) const {
  if (!report_errors_ || !QOL_LIB::log_enabled(QOL_LIB::kLogError)) return;
  va_list arguments;
  va_start(arguments, format);
  QOL_LIB::vlog_line(QOL_LIB::kLogError, format, arguments);
  va_end(arguments);
}
