// Whatever the backend answers about a text, the game gets one verdict, in which each text ends
// with a NUL.
//
// The first byte of an input chooses the game's encoding, whether the game asked about one text,
// the category of one, or several, and whether a single text was too long for its request.
#include <cstring>
#include <string>

#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/backend/backend_verdict.h"
#include "derivuz/kyt_sdk/uic/engine/characters/user_text.h"
#include "derivuz/kyt_sdk/uic/request/game_encoding.h"

using namespace kyt_sdk_impl;

namespace {

int verdicts;

// The game reads all that it gets.
int32_t take_verdict(void* record) {
  const auto& verdict = *static_cast<const KytSdkUicCallbackInfo*>(record);
  ++verdicts;
  size_t read = strlen(verdict.result_msg) + strlen(verdict.check_desc) +
                UserText::length(game_encoding(), verdict.result_info->msg);
  if (verdict.evil) read += strlen(verdict.evil);
  for (int32_t i = 0; i < verdict.item_count; ++i) {
    read += strlen(verdict.items[i].evil_desc) + strlen(verdict.items[i].result_text);
  }
  return static_cast<int32_t>(read % 2);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  if (size == 0) return 0;
  const uint8_t choice = bytes[0];
  const auto settings = default_config();
  settings->uic_config_.user_input_code_ = static_cast<int8_t>(choice % 3);
  set_config(settings);

  static const UicEngineMgr engine;
  static UicCallbackExecutor executor;
  executor.set_callback(take_verdict);
  static InputCounters counters;
  static UicTimeOutProc answer_locally(engine, executor, &counters);
  const BackendVerdicts backend(engine, executor, &answer_locally);
  verdicts = 0;
  UicUserInputInfo input;
  input.msg_.assign(choice & 0x20 ? 2046 : 6, 'a');

  if (choice & 0x80) {
    sec_pb_proto::SdkUicBatchMultiTextResponseV5 reply;
    if (!reply.ParseFromArray(bytes + 1, static_cast<int>(size - 1))) return 0;
    if (reply.batch_result__size() > static_cast<int>(kMostTexts)) return 0;
    input.uic_callback_type_ = UicCallbackType::kMultiText;
    input.texts_.emplace_back(KytSdkUicMultiTextItem{});
    backend.on_recv_check_src_multi_test_result(reply, {}, &input);
  } else {
    static UicCheckBatchRsp reply;
    reply.construct();
    if (reply.unpack_from_buffer(bytes + 1, size - 1, nullptr) != 0) return 0;
    if (choice & 0x40) input.uic_callback_type_ = UicCallbackType::kCategory;
    backend.on_recv_check_src_result(reply, {}, &input);
  }
  if (verdicts != 1) __builtin_trap();
  return 0;
}
