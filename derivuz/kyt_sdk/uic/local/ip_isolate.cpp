#include "derivuz/kyt_sdk/uic/local/ip_isolate.h"

#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {
namespace {

constexpr int32_t kNoDefaultEngine = 999;

WordTypes word_types(const LocalEngine& engine) {
  WordTypes types;
  for (uint32_t i = 0; i < engine.word_type_cnt_; ++i) types.insert(engine.word_type_list_[i]);
  return types;
}

int32_t check_entry(const UicEngineMgr& engine, const LocalEngine& entry,
                    const KytSdkUicInputInfo& input, UicIpIsolateEntryResult* result) {
  QOL_LIB::bounded_strcpy(result->name, entry.topic_result_);
  const UicVerdict verdict =
      engine.uic_check({.door_level = static_cast<int32_t>(input.door_level_),
                        .if_replace = true,
                        .local_language = input.language_,
                        .word_types = word_types(entry)},
                       result->text);
  result->result_flag = verdict.result;
  if (verdict.result != 0) {
    result->value = entry.engine_dirty_value_;
    result->level = verdict.level;
  }
  if (verdict.code != 0) {
    SDK_LOG_LIMITED(kLogError, "check msg fail by engine type:%u, ret:%d", entry.engine_type_,
                    verdict.code);
  }
  return verdict.code;
}

void prepare(const KytSdkUicInputInfo& input, UicIpIsolateEntryResult* result) {
  memcpy(result->text, input.msg_, sizeof(result->text));
  memset(std::end(result->text) - 2, 0, 2);
  result->level = 1;
}

}  // namespace

WordTypes get_isolation_word_types() {
  const auto settings = config();
  const LocalEngineCfg& engines = settings->uic_config_.local_engine_cfg_;
  if (engines.cnt_ <= 1) return {};
  for (uint32_t i = 0; i < engines.cnt_; ++i) {
    if (engines.engine_list_[i].is_v4_old_interf_) return word_types(engines.engine_list_[i]);
  }
  return {};
}

int32_t check_ip_isolate(const UicEngineMgr& engine, const KytSdkUicInputInfo& input,
                         const char* request_id, UicIpIsolateResult* result) {
  result->account_type = input.account_.account_id_.account_type_;
  result->account = input.account_.account_id_.account_;
  result->request_id = request_id;
  result->callback_data_len = input.callback_data_len_;
  result->callback_data = input.callback_data_;
  prepare(input, &result->default_result);

  const auto settings = config();
  const LocalEngineCfg& engines = settings->uic_config_.local_engine_cfg_;
  int32_t failures = 0;
  bool default_checked = false;
  for (uint32_t i = 0; i < engines.cnt_; ++i) {
    const LocalEngine& entry = engines.engine_list_[i];
    UicIpIsolateEntryResult* entry_result = &result->default_result;
    if (default_checked || entry.engine_type_ != engines.default_engine_) {
      entry_result = &result->topics[result->topic_count++];
      prepare(input, entry_result);
    } else {
      default_checked = true;
    }
    failures |= check_entry(engine, entry, input, entry_result);
  }
  if (!default_checked) failures |= kNoDefaultEngine;

  if (failures != 0) {
    result->error_code = 500;
    result->error_msg =
        "local check error. please check you input is utf-8 or not or network is ok.";
  }
  return failures;
}

}  // namespace kyt_sdk_impl
