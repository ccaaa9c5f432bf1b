#include "derivuz/kyt_sdk/framework/plugin/client_sending.h"

#include <atomic>
#include <deque>
#include <mutex>
#include <string>
#include <utility>

#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/process/guarded.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/framework/plugin/plugin_mgr.h"

namespace kyt_sdk_impl::KytSdkCommSvc {
namespace {

constexpr int32_t kNoCallback = 3;
constexpr int32_t kNoRoom = 4;

std::atomic<int32_t (*)(ClientData*)> call_game{nullptr};
std::atomic<bool> calls_at_once{false};

struct WaitingData {
  ClientData message;  // its data_ is set when the game is called
  std::string bytes;

  size_t size() const { return sizeof(*this) + bytes.size(); }
};

struct WaitingList {
  std::mutex mutex;  // never held while the game is called
  std::deque<WaitingData> data;
  size_t size = 0;  // of all data together
};

WaitingList& waiting_list() {
  static auto* const list = new WaitingList;  // never destroyed: threads of the game may still call
  return *list;
}

int32_t keep_for_pass(const ClientData& message) {
  constexpr size_t kMostBytes = 1 << 20;
  const auto keep = [&] {
    WaitingData data = {message, {static_cast<const char*>(message.data_), message.length_}};
    const size_t size = data.size();
    WaitingList& list = waiting_list();
    const std::lock_guard guard(list.mutex);
    if (list.size + size > kMostBytes) return kNoRoom;
    list.data.push_back(std::move(data));
    list.size += size;
    return 0;
  };
  return guarded(keep, kNoRoom);  // there may be no memory
}

}  // namespace

void set_client_callback(int32_t (*send_anti_data_to_client)(ClientData* data), bool at_once) {
  calls_at_once = at_once;
  call_game = send_anti_data_to_client;
}

int32_t send_data_to_client(uint32_t business_type, const AccountRecord& account, const void* data,
                            uint16_t length) {
  constexpr auto kPlugin = KytSdkPluginId::kChannel;
  IKytSdkPlugin* const plugin =
      KytSdkPluginMgr::instance().get_active_plugin(static_cast<int32_t>(kPlugin));
  if (!plugin) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to get active plugin %d",
                           static_cast<int>(kPlugin));
    return kNoChannelPlugin;
  }
  SendToClientMsg message = {.data_ = {business_type, account, data, length}};
  const int32_t result = plugin->on_client_msg(&message);
  if (result == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "plugin %d on_client_msg failed, ret: %d",
                         static_cast<int>(kPlugin), result);
  return kChannelPluginFailed;
}

int32_t send_data_to_client_directly(uint32_t business_type, const AccountRecord& account,
                                     const void* data, uint16_t length) {
  ClientData message = {business_type, account, data, length};
  const auto call = call_game.load();
  const int32_t result = !call           ? kNoCallback
                         : calls_at_once ? call(&message)
                                         : keep_for_pass(message);
  if (result != 0)
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to send data to client, ret: %d", result);
  return result;
}

bool send_waiting_data() {
  WaitingList& list = waiting_list();
  std::unique_lock lock(list.mutex);
  if (list.data.empty()) return false;
  WaitingData next = std::move(list.data.front());
  list.data.pop_front();
  list.size -= next.size();
  lock.unlock();
  next.message.data_ = next.bytes.data();
  // An exception would end the pass, and clients can cause such packets all the time.
  guarded([&] { call_game.load()(&next.message); });  // logs a failure itself
  return true;
}

}  // namespace kyt_sdk_impl::KytSdkCommSvc
