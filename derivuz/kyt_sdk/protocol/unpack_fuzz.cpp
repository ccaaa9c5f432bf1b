// Whatever bytes arrive, unpacking them must stay within them and within the record, and a record
// that could be unpacked must print, and pack to bytes that unpack again.
//
// The first byte of an input chooses the record.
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

  // Each in memory of its own, whose end the sanitiser knows.
  static std::unique_ptr<char[]> records[std::size(kRecords)];
  if (!records[choice]) records[choice] = std::make_unique<char[]>(table.size);
  char* record = records[choice].get();
  const std::vector<uint8_t> bytes(input + 1, input + size);

  ksb::construct(table, record, 0);
  if (ksb::unpack_from_buffer(table, record, 0, input + 1, bytes.size(), nullptr, 0) != 0) return 0;

  static char text[1 << 20];
  if (ksb::visualize_to_buffer(table, record, 0, text, sizeof text, nullptr, 0, '\n') != 0) {
    __builtin_trap();
  }
  std::vector<uint8_t> again(size + 100);  // an old version may grow
  size_t used = 0;
  if (ksb::pack_to_buffer(table, record, 0, again.data(), again.size(), &used, 0) != 0 ||
      ksb::unpack_from_buffer(table, record, 0, again.data(), used, nullptr, 0) != 0) {
    __builtin_trap();
  }
  return 0;
}
