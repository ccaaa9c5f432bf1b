// Chat lines on their way from check_input_text to their verdict, with 50,000 words in the
// vocabulary, beside the link, which only sends requests of the same size. One more thread drives
// proc, and sleeps only after a pass that brought no verdict.
//
// While the backend is silent, the game's threads write without a pause. The table of lines that
// wait for the backend is then full, and the library judges nearly all lines itself, before their
// time is over. While the backend answers, the threads pause so that the table never gets full. The
// column `arrived` tells which share of the lines has reached the backend, and `by_backend` which
// share of the verdicts came from there.
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstring>
#include <thread>

#include "bench/chat.h"
#include "bench/link_rig.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/framework/proc/proc_loop.h"
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "derivuz/kyt_sdk/uic/backend/check_request.h"
#include "derivuz/kyt_sdk/uic/backend/src_check_handler.h"
#include "derivuz/kyt_sdk/uic/uic_plugin.h"
#include "testing/backend/wire_message.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"

namespace {

using namespace kyt_sdk_impl;
using namespace link_rig;
using Clock = std::chrono::steady_clock;

constexpr uint32_t kBackendsLabel = 7;

const Chat& chat() {
  static const Chat chat(50'000);
  return chat;
}

// Only take_verdict() changes these, and only one callback runs at a time.
std::atomic<size_t> verdicts, verdicts_of_backend;

int32_t take_verdict(const KytSdkUicTextJudgeResultInfo* verdict) {
  const auto step = [](auto& number) { number.store(number + 1, std::memory_order_relaxed); };
  // An error says that nobody could judge the text, as there is no vocabulary. The check then costs
  // nearly nothing, and the benchmark would measure only that.
  if (verdict->err_code != 0) abort();
  if (verdict->lable == kBackendsLabel) step(verdicts_of_backend);
  step(verdicts);
  return 0;
}

const KytSdkUicTextInterf& checks() {
  static const TempRoot root;
  static const KytSdkUicTextInterf* const functions = [] {
    write_vocabulary("vocabulary.txt", chat().vocabulary);
    KytSdkVocabularyChoice::set_is_use_enc_by_local_file();
    KytSdkFramework::set_init_succ(true);
    KytSdkUicPlugin& plugin = KytSdkUicPlugin::instance();
    const KytSdkUicTextInitInfo callbacks = {take_verdict};
    const KytSdkUicTextInterf* const table = kyt_sdk_get_uic_interf_text(&callbacks);
    UicPluginReadyInfo ready = {.not_ready = 1};
    UicClientMsg question = {UicMsgType::kReady, &ready};
    while (ready.not_ready) plugin.on_client_msg(&question);
    return table;
  }();
  return *functions;
}

// Finds every text clean. The stand-in for the backend must be fast, as the library is measured and
// not the backend: it packs one reply, and copies the part that differs from each request into it.
Peer::Answer clean_verdicts() {
  constexpr size_t kKeyRoom = 100;  // for the text by which the library finds the line again
  const auto record = std::make_unique<UicCheckBatchRsp>();
  memset(record->callbackdata_, ' ', kKeyRoom);
  record->text_result_cnt_ = 1;
  record->text_result_list_[0].evil_type_ = kBackendsLabel;
  std::string body(1024, '\0');
  size_t used = 0;
  record->pack_to_buffer(body.data(), body.size(), &used, 0);
  body.resize(used);

  return [body, reply = std::string(), at = size_t{0}](std::string_view request,
                                                       std::string* replies) mutable {
    const size_t first = request.rfind("{\"seq_\"");
    if (first == request.npos) return;
    if (reply.empty()) {
      reply = WireMessage::decode(std::string(request)).reply(commands::kTextReply, body).encode();
      at = reply.find(std::string(kKeyRoom, ' '));
    }
    *replies += reply;
    request.copy(replies->data() + replies->size() - reply.size() + at,
                 request.find('}', first) + 1 - first, first);
  };
}

struct Round {
  double seconds;
  size_t verdicts;  // in that time
};

Round write_lines(size_t threads, size_t most_waiting) {
  constexpr size_t kAtOnce = 50;
  const size_t before = verdicts;
  std::atomic<size_t> written = before;
  const std::jthread driver([](std::stop_token stop) {
    while (!stop.stop_requested()) {
      const size_t so_far = verdicts;
      KytSdkFramework::proc_with_lock();
      if (verdicts == so_far) wait_for_room();
    }
  });
  const auto wait_until_at_most = [&](size_t waiting) {
    while (verdicts + waiting < written) wait_for_room();
  };
  const auto start = Clock::now();
  on_threads(threads, [&](const AccountRecord& account) {
    KytSdkUicTextUserInputInfo line = {};
    line.account = KytSdkAccountAdapter::to_public(account);
    line.role_name = "Ann";
    const auto& lines = chat().lines;
    for (size_t i = 0; i < kFrames / threads; ++i) {
      if (i % kAtOnce == 0) {
        wait_until_at_most(most_waiting);
        written += kAtOnce;
      }
      line.text = lines[i % lines.size()].c_str();
      if (checks().check_input_text(&line) != 0) abort();  // the library never refuses a line
    }
  });
  // If the backend is silent, the last lines only wait for the end of their time. That is no work,
  // so the clock stops before.
  wait_until_at_most(UicUserInputInfoMgr::kFull);
  const Round round = {std::chrono::duration<double>(Clock::now() - start).count(),
                       verdicts - before};
  wait_until_at_most(0);
  return round;
}

// The text check and the link take turns, so that other programs disturb both alike. The argument
// is the number of threads.
void chat_lines_per_second(benchmark::State& state, bool answered) {
  const auto threads = static_cast<size_t>(state.range(0));
  Peer& peer = linked_peer();
  checks();
  double link_seconds = 0, text_seconds = 0, judged = 0, arrived = 0, request_size = 0;
  const size_t of_backend_before = verdicts_of_backend;
  for (auto _ : state) {
    const size_t frames_before = peer.frames(), bytes_before = peer.bytes();
    peer.answer_by(answered ? clean_verdicts() : nullptr);
    const Round round = write_lines(threads, answered ? 2500 : kFrames);
    peer.answer_by(nullptr);
    text_seconds += round.seconds;
    judged += static_cast<double>(round.verdicts);
    arrived += static_cast<double>(peer.frames() - frames_before);

    const size_t frame_size = (peer.bytes() - bytes_before) / (peer.frames() - frames_before);
    const size_t around_the_body = peer.first_frame_length() - sizeof(Packet);
    const std::string body(frame_size - around_the_body, 'x');
    request_size = static_cast<double>(frame_size);
    link_seconds += flood(threads, [&body](const AccountRecord& account) {
      while (KytSdkCommSvc::send_pkg_to_backend(commands::kTextRequest, &account, body.data(),
                                                static_cast<uint16_t>(body.size()), kCheckService,
                                                {kBusiProxy, 0}) != 0) {
        wait_for_room();
      }
    });
  }
  const auto lines = static_cast<double>(state.iterations() * kFrames);
  state.counters["request_bytes"] = request_size;
  state.counters["link_per_second"] = lines / link_seconds;
  state.counters["verdicts_per_second"] = judged / text_seconds;
  state.counters["verdicts_to_link"] = judged / text_seconds / (lines / link_seconds);
  state.counters["arrived"] = arrived / lines;
  state.counters["by_backend"] =
      static_cast<double>(verdicts_of_backend - of_backend_before) / lines;
}
BENCHMARK_CAPTURE(chat_lines_per_second, silent_backend, false)
    ->Arg(1)
    ->Arg(8)
    ->Iterations(5)
    ->UseRealTime();
BENCHMARK_CAPTURE(chat_lines_per_second, answering_backend, true)
    ->Arg(1)
    ->Arg(8)
    ->Iterations(5)
    ->UseRealTime();

}  // namespace
