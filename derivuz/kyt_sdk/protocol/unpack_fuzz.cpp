// Unpacks records from any bytes. It must read no byte behind the input, and write none outside of
// the record. If the record can be unpacked, it can also be printed and packed, and what was packed
// can be unpacked again.
//
// The first byte of the input chooses the record.
#include <cstring>
#include <iterator>
#include <memory>
#include <vector>

#include "commlib/ksb/runtime/record.h"
#include "derivuz/kyt_sdk/protocol/antibot/antibot_package.ksb.h"
#include "derivuz/kyt_sdk/protocol/channel/dynamic_code.ksb.h"
#include "derivuz/kyt_sdk/protocol/channel/game_channel.ksb.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/dp_msg.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/pc_dp_control.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/pc_dp_package.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/punish_order.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/safemode_user.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/qos_log.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/sink.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/text_judge.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/user_input_check.ksb.h"

namespace {

const ksb::RecordTable* const kRecords[] = {
    &GameYQChannelPkg::ksb_table,
    &AntibotPkg::ksb_table,
    &SinkPkg::ksb_table,
    &DpMsg::ksb_table,
    &PunishPkg::ksb_table,
    &PcDpPkg::ksb_table,
    &PcDpProtoPkg::ksb_table,
    &SafemodeUserRecord::ksb_table,
    &UicCheckBatchRsp::ksb_table,
    &UicTextJudgeReq::ksb_table,
    &QosLogPkg::ksb_table,
    &UserInputCheckPkg::ksb_table,
    &YqDynamicCodeVersion::ksb_table,
    &ConfigQueryRsp::ksb_table,
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* input, size_t size) {
  if (size == 0 || size > UINT16_MAX) return 0;  // most messages count their bytes in a u16
  const size_t choice = input[0] % std::size(kRecords);
  const ksb::RecordTable& table = *kRecords[choice];

  // Each record has memory of its own, so that the sanitiser notices a write behind its end.
  static std::unique_ptr<char[]> records[std::size(kRecords)];
  if (!records[choice]) records[choice] = std::make_unique<char[]>(table.size);
  char* record = records[choice].get();

  ksb::construct(table, record, 0);
  if (ksb::unpack_from_buffer(table, record, 0, input + 1, size - 1, nullptr, 0) != 0) return 0;

  static char text[1 << 20];
  if (ksb::visualize_to_buffer(table, record, 0, text, sizeof text, nullptr, 0, '\n') != 0) {
    __builtin_trap();
  }
  std::vector<uint8_t> again(size + 100);  // a record of an old version gets longer
  size_t used = 0;
  if (ksb::pack_to_buffer(table, record, 0, again.data(), again.size(), &used, 0) != 0 ||
      ksb::unpack_from_buffer(table, record, 0, again.data(), used, nullptr, 0) != 0) {
    __builtin_trap();
  }
  return 0;
}
