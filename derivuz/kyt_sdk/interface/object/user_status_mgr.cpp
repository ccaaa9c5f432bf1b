// The game's threads add, touch and remove players. The thread that drives proc removes the silent
// ones, and asks for the id of the player whom a packet or a punishment concerns. The mutex lets
// one call at a time use the table, and no call relies on an earlier one, so their order doesn't
// matter. If a player leaves while a packet for that player arrives, the game gets the packet with
// the player's id or with the uin: antibot_interface.h says so. If touch() comes after the player
// was removed, it does nothing.
#include "derivuz/kyt_sdk/interface/object/user_status_mgr.h"

#include <new>

#include "commlib/qollib/os/time/clock.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kMostPlayers = 101051;      // one of the sizes that a table can have
constexpr uint64_t kLongestSilence = 86400;  // in seconds

uint64_t now() { return QOL_OS::get_uptime().seconds(); }
uint64_t deadline() { return now() + kLongestSilence + 1; }  // when the silence becomes too long

}  // namespace

std::unique_ptr<AntibotUserStatusMgr> AntibotUserStatusMgr::make() {
  const size_t bytes = Table::alloc_size(kMostPlayers);
  SDK_LOG(kLogInfo, "AntibotUserInfoHashTable mem size=%zu|%zu", kMostPlayers, bytes);
  std::unique_ptr<AntibotUserStatusMgr> users(new AntibotUserStatusMgr);
  users->block_.reset(new (std::nothrow) uint64_t[bytes / sizeof(uint64_t) + 1]);
  if (!users->block_) {
    SDK_LOG(kLogError, "fail to init AntibotUserInfoHashTable");
    return nullptr;
  }
  users->table_ = Table::initialize(kMostPlayers, users->block_.get());
  SDK_LOG(kLogInfo, "AntibotUserInfoHashTable init succ, mem size=%zu|%zu", kMostPlayers, bytes);
  return users;
}

int32_t AntibotUserStatusMgr::add(uint32_t uin, int32_t user_id) {
  const std::lock_guard guard(mutex_);
  const auto [user, is_new] = table_->insert({uin, user_id}, deadline());
  if (user == table_->end()) {
    SDK_LOG_LIMITED(kLogError, "fail to add uin to cache, uin=%u", uin);
    return kNoKey;
  }
  if (!is_new) {
    user->user_id = user_id;
    table_->touch(uin, deadline());
  }
  return static_cast<int32_t>(user.node() + 1);
}

void AntibotUserStatusMgr::touch(uint32_t uin) {
  const std::lock_guard guard(mutex_);
  table_->touch(uin, deadline());
}

void AntibotUserStatusMgr::remove(uint32_t uin) {
  const std::lock_guard guard(mutex_);
  table_->erase(uin);
}

void AntibotUserStatusMgr::expire() {
  const std::lock_guard guard(mutex_);
  table_->expire(now());
}

uint32_t AntibotUserStatusMgr::user_id_of(uint32_t uin) const {
  const std::lock_guard guard(mutex_);
  const auto user = table_->find(uin);
  return user == table_->end() || user->user_id == kNoUserId ? uin : user->user_id;
}

size_t AntibotUserStatusMgr::size() const {
  const std::lock_guard guard(mutex_);
  return table_->used_count();
}

bool AntibotUserStatusMgr::AntibotTimeOutProc::operator()(const AntibotUserInfo& user) const {
  SDK_LOG(kLogInfo, "time out user, %u", user.uin);
  return true;
}

}  // namespace kyt_sdk_impl
