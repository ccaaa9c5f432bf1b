// A module that logs each call of its life as "NAME: event". If the library makes a call that it
// mustn't make at that moment, the probe ends the process. Its messages are functions of the type
// std::function<int32_t(const char* name)>, which it runs. With some names it misbehaves: "throws",
// "hungry" and others below.
#include <kyt_sdk/module.h>

#include <atomic>
#include <cstdlib>
#include <functional>
#include <new>
#include <stdexcept>
#include <string>

// probe_named() replaces this text in the finished file. It isn't const, as the compiler could then
// put the old text into the code that compares the name.
char probe_name[] = "the probe has no name yet";

namespace {

bool is(const std::string& name) { return name == probe_name; }

class Probe : public kytsdk_so::KytsdkSoInf {
 public:
  ~Probe() override { must(!running_); }

  int32_t init(const char* config_path, kytsdk_so::KytsdkFactoryInf* sdk) override {
    must(!log_);
    log_ = sdk->get_log();
    running_ = true;
    tell("init", config_path);
    if (is("throws")) throw std::runtime_error("no");
    if (is("hungry")) throw std::bad_alloc();
    return is("refuses") ? 7 : 0;
  }

  int32_t plugin_init(void* init_data) override {
    tell("plugin_init", static_cast<const char*>(init_data));
    return is("picky") ? 5 : 0;
  }

  int32_t update_conf(const char* config_path) override {
    must(inside_ == 0);
    tell("update_conf", config_path);
    return is("stubborn") ? 3 : 0;
  }

  int32_t fini() override {
    must(inside_ == 0);
    tell("fini", "");
    running_ = false;
    return is("stubborn") ? 3 : 0;
  }

  int32_t on_client_msg(void* message) override {
    struct Inside {
      std::atomic<int>& count;
      ~Inside() { count.fetch_sub(1, std::memory_order_relaxed); }
    } const inside = {inside_};
    // The order is relaxed so that the counter doesn't order the threads itself: the thread
    // sanitiser must still see it if the library has forgotten a lock.
    inside_.fetch_add(1, std::memory_order_relaxed);
    must(running_);
    return (*static_cast<std::function<int32_t(const char*)>*>(message))(probe_name);
  }

  int32_t on_server_msg(const kytsdk_so::ServerMsgFrame* message) override {
    return static_cast<int32_t>(message->frame->command);
  }

 private:
  static void must(bool hold) {
    if (!hold) abort();
  }

  void tell(const char* event, const char* detail) {
    must(running_);
    log_->log_fatal("%s: %s%s%s", probe_name, event, detail && *detail ? " " : "",
                    detail ? detail : "");
  }

  kytsdk_so::KytsdkLogInf* log_ = nullptr;
  bool running_ = false;
  std::atomic<int> inside_{0};
};

}  // namespace

kytsdk_so::KytsdkSoInf* init_so() {
  static Probe probe;
  return is("null") ? nullptr : &probe;
}
