// The commands of the frames that a service and its configuration servers exchange.
#pragma once

#include <cstdint>

namespace cfgsvr {

enum Command : uint32_t {
  kAddress = 10003,
  kAddressReply = 10004,
  kId = 10005,
  kIdReply = 10006,
  kFile = 10007,
  kFileReply = 10008,
  kSlave = 10027,
  kSlaveReply = 10028,
  kDeployments = 10029,
  kDeploymentsReply = 10030,
  kNames = 10033,
  kNamesReply = 10034,
  kAddresses = 10037,
  kAddressesReply = 10038,
  kSlaveByService = 10039,
  kSlaveByServiceReply = 10040,
  kInfo = 10041,
  kInfoReply = 10042,
  kHeartbeat = 11025,
  kHeartbeatReply = 10026,  // not 11026

  // What a service asks that was started with -D. The replies are those to kInfo, kSlave and kId.
  kInfoByGame = 10051,
  kSlaveByGame = 10053,
  kIdByGame = 10055,
};

}  // namespace cfgsvr
