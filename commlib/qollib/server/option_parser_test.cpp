#include "commlib/qollib/server/option_parser.h"

#include <gtest/gtest.h>
#include <stdlib.h>

#include <sstream>

#include "testing/log_lines.h"

namespace {

// Returns the options of the line, each with its argument, then "|" and the other words.
std::string parse(const char* letters, const std::string& line, bool long_only = false) {
  std::vector<std::string> words{"prog"};
  std::istringstream stream(line);
  for (std::string word; stream >> word;) words.push_back(word);
  std::vector<char*> argv;
  for (std::string& word : words) argv.push_back(word.data());

  QOL_Option_Parser parser(static_cast<int>(argv.size()), argv.data(), letters, 1, true,
                           QOL_Option_Parser::kPermute, long_only);
  parser.long_option("verbose_log", 'L', QOL_Option_Parser::ARG_OPTIONAL);
  parser.long_option("verbose", 'v', QOL_Option_Parser::NO_ARG);
  parser.long_option("version", QOL_Option_Parser::NO_ARG);
  parser.long_option("file", 'f', QOL_Option_Parser::ARG_REQUIRED);

  std::string read;
  for (int option; (option = parser.next_option()) != -1;) {
    if (option == 0) read += parser.long_option_name();
    if (option > QOL_Option_Parser::kNoOption) read += static_cast<char>(option);
    if (parser.optarg()) read += std::string("(") + parser.optarg() + ")";
    read += ' ';
  }
  read += '|';
  for (size_t i = parser.optind(); i < argv.size(); ++i) (read += ' ') += argv[i];
  return read;
}

TEST(OptionParser, ReadsACommandLine) {
  const struct {
    const char* behaviour;
    const char* letters;
    const char* line;
    const char* read;
    const char* logged = nullptr;
  } kCases[] = {
      {"letters, alone and together", "abc", "-a -bc", "a b c |"},
      {"an argument, with and without a blank", "ai:", "-ifile -ai -x", "i(file) a i(-x) |"},
      {"an optional argument, only without a blank", "o::", "-o1 -o 2", "o(1) o | 2"},
      {"other words move behind the options", "xi:", "a -x b - -i 1 c", "x i(1) | a b - c"},
      {"two dashes end the options", "x", "a -x b -- -x c", "x | a b -x c"},
      {"with +, another word ends the options", "+x", "-x a -x", "x | a -x"},
      {"with -, other words come in order", "-x", "a -x b -- c", "(a) x (b) | c"},
      {"an unknown letter", "a", "-qa", "? a |", "prog: illegal short option -- q\n"},
      {"a colon is an unknown letter", "i:", "-:", "? |", "prog: illegal short option -- :\n"},
      {"a missing argument", "i:", "-i", "? |", "prog: short option requires an argument -- i"},
      {"with :, a missing argument gives a colon", ":i:", "-i", ": |",
       "prog: short option requires an argument -- i"},
      {"long options", "", "--version --file=a --file b", "version f(a) f(b) |"},
      {"long options also have letters", "", "-vfa -L1", "v f(a) L(1) |"},
      {"a long option without its end", "", "--vers --verbose_=3 --verbose_ x",
       "version L(3) L | x"},
      {"a whole name that begins another one", "", "--verbose", "v |"},
      {"the beginning of two long options", "", "--ver", "? |",
       "prog: option `--ver' is ambiguous"},
      {"an unknown long option", "", "--what=1", "? |", "prog: illegal long option '--what=1'"},
      {"a value for an option that takes none", "", "--verbose=1", "v |",
       "prog: long option `--verbose' doesn't allow an argument"},
      {"a missing value of a long option", "", "--file", "? |",
       "prog: long option '--file' requires an argument\n"},
      {"-W names a long option", "W;", "-Wfile=a -W version", "f(a) version |"},
      {"-W without a name", "W;", "-W", "? |", "prog: short option requires an argument -- W"},
  };
  for (const auto& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    const LogLines log;
    EXPECT_EQ(parse(c.letters, c.line), c.read);
    std::vector<std::string> logged;
    if (c.logged) logged.push_back(std::string("4 [TAG:][qollib] ") + c.logged);
    EXPECT_EQ(log.lines(), logged);
  }
}

TEST(OptionParser, OneDashMayBeginALongOption) {
  EXPECT_EQ(parse("ab", "-version -ab -file x -q", /*long_only=*/true), "version a b f(x) ? |");
}

TEST(OptionParser, TheEnvironmentCanAskForOrder) {
  setenv("POSIXLY_CORRECT", "1", 1);
  EXPECT_EQ(parse("x", "a -x"), "| a -x");
  unsetenv("POSIXLY_CORRECT");
}

TEST(OptionParser, ALongOptionMustAgreeWithItsLetter) {
  const LogLines log;
  QOL_Option_Parser parser(0, nullptr, "i:", 1, /*report_errors=*/true);
  EXPECT_EQ(parser.long_option("input", 'i', QOL_Option_Parser::NO_ARG), -1);
  EXPECT_EQ(parser.long_option("input", 'i', QOL_Option_Parser::ARG_REQUIRED), 0);
  EXPECT_EQ(log.lines(), std::vector<std::string>{
                             "4 [TAG:][qollib] Existing short option 'i' requires an argument; "
                             "adding input requires ARG_REQUIRED.\n"});
  EXPECT_EQ(parser.next_option(), -1) << "there is no command line";
}

}  // namespace
