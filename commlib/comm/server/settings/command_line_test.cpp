/*
 * Feeds whole command lines to CommandLine::read() and checks the record that it fills: the
 * identity of the service, the bounds of the numbers, the run directory, and the arguments passed
 * on to the application and to systemd. Tables pair an input with its expected result, and the
 * options are printed with most failures to name the case.
 */
#include "commlib/comm/server/settings/command_line.h"

#include <gtest/gtest.h>

#include "commlib/comm/server/testing/run_folder.h"

namespace {

template <class Words>
std::string joined(const Words& words) {
  std::string line;
  for (const auto& word : words) (line += line.empty() ? "" : " ") += word;
  return line;
}

// The result's left_over points to the strings of argv, so it must not be used after the temporary
// arguments are gone.
CommandLine read(Arguments&& arguments) {
  return CommandLine::read(arguments.argc(), arguments.argv());
}

TEST(CommandLine, SaysWhoTheServerIsAndWhomItAsks) {
  const CommandLine plain = read(Arguments("gamesvr"));
  EXPECT_FALSE(plain.reset_bus || plain.uses_cfgsvr || plain.has_own_id);
  EXPECT_EQ(plain.service_index, 1u);
  EXPECT_EQ(plain.light_app_id, 2147483647u);

  // Mixes a value joined to its option, flags that share a word with an option whose value
  // follows, and an index beyond 32 bits. -A 0 must differ from a missing -A, which gives
  // 2147483647.
  const CommandLine line =
      read(Arguments("gamesvr -t20039 -I 7 -P 9100 -i 5000000000 -nDg 100 -A 0 -j 3 -a 10.0.0.5"));
  EXPECT_EQ(line.service, ServicesId(20039, 7));
  EXPECT_EQ(line.listen_port, 9100);
  EXPECT_EQ(line.service_index, 5000000000u);
  EXPECT_EQ(line.deploy_game_id, 100u);
  EXPECT_EQ(line.light_app_id, 0u);
  EXPECT_EQ(line.j_number, 3u);
  EXPECT_EQ(line.cfgsvr_address, "10.0.0.5");
  EXPECT_TRUE(line.reset_bus && line.deploys_by_game && line.has_own_id);

  for (const char* options : {"-p", "-c", "-a 1.2.3.4", "-y config.test"})
    EXPECT_TRUE(read(Arguments(std::string("gamesvr ") + options)).uses_cfgsvr) << options;
}

TEST(CommandLine, ANumberThatDoesNotFitIsNotCut) {
  // Cut to 16 bits, 85575 would turn into 20039 and 74636 into 9100; cut to 32 bits, 4294967303
  // would turn into 7. 91OO ends in letters, and 09100 is decimal despite its leading zero.
  const struct {
    const char* fits;
    const char* does_not;
  } kCases[] = {
      {"-t 65535", "-t 85575"},
      {"-P 65535", "-P 74636"},
      {"-P 0", "-P -1"},
      {"-P 09100", "-P 91OO"},
      {"-I 4294967295", "-I 4294967303"},
      {"-g 4294967295", "-g 4294967296"},
      {"-A 4294967295", "-A 4294967296"},
      {"-j 4294967295", "-j 4294967296"},
      {"-i 18446744073709551615", "-i 18446744073709551616"},
  };
  for (const auto& c : kCases) {
    EXPECT_TRUE(read(Arguments(std::string("gamesvr ") + c.fits)).numbers_fit) << c.fits;
    EXPECT_FALSE(read(Arguments(std::string("gamesvr ") + c.does_not)).numbers_fit) << c.does_not;
  }
}

TEST(CommandLine, AnEmptyNumberIsZeroAndBlanksDoNotCount) {
  const std::pair<std::string, uint32_t> kCases[] = {
      {"", 0}, {"  ", 0}, {"100\r", 100}, {" 7 ", 7}};
  for (auto [argument, number] : kCases) {
    // argv is built by hand, because an empty or blank argument can't be written in a line of
    // words.
    char program[] = "gamesvr", option[] = "-g";
    char* argv[] = {program, option, argument.data(), nullptr};
    const CommandLine line = CommandLine::read(3, argv);
    EXPECT_TRUE(line.numbers_fit) << argument;
    EXPECT_EQ(line.deploy_game_id, number) << argument;
  }
}

TEST(CommandLine, TheRunDirectoryIsAbsolute) {
  const RunFolder folder;
  // A relative path counts from the working folder, backslashes separate folders, and drive D:
  // stands for the top folder.
  const std::pair<std::string, std::string> kCases[] = {
      {"", folder.path()},
      {"-r /srv/app/", "/srv/app"},
      {"-r ..\\other", folder.top() + "/servers/other"},
      {"-r D:\\srv\\app", folder.top() + "/srv/app"},
  };
  for (const auto& [options, run_dir] : kCases)
    EXPECT_EQ(read(Arguments("gamesvr " + options)).run_dir, run_dir) << options;
}

TEST(CommandLine, LeavesTheRestToTheApplicationAndRepeatsItForTheService) {
  // From -moq only -m is dropped for the service, while the application gets the word whole and
  // once. Behind -a, -m is a value and stays. A -t without its value is left over, and so is what
  // follows --.
  const struct {
    const char* options;
    const char* left_over;
    const char* for_the_service;
  } kCases[] = {
      {"-m -t 5", "", " -t 5"},
      {"-smt5 -d", "", " -s -t 5"},
      {"-o word -q", " -o word -q", " -o word -q"},
      {"-moq", " -moq", " -o -q"},
      {"--name=x -m", " --name=x", " --name=x"},
      {"-a -m", "", " -a -m"},
      {"-t", " -t", " -t"},
      {"-n -- -m x", " -m x", " -n -- -m x"},
  };
  for (const auto& c : kCases) {
    // Named, so that the strings behind left_over live until the checks below.
    Arguments arguments(std::string("gamesvr -r /srv ") + c.options);
    const CommandLine line = CommandLine::read(arguments.argc(), arguments.argv());
    EXPECT_EQ(joined(line.left_over), std::string("gamesvr") + c.left_over) << c.options;
    EXPECT_EQ(joined(line.service_arguments), std::string("-d -r /srv") + c.for_the_service);
  }
}

}  // namespace
