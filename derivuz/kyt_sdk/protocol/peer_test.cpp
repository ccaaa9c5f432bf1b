// Sends records over a socket to a peer that decodes them without any of our code (peer.py).
#include <arpa/inet.h>
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdio>
#include <memory>
#include <string>
#include <vector>

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/ksb/runtime/record.h"
#include "commlib/ksb/testing/random_record.h"
#include "commlib/light_proto_app_extend.pb.h"
#include "derivuz/kyt_sdk/protocol/anti_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/game_session.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/punishment.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/safemode.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/user.ksb.h"
#include "derivuz/kyt_sdk/protocol/dp/verification.ksb.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"
#include "derivuz/kyt_sdk/protocol/sdk_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/business_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/event_log.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/player_query.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/server_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/service/sink.ksb.h"
#include "derivuz/kyt_sdk/protocol/statistics.ksb.h"
#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"
#include "light_proto_public_lightlogsvr.pb.h"
#include "testing/eventually.h"

namespace {

class Peer : public testing::Test {
 protected:
  void SetUp() override {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(listener, 1), 0);
    ASSERT_EQ(getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size), 0);

    const std::string command =
        "python3 " PEER_SCRIPT " " + std::to_string(ntohs(address.sin_port));
    process_ = popen(command.c_str(), "r");
    const timeval patience{kTestPatience.count(), 0};
    setsockopt(listener, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    connection_ = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC);
    close(listener);
    ASSERT_GE(connection_, 0);
    setsockopt(connection_, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  }

  void TearDown() override {
    close(connection_);
    EXPECT_EQ(pclose(process_), 0);
  }

  // Returns what the peer has found in the record, as a text.
  std::string read_by_peer(std::string_view name, std::string_view bytes) {
    const std::string frames = frame(name) + frame(bytes);
    EXPECT_EQ(send(connection_, frames.data(), frames.size(), MSG_NOSIGNAL), ssize(frames));
    return receive(ksb::load_big_endian<uint32_t>(receive(4).data()));
  }

 private:
  static std::string frame(std::string_view content) {
    char size[4];
    ksb::store_big_endian(size, static_cast<uint32_t>(content.size()));
    return std::string(size, sizeof size).append(content);
  }

  // Returns only NULs if the peer has ended.
  std::string receive(size_t size) {
    std::string bytes(size, '\0');
    EXPECT_EQ(recv(connection_, bytes.data(), size, MSG_WAITALL), ssize(bytes));
    return bytes;
  }

  FILE* process_ = nullptr;
  int connection_ = -1;
};

template <class... Records>
std::vector<const ksb::RecordTable*> tables_of() {
  return {&Records::ksb_table...};
}

