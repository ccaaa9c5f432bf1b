// AntibotUserStatusMgr remembers under which id the game wants to hear of each player.
//
//   const int32_t uikey = users.add(uin, user_id);
//   users.touch(uin);                       // a sign of life
//   send(users.user_id_of(uin), data);
//   users.expire();                         // whoever was silent for a day goes
//
// It takes all of its memory at the start. Any thread may call at any time.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>

#include "commlib/qollib/memory/shm_hashtable_expire.h"

namespace kyt_sdk_impl {

class AntibotUserStatusMgr {
 public:
  static constexpr int32_t kNoUserId = -1;
  static constexpr int32_t kNoKey = -1;

  // An empty one, or null when there is no memory.
  static std::unique_ptr<AntibotUserStatusMgr> make();

  // The player's key, from 1; kNoKey when there is no room. One who is known keeps the key, gets
  // the new id, and has given a sign of life.
  int32_t add(uint32_t uin, int32_t user_id);

  void touch(uint32_t uin);  // adds nobody
  void remove(uint32_t uin);
  void expire();

  // The uin itself for a player who has no other id, or is not known.
  uint32_t user_id_of(uint32_t uin) const;

  size_t size() const;

 private:
  struct AntibotUserInfo {
    uint32_t uin;
    int32_t user_id;
  };
  struct ExtractAntibotUserInfo {
    uint32_t operator()(const AntibotUserInfo& user) const { return user.uin; }
  };
  struct AntibotTimeOutProc {
    bool operator()(const AntibotUserInfo& user) const;
  };
  using Table = QOL_LIB::shm_hashtable_expire<AntibotUserInfo, uint32_t,
                                              QOL_LIB::smem_hash<uint32_t>, ExtractAntibotUserInfo,
                                              std::equal_to<uint32_t>, AntibotTimeOutProc>;

  AntibotUserStatusMgr() = default;

  mutable std::mutex mutex_;
  std::unique_ptr<uint64_t[]> block_;
  std::unique_ptr<Table> table_;  // an entry's stamp is the second of uptime in which it goes
};

}  // namespace kyt_sdk_impl
