// What ksbc says of a mistake: the file, the line, and what was probably meant.
#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>

#include "commlib/ksb/compiler/loader.h"

namespace {

namespace fs = std::filesystem;

// Gives each test a directory of its own, in which faults() writes a file and loads it as ksbc
// would. GoogleTest makes a new fixture for each TEST_F, so files that one test leaves there are
// not seen by the next.
class Faults : public testing::Test {
 protected:
  // mkdtemp replaces the X's in place and creates the directory, so the name must be a writable
  // array and not a pointer to a literal.
  Faults() {
    char name[] = "/tmp/ksbc_test_XXXXXX";
    root_ = mkdtemp(name);
  }
  // Removes the directory with all that the test wrote into it, imported files too.
  ~Faults() override { fs::remove_all(root_); }

  // The messages for a file "a.ksb" with that content, a line each.
  std::string faults(const std::string& content) {
    // The temporary stream closes at the end of this statement, so the content is on disk before
    // the loader opens the file. A second call in the same test overwrites the first content.
    std::ofstream(root_ / "a.ksb") << content;
    // A loader keeps the files it has loaded and gathers their faults, so each call needs a new
    // one. An old one would return the earlier `a.ksb` and repeat its messages.
    ksbc::Loader loader(root_);
    loader.load("a.ksb");
    std::string messages;
    for (const std::string& fault : loader.faults()) messages += fault + "\n";
    return messages;
  }

