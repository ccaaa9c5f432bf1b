/*
 * Reads small documents through KsbXmlReader and checks both the texts it returns and the status
 * it ends with. Most tests parse through the fixture, enter the root element and then ask for
 * fields, in that order, because a search only covers children of the current element. One flag,
 * shared with the replaced array allocation functions, lets the last test take memory away from
 * the reader.
 */
#include "commlib/ksb/runtime/xml/xml_reader.h"

#include <gtest/gtest.h>

#include <new>
#include <string>
#include <vector>

#include "commlib/ksb/runtime/result.h"

// While this is true, every new[] fails.
static bool is_out_of_memory = false;

void* operator new[](size_t size) {
  if (is_out_of_memory) throw std::bad_alloc();
  return ::operator new(size);
}
// construct_from_copy() uses this form and checks for null, so it must not throw.
void* operator new[](size_t size, const std::nothrow_t&) noexcept {
  return is_out_of_memory ? nullptr : ::operator new(size, std::nothrow);
}
// These pair with the replacements above, which take their memory from the plain operator new.
void operator delete[](void* memory) noexcept { ::operator delete(memory); }
void operator delete[](void* memory, size_t) noexcept { ::operator delete(memory); }

namespace {

std::string or_null(const char* text) { return text ? text : "(null)"; }

class Reading : public testing::Test {
 protected:
  // The reader keeps a copy of its own, so a temporary string will do.
  int32_t parse(const std::string& text, int32_t mode = ksb::kXmlElements) {
    return reader_.construct_from_copy(text.data(), text.size(), mode);
  }
  KsbXmlReader reader_;
};

TEST_F(Reading, GivesTheTextOfAField) {
  // The byte order mark, the declaration and the comment must not get in the way of the fields.
  // Only blanks are trimmed, so "lines" keeps its line ends, and "X" finds nothing because names
  // are compared with their case.
  ASSERT_EQ(parse("\xEF\xBB\xBF<?xml version=\"1.0\" encoding=\"GBK\"?>\n"
                  "<a><!-- why --><x>  12  </x><lines>\n7\n</lines><blank>   </blank><none/>"
                  "<escaped> a&lt;b&amp;c&apos;d&#33; </escaped><two words='1'> a b </two>"
                  "<literal> <![CDATA[ a<b&c ]]> </literal></a>"),
            0);
  ASSERT_EQ(reader_.enter_element("a"), 0);
  const struct {
    const char* name;
    const char* text;
  } kCases[] = {
      {"x", "12"},        {"lines", "\n7\n"},    {"blank", "(null)"},
      {"none", "(null)"}, {"missing", "(null)"}, {"escaped", "a<b&c'd!"},
      {"two", "a b"},     {"X", "(null)"},       {"literal", "a<b&c"},
  };
  for (const auto& [name, text] : kCases) {
    EXPECT_EQ(or_null(reader_.get_field_value(name)), text) << name;
  }
}

TEST_F(Reading, TakesFieldsFromAttributesInModeOne) {
  ASSERT_EQ(parse("<a x=' 12 ' blank='  '><x>13</x></a>", ksb::kXmlAttributes), 0);
  ASSERT_EQ(reader_.enter_element("a"), 0);
  // The attribute wins over the child element x, which holds 13. get_element_text() below reads
  // that child in either mode.
  EXPECT_EQ(or_null(reader_.get_field_value("x")), "12");
  EXPECT_EQ(or_null(reader_.get_field_value("blank")), "(null)");
  EXPECT_EQ(or_null(reader_.get_element_text("x")), "13");
}

TEST_F(Reading, WalksElementsOfOneNameInTheirOrder) {
  ASSERT_EQ(parse("<a><x>1</x><y/><x>2</x><x>3</x></a>"), 0);
  ASSERT_EQ(reader_.enter_element("a"), 0);
  std::vector<std::string> texts;
  while (const char* text = reader_.get_element_text("x")) texts.push_back(text);
  EXPECT_EQ(texts, (std::vector<std::string>{"1", "2", "3"}));
  // A failed search does not move the reader's mark, which still lies on the third x, so asking
  // again fails too.
  EXPECT_EQ(reader_.enter_element("x"), 1);
  EXPECT_EQ(reader_.enter_element("y"), 0)
      << "for another name, the search starts at the first child";
  reader_.leave_element("y");
  // Leaving y moved the mark there. The name x now differs from it, and the search starts over.
  EXPECT_EQ(or_null(reader_.get_element_text("x")), "1");
}

TEST_F(Reading, RefusesWhatIsNotXml) {
  for (const char* text : {"text", "<a>", "<a><b></a", "<a x=1/>", "<a>&#xFFFFFFF;</a>", "</a>"}) {
    KsbXmlReader reader;
    EXPECT_EQ(reader.construct_from_copy(text, strlen(text), 0), ksb::kNotXml) << text;
    EXPECT_EQ(reader.status(), ksb::kNotXml);
  }
}

// Such a file must not crash the game server.
TEST_F(Reading, RefusesWhatIsNestedWithoutEnd) {
  std::string text;
  for (int i = 0; i < 1'000'000; ++i) text += "<a>";
  // The missing end tags alone would give this result, too. What counts is that the parser stops
  // before its recursion uses up the stack.
  EXPECT_EQ(parse(text), ksb::kNotXml);
}

TEST_F(Reading, SaysWhenMemoryRunsOut) {
  std::string large = "<a>";
  // 2000 nodes cannot fit into the 4096 bytes inside the reader, so the parser has to ask for
  // more.
  for (int i = 0; i < 2000; ++i) large += "<b/>";
  large += "</a>";
  KsbXmlReader in_place, copying;
  is_out_of_memory = true;
  in_place.construct_in_place(large.data(), 0);
  copying.construct_from_copy("<a/>", 4, 0);
  // Memory comes back before the checks, which may need some themselves.
  is_out_of_memory = false;
  EXPECT_EQ(in_place.status(), ksb::kOutOfMemory);
  EXPECT_EQ(copying.status(), ksb::kOutOfMemory);
}

}  // namespace
