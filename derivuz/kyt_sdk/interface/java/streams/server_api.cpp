// The native methods of the Java package yufsdk. They call the functions of
// include/kyt_sdk/server_api.h, and take their records as byte streams.
//
// Any thread may call them. Three of the classes have a callback, which the library calls on the
// first object of the class that the game has used. The library remembers this object before it
// sets the callback, and keeps it until the process ends. So a callback always finds its object. If
// two threads come with the first object at the same time, one of the two is remembered.
#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/interface/java/native.h"
#include "derivuz/kyt_sdk/interface/java/streams/byte_stream.h"
#include "derivuz/kyt_sdk/interface/java/vm/fields.h"
#include "derivuz/kyt_sdk/interface/java/vm/listener.h"

namespace kyt_sdk_impl::java {

#define STREAM(Record, unreadable, wrong_size) \
  template <>                                  \
  const StreamNames kStreamNames<Record> = {unreadable, wrong_size, #Record}

STREAM(YufSdkServerAuthInfo, "auth_info", "auth_info");
STREAM(YufSdkServerDeploymentInfo, "deployment_info", "deployment_info");
STREAM(YufSdkServerAccessInfo, "access_info", "access_info");
STREAM(YufSdkServerExtendInfo, "extend_info", "extend_info");
STREAM(YufSdkAccount, "account info", "account");
STREAM(YufSdkPlayerAddInfo, "add info", "add info");
STREAM(YufSdkServerPacket, "packet info", "packet");
STREAM(YufSdkServerPacketList, "packet list info", "packets");
STREAM(YufSdkGameEvent, "event info", "YufSdkGameEvent");
STREAM(YufSdkGameSessionInfo, "session info", "YufSdkGameSessionInfo");
STREAM(YufSdkLightFeatureRequest, "request info", "YufSdkLightFeatureRequest");
STREAM(YufSdkLightFeatureResponse, "response info", "YufSdkLightFeatureResponse");
STREAM(YufSdkUicPictureCheckInfo, "input_info", "YufSdkUicPictureCheckInfo");
STREAM(YufSdkGetSafeModeUpdateRequest, "input_info", "YufSdkGetSafeModeUpdateRequest");
STREAM(YufSdkBatchMultiTextInputInfo, "input_info", "YufSdkBatchMultiTextInputInfo");
STREAM(YufSdkTicket, "ticket info", "YufSdkTicket");

namespace {

constexpr int32_t kNoServerObject = 7;
constexpr int32_t kNoResultRecord = 2;
constexpr int32_t kCallbackFailed = -1;

template <auto function>
int32_t plain(const Call& call, auto... streams) {
  return with_streams(call.env, function, streams...);
}

using Core = YufSdkServerAntiCheatCore;

template <auto member>
int32_t of_core(const Call& call, auto... streams) {
  static const Core* const core = __yuf_sdk_server_get_anti_cheat_core_object();
  return with_streams(call.env, core->*member, streams...);
}

// The three classes with a callback. The game asks for something, and the callback brings the
// answer. kRefused is the result if the question can't be asked.
struct Pictures {
  using Request = YufSdkUicPictureCheckInfo;
  using Result = YufSdkUicPictureCheckResultInfo;
  static constexpr auto kGetter = __yuf_sdk_server_get_uic_picture_check_object;
  static constexpr auto kSet =
      &YufSdkServerPictureCheckObject::set_recv_uic_picture_check_result_callback;
  static constexpr auto kAsk = &YufSdkServerPictureCheckObject::uic_picture_check;
  static constexpr Callback kCallback = {"picture_check_result_callback"};
  static constexpr int32_t kRefused = 100104;
  static constexpr const char* kAskName = "uic_picture_check_";
  static constexpr const char* kResultName = "YufSdkUicPictureCheckResultInfo";
};

struct SafeMode {
  using Request = YufSdkGetSafeModeUpdateRequest;
  using Result = YufSdkSafeModeUpdateInfo;
  static constexpr auto kGetter = __yuf_sdk_server_get_safe_mode_object;
  static constexpr auto kSet = &YufSdkServerSafeModeObject::set_safe_mode_result_callback;
  static constexpr auto kAsk = &YufSdkServerSafeModeObject::get_safe_mode_update_info;
  static constexpr Callback kCallback = {"safe_mode_update_callback"};
  static constexpr int32_t kRefused = 100104;
  static constexpr const char* kAskName = "get_safe_mode_update_info_";
  static constexpr const char* kResultName = "YufSdkSafeModeUpdateInfo";
};

struct Texts {
  using Request = YufSdkBatchMultiTextInputInfo;
  using Result = YufSdkUicJudgeResultInfoBatchMultiText;
  static constexpr auto kGetter = __yuf_sdk_server_get_uic_batch_multi_text_object;
  static constexpr auto kSet =
      &YufSdkServerBatchMultiTextObject::set_recv_batch_multi_text_result_callback;
  static constexpr auto kAsk = &YufSdkServerBatchMultiTextObject::judge_batch_multi_text;
  static constexpr Callback kCallback = {"text_check_result_callback"};
  static constexpr int32_t kRefused = 100102;
  static constexpr const char* kAskName = "judge_batch_multi_text_";
  static constexpr const char* kResultName = "YufSdkUicJudgeResultInfoBatchMultiText";
};

// The first object of a class that the game has used.
struct FirstCaller {
  Listener listener;
  KeptClass stream_class;

  int32_t tell(const Callback& callback, const void* record, size_t size) const {
    SDK_LOG(kLogDebug, "jni call: %s, 1", callback.method);
    const CallbackFrame frame(listener.vm());
    if (!frame.env()) return kCallbackFailed;
    FieldWriter stream(frame.env(), stream_class);
    if (!stream.bytes("data_", record, size).number("offset_", 0).number("capacity_", size).ok()) {
      SDK_LOG_LIMITED(kLogError, "fail to init object of yufsdk/YufSdkByteStream while call %s",
                      callback.method);
      return kCallbackFailed;
    }
    return listener.call(frame.env(), callback, stream_class, stream.get())
        .value_or(kCallbackFailed);
  }
};

template <class Feature>
std::atomic<const FirstCaller*> first_caller{nullptr};

int32_t remember(const Call& call, std::atomic<const FirstCaller*>& first) {
  if (!call.env) return kNoEnvironment;
  if (first) return 0;
  std::unique_ptr<FirstCaller> caller(
      new FirstCaller{{call.env, call.self}, {call.env, "yufsdk/YufSdkByteStream"}});
  if (!caller->listener.vm()) return kNoVm;
  if (!caller->listener.get()) return kNoObject;
  const FirstCaller* nobody = nullptr;
  if (first.compare_exchange_strong(nobody, caller.get())) caller.release();
  return 0;
}

template <class Feature>
int32_t relay(const typename Feature::Result* record) {
  if (!record) return kNoResultRecord;
  const int32_t result = guarded(
      [&] {
        return first_caller<Feature>.load()->tell(Feature::kCallback, record, sizeof(*record));
      },
      kCallbackFailed);
  if (result != 0) {
    SDK_LOG_BARE_LIMITED(kLogError, "call %s fail, ret=%d, sizeof(%s)=%zu",
                         Feature::kCallback.method, result, Feature::kResultName, sizeof(*record));
  }
  return result;
}

// Keeps the table of functions that the feature's getter returns.
template <class Feature>
class ServerObject {
 public:
  // Returns the table, or null if the feature can't start.
  static auto* start() {
    const auto* object = kept_.load();
    if (!object && (object = Feature::kGetter())) kept_ = object;
    return object;
  }

  // Does the same for requests that players cause. A start that fails writes to the log, and may
  // wait for a database. So this function tries to start the feature only every five seconds.
  static auto* get() { return kept_ || !is_due() ? kept_.load() : start(); }

 private:
  static bool is_due() {
    const int32_t now = QOL_OS::get_uptime().seconds();
    int32_t due = next_start_;
    return now >= due && next_start_.compare_exchange_strong(due, now + 5);
  }

  static inline std::atomic<decltype(Feature::kGetter())> kept_{nullptr};
  static inline std::atomic<int32_t> next_start_{0};
};

template <class Feature>
int32_t set_callback(const Call& call) {
  if (const int32_t result = remember(call, first_caller<Feature>)) return result;
  const auto* const object = ServerObject<Feature>::start();
  return object ? (object->*Feature::kSet)(relay<Feature>) : kNoServerObject;
}

template <class Feature>
int32_t pass_on(const typename Feature::Request* request) {
  const auto* const object = ServerObject<Feature>::get();
  const int32_t result = object ? (object->*Feature::kAsk)(request) : kNoServerObject;
  if (result == 0) return 0;
  SDK_LOG_BARE_LIMITED(kLogError, "%s fail, ret=%d", Feature::kAskName, result);
  return Feature::kRefused;
}

template <class Feature>
int32_t ask(const Call& call, jobject request) {
  if (const int32_t result = remember(call, first_caller<Feature>)) return result;
  if (!ServerObject<Feature>::get()) return kNoServerObject;
  return with_streams(call.env, pass_on<Feature>, request);
}

}  // namespace

// Defines the native method __yuf_sdk_server_METHOD of the class YufSdkServerCLASS. In the names of
// exports, JNI writes "_1" for "_".
#define NATIVE(Class, method, ...) \
  JAVA_NATIVE(Java_yufsdk_YufSdkServer##Class##__1_1yuf_1sdk_1server_1##method, __VA_ARGS__)

NATIVE(Impl, init, plain<__yuf_sdk_server_init>, game, place)
NATIVE(Impl, customized_1init, plain<__yuf_sdk_server_customized_init>, game, access)
NATIVE(Impl, extend_1info, plain<__yuf_sdk_server_extend_info>, info)
NATIVE(Impl, deinit, plain<__yuf_sdk_server_deinit>)

NATIVE(AntiCheatCoreImpl, add_1player, of_core<&Core::add_player>, player, info)
NATIVE(AntiCheatCoreImpl, keep_1alive_1player, of_core<&Core::keep_alive_player>, player)
NATIVE(AntiCheatCoreImpl, delete_1player, of_core<&Core::delete_player>, player)
NATIVE(AntiCheatCoreImpl, on_1packet_1received, of_core<&Core::on_packet_received>, packet)
NATIVE(AntiCheatCoreImpl, get_1packet, of_core<&Core::get_packet>, list)

NATIVE(GameEventImpl, init_1game_1event, plain<__yuf_sdk_server_init_game_event>)
NATIVE(GameEventImpl, report_1game_1event, plain<__yuf_sdk_server_report_game_event>, event)

NATIVE(GameSessionImpl, init_1game_1session, plain<__yuf_sdk_server_init_game_session>)
NATIVE(GameSessionImpl, report_1game_1session, plain<__yuf_sdk_server_report_game_session>, session)

NATIVE(LightFeatureImpl, init_1light_1feature, plain<__yuf_sdk_server_init_light_feature>)
NATIVE(LightFeatureImpl, get_1light_1feature, plain<__yuf_sdk_server_get_light_feature>, player,
       request, response)

NATIVE(TicketImpl, init_1ticket, plain<__yuf_sdk_server_init_ticket>)
NATIVE(TicketImpl, get_1ticket, plain<__yuf_sdk_server_get_ticket>, player, ticket)

NATIVE(PictureCheckImpl, set_1recv_1uic_1picture_1check_1result_1callback, set_callback<Pictures>)
NATIVE(PictureCheckImpl, uic_1picture_1check, ask<Pictures>, picture)

NATIVE(SafemodeImpl, set_1safe_1mode_1result_1callback, set_callback<SafeMode>)
NATIVE(SafemodeImpl, get_1safe_1mode_1info, ask<SafeMode>, request)

NATIVE(TextCheckImpl, set_1recv_1batch_1multi_1text_1result_1callback, set_callback<Texts>)
NATIVE(TextCheckImpl, judge_1batch_1multi_1text, ask<Texts>, texts)

}  // namespace kyt_sdk_impl::java
