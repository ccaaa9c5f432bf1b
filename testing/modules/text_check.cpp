// A module for the text check. It sends each chat text to the backend unchanged, and gives the game
// the reply as the masked text. It always says that it isn't ready, finds every name evil, and
// gives one more verdict in its fini.
#include <kyt_sdk/module.h>

#include <cstring>
#include <string>

namespace {

constexpr uint32_t kRequest = 25000013;
constexpr uint32_t kReply = 25000014;
constexpr uint16_t kTextService = 2014;
constexpr uint16_t kBusinessProxy = 20040;

class TextCheck : public kytsdk_so::KytsdkSoInf {
 public:
  int32_t init(const char*, kytsdk_so::KytsdkFactoryInf* sdk) override {
    sdk_ = sdk;
    return 0;
  }

  int32_t plugin_init(void* init_data) override {
    // Keeps the pointer itself, not a copy, so the record has to outlive every verdict, the one in
    // fini() included. Until this call game_ is null, and give_verdict() returns 1 without calling
    // anyone.
    game_ = static_cast<const UicInitRecord*>(init_data);
    return 0;
  }

  int32_t on_client_msg(void* data) override {
    const auto& message = *static_cast<const UicClientMsg*>(data);
    // The type decides which struct `record` points to, so each cast below is valid under its own
    // label alone. For kName and kReady the answer is written back into the caller's record.
    switch (message.type) {
      case UicMsgType::kName:
        static_cast<KytSdkUicNameCheckInfo*>(message.record)->msg_result_flag_ = 1;
        return 0;
      case UicMsgType::kReady:
        static_cast<UicPluginReadyInfo*>(message.record)->not_ready = 1;
        strcpy(static_cast<UicPluginReadyInfo*>(message.record)->reason, "the module says no");
        return 0;
      case UicMsgType::kChat:
        return send(*static_cast<const KytSdkUicInputInfo*>(message.record));
      default:
        return 1;
    }
  }

  int32_t on_server_msg(const kytsdk_so::ServerMsgFrame* message) override {
    const kytsdk_so::FrameHead* const head = message->frame;
    if (head->command != kReply) return 1;
    // The text begins right behind the head, and frame_len counts both. With a head of 20 bytes,
    // say, a frame_len of 25 would give a text of 5 bytes.
    return give_verdict(*message->account,
                        {reinterpret_cast<const char*>(head + 1), head->frame_len - sizeof(*head)});
  }

  int32_t fini() override {
    give_verdict({}, "the module's last word");
    return 0;
  }

 private:
  int32_t give_verdict(const KytSdkAccount& writer, const std::string& text) {
    // The result points into `text`, and the verdict points to the result. All of them end with
    // this call, so the callback must copy what it wants to keep.
    KytSdkUicResultInfo result = {};
    result.account = writer;
    result.msg_result_flag = 2;
    result.msg_len = static_cast<uint32_t>(text.size());
    result.msg = text.c_str();
    KytSdkUicCallbackInfo verdict;
    verdict.result_info = &result;
    return game_ ? game_->callback(&verdict) : 1;
  }

  int32_t send(const KytSdkUicInputInfo& input) {
    KytSdkAccount writer = {};
    strcpy(writer.account_, input.account_);
    // The text goes out without its final zero. The reply is read by its length in the same way.
    return sdk_->get_data()->send_data_to_svr(
        &writer, kRequest, static_cast<uint16_t>(strlen(input.msg_)),
        reinterpret_cast<const uint8_t*>(input.msg_), kTextService, kBusinessProxy);
  }

  kytsdk_so::KytsdkFactoryInf* sdk_ = nullptr;
  const UicInitRecord* game_ = nullptr;
};

}  // namespace

kytsdk_so::KytsdkSoInf* init_so() {
  static TextCheck module;
  return &module;
}
