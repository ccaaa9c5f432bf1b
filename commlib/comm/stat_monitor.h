// Comm_Stat_Monitor: the framework's statistics, which a server application keeps in a
// file in shared memory. The SDK has no such file, so a count answers -1, which every
// caller ignores.
#pragma once

#include <cstdint>

class Comm_Stat_Monitor {
 public:
  enum StatId : uint32_t {
    kEncodeFailed = 9133,  // by command
    kDecodeFailed = 9134,  // by command
    kRouteInfoFailed = 9135,
  };

  static Comm_Stat_Monitor& instance();

  int32_t increase_one(StatId id, uint32_t app_id, uint32_t classify_id);
};
