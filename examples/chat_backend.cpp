/*
 * Plays the checking service for an example chat: judge_texts() sets one handler for single texts
 * and one for batches, and both get their verdicts from judge(). The first handler reads and
 * writes packed structs and may stay silent; the second uses protobuf and judges each text of the
 * batch. When they answer, they send back the callback package of the request, and they tell
 * through `say` what they do.
 */
#include "examples/chat_backend.h"

#include <cstring>
#include <memory>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "examples/messages.h"
#include "fordorvek_proto_public_sdk_entrysvr_src_v5.pb.h"

namespace {

constexpr char kDirtyWord[] = "noob";

struct Verdict {
  bool dirty;
  std::string text;
  uint32_t label() const { return dirty ? 101 : 100; }  // 101 is what this provider calls an insult
};

// Masks the first match and respects case: "noob noob" becomes "**** noob", and "Noob" is clean.
Verdict judge(std::string text) {
  const size_t found = text.find(kDirtyWord);
  if (found == std::string::npos) return {false, text};
  return {true, text.replace(found, strlen(kDirtyWord), "****")};
}

std::string on_text(const WireMessage& message, void (*say)(const std::string&)) {
  const auto request = std::make_unique<UicCheckReq>();
  request->unpack_from_buffer(message.body.data(), message.body.size(), nullptr);
  const std::string text = request->busi_data_.text_list_[0].text_;
  if (text.find("gold") != std::string::npos) {
    say("I am asked about \"" + text + "\", and stay silent. The library must judge by itself");
    // An empty string means that no reply is sent, so the library's time-out has to settle this
    // text.
    return {};
  }
  const Verdict verdict = judge(text);
  say("I am asked about \"" + text + "\". I say \"" + verdict.text + "\"");

  const auto answer = std::make_unique<UicCheckBatchRsp>();
  answer->construct();
  // The library finds the waiting text by this package. A reply without it would be ignored, and
  // the text judged locally at its deadline.
  strcpy(answer->callbackdata_, request->other_data_.callbackdata_);
  answer->text_result_cnt_ = 1;
  answer->text_result_list_[0].check_ret_ = verdict.dirty;
  answer->text_result_list_[0].evil_type_ = verdict.label();
  // The limit is one less than the size of the field, which leaves room for the NUL.
  QOL_LIB::bounded_strcpy(answer->text_result_list_[0].result_text_, verdict.text.c_str(),
                          sizeof(UicTextResult::result_text_) - 1);
  return reply(message, commands::kTextReply, *answer);
}

std::string on_texts(const WireMessage& message, void (*say)(const std::string&)) {
  sec_pb_proto::SdkUicBatchMultiTextReqV5 request;
  request.ParseFromString(message.body);
  sec_pb_proto::SdkUicBatchMultiTextResponseV5 answer;
  answer.set_callback_data_(request.other_data_().callback_data_());
  // Results are added in the order of the texts, one for each, clean or dirty, so both lists have
  // the same length.
  for (const auto& text : request.busi_data_().multi_data_()) {
    const Verdict verdict = judge(text.text_());
    auto* const result = answer.add_batch_result_();
    result->set_check_ret_(verdict.dirty);
    result->set_evil_type_(verdict.label());
    result->set_result_text_(verdict.text);
  }
  say("I am asked about " + std::to_string(answer.batch_result__size()) + " texts, and judge each");
  return message.reply(commands::kMultiTextReply, answer.SerializeAsString()).encode();
}

}  // namespace

// The handlers run later, when messages come, so they hold their own copy of the pointer `say`.
// The function it points to takes no context.
void judge_texts(StandInBackend& backend, void (*say)(const std::string& text)) {
  backend.answer(commands::kTextRequest,
                 [say](const WireMessage& message) { return on_text(message, say); });
  backend.answer(commands::kMultiTextRequest,
                 [say](const WireMessage& message) { return on_texts(message, say); });
}
