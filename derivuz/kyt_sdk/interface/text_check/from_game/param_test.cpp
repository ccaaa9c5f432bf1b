/*
 * Pins down the limits of check_param() and check_multi_text_param() and the result codes for
 * breaking them. The tables start from a valid input and the default settings, change one value,
 * and compare the code that comes back. Null inputs and the language are tested outside the
 * tables.
 */
#include "derivuz/kyt_sdk/interface/text_check/from_game/param.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {
namespace {

struct Case {
  const char* what;
  void (*change)(KytSdkUicInputInfo* input, UicConfig* settings);
  int32_t result;
};

// Builds the input and the settings anew for each case, so that no change leaks into the next one.
// The settings must be current before the check runs, because it gets only the input. One text in
// the array makes the input valid for check_multi_text_param() too, where a count of 0 gives -8.
void expect_results(std::initializer_list<Case> cases, int32_t (*check)(KytSdkUicInputInfo*)) {
  for (const Case& c : cases) {
    const KytSdkUicMultiTextItem texts[kMostTexts] = {};
    KytSdkUicInputInfo input;
    input.multi_text_array_ = texts;
    input.multi_text_cnt_ = 1;
    auto settings = default_config();
    c.change(&input, &settings->uic_config_);
    set_config(settings);
    EXPECT_EQ(check(&input), c.result) << c.what;
  }
  // Otherwise later tests in this process would run with the settings of the last case.
  set_config(default_config());
}

// The lambda captures nothing, so it converts to the plain function pointer in Case. The casts to
// void prevent warnings where a change uses one parameter, or none as in WITH().
#define WITH(change)                                   \
  [](KytSdkUicInputInfo* input, UicConfig* settings) { \
    (void)input;                                       \
    (void)settings;                                    \
    change;                                            \
  }

TEST(TextCheckParam, TellsWhatIsWrongWithAText) {
  // clang-format off
  expect_results({
      {"a text",                        WITH(),                                      0},
      {"the longest text",              WITH(input->msg_len_ = 2047),                0},
      {"a text that is too long",       WITH(input->msg_len_ = 2048),               -1},
      {"the longest callback data",     WITH(input->callback_data_len_ = 1024),      0},
      {"too much callback data",        WITH(input->callback_data_len_ = 1025),     -1},
      {"the longest extension",         WITH(input->reserve_buf_len_ = 4094),        0},
      {"an extension that is too long", WITH(input->reserve_buf_len_ = 4095),       -1},
      {"addresses of no known kind",    WITH(settings->client_ip_type_ = 3),        -3},
      {"texts in UTF-16",               WITH(settings->per_user_input_code_ = 2),    0},
      {"texts in no known encoding",    WITH(settings->per_user_input_code_ = 3),   -4},
  }, check_param);
  // clang-format on
  EXPECT_EQ(check_param(nullptr), -1);
}

// An unknown language is no error: the check returns 0, but writes into the input. 100 is kept,
// and 101 becomes 0.
TEST(TextCheckParam, TakesAnUnknownLanguageForNone) {
  KytSdkUicInputInfo input;
  input.language_ = 100;
  EXPECT_EQ(check_param(&input), 0);
  EXPECT_EQ(input.language_, 100u);
  input.language_ = 101;
  EXPECT_EQ(check_param(&input), 0);
  EXPECT_EQ(input.language_, 0u);
}

TEST(TextCheckParam, TellsWhatIsWrongWithSeveralTexts) {
  // clang-format off
  expect_results({
      {"ten texts",         WITH(input->multi_text_cnt_ = 10),         0},
      {"eleven texts",      WITH(input->multi_text_cnt_ = 11),        -8},
      {"zero texts",        WITH(input->multi_text_cnt_ = 0),         -8},
      {"no array of texts", WITH(input->multi_text_array_ = nullptr), -7},
      {"texts in GBK",      WITH(settings->user_input_code_ = 0),     -4},
  }, check_multi_text_param);
  // clang-format on
  EXPECT_EQ(check_multi_text_param(nullptr), -7);
}

}  // namespace
}  // namespace kyt_sdk_impl
