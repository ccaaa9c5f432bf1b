#include "derivuz/kyt_sdk/plugins/forwarded_frame.h"

#include <cstring>

#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/link/frame/frame_packing.h"
#include "derivuz/kyt_sdk/link/frame/route_uin.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/protocol/dp/client_data.ksb.h"

namespace kyt_sdk_impl {
namespace {

struct Workbench {
  Comm_App_Frame inner;
  uint8_t inner_data[Comm_App_Frame::kMaxAppData];
  ReqForwardData request;
};

// A frame's data stand right behind its head: packing `inner` fills `inner_data`.
static_assert(offsetof(Workbench, inner_data) == sizeof(Comm_App_Frame));

}  // namespace

int32_t forward_frame(uint32_t command, ServicesId receiver, const AccountRecord& account,
                      const AppData& data) {
  auto& [inner, inner_data, request] = QOL_LIB::thread_own<Workbench>();
  const int32_t result = KytSdkLightFrameHelper::pack_app_frame_without_account(
      &inner, {.command = command, .uin = route_uin(account), .receiver = receiver}, data);
  if (result != 0) return result;
  if (inner.frame_len_ > sizeof(request.data_)) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "frame too big, len: %u", inner.frame_len_);
    return kEncodeFailed;
  }
  request.channel_id_ = 0;
  request.room_id_ = static_cast<uint16_t>(account.world_id_);
  request.data_len_ = static_cast<uint16_t>(inner.frame_len_);
  // The heads of all other frames are turned into big-endian. This one stays as it is, since the
  // services expect it in host order.
  memcpy(request.data_, &inner, sizeof(inner));
  memcpy(request.data_ + sizeof(inner), inner_data, inner.frame_len_ - sizeof(inner));
  return KytSdkCommSvc::send_pkg_to_data_proxy(commands::kForwardedFrame, &account, request);
}

}  // namespace kyt_sdk_impl
