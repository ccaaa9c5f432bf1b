// CfgSvrSdk: the client of the configuration servers.
#pragma once

#include <atomic>
#include <cstdint>

#include "commlib/qollib/non_copyable.h"

class CfgSvrSdk : public QOL_NON_Copyable {
 public:
  static CfgSvrSdk& instance();

  uint32_t get_game_id() const { return game_id_; }

 private:
  std::atomic<uint32_t> game_id_{0};
};
