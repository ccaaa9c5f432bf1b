#include "commlib/ksb/runtime/text/text_numbers.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "commlib/ksb/runtime/result.h"

namespace {

constexpr int kDefault = 77;

// Returns the number that `convert` reads from the text, or "error " and the result.
template <typename Number>
std::string read(decltype(ksb_str_to_number<Number>)& convert, std::string text) {
  Number value = 99;
  const int32_t result = convert(&value, text.data(), nullptr, kDefault, nullptr, nullptr);
  if (result == 0) return std::to_string(value);
  EXPECT_EQ(value, 99) << "a failure leaves the destination alone";
  return "error " + std::to_string(result);
}

TEST(NumberText, IsReadByItsType) {
  const struct {
    const char* text;
    const char* as_uint16;
  } kCases[] = {
      {"12", "12"},        {"0x10", "16"},       {"010", "8"},         {"+5", "5"},
      {"12abc", "12"},     {" \t\r\n 3 4", "3"}, {"65535", "65535"},   {"65536", "error -21"},
      {"-1", "error -21"}, {"+", "error -29"},   {"abc", "error -30"}, {"", "77"},
      {" \t\n", "77"},
  };
  for (const auto& [text, expected] : kCases) {
    EXPECT_EQ(read<uint16_t>(ksb_str_to_uint16, text), expected) << '"' << text << '"';
  }
}

TEST(NumberText, IsAcceptedUpToTheLimitsOfItsType) {
  EXPECT_EQ(read<int8_t>(ksb_str_to_int8, "-128"), "-128");
  EXPECT_EQ(read<int8_t>(ksb_str_to_char, "128"), "error -21");
  EXPECT_EQ(read<uint8_t>(ksb_str_to_uint8, "255"), "255");
  EXPECT_EQ(read<uint8_t>(ksb_str_to_byte, "256"), "error -21");
  EXPECT_EQ(read<int16_t>(ksb_str_to_int16, "-32769"), "error -21");
  EXPECT_EQ(read<int32_t>(ksb_str_to_int32, "-2147483648"), "-2147483648");
  EXPECT_EQ(read<uint32_t>(ksb_str_to_uint32, "4294967295"), "4294967295");
  EXPECT_EQ(read<uint32_t>(ksb_str_to_uint32, "4294967296"), "error -21");
  EXPECT_EQ(read<int64_t>(ksb_str_to_int64, "-9223372036854775808"), "-9223372036854775808");
  EXPECT_EQ(read<uint64_t>(ksb_str_to_uint64, "18446744073709551615"), "18446744073709551615");
  EXPECT_EQ(read<uint64_t>(ksb_str_to_uint64, "18446744073709551616"), "18446744073709551615");
  EXPECT_EQ(read<uint64_t>(ksb_str_to_uint64, "-5"), "18446744073709551611");
}

TEST(NumberText, SaysWhetherThereWasANumber) {
  uint32_t value = 5;
  int32_t found = 9;
  char blank[] = "  ";
  EXPECT_EQ(ksb_str_to_uint32(&value, blank, &found, 1, nullptr, nullptr), 0);
  EXPECT_EQ(found, 0);
  EXPECT_EQ(value, 5u);
  char six[] = "6";
  EXPECT_EQ(ksb_str_to_uint32(&value, six, &found, 1, nullptr, nullptr), 0);
  EXPECT_EQ(found, 1);
  EXPECT_EQ(value, 6u);
}

TEST(NumberText, GivesNamesToTheResolver) {
  const KsbNameResolver resolve = [](const char* name, void* argument, int64_t* value) {
    *value = *static_cast<int64_t*>(argument);
    return std::string(name) == "level" ? 0 : -99;
  };
  const auto read_name = [&](std::string name, int64_t meaning, uint8_t* value) {
    return ksb_str_to_uint8(value, name.data(), nullptr, 0, resolve, &meaning);
  };
  uint8_t value = 0;
  EXPECT_EQ(read_name("level", 4, &value), 0);
  EXPECT_EQ(value, 4);
  EXPECT_EQ(read_name("level", 256, &value), ksb::kNumberOutOfRange);
  EXPECT_EQ(read_name("other", 4, &value), -99);
}

TEST(NumberText, FillsArrays) {
  using Row = std::vector<int32_t>;
  const struct {
    const char* text;
    bool counts;  // whether to ask for the count; if not, missing elements receive the default
    int32_t result;
    Row array;
    size_t count;
  } kCases[] = {
      {"1 2", false, 0, {1, 2, 77}, 0},   {"1 2", true, 0, {1, 2, 9}, 2},
      {"1 2 3 4", true, 0, {1, 2, 3}, 3}, {"1 x 3", true, ksb::kNameNotNumber, {1, 9, 9}, 0},
      {"", false, 0, {77, 77, 77}, 0},
  };
  for (const auto& each : kCases) {
    Row array(3, 9);
    size_t count = 0;
    std::string text = each.text;
    EXPECT_EQ(ksb_str_to_int32_array(array.data(), array.size(), text.data(),
                                     each.counts ? &count : nullptr, kDefault, nullptr, nullptr),
              each.result);
    EXPECT_EQ(array, each.array) << each.text;
    EXPECT_EQ(count, each.count) << each.text;
  }
}

TEST(NumberText, ReadsFractions) {
  float half = 0;
  char text[] = "0.5 7";
  EXPECT_EQ(ksb_str_to_float(&half, text, nullptr, 1), 0);
  EXPECT_EQ(half, 0.5f);
  double values[3];
  char row[] = "-2.5e3 4";
  EXPECT_EQ(ksb_str_to_double_array(values, 3, row, nullptr, 1.25), 0);
  EXPECT_EQ(std::vector(values, values + 3), (std::vector{-2500.0, 4.0, 1.25}));
}

}  // namespace
