/*
 * These tests write small INI files and read them back, convert texts to flags and numbers, and
 * follow paths through nested nodes. Outputs start with values that differ from the expected ones,
 * so a getter that writes nothing, or too much, is noticed.
 */
#include "commlib/qollib/server/property_tree.h"

#include <gtest/gtest.h>

#include <fstream>

#include "testing/files/temp_root.h"

namespace {

TEST(PropertyTree, ReadsAnIniFile) {
  const struct {
    const char* behaviour;
    std::string file;
    const char* path;
    const char* value;  // of the key "k", or null if it doesn't exist
  } kCases[] = {
      {"blanks are trimmed", " [ A ] \r\n\tk =  a b \r\n", "A", "a b"},
      {"a key before the first section", "k=1\n[A]\nk=2", "", "1"},
      {"a value with an equals sign", "k==1", "", "=1"},
      {"comments", "#k=1\n ;k=2\nk\n", "", nullptr},
      {"the first value stays", "[A]\nk=1\nk=2", "A", "1"},
      {"two parts of one section", "[A]\n[B]\nk=1\n[A]\nk=2", "A", "2"},
      {"case matters", "[a]\nk=1", "A", nullptr},
      {"a key behind a long line", "j=" + std::string(20000, 'x') + "\nk=1", "", "1"},
  };
  const TempRoot root;
  const std::string name = root.path() + "/a.ini";
  for (const auto& c : kCases) {
    // The stream is a temporary: it is closed at the end of this statement, before the file is
    // read. Opening it also empties the file of the case before.
    std::ofstream(name) << c.file;
    // Each case needs a new tree, since an old "k" would win over the new one.
    QOL_Property_Tree tree;
    EXPECT_EQ(read_ini_file(name, &tree), 0) << c.behaviour;
    std::string value;
    // EXPECT_STREQ takes two null pointers as equal, so a missing key can be compared like a text.
    EXPECT_STREQ(tree.get_string(c.path, "k", &value) == 0 ? value.c_str() : nullptr, c.value)
        << c.behaviour;
  }
  QOL_Property_Tree tree;
  EXPECT_EQ(read_ini_file(name + ".missing", &tree), -1);
  EXPECT_EQ(read_ini_file(root.path(), &tree), -1);
}

TEST(PropertyTree, ConvertsItsTexts) {
  const struct {
    const char* text;
    bool flag;
    int number;  // 99: get_int() left it as it was
  } kCases[] = {
      {"tRuE", true, 99}, {" +1x", true, 1}, {"yes", false, 99}, {"2", false, 2}, {"-7", false, -7},
  };
  for (const auto& c : kCases) {
    QOL_Property_Tree tree;
    tree.set_string("", "k", c.text);
    // Starting with the opposite shows that get_bool() really sets the flag.
    bool flag = !c.flag;
    int number = 99;
    // Each result is 0 or -1, so the sum is 0 only if both calls succeed.
    EXPECT_EQ(tree.get_bool("", "k", &flag) + tree.get_int("", "k", &number), 0) << c.text;
    EXPECT_EQ(flag, c.flag) << c.text;
    EXPECT_EQ(number, c.number) << c.text;
  }
}

TEST(PropertyTree, FindsNodesByTheirPath) {
  QOL_Property_Tree tree;
  EXPECT_EQ(tree.add_node("a", "b"), -1);
  EXPECT_EQ(tree.add_node("", "a") + tree.add_node("a", "b"), 0);
  EXPECT_EQ(tree.set_int("a|b", "n", 12345) + tree.set_bool("a|b", "f", false), 0);
  // Paths start at the node that is asked, and "b" exists only below "a".
  EXPECT_EQ(tree.set_int("b", "n", 1), -1);

  char buffer[] = "........";
  // Four of the five digits fit and no NUL follows, so the dots behind them remain.
  EXPECT_EQ(tree.get_str("a|b", "n", buffer, 4), 0);
  EXPECT_STREQ(buffer, "1234....");
  EXPECT_EQ(tree.get_str("a|b", "f", buffer, 8), 0);
  EXPECT_STREQ(buffer, "FALSE");
  bool flag = true;
  EXPECT_EQ(tree.get_bool("a", "f", &flag), -1);
  EXPECT_FALSE(flag);
}

}  // namespace
