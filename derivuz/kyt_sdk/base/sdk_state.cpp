/*
 * Holds the process-wide values behind the getters and setters: plain values in atomics, and texts
 * behind a mutex. Each value is synchronised on its own. A thread that calls two getters may
 * therefore see one value from before a change and the other from after it.
 */
#include "derivuz/kyt_sdk/base/sdk_state.h"

#include <atomic>
#include <mutex>
#include <utility>

namespace kyt_sdk_impl::KytSdkFramework {
namespace {

std::atomic<uint32_t> game_id{0};
std::atomic<bool> builtin_token{false};
std::atomic<uint32_t> area_type{0};
std::atomic<bool> init_by_hopvex{false};
std::atomic<uint32_t> interface_version{0};
// Both fields sit in one atomic, so a reader gets a region and a distributor that were set
// together.
std::atomic<Deployment> deployed_at{{0, 0}};
std::atomic<int32_t> network_status{0};
std::atomic<int32_t> thread_status{0};
std::atomic<bool> need_reconnect{false};
std::atomic<bool> init_succeeded{false};

// A text that any thread may read while another one sets it.
class SharedText {
 public:
  // Returns a copy made under the lock, so a later set() can't change the text that the caller
  // holds.
  std::string get() const {
    const std::lock_guard guard(mutex_);
    return text_;
  }
  void set(std::string text) {
    const std::lock_guard guard(mutex_);
    // After the swap the parameter holds the old text. It is destroyed after the guard, so the
    // memory is freed without holding up readers.
    text_.swap(text);
  }

 private:
  mutable std::mutex mutex_;
  std::string text_;
};

// These texts are never destroyed: threads of the game may still ask for them when the process
// ends.
SharedText& auth_token() {
  static auto* const text = new SharedText;
  return *text;
}

SharedText& library_folder() {
  static auto* const text = new SharedText;
  return *text;
}

}  // namespace

// Relaxed order is enough for the number itself, but reading it tells nothing about other values
// set before it.
uint32_t get_game_id() { return game_id.load(std::memory_order_relaxed); }
void set_game_id(uint32_t id) { game_id = id; }

std::string get_auth_token() { return auth_token().get(); }
void set_auth_token(std::string token) { auth_token().set(std::move(token)); }

bool get_use_builtin_token() { return builtin_token; }
void set_use_builtin_token(bool builtin) { builtin_token = builtin; }

std::string get_yuf_sdk_lib_dir() { return library_folder().get(); }
void set_yuf_sdk_lib_dir(std::string folder) { library_folder().set(std::move(folder)); }

uint32_t get_vaj_area_type() { return area_type; }
void set_vaj_area_type(uint32_t area) { area_type = area; }

bool get_init_by_hopvex() { return init_by_hopvex; }
void set_init_by_hopvex(bool by_hopvex) { init_by_hopvex = by_hopvex; }

uint32_t get_init_interface_version() { return interface_version; }
void set_init_interface_version(uint32_t version) { interface_version = version; }

Deployment get_deployment() { return deployed_at; }
void set_deployment(Deployment deployment) { deployed_at = deployment; }

int32_t get_frame_init_network_status() { return network_status; }
void set_frame_init_network_status(int32_t status) { network_status = status; }

int32_t get_frame_init_thread_status() { return thread_status; }
void set_frame_init_thread_status(int32_t status) { thread_status = status; }

bool get_need_reconnect_by_hot_update() { return need_reconnect; }
void set_need_reconnect_by_hot_update(bool needed) { need_reconnect = needed; }

bool if_init_succ() { return init_succeeded; }
// Reading and writing are one step: if two threads pass false at once while the value is true,
// only one of them gets true back.
bool set_init_succ(bool succeeded) { return init_succeeded.exchange(succeeded); }

}  // namespace kyt_sdk_impl::KytSdkFramework
