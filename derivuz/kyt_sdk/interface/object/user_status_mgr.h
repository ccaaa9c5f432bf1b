// AntibotUserStatusMgr remembers the ids that the game wants to be told for its players, in place
// of their uins.
//
//   const int32_t uikey = users.add(uin, user_id);
//   users.touch(uin);                   // the player has sent something
//   send(users.user_id_of(uin), data);
//   users.expire();                     // forgets players who were silent for more than a day
//
// All memory is taken by make(). Any thread may call any function at any time.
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

  // Returns null if there is no memory.
  static std::unique_ptr<AntibotUserStatusMgr> make();

  // Adds the player. Returns the player's key, which is 1 or higher, or kNoKey if there is no room.
  // A player who was added before gets the new id and keeps the key. The player then counts as
  // active.
  int32_t add(uint32_t uin, int32_t user_id);

  void touch(uint32_t uin);  // does nothing for a player who is not known
  void remove(uint32_t uin);
  void expire();

  // Returns the uin itself for a player who has no other id, or who is not known.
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
  std::unique_ptr<Table> table_;  // an entry's stamp is the uptime at which it expires, in seconds
};

}  // namespace kyt_sdk_impl
