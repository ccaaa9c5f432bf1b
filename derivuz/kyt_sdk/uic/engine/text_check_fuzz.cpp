// Whatever players write, and whatever words a game has, a check stays within the text, changes
// nothing in a clean one, and finds what a slower check finds.
//
// The first byte of an input chooses the settings. Behind it stand a vocabulary, special characters
// and a text. A NUL ends the vocabulary, and another one the special characters.
#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "derivuz/kyt_sdk/uic/engine/text_check.h"
#include "derivuz/kyt_sdk/uic/engine/uic_mydirty.h"

using namespace kyt_sdk_impl;

namespace {

void require(bool condition) {
  if (!condition) __builtin_trap();
}

std::string_view take_part(std::string_view* input) {
  const std::string_view part = input->substr(0, input->find('\0'));
  input->remove_prefix(std::min(part.size() + 1, input->size()));
  return part;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  if (size == 0) return 0;
  const uint8_t choice = bytes[0];
  const UicCheckSettings settings = {.user_input_code_ = TextEncoding(choice % 3)};
  const UicCheckRequest request = {.if_replace = (choice & 0x80) != 0};

  std::string_view input(reinterpret_cast<const char*>(bytes) + 1, size - 1);
  const auto vocabulary = std::make_shared<Vocabulary>(take_part(&input));
  const auto special_characters = std::make_shared<SpecialCharacters>(take_part(&input));
  if (vocabulary->size() == 0) return 0;

  // The text has memory of its own, so that the sanitiser notices if the engine reads beyond its
  // end. A text that is too long for the engine is cut.
  const size_t unit = unit_size(settings.user_input_code_);
  const size_t text_size =
      std::min<size_t>(input.size(), unit == 2 ? 2046 : UserText::kMaxUnits) / unit * unit;
  std::vector<char> text(text_size + unit);
  std::copy_n(input.begin(), text_size, text.begin());

  const std::vector<char> before = text;
  std::vector<char> slowly = text;
  const size_t length = UserText::length(settings.user_input_code_, text.data());
  const UicMydirty engine(vocabulary, special_characters, settings);
  const UicVerdict verdict = engine.uic_check(request, text.data());
  const size_t after = UserText::length(settings.user_input_code_, text.data());
  require(after <= length && verdict.length == (length == 0 ? 0 : after + 1));
  if (verdict.result == 0 || !request.if_replace) require(text == before);

  // The engine takes no look at a text that CleanTexts knows to be clean. Here, every text gets all
  // four looks.
  UserText seen;
  if (!seen.read(settings.user_input_code_, slowly.data(), length)) return 0;
  TextCheck check(*vocabulary, request, seen);
  check.run(settings, *special_characters);
  UicVerdict expected;
  check.conclude(&expected);
  seen.write(slowly.data());
  require(verdict.result == expected.result && verdict.level == expected.level && text == slowly);
  return 0;
}
