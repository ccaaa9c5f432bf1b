// QOL_Option_Parser reads a command line: short options (-x, -xvalue, -x value, -abc) and long
// options (--name, --name=value, --name value). The end of a long name may be left out if no other
// option begins in the same way.
//
//   QOL_Option_Parser parser(argc, argv, "vi:");
//   parser.long_option("verbose", 'v', QOL_Option_Parser::NO_ARG);
//   for (int option; (option = parser.next_option()) != -1;)
//     if (option == 'i') input = parser.optarg();
//   // The other arguments begin at argv[parser.optind()].
//
// In the text of letters, "i:" stands for an option that needs an argument, and "i::" for one that
// may have an argument. "W;" makes `-W name` the same as `--name`. The text may begin with '+' for
// kRequireOrder, '-' for kReturnInOrder, and ':' to get ':' instead of '?' when an argument is
// missing.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "commlib/qollib/non_copyable.h"

class QOL_Option_Parser : public QOL_NON_Copyable {
 public:
  // What happens to an argument that is no option.
  enum Ordering {
    kRequireOrder = 1,   // it ends the options; also used if POSIXLY_CORRECT is set
    kPermute = 2,        // it moves behind the options, in the caller's array
    kReturnInOrder = 3,  // next_option() returns kNoOption, and optarg() the argument
  };

  // The numbers say how many colons follow the option's letter.
  enum ArgumentKind { NO_ARG = 0, ARG_REQUIRED = 1, ARG_OPTIONAL = 2 };

  static constexpr int kNoOption = 1;

  // Reading begins behind `skip_count` arguments, such as the program's name. With `report_errors`,
  // wrong use of the options is logged. With `long_only`, a long option may also begin with one
  // dash.
  QOL_Option_Parser(int argc, char** argv, std::string_view letters, int skip_count = 1,
                    bool report_errors = false, Ordering ordering = kPermute,
                    bool long_only = false);

  // Adds a long option, for which next_option() returns `value`. If that is a letter or a digit, it
  // is also a short option. Without a `value`, next_option() returns 0, and long_option_name()
  // tells which option it was. Returns 0, or -1 if there is such a short option already, with
  // another kind of argument.
  int long_option(std::string_view name, int value, ArgumentKind kind);
  int long_option(std::string_view name, ArgumentKind kind) { return long_option(name, 0, kind); }

  // Returns the letter or the value of the next option, and -1 after the last one. Returns '?' for
  // an unknown or ambiguous option, and for a missing argument. An argument that the option doesn't
  // take, as in --verbose=1, is ignored.
  int next_option();

  // These are about the option that next_option() has read last.
  const char* optarg() const { return argument_; }               // null if there is no argument
  const std::string& last_option() const { return last_text_; }  // as it was typed
  int last_value() const { return last_value_; }  // also set if the argument is missing
  const char* long_option_name() const;           // null for a short option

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
  int missing_argument() const { return reports_missing_ ? ':' : '?'; }
  void report(const char* format, ...) const __attribute__((format(printf, 2, 3)));

  const int argc_;
  char** const argv_;
  std::string letters_;
  std::vector<Long_Option> long_options_;
  Ordering ordering_;
  const bool report_errors_;
  const bool long_only_;
  bool reports_missing_ = false;

  int index_;
  const char* next_ = nullptr;  // inside argv_[index_]; null between arguments

  // The arguments between these two are no options. They have yet to move behind the options.
  int skipped_begin_;
  int skipped_end_;

  const char* argument_ = nullptr;
  std::string last_text_;
  int last_value_ = 0;
  int found_ = -1;  // in long_options_
};