  // The loader looks up paths from here, which is why the messages say `a.ksb` and not the whole
  // path.
  fs::path root_;
};

// A declaration that is wrong in one way, and the one message expected for it, without the newline
// that faults() adds.
struct Case {
  const char* declaration;
  const char* message;
};

// Each case must yield its message and nothing else, because the whole output is compared. Cases
// that span several lines also pin the line: the field's, not that of the declaration around it.
// The suggestions test the limit in did_you_mean: `item_cnt_` has 9 letters, so 9 / 3 = 3 changes
// are allowed, just enough to reach `item_num_`. `uint32_t` is 5 letters away from `u32` with a
// limit of 2, so closeness alone can't explain that suggestion. One case expects `b.ksb` to be
// missing, so this test must not create it.
TEST_F(Faults, TellWhatWasMeant) {
  const Case cases[] = {
      // Mistakes in the language
      {"recrod A { x_: u8 }",
       "a.ksb:1: 'recrod' starts nothing: expected record, union, message, config, fields, const, "
       "import or bytes"},
      {"record A {\n  x_ u8\n}", "a.ksb:2: expected ':' after 'x_', not 'u8'"},
      {"record A {\n  x_: u8[n_ < 4]\n}",
       "a.ksb:2: '<' means nothing here; a bound is written '<= 16'"},
      {"record A { x_: u8; }", "a.ksb:1: ';' means nothing here; fields need no separator"},
      {"# A\nrecord A { x_: u8 }", "a.ksb:1: '#' means nothing here; a comment starts with //"},
      {"record A { u32 x_ }", "a.ksb:1: the name comes first: 'x_: u32'"},
      {"record A { x_: u8 default 1 }",
       "a.ksb:1: 'default' says nothing about a field: expected selected by, sized by, if, since, "
       "print, = or note"},
      {"record A {\n  n_: u8\n  x_: u8[n_]\n}",
       "a.ksb:3: a count needs a bound: write '[n_ <= 16]', say"},
      {"record A {\n  x_: u8\n", "a.ksb:1: 'A' has no closing '}'"},
      {"record A { x_: text }", "a.ksb:1: expected '[' after 'text', not '}'"},
      {"config A {\n  x_: u8 note \"port\n}", "a.ksb:2: this text has no closing quote"},
      {"union A { x_: u8 }", "a.ksb:1: expected a selector, or 'any', after '{', not 'x_'"},
      {"message A { x_: u8 }", "a.ksb:1: expected '(' after 'A', not '{'"},
      {"record A { x_: u8 = 12monkeys }", "a.ksb:1: '12monkeys' is no number"},

      // Wrong names
      {"record A { x_: u33 }", "a.ksb:1: there is no type 'u33'. Did you mean 'u32'?"},
      {"record A { x_: uint32_t }", "a.ksb:1: there is no type 'uint32_t'. Did you mean 'u32'?"},
      {"record A { x_: string[64] }", "a.ksb:1: there is no type 'string'. Did you mean 'text'?"},
      {"record Account { x_: u8 }\nrecord B { a_: Acount }",
       "a.ksb:2: there is no type 'Acount'. Did you mean 'Account'?"},
      {"record A {\n  item_num_: u8\n  x_: u8[item_cnt_ <= 4]\n}",
       "a.ksb:3: there is no field 'item_cnt_' before this one. Did you mean 'item_num_'?"},
      {"record A {\n  x_: u8[n_ <= 4]\n  n_: u8\n}",
       "a.ksb:2: 'n_' must stand before the field that depends on it"},
      {"const MAX_NUM = 4\nrecord A { x_: u8[MAXNUM] }",
       "a.ksb:2: there is no constant 'MAXNUM'. Did you mean 'MAX_NUM'?"},
      {"record A { x_: u8 }\nrecord A { y_: u8 }", "a.ksb:2: 'A' is declared already at a.ksb:1"},
      {"const A = 1\nconst A = 1", "a.ksb:2: 'A' is declared already at a.ksb:1"},
      {"record A {\n  x_: u8\n  x_: u16\n}", "a.ksb:3: 'A' has a field 'x_' already"},
      {"record A { class: u8 }", "a.ksb:1: 'class' can't be a field's name in C++"},
      {"record A { nullptr: u8 }", "a.ksb:1: 'nullptr' can't be a field's name in C++"},
      {"record A { pack_to_buffer: u8 }",
       "a.ksb:1: 'pack_to_buffer' can't be a field's name in C++"},
      {"record double { x_: u8 }", "a.ksb:1: 'double' can't be a record's name in C++"},
      {"import \"b.ksb\"\nrecord A { x_: u8 }", "a.ksb:1: 'b.ksb' can't be read"},
      {"import \"a.ksb\"\nrecord A { x_: u8 }", "a.ksb:1: 'a.ksb' imports itself"},

      // Declarations that can't work
      {"record A { b_: B }\nrecord B { a_: A }", "a.ksb:1: 'A' holds itself"},
      {"record A {}", "a.ksb:1: 'A' has no fields"},
      {"record A { n_: text[4]  x_: u8[n_ <= 4] }", "a.ksb:1: 'n_' is no number"},
      {"record A { n_: i8  x_: u8[n_ <= 200] }", "a.ksb:1: 'n_' is signed and can't count to 200"},
      {"record A {\n  n_: u8 since 2\n  x_: u8[n_ <= 4]\n}",
       "a.ksb:3: 'n_' came with version 2, too late for what depends on it"},
      {"record A { n_: u8  x_: u8 if n_ }", "a.ksb:1: only a record can have an 'if'"},
      {"union U { 1 => x_: u8 }\nrecord A { u_: U }",
       "a.ksb:2: 'u_' is a union and needs 'selected by'"},
      {"union U {\n  1 .. 5 => x_: u8\n  5 => y_: u8\n}", "a.ksb:3: selector 5 names 'x_' already"},
      {"union U { 5 .. 1 => x_: u8 }", "a.ksb:1: this range ends before it begins"},
      {"record A { x_: u8 = 256 }", "a.ksb:1: the default doesn't fit into 'x_'"},
      {"record A { x_: text[3] = \"abc\" }", "a.ksb:1: the default doesn't fit into 'x_'"},
      {"record A { x_: u8 = \"1\" }", "a.ksb:1: this is no default for 'x_'"},
      {"record A { x_: u8[0] }", "a.ksb:1: a size must be from 1 to 4294967295"},
      {"record A { x_: u8 since 256 }", "a.ksb:1: a version must be from 1 to 255"},
      {"record A { x_: u8 note \"port\" }", "a.ksb:1: only the fields of a config have a note"},
      {"config C { x_: u8 }\nrecord A { c_: C }",
       "a.ksb:2: 'C' is a config: it can't go on the wire"},
      {"record B { x_: u8 }\nconfig C { b_: B }",
       "a.ksb:2: a config can't hold 'B', which is none"},
      {"message A (version in v_) {\n  t_: text[4]\n  v_: u16\n}",
       "a.ksb:1: 't_' stands before 'v_', and its width varies"},
      {"record B { x_: u8 }\nrecord A { n_: u16  t_: text[4]  b_: B sized by n_ }",
       "a.ksb:2: 't_' stands between 'n_' and what it measures, and its width varies"},
  };
  // The cases share one directory, but each writes `a.ksb` anew. EXPECT_EQ lets the loop go on
  // after a mismatch, and the declaration printed with it tells which case failed.
  for (const Case& row : cases) {
    EXPECT_EQ(faults(row.declaration), std::string(row.message) + "\n") << row.declaration;
  }
}

// Neither imported file knows of the other, so each is correct alone, and the clash shows only
// when `a.ksb` brings them together. The fault still names the file imported second. Three kinds
// of declaration are tried because a checked File keeps them in three lists: constants,
// shared_fields and declarations.
TEST_F(Faults, TellOfANameThatTwoImportedFilesDeclare) {
  for (const char* declaration : {"const A = 1", "fields A { x_: u8 }", "record A { x_: u8 }"}) {
    for (const char* file : {"b.ksb", "c.ksb"}) std::ofstream(root_ / file) << declaration;
    EXPECT_EQ(faults("import \"b.ksb\"\nimport \"c.ksb\"\nrecord B { x_: u8 }"),
              "c.ksb:1: 'A' is declared already at b.ksb:1\n");
  }
}

// One mistake must not hide the next, nor cause messages about correct declarations near it. The
// first call has mistakes in the syntax, the second in the types. They can't share a file, because
// the loader checks nothing once reading has found a fault.
TEST_F(Faults, AreAllToldAtOnce) {
  EXPECT_EQ(faults("record A {\n  x_ u8\n}\n"
                   "record B { y_: u8 }\n"
                   "union C { 1 = z_: u8 }\n"),
            "a.ksb:2: expected ':' after 'x_', not 'u8'\n"
            "a.ksb:5: expected '=>' after '1', not '='\n");
  // The correct `y_` between the two faults must stay unmentioned. `u9` may differ from a name in
  // one letter, which is enough for `u8`. For `Z` the limit is 1 - 1 = 0 letters, so nothing is
  // suggested; otherwise a name of one letter would resemble any other.
  EXPECT_EQ(faults("record A {\n  x_: u9\n  y_: u8\n  z_: Z\n}\n"),
            "a.ksb:2: there is no type 'u9'. Did you mean 'u8'?\n"
            "a.ksb:4: there is no type 'Z'.\n");
}

}  // namespace