// Each record is filled with random numbers. So if two of its fields have changed places, the peer
// finds their values under each other's names.
TEST_F(Peer, FindsEachFieldOfARecordInItsPlace) {
  std::string room(1 << 20, '\0');
  // The records that the library exchanges with the backend, and a few that only others use.
  for (const ksb::RecordTable* table :
       tables_of<AccountRecord, GameChannelPkgHead, CSChannelTransHead, AppRspPkgHead,
                 AppCallbackPkgHead, AddUserReq, AddUserReqV1, DelUserReq, TickUserReq,
                 PunishClientReq, PunishClientResult, RecvDataFromSdkReq, SendToSdk,
                 DataToClientAck, AntiDataRecord, SinkPkgHead, CSSinkReq, SCReportServerInfInfo,
                 ServerInfRoleName, ServerInfType2, ServerInfType3, ServerInfClientEnv,
                 ServerInfSendPacket, ServerInfFrequencyStat, ServerInfReserved, ServerInfTicket,
                 UicCheckReq, UicCheckBatchRsp, SafemodeUpdateReq, RspSafemodeStatus,
                 SafemodeVerifyUrlReq, SafemodeVerifyUrlRsp, SafemodeVerifyResultRsp,
                 VerifyMethodReq, VerifyMethodRsp, VerifyResultRsp, ManageUrlReq, ManageUrlRsp,
                 ReqForwardData, GameQueryReq, GameQueryRsp, AppCmdReq, AppCmdRsp, WlaxLogRecord,
                 GameSessionReq, SdkToBusiData, TicketInfo, TicketPkg, AuthTokenReport,
                 SdkInitInfoV3, SdkInitResult, FeatureValueReport, MetricDescList, KeepaliveReq,
                 ConfigQueryHead, ConfigQueryReq, ConfigQueryRsp>()) {
    const auto record = std::make_unique<char[]>(table->size);
    for (uint32_t seed = 0; seed < 4; ++seed) {
      ksb::construct(*table, record.get(), 0);
      ksb::RandomRecord(seed).fill(*table, record.get());
      size_t used = 0;
      ASSERT_EQ(ksb::pack_to_buffer(*table, record.get(), 0, room.data(), room.size(), &used, 0),
                0);
      const std::string found = read_by_peer(table->name, {room.data(), used});
      ASSERT_EQ(found,
                ksb::to_string(*table, record.get(), room.data(), room.size(), nullptr, -1, '\n'))
          << table->name;
    }
  }
}

TEST_F(Peer, FindsEachFieldOfAMessageInItsPlace) {
  using namespace sec_pb_proto;
  const struct {
    std::unique_ptr<google::protobuf::Message> message;
    std::string fields;
  } kCases[] = {
      {std::make_unique<SdkUicBatchMultiTextReqV5>(),
       "comm_head_ { app_id_: 1 sdk_version_: '2' busi_name_: '3' rsp_type_: 4 event_time_: '5' "
       "request_id_: '6' interf_type_: 7 check_type_: 8 } "
       "account_ { send_account_ { account_type_: 1 account_: '2' plat_id_: 3 area_id_: 4 "
       "world_id_: 5 channel_id_: 6 role_id_: 7 role_name_: '8' role_level_: 9 client_ip_: '10' "
       "role_type_: 11 client_version_: '12' svr_ip_: '13' role_exp_: 14 role_pic_url_: '15' "
       "role_battle_point_: 16 role_group_id_: '17' role_group_name_: '18' user_sign_: '19' "
       "user_desc_: '20' session_: '21' user_extra_: '22' } recv_account_ { account_type_: 23 } } "
       "busi_data_ { text_code_: 1 multi_data_ { text_: '2' title_: '3' introduction_: '4' "
       "scene_id_: 5 language_: 6 extra_data_: '7' door_level_: 8 punish_key_: '9' rule_id_: '10' "
       "} multi_data_ { text_: '11' } } other_data_ { callback_data_: '1' other_: '2' }"},
      {std::make_unique<SdkUicBatchMultiTextResponseV5>(),
       "err_code_: 1 err_msg_: '2' request_id_: '3' callback_data_: '4' "
       "batch_result_ { check_ret_: 5 evil_type_: 6 scene_id_: 7 evil_desc_: '8' "
       "result_text_: '9' } batch_result_ { check_ret_: 10 }"},
      {std::make_unique<LightLogCommRecord>(),
       "data_type: 2 app_id: 3 game_id: 4 node_id: 5 instance_id: 6 type: 7 time: 8 "
       "server_ip: 9 account: '10' data: '11' cluster_id: 12 timestamp_mu: 300"},
      {std::make_unique<LightAppExtend>(),
       "account_info { account: '1' account_type: 2 plat_id: 3 game_id: 4 world_id: 5 "
       "channel_id: 6 role_id: 7 }"},
  };
  for (const auto& [message, fields] : kCases) {
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(fields, message.get()));
    EXPECT_EQ(read_by_peer(message->GetDescriptor()->name(), message->SerializeAsString()), fields);
  }
}

}  // namespace
