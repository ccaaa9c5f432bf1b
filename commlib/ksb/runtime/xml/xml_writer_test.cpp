/*
 * Compares the exact bytes that KsbXmlWriter produces, line ends and tabs included, with the
 * expected text. Most cases run through one helper, which gives a fresh writer a block in memory
 * and hands back what was written. The last two tests set up their own writer, because they need
 * an output that fails: a block that is too short and a device that is always full.
 */
#include "commlib/ksb/runtime/xml/xml_writer.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

#include "commlib/ksb/runtime/result.h"

namespace {

using ksb::kXmlAttributes;
using ksb::kXmlElements;

// The text is cut at length(), so the rest of the block, which is never initialized, does not
// matter. Each sample must also end without a failure.
std::string written(int32_t mode, const std::function<void(KsbXmlWriter&)>& write) {
  char block[4096];
  KsbXmlWriter writer;
  writer.construct_to_memory(block, sizeof(block), mode);
  write(writer);
  EXPECT_EQ(writer.status(), 0);
  return {block, writer.length()};
}

TEST(XmlWriter, FramesElements) {
  const auto empty_member = [](KsbXmlWriter& writer) {
    writer.begin_member("m");
    writer.end_member("m");
  };
  const auto member = [&](KsbXmlWriter& writer) {
    writer.begin_member("m");
    writer.begin_value("v");
    writer.output_printf("1 ");
    writer.end_value("v");
    writer.write_comment("%s", "why");
    empty_member(writer);
    writer.end_member("m");
  };
  const auto in_struct = [&](KsbXmlWriter& writer) {
    writer.begin_struct("s");
    writer.end_struct("s");
  };
  const auto struct_in_member = [&](KsbXmlWriter& writer) {
    writer.begin_member("m");
    in_struct(writer);
    writer.end_member("m");
  };
  EXPECT_EQ(written(kXmlElements, empty_member), "\n<m/>\n");
  // The empty line comes from two line ends: end_value() closes its line, and write_comment()
  // starts with a new one. The inner member has no children and shrinks to one tag.
  EXPECT_EQ(written(kXmlElements, member), "\n<m>\n\t<v> 1 </v>\n\n\t<!-- why -->\n\t<m/>\n</m>\n");
  // In element mode a struct closes its start tag at once, so even an empty one keeps both tags.
  EXPECT_EQ(written(kXmlElements, in_struct), "<s>\n</s>\n");
  EXPECT_EQ(written(kXmlAttributes, in_struct), "<s/>\n");
  EXPECT_EQ(written(kXmlElements, struct_in_member), "\n<m>\n\t<s>\n\t</s>\n</m>\n");
  EXPECT_EQ(written(kXmlAttributes, struct_in_member), "\n<m>\n\t<s/>\n</m>\n");
}

TEST(XmlWriter, IndentsByAtMost32Tabs) {
  const std::string text = written(kXmlElements, [](KsbXmlWriter& writer) {
    // The levels 0 to 31 get as many tabs as their number, the last eight get 32 each.
    for (int level = 0; level < 40; ++level) writer.begin_member("m");
    for (int level = 0; level < 40; ++level) writer.end_member("m");
  });
  EXPECT_NE(text.find("\n" + std::string(32, '\t') + "<m"), text.npos);
  EXPECT_EQ(text.find(std::string(33, '\t')), text.npos);
}

TEST(XmlWriter, WritesValues) {
  const struct {
    std::function<void(KsbXmlWriter&)> write;
    const char* text;
  } kCases[] = {
      {[](auto& to) { to.write_escaped_text("a<b&c'd\">", false); },
       "a&lt;b&amp;c&apos;d&quot;&gt;"},
      {[](auto& to) { to.write_escaped_text("plain", true); }, "plain "},
      {[](auto& to) { to.write_escaped_text("", true); }, " "},
      {[](auto& to) {
         to.write_date({2024, 2, 29}, true);
       },
       "2024-02-29 "},
      {[](auto& to) {
         to.write_time({7, 5, 0}, false);
       },
       "07:05:00"},
      {[](auto& to) {
         // The year is filled up with blanks to four places, the other parts with zeros to two. An
         // hour of 100 keeps all its digits.
         to.write_datetime({{5, 1, 2}, {100, 0, 9}}, false);
       },
       "   5-01-02 100:00:09"},
      {[](auto& to) { to.write_ip(0x0100007f, true); }, "127.0.0.1 "},
  };
  for (const auto& [write, text] : kCases) EXPECT_EQ(written(kXmlElements, write), text);
}

TEST(XmlWriter, StopsWhereItsBlockEnds) {
  char block[10];
  KsbXmlWriter writer;
  writer.construct_to_memory(block, sizeof(block), kXmlElements);
  EXPECT_EQ(writer.begin_member("abc"), 0);
  // The first call used 5 of the 10 bytes. This one needs 11, for the end of the open tag, a line
  // end, a tab and "<value> ", and none of them count as written.
  EXPECT_EQ(writer.begin_value("value"), ksb::kOutputFull);
  // One byte would still fit, but the earlier failure blocks it.
  EXPECT_EQ(writer.write_raw("1", 1), ksb::kOutputFull) << "nothing follows a gap";
  EXPECT_EQ(std::string(block, writer.length()), "\n<abc");
}

TEST(XmlWriter, RemembersThatItsStreamFailed) {
  const std::unique_ptr<FILE, int (*)(FILE*)> full(fopen("/dev/full", "w"), fclose);
  // Without a buffer, the error shows up in the call that writes and not only when the stream is
  // flushed or closed.
  setvbuf(full.get(), nullptr, _IONBF, 0);
  KsbXmlWriter writer;
  writer.construct_to_file(full.get(), kXmlElements);
  EXPECT_EQ(writer.begin_member("a"), ksb::kWriteFailed);
  // Writing nothing could not fail by itself; the result is the remembered one.
  EXPECT_EQ(writer.write_raw("", 0), ksb::kWriteFailed);
  EXPECT_EQ(writer.status(), ksb::kWriteFailed);
}

}  // namespace
