#include "commlib/ksb/runtime/text/print_buffer.h"

#include <gtest/gtest.h>

namespace {

// Returns what `print` writes into a text of that size. After a failure, the result stands before
// it: "-1: ".
template <class Print>
std::string printed(Print print, size_t size = 200) {
  std::string block(size, '~');
  KsbPrintBuf out(block.data(), block.size());
  const int32_t result = print(out);
  return (result ? std::to_string(result) + ": " : "") + block.substr(0, out.length);
}

struct Row {
  std::string got;
  const char* expected;
};

constexpr KsbDate kDate = {2024, 2, 29};
constexpr KsbTime kTime = {3, 4, 5};

TEST(PrintBuffer, PrintsFieldsAndItems) {
  const Row rows[] = {
      {printed([](auto& out) { return out.print_field(1, ';', "[a_]", "%d", 7); }), "    [a_]: 7;"},
      {printed([](auto& out) { return out.print_array_item(-1, ';', "[a_]", 2, "%x", 255); }),
       "[a_][2]: ff;"},
      {printed([](auto& out) { return out.print_string_field(0, ';', "[a_]", "%s"); }),
       "[a_]: %s;"},
      {printed([](auto& out) { return out.print_struct_head(0, ';', "[a_]", 1); }), "[a_];"},
      {printed([](auto& out) { return out.print_struct_head(0, ';', "[a_]", 0); }), "[a_]: "},
      {printed([](auto& out) { return out.print_array_item_head(0, ';', "[a_]", 3, 1); }),
       "[a_][3];"},
      {printed([](auto& out) { return out.print_byte_array_head(0, ';', "[a_]", 0); }),
       "[a_][0 : -1]:"},
      {printed([](auto& out) { return out.print_date_field(0, ';', "d", kDate); }),
       "d: 2024-02-29;"},
      {printed([](auto& out) {
         return out.print_date_field(0, ';', "d", {5, 0, 0});
       }),
       "d:    5-00-00;"},
      {printed([](auto& out) { return out.print_time_array_item(0, ';', "t", 1, kTime); }),
       "t[1]: 03:04:05;"},
      {printed([](auto& out) {
         return out.print_datetime_field(0, ';', "w", {kDate, kTime});
       }),
       "w: 2024-02-29 03:04:05;"},
      {printed([](auto& out) { return out.print_ip_field(0, ';', "ip", 0x0100007f); }),
       "ip: 127.0.0.1;"},
      {printed([](auto& out) { return out.print_wstring_field(0, ';', "w", u"AB"); }),
       "w:  0x0041 0x0042 0x0000;"},
  };
  for (const Row& row : rows) EXPECT_EQ(row.got, row.expected);
}

// A line is made of its indent, its label, its value and the separator.
TEST(PrintBuffer, KeepsThePiecesThatFit) {
  const auto line = [](auto& out) { return out.print_field(1, ';', "[a_]", "%d", 12); };
  const Row rows[] = {
      {printed(line, 3), "-1: "},
      {printed(line, 4), "-1:     "},
      {printed(line, 10), "-1:     "},
      {printed(line, 11), "-1:     [a_]: "},
      {printed(line, 13), "-1:     [a_]: 12"},
      {printed(line, 14), "    [a_]: 12;"},
  };
  for (const Row& row : rows) EXPECT_EQ(row.got, row.expected);
}

}  // namespace
