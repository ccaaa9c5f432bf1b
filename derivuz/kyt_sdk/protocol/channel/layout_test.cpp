// Protection modules of all versions read these records. So their bytes, and how many elements
// their arrays may have, must never change.
#include <gtest/gtest.h>

#include <memory>
#include <span>
#include <string>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/testing/packed.h"
#include "commlib/ksb/testing/random_record.h"
#include "derivuz/kyt_sdk/protocol/channel/client_module.ksb.h"
#include "derivuz/kyt_sdk/protocol/channel/dynamic_code.ksb.h"
#include "derivuz/kyt_sdk/protocol/channel/game_channel.ksb.h"

namespace {

using ksb::expect_sizes;
using ksb::packed;
using ksb::Packed;
using ksb::SizeCase;

TEST(ChannelRecords, TakeTheBytesThatPeersExpect) {
  const SizeCase cases[] = {
      {101468, packed<YqDynamicCodeEntry>([](auto& r) {
         r.yq_dynamic_code_.len_ = 61440;
         r.gray_uin_.len_ = 10000;
       })},
      {4, packed<YqDynamicCodeVersionList>()},
      {406, packed<YqExistCodeList>([](auto& r) { r.exist_num_ = 20; })},
      {30762, packed<YqCodeReport>([](auto& r) { r.report_data_len_ = 30720; })},
      {262, packed<YqInfoMsgList>([](auto& r) { r.yq_info_msg_size_ = 1; })},
      {32729, packed<YqData>([](auto& r) { r.data_len_ = 32727; })},
      {32, packed<YqGuid>()},
      {368, packed<YqTips>([](auto& r) { r.title_len_ = 1000; })},
      {880, packed<YqTips>([](auto& r) { r.extend_size_ = 512; })},
      {132, packed<YqClientInfo>()},
      {16394, packed<PcDataPiece>([](auto& r) { r.data_len_ = 16384; })},
      {116, packed<NotifyGamesvrInfo>()},
  };
  expect_sizes(ksb::kOk, cases);
}

TEST(ChannelRecords, StopAtACountAboveItsBound) {
  const SizeCase cases[] = {
      {24, packed<YqDynamicCode>([](auto& r) { r.len_ = 61441; })},
      {4, packed<YqGrayUinList>([](auto& r) { r.len_ = 10001; })},
      {12, packed<YqDynamicCodeVersion>([](auto& r) { r.len_ = 21; })},
      {4, packed<YqDynamicCodeVersionList>([](auto& r) { r.len_ = 9; })},
      {6, packed<YqExistCodeList>([](auto& r) { r.exist_num_ = 21; })},
      {17, packed<YqBinLogReport>([](auto& r) { r.int_count_ = 65; })},
      {2, packed<YqSendData>([](auto& r) { r.send_data_len_ = 32728; })},
      {12, packed<YqCheckData>([](auto& r) { r.data_len_ = 62465; })},
      {4, packed<YqEncryptedData>([](auto& r) { r.encrypted_data_len_ = 63489; })},
      {368, packed<YqTips>([](auto& r) { r.extend_size_ = 513; })},
      {8, packed<EncryptedPkg>([](auto& r) { r.pkg_len_ = 32768; })},
      {1, packed<MergedPkgs>([](auto& r) { r.merge_pkg_num_ = 65; })},
      {4, packed<MergedPkg>([](auto& r) { r.data_len_ = 5121; })},
      {66, packed<ChannelTransData>([](auto& r) { r.buff_len_ = 32768; })},
      {10, packed<PcDataPiece>([](auto& r) { r.data_len_ = 16385; })},
  };
  expect_sizes(ksb::kCountTooLarge, cases);
}

// The bytes of md5_ are declared as signed, those of data_ as unsigned.
TEST(ChannelRecords, PrintTheirBytesSignedOrNot) {
  char text[1024];
  YqExistCode code;
  code.construct();
  code.md5_[0] = static_cast<int8_t>(0xab);
  EXPECT_STREQ(code.to_string(text, sizeof text),
               "[version_]: 0\n"
               "[md5_][0 : 15]: 0xffffffab 0x00 0x00 0x00 0x00 0x00 0x00 0x00"
               " 0x00 0x00 0x00 0x00 0x00 0x00 0x00 0x00\n");
  YqData data;
  data.construct();
  data.data_len_ = 1;
  data.data_[0] = 0xab;
  EXPECT_STREQ(data.to_string(text, sizeof text), "[data_len_]: 1\n[data_][0 : 0]: 0xab\n");
}

TEST(GameYQChannelPkg, CarriesItsVersionAndLength) {
  const Packed version = packed<GameYQChannelPkg>(
      [](auto& r) { r.select_body(0x01020026).cs_version_info.version_ = 7; });
  EXPECT_EQ(version.hex(),
            "00 00 00 01 00 19 01 02 00 26 00 00 00 00 00 00 00 00 00 00 "  // the head
            "00 00 00 00 07");
}

TEST(GameYQChannelPkg, CarriesEveryMemberOfItsBody) {
  const ksb::RecordTable& body = GameYQChannelPkgBody::ksb_table;
  const auto sent = std::make_unique<GameYQChannelPkg>();
  const auto received = std::make_unique<GameYQChannelPkg>();
  for (const ksb::Case& one : std::span(body.cases, body.case_count)) {
    const ksb::Field& member = body.fields[one.field];
    SCOPED_TRACE(member.name);
    sent->construct();
    auto& content = sent->select_body(one.first);
    ksb::RandomRecord(1).fill(*member.record, reinterpret_cast<char*>(&content));

    std::string bytes(UINT16_MAX, '\0'), again = bytes;
    size_t used = 0;
    ASSERT_EQ(sent->pack_to_buffer(bytes.data(), bytes.size(), &used), 0);
    ASSERT_GT(used, sizeof(GameChannelPkgHead));
    ASSERT_EQ(received->unpack_from_buffer(bytes.data(), used, nullptr), 0);
    ASSERT_EQ(received->pack_to_buffer(again.data(), again.size(), nullptr), 0);
    ASSERT_EQ(again, bytes);

    std::string text(1 << 20, '\0');
    EXPECT_NE(std::string(received->to_string(text.data(), text.size())).find(member.name),
              std::string::npos);
  }
}

}  // namespace
