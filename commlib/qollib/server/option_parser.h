// QOL_Option_Parser reads a command line: short options (-x, -xvalue, -x value, -abc) and long
// ones (--name, --name=value, --name value, and any beginning of a name that only one has).
//
//   QOL_Option_Parser parser(argc, argv, "vi:");
//   parser.long_option("verbose", 'v', QOL_Option_Parser::NO_ARG);
//   for (int option; (option = parser.next_option()) != -1;)
//     if (option == 'i') input = parser.optarg();
//   // What is no option stands from argv[parser.optind()] on.
//
// Behind a letter, ":" means that it takes an argument and "::" that it may; "W;" makes -W name
// the same as --name. In front of the letters, '+' and '-' choose kRequireOrder and
// kReturnInOrder, and ':' makes a missing argument give ':' in place of '?'.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "commlib/qollib/non_copyable.h"

class QOL_Option_Parser : public QOL_NON_Copyable {
 public:
  // What becomes of an argument that is no option.
  enum Ordering {
    kRequireOrder = 1,   // it ends the options; so it is when POSIXLY_CORRECT is set
    kPermute = 2,        // it moves behind the options, in the caller's array
    kReturnInOrder = 3,  // it is the argument of the option kNoOption
  };
  enum ArgumentKind { NO_ARG = 0, ARG_REQUIRED = 1, ARG_OPTIONAL = 2 };

  static constexpr int kNoOption = 1;

  // With `report_errors` misuse is logged. With `long_only` one dash may begin a long option.
  QOL_Option_Parser(int argc, char** argv, std::string_view letters, int skip_count = 1,
                    bool report_errors = false, Ordering ordering = kPermute,
                    bool long_only = false);

  // A value that is a letter or a digit is a short option too. -1 when that exists with another
  // kind of argument.
  int long_option(std::string_view name, int value, ArgumentKind kind);
  int long_option(std::string_view name, ArgumentKind kind) { return long_option(name, 0, kind); }

  // The option's letter or value, '?' for misuse, -1 when there are no more.
  int next_option();

  // About the option just read.
  const char* optarg() const { return argument_; }               // null without one
  const std::string& last_option() const { return last_text_; }  // as it was typed
  int last_value() const { return last_value_; }  // also when its argument is missing
  const char* long_option_name() const;           // null for a short one

  int optind() const { return index_; }  // the next argument to look at

 private:
  struct Long_Option {
    std::string name;
    ArgumentKind kind;
    int value;
  };

  const char* find_letter(char letter) const;
  int scan_next();
  bool permute();
  void rotate_args();
  int parse_short();
  int parse_long();
  int take_long(const Long_Option& option, const char* value);
  void finish_argument();
  int missing_argument() const { return tells_missing_ ? ':' : '?'; }
  void report(const char* format, ...) const __attribute__((format(printf, 2, 3)));

  const int argc_;
  char** const argv_;
  std::string letters_;
  std::vector<Long_Option> long_options_;
  Ordering ordering_;
  const bool report_errors_;
  const bool long_only_;
  bool tells_missing_ = false;

  int index_;
  const char* next_ = nullptr;  // inside argv_[index_]; null between arguments
  int skipped_begin_;           // what is no option, and has yet to move behind the options
  int skipped_end_;

  const char* argument_ = nullptr;
  std::string last_text_;
  int last_value_ = 0;
  int found_ = -1;  // in long_options_
};
