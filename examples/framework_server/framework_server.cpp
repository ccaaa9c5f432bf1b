// A server on the framework. It answers every message on its bus with the same data, and leaves a
// metric and a bill for each. README.md shows how to run it.
#include <algorithm>
#include <chrono>

#include "commlib/comm/server/application/server_application.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/comm/server/transport/bus_pipe.h"
#include "commlib/comm/server/transport/overload_protect.h"
#include "commlib/qollib/net/reactor.h"

namespace {

constexpr uint32_t kEchoBill = 1;
constexpr int kFramesPerTurn = 256;  // after so many, the timers and signals have their turn

// A frame on the bus doesn't wake the server, so the server has to look for frames. The longer
// there have been none, the longer it waits between two looks.
constexpr std::chrono::microseconds kShortestWait(100), kLongestWait(100000);

class EchoServer : public Comm_Svrd_Appliction {
  int init_app() override {
    if (!bus_pipe()) return -1;
    Comm_Stat_Monitor& monitor = Comm_Stat_Monitor::instance();
    answers_ = monitor.build_counter_family("framework_server_answers_total", "Messages answered",
                                            {}, {"cmd"});
    return monitor.init_stat_file(get_own_service(), command_line().light_app_id);
  }

  int app_reload_config() override { return 0; }  // this server has no settings of its own

  int run_instance() override {
    std::chrono::microseconds wait(0);
    while (is_running()) {
      if (is_reload_pending()) reload_config(updated_config_files());
      QOL_Timer_Queue::instance()->expire();
      wait = take_frames() ? wait.zero() : std::clamp(2 * wait, kShortestWait, kLongestWait);
      QOL_Time_Value timeout(wait);
      int ready_count;
      QOL_Reactor::instance()->handle_events(&timeout, &ready_count);
    }
    return 0;
  }

  // Answers the frames that wait. Returns whether there were any.
  bool take_frames() {
    int taken = 0;
    for (; taken < kFramesPerTurn && bus_pipe()->pop_front_recvpipe(frame_.get()) == 0; ++taken) {
      Comm_App_Frame* whole;
      if (bus_pipe()->big_frame_mgr().proc_recv_frame(*frame_, &whole) == 0 && whole)
        answer(*whole);
    }
    return taken > 0;
  }

  void answer(const Comm_App_Frame& request) {
    const uint32_t command = request.frame_command_;
    const uint32_t game_id = request.process_handler_;  // where senders put the id of their game
    if (Comm_OverLoad_ProTect::instance().stat_and_protect(command, /*classify_cmd=*/0, game_id,
                                                           /*window_seconds=*/1))
      return;

    Comm_App_Frame head(command + 1);
    head.fill_reply_framehead(request);
    if (bus_pipe()->post_buf_to_msgqueue(head, request.appdata()) != 0) return;

    answers_->Add({Comm_Stat_Monitor::label_text(command)}).Increment();
    CommBillRecord::instance()
        .set_bill_id(kEchoBill)
        .set_log_type(command)
        .set_game_id(game_id)
        .set_uin(request.frame_uin_)
        .set_text("echo")
        .flush();
  }

  const std::unique_ptr<Comm_App_Frame> frame_ =
      Comm_App_Frame::create(Brak_MMAP_BusPipe::kMaxNodeLen);
  comm::metrics::Family<prometheus::Counter>* answers_ = nullptr;
};

}  // namespace

int main(int argc, char** argv) { return EchoServer().run(argc, argv); }
