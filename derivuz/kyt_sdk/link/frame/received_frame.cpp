#include "derivuz/kyt_sdk/link/frame/received_frame.h"

#include "commlib/ksb/runtime/byte_order.h"
#include "commlib/light_proto_app_extend.pb.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/link/frame/account_parser.h"

namespace kyt_sdk_impl {
namespace {

// A proxy may send one byte more than kLongestFrame. Such a frame is read, and then dropped.
constexpr uint32_t kLongestReceived = 0x10000;

// These options, such as a high priority, are for the services that have passed the frame on.
constexpr uint32_t kTransportOptions = 0xFFFF;

// Returns the player whom the extension names, or null if the extension can't be read. The result
// is good until this thread's next call: the thread uses one message for all frames, since a new
// message for each would allocate memory.
const sec_pb_proto::AccountInfo* parse_extension(std::span<const uint8_t> extension) {
  auto& message = QOL_LIB::thread_own<sec_pb_proto::LightAppExtend>();
  if (unpack_app_data(message, extension, nullptr) == 0) return &message.account_info();
  SDK_LOG_LIMITED(kLogError, "decode app extend data failed, data_len: %zu", extension.size());
  return nullptr;
}

// Whether the extension ends early enough for an app head to follow.
bool extension_fits(const uint8_t* frame, uint32_t frame_len) {
  constexpr size_t kOthers = kHeadsSize + sizeof(uint32_t);
  return frame_len >= kOthers &&
         ksb::load_big_endian<uint32_t>(frame + sizeof(LightFrameHead)) <= frame_len - kOthers;
}

void copy_account(const sec_pb_proto::AccountInfo& from, AccountRecord* to) {
  AccountId& id = to->account_id_;
  QOL_LIB::bounded_strcpy(id.account_, from.account().c_str());
  id.account_type_ = static_cast<uint16_t>(from.account_type());
  to->game_id_ = from.game_id();
  to->plat_id_ = static_cast<uint16_t>(from.plat_id());
  to->world_id_ = from.world_id();
  to->channel_id_ = from.channel_id();
}

}  // namespace

int32_t preprocess_recv_frame(std::span<uint8_t> unread, uint32_t* frame_len) {
  *frame_len = 0;
  if (unread.size() < sizeof(uint32_t)) return 0;
  const auto length = ksb::load_big_endian<uint32_t>(unread.data());
  if (length < kHeadsSize || length > kLongestReceived) return kFrameLengthInvalid;
  if (unread.size() < length) return 0;

  auto& head = *reinterpret_cast<LightFrameHead*>(unread.data());
  const bool has_extension = ksb::big_endian(head.flags_) & LightFrameHead::kExtension;
  if (has_extension && !extension_fits(unread.data(), length)) return kExtensionInvalid;

  head.turn_to_host();
  if (has_extension && !parse_extension(head.extension())) return kExtensionInvalid;

  Comm_App_Frame& frame = head.app_frame();
  if (frame.frame_len_ < sizeof(frame) || frame.frame_len_ > length - head.app_frame_offset()) {
    SDK_LOG_LIMITED(kLogError, "recv a whole frame, but app frame len is invalid: %u",
                    frame.frame_len_);
    return kAppLengthInvalid;
  }
  frame.frame_desc_ &= ~kTransportOptions;

  SDK_LOG(kLogDebug, "recv a whole frame, total frame len: %u, app frame len: %u", length,
          frame.frame_len_);
  *frame_len = length;
  return 0;
}

Comm_App_Frame* KytSdkLightFrameHelper::unpack_light_frame(LightFrameHead& head,
                                                           AccountRecord* account) {
  account->construct();
  Comm_App_Frame& frame = head.app_frame();
  if (frame.frame_desc_ & Comm_App_Frame::kAccountTail) {
    const int32_t result = KytSdkFrameAcountParser::unpack_account_from_frame(frame, account);
    if (result != 0) {
      SDK_LOG_LIMITED(kLogError, "unpack account fail, ret: %d", result);
      return nullptr;
    }
    frame.frame_desc_ &= ~Comm_App_Frame::kAccountTail;
    SDK_LOG(kLogDebug, "get account from app frame tail, account: %.65s, type: %hu, game_id: %u",
            account->account_id_.account_, account->account_id_.account_type_, account->game_id_);
  } else if (head.flags_ & LightFrameHead::kExtension) {
    const sec_pb_proto::AccountInfo* named = parse_extension(head.extension());
    if (!named) return nullptr;
    copy_account(*named, account);
    SDK_LOG(kLogDebug, "recv pb account: %s, type: %u, game_id: %u, len: %zu",
            account->account_id_.account_, account->account_id_.account_type_, account->game_id_,
            named->account().size());
  }
  return &frame;
}

}  // namespace kyt_sdk_impl
