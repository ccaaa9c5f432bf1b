// Sends records over a socket to a peer that decodes them without any of our code (peer.py).
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include "commlib/ksb/runtime/byte_order.h"
#include "derivuz/kyt_sdk/protocol/anti_data.ksb.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"
#include "derivuz/kyt_sdk/protocol/heads.ksb.h"
#include "derivuz/kyt_sdk/protocol/sdk_info.ksb.h"
#include "derivuz/kyt_sdk/protocol/statistics.ksb.h"
#include "derivuz/kyt_sdk/protocol/ticket.ksb.h"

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
    const timeval patience{10, 0};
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
  template <class Record>
  std::string read_by_peer(void (*fill)(Record&)) {
    auto record = std::make_unique<Record>();
    record->construct();
    fill(*record);
    std::vector<char> bytes(sizeof(Record) + 1024);
    size_t used = 0;
    EXPECT_EQ(record->pack_to_buffer(bytes.data(), bytes.size(), &used), 0);
    send_frame({Record::ksb_table.name, std::strlen(Record::ksb_table.name)});
    send_frame({bytes.data(), used});
    std::string line;
    for (char c; recv(connection_, &c, 1, 0) == 1 && c != '\n';) line += c;
    return line;
  }

 private:
  void send_frame(std::string_view content) {
    char size[4];
    ksb::store_big_endian(size, static_cast<uint32_t>(content.size()));
    const std::string frame = std::string(size, sizeof size).append(content);
    ASSERT_EQ(send(connection_, frame.data(), frame.size(), MSG_NOSIGNAL),
              static_cast<ssize_t>(frame.size()));
  }

  FILE* process_ = nullptr;
  int connection_ = -1;
};

void fill_account(AccountRecord& account) {
  std::strcpy(account.account_id_.account_, "u1");
  account.account_id_.account_type_ = 1;
  account.plat_id_ = 2;
  account.game_id_ = 3;
  account.world_id_ = 4;
  account.channel_id_ = 5;
  account.role_id_ = 6;
  account.reserve_buf_[10] = 7;
}

TEST_F(Peer, ReadsTheSameValues) {
  const std::string zeros(100, '0');
  const std::string account = "'u1', 1, 2, 3, 4, 5, 6, '" + zeros.substr(0, 20) + "07'";

  EXPECT_EQ(read_by_peer<AccountRecord>(fill_account), "[" + account + "]");
  EXPECT_EQ(read_by_peer<GameChannelPkgHead>([](auto& r) { r = {{}, 1, 20, 0x01350005, 4, 5, 6}; }),
            "[1, 20, 20250629, 4, 5, 6]");
  EXPECT_EQ(read_by_peer<CSChannelTransHead>([](auto& r) { r.cs_scheme_id_ = 9; }),
            "[0, 9, 0, '" + zeros.substr(0, 26) + "']");
  EXPECT_EQ(read_by_peer<AppRspPkgHead>([](auto& r) { r = {{}, 1, 2, 3, 4, 5, 6, 7, 8, 9}; }),
            "[1, 2, 3, 4, 5, 6, 7, 8, 9]");
  EXPECT_EQ(read_by_peer<AppCallbackPkgHead>([](auto& r) {
              r.callback_data_len_ = 2;
              r.callback_data_[0] = r.callback_data_[1] = 0xab;
            }),
            "[0, 0, 0, 0, 0, 0, 'abab']");
  EXPECT_EQ(read_by_peer<AntiDataRecord>([](auto& r) {
              std::strcpy(r.common_msg_, "hello");
              r.data_len_ = 1;
              r.data_[0] = 0xff;
            }),
            "[0, 'hello', 'ff']");
  EXPECT_EQ(read_by_peer<ConfigQueryPkg>([](auto& r) {
              ConfigQueryReq& request = r.select_body(0).cc_query_cfg_;
              r.head_.busi_id_ = 1;
              request.echo_id_ = 77;
              request.cfg_file_cnt_ = 1;
              std::strcpy(request.cfg_file_info_[0].file_name_, "a.xml");
            }),
            "[1, 0, 0, 77, '{}', 0, [['a.xml', '']]]");
  EXPECT_EQ(read_by_peer<ConfigQueryRsp>([](auto& r) {
              r.cfg_file_cnt_ = 2;
              std::strcpy(r.cfg_file_info_[1].url_, "http://host/a");
            }),
            "[0, 0, [['', '', ''], ['', '', 'http://host/a']]]");
  EXPECT_EQ(read_by_peer<AuthTokenReport>([](auto& r) {
              r.game_id_ = 9;
              std::memset(r.auth_token_, 'x', sizeof r.auth_token_);
            }),
            "[9, '" + std::string(127, 'x') + "', 0]");
  EXPECT_EQ(read_by_peer<TicketInfo>([](auto& r) {
              fill_account(r.account_info_);
              r.random_ = UINT32_MAX;
            }),
            "[" + account + ", 0, 4294967295]");
  EXPECT_EQ(read_by_peer<TicketData>([](auto& r) {
              r.ticket_key_len_ = 2;
              r.ticket_key_[0] = 1;
              r.ticket_key_[1] = 2;
              r.ticket_crc_ = 3;
            }),
            "[0, 0, '0102', 3, '']");
  EXPECT_EQ(read_by_peer<FeatureValueReport>([](auto& r) {
              r.version_ = 2014;
              r.count_ = 2;
              r.item_[1] = {{}, 1, 2, 3, uint64_t{1} << 40};
            }),
            "[2014, 0, 0, 0, 0, 0, 0, [[0, 0, 0, 0], [1, 2, 3, 1099511627776]]]");
  EXPECT_EQ(read_by_peer<MetricDescList>([](auto& r) {
              r.count_ = 1;
              r.item_[0].desc_len_ = 1;
              r.item_[0].desc_[0] = 0x41;
            }),
            "[[[0, 0, 0, 0, 0, '41']]]");
  EXPECT_EQ(read_by_peer<SdkInitInfoV3>([](auto& r) {
              r.windows_version_info_.build_number_ = 19045;
              std::strcpy(r.compile_macro_info_, "GAMEID_MACRO=0");
            }),
            "[0, '', '', '', 0, 0, 0, 0, 0, 0, 19045, 0, 0, 0, 0, 0, '" + zeros.substr(0, 64) +
                "', 'GAMEID_MACRO=0', 0, '" + zeros.substr(0, 56) + "']");
  EXPECT_EQ(read_by_peer<SdkInitResult>([](auto& r) { r.result_ = -5; }), "[-5, '']");
}

}  // namespace
