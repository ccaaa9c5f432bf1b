/*
 * Turns a log line or a bill into a LightLogCommRecord and sends it to the log service by way of
 * the data proxy. ship_lines_to_log_service() registers kShipper, which joins the question whether
 * lines can go out now with the function that sends one. A line takes the same path as other
 * frames, so ship() looks at the load of the connections first.
 */
#include "derivuz/kyt_sdk/link/log_service.h"

#include <string>

#include "derivuz/kyt_sdk/base/log/log_shipping.h"
#include "derivuz/kyt_sdk/base/own_service.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/connection/connection_table.h"
#include "derivuz/kyt_sdk/link/io_helper.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "light_proto_public_lightlogsvr.pb.h"

namespace kyt_sdk_impl {
namespace {

constexpr ServicesId kLogService(20002, 0);

// Lines and bills share the connections with players' packets, and can be many more. So they are
// sent only while no more than so many bytes wait there.
constexpr size_t kMostWaiting = 1 << 20;

// The bound is 1 << 20 = 1048576 bytes. With exactly that many waiting, a line still goes out;
// with one more it is refused, before anything is counted or built.
int32_t ship(const ShippedLine& line) {
  if (KytSdkEventHandlerMgr::instance().bytes_waiting() > kMostWaiting) return kSendPipeFull;
  if (line.kind == ShippedKind::kLog) count(KytSdkStatId::kLinesShipped, line.level);
  const auto& self = KytSdkSelfSvcInfo::instance();
  sec_pb_proto::LightLogCommRecord record;
  // The cast passes the number on as it is, so the values of ShippedKind have to agree with those
  // of DataType. A bill, for example, has to arrive as 2.
  record.set_data_type(static_cast<sec_pb_proto::DataType>(line.kind));
  record.set_cluster_id(KytSdkEnvironmentControler::instance().environment_type());
  record.set_app_id(KytSdkSelfSvcInfo::kLightAppId);
  record.set_game_id(KytSdkFramework::get_game_id());
  record.set_node_id(KytSdkSelfSvcInfo::kServiceType);
  record.set_instance_id(self.local_ip());
  record.set_type(line.level);
  record.set_time(line.time);
  record.set_server_ip(self.local_ip());
  record.set_data(std::string(line.text));
  return KytSdkIOHelper::send_data(
      {.command = commands::kLogRecord,
       .uin = next_echo_id(),  // spreads the lines over the connections
       .app_id = KytSdkFramework::get_game_id(),
       .receiver = kLogService,
       .proxy = {kDataProxy, 0}},
      record);
}

// Only the address of this is registered, so it must outlive the registration. At namespace scope,
// it does.
constexpr LogShipper kShipper = {
    .is_ready =
        [] {
          return !KytSdkEventHandlerMgr::instance().is_some_handler_status_invalid(kDataProxy);
        },
    .ship = ship,
};

}  // namespace

void ship_lines_to_log_service() { set_log_shipper(&kShipper); }

}  // namespace kyt_sdk_impl
