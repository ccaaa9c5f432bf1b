#include "derivuz/kyt_sdk/link/frame/frame_packing.h"

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/address/environment.h"
#include "derivuz/kyt_sdk/link/address/proxy.h"
#include "derivuz/kyt_sdk/link/frame/account_parser.h"
#include "derivuz/kyt_sdk/link/frame/route_uin.h"

namespace kyt_sdk_impl::KytSdkLightFrameHelper {
namespace {

constexpr ServicesId kOwnService(KytSdkSelfSvcInfo::kServiceType, KytSdkSelfSvcInfo::kServiceId);

void fill_app_head(Comm_App_Frame& frame, const FrameHeading& heading, uint32_t options,
                   uint32_t uin) {
  frame.fill_framehead(sizeof(frame), options, heading.command, uin);
  frame.set_frame_services(heading.receiver, kOwnService, heading.proxy);
  frame.process_handler_ = heading.app_id;
}

void pack_app_frame_head(Comm_App_Frame& frame, const FrameHeading& heading) {
  uint32_t uin = heading.uin;
  if (uin == 0 && heading.account) uin = route_uin(*heading.account);

  const uint32_t options = heading.account ? uint32_t{Comm_App_Frame::kAccountTail} : 0;
  fill_app_head(frame, heading, options, uin);
  // The bit of version 1 is set already, so peers get version 3. It has to stay 3 for them.
  frame.frame_desc_ |= Comm_App_Frame::DESC_V2_VERSION;
  frame.proxy_service_.services_id_ = 0;  // any proxy of this type
  frame.backfill_trans_id_ = heading.backfill_transaction_id;
}

// Takes the length from the app frame, so its data and its account must be packed before.
void pack_light_frame_head(LightFrameHead& head, const Comm_App_Frame& frame) {
  const ServicesId target =
      frame.proxy_service_.services_type_ != 0 ? frame.proxy_service_ : frame.recv_service_;
  const auto environment =
      static_cast<uint16_t>(KytSdkEnvironmentControler::instance().environment_type());

  head = LightFrameHead();
  head.frame_len_ = frame.frame_len_ + sizeof(head);
  head.flags_ = frame.frame_desc_ | LightFrameHead::kLight;
  head.uin_ = frame.frame_uin_;
  head.light_send_service_ = {environment, KytSdkSelfSvcInfo::kLightAppId};
  head.app_send_service_ = frame.send_service_;
  head.light_recv_service_ = {environment, get_light_recv_svc_id(target.services_type_)};
  head.target_service_ = target;
  SDK_LOG(kLogTrace,
          "uin: %u, send light frame len: %u, app frame len: %u, app recv svc: %u|%u, "
          "proxy: %u|%u, light recv svc: %u|%u",
          head.uin_, head.frame_len_, frame.frame_len_, frame.recv_service_.services_type_,
          frame.recv_service_.services_id_, frame.proxy_service_.services_type_,
          frame.proxy_service_.services_id_, head.light_recv_service_.services_type_,
          head.light_recv_service_.services_id_);
}

}  // namespace

int32_t pack_light_frame(std::span<uint8_t> buffer, const FrameHeading& heading,
                         const AppData& data) {
  if (buffer.size() < kHeadsSize) {
    SDK_LOG_LIMITED(kLogError, "too short output buf len: %zu", buffer.size());
    return kBadArgument;
  }
  const size_t room = buffer.size() - kHeadsSize;
  if (data.plain_size() > room) {
    SDK_LOG_LIMITED(kLogError, "too big businesss buf len: %zu, output buf len: %zu",
                    data.plain_size(), buffer.size());
    return kBadArgument;
  }

  auto& frame = *reinterpret_cast<Comm_App_Frame*>(buffer.data() + sizeof(LightFrameHead));
  pack_app_frame_head(frame, heading);
  int32_t result = frame.appdata_encode(static_cast<uint32_t>(room), data);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "appdata encode error, ret: %d", result);
    return kEncodeFailed;
  }
  result = KytSdkFrameAcountParser::pack_account_to_frame(
      frame, buffer.size() - sizeof(LightFrameHead), heading.account);
  if (result != 0) {
    SDK_LOG_LIMITED(kLogError, "pack account buf fail, ret: %d", result);
    return result;
  }
  pack_light_frame_head(*reinterpret_cast<LightFrameHead*>(buffer.data()), frame);
  return 0;
}

int32_t pack_app_frame_without_account(Comm_App_Frame* frame, const FrameHeading& heading,
                                       const AppData& data) {
  if (!frame) return kBadArgument;
  fill_app_head(*frame, heading, 0, heading.uin);
  const int32_t result = frame->appdata_encode(Comm_App_Frame::kMaxAppData, data);
  if (result == 0) return 0;
  SDK_LOG_LIMITED(kLogError, "appdata encode error, ret: %d", result);
  return kEncodeFailed;
}

}  // namespace kyt_sdk_impl::KytSdkLightFrameHelper
