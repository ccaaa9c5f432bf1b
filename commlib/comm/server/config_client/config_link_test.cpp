/*
 * Checks the codes that ConfigLink returns when replies are spoiled, late or without a body, and
 * the limit of the heartbeat. The link talks to the fixture's master_ throughout, also for
 * questions that a slave would answer. A test changes the reply to one command with spoil(), asks,
 * and then looks at the code, the output, the request that arrived or the log.
 */
#include "commlib/comm/server/config_client/config_link.h"

#include "commlib/comm/server/testing/config_client_test.h"

namespace {

using cfgsvr::ConfigLink;

class ConfigQueries : public ConfigClientTest {
 protected:
  // The base class is built first, so master_ already has its ip. The result isn't checked, but
  // without a connection the questions below would fail.
  ConfigQueries() { link_.init_plov_ex(cfgsvr::ConfigServer::master_at(master_.ip())); }

  ConfigLink link_;
};

TEST_F(ConfigQueries, EachFailsWithItsCodeAndTheNextOneWorks) {
  const cfgsvr::InstanceKey key{20039, 2}, by_game{20039, 2, true, 100};
  const auto info = std::make_unique<CfgSvrGetSvcInfoRsp>();
  CfgSvrGetSvcIdRsp id;
  cfgsvr::ConfigServer slave;
  cfgsvr::ServiceAddress place;
  std::vector<CfgSvrDeployInfo> deployments;
  std::vector<CfgSvrGetIpInfoRsp> places;
  ConfigLink::Names names;

  // The codes follow from the order of the checks. Most replies begin with their result, so a
  // changed first byte is a refusal. Those to kNames and kHeartbeat begin with the service, which
  // gives 5178.
  const struct {
    cfgsvr::Command request;
    std::function<int32_t()> ask;
    int32_t changed_reply;   // the result if the first byte of the reply is changed
    int32_t without_a_body;  // the result if the reply has no body
  } kQueries[] = {
      {Server::kInfo, [&] { return link_.get_svc_info(key, info.get()); }, 5183, 0},
      {Server::kInfoByGame, [&] { return link_.get_svc_info(by_game, info.get()); }, 5183, 0},
      {Server::kId, [&] { return link_.get_svc_id(key, &id); }, 5160, 0},
      {Server::kIdByGame, [&] { return link_.get_svc_id(by_game, &id); }, 5160, 0},
      {Server::kSlave, [&] { return link_.get_slave_cfgsvr_info(key, &slave); }, 5163, 5163},
      {Server::kSlaveByGame, [&] { return link_.get_slave_cfgsvr_info(by_game, &slave); }, 5163,
       5163},
      {Server::kSlaveByService, [&] { return link_.get_slave_cfgsvr_info_by_svcid(kOwn, &slave); },
       5163, 5163},
      {Server::kDeployments, [&] { return link_.get_svc_deploy_info(kOwn, &deployments); }, 5160,
       0},
      {Server::kAddress, [&] { return link_.fetch_ip_info(kOwn, &place); }, 5161, 5178},
      {Server::kAddresses,
       [&] {
         // One service makes one batch, so a single spoiled reply decides the result.
         return link_.fetch_ip_info_batch(kOwn, {&kOwn, 1}, &places);
       },
       5161, 5178},
      {Server::kNames, [&] { return link_.get_config_name_list(kOwn, &names); }, 5178, 5178},
      {Server::kHeartbeat, [&] { return link_.get_config_update_list(kOwn, {}, true, &names); },
       5178, 5178},
  };
  for (const auto& query : kQueries) {
    SCOPED_TRACE(query.request);
    const auto with = [&](std::function<void(Server::Reply&)> change) {
      master_.spoil(query.request, change);
      return query.ask();
    };
    EXPECT_EQ(with([](auto& reply) { reply.body[0] ^= 1; }), query.changed_reply);
    EXPECT_EQ(with([](auto& reply) { reply.body.clear(); }), query.without_a_body);
    EXPECT_EQ(with([](auto& reply) { reply.body.pop_back(); }), ksb::kInputShort);
    EXPECT_EQ(with([](auto& reply) { reply.command += 1000; }), 5095);
    // Without a change the reply is good. This comes last to show that four bad replies have not
    // spoilt the link for the next question.
    EXPECT_EQ(with(nullptr), 0);
  }
  // These replies fail by their contents, not in a system call, so errno has nothing to say about
  // them.
  EXPECT_EQ(logged("error:Resource temporarily unavailable"), 0u)
      << "an old errno must not be logged";
}

TEST_F(ConfigQueries, ASlaveMayHaveTheId0) {
  master_.spoil_record<CfgSvrGetSlaveInfoRsp>(Server::kSlave,
                                              [](auto& reply) { reply.svc_id_ = 0; });
  cfgsvr::ConfigServer slave;
  EXPECT_EQ(link_.get_slave_cfgsvr_info({20039, 2}, &slave), 0);
  EXPECT_EQ(slave.ip, slave_.ip());
}

TEST_F(ConfigQueries, AReplyThatStopsHalfWayIsGivenUpAfterTenSeconds) {
  // The reply becomes a lone piece of a larger one, and the rest never comes.
  master_.spoil(Server::kAddress, [](auto& reply) {
    reply = {frame_pieces::kPieceCommand, std::string(60, '\0')};
  });
  // Each frame that comes is logged. At that moment ten seconds pass.
  static HandMovedClock* clock;
  // The log sink captures nothing, so it can reach the fixture's clock only through a static
  // pointer.
  clock = &clock_;
  QOL_LIB::set_log_sink(
      [](int, const char* format, va_list) {
        // Depends on the wording of this log line and on the debug level below. Ten seconds are
        // the whole wait of fetch_ip_info().
        if (strstr(format, "Recv cmd")) clock->advance(std::chrono::seconds(10));
      },
      QOL_LIB::kLogDebug);
  cfgsvr::ServiceAddress place;
  EXPECT_EQ(link_.fetch_ip_info(kOwn, &place), 5094);
}

TEST_F(ConfigQueries, AHeartbeatNamesAtMost2048Files) {
  ConfigLink::NamedDigests files;
  // The number in front makes each name unique, and gives lengths from 121 to 124 characters.
  for (int i = 0; i < 2050; ++i) files.push_back({std::to_string(i) + std::string(120, 'n'), {}});
  ConfigLink::Names changed{"stale"};
  EXPECT_EQ(link_.get_config_update_list(kOwn, files, true, &changed), 0);
  EXPECT_TRUE(changed.empty());
  const auto request = master_.request<CfgSvrGetConfigUpdateListReq>(Server::kHeartbeat, 0);
  EXPECT_EQ(+request->cfg_num_, 2048u);
  // The last entry that fits, with 4 + 120 characters, must arrive uncut.
  EXPECT_EQ(request->cfg_md5_info_[2047].cfg_name_, files[2047].first);
  EXPECT_EQ(logged("only 2048 of 2050 are sent"), 1u);
}

}  // namespace
