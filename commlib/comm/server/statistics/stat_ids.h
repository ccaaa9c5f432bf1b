// The ids of what the framework counts. A count also has an app id, which is the game's id unless
// the comment says otherwise, and a classify id. "By command" means that the command is the
// classify id.
#pragma once

#include <cstdint>

namespace comm {

enum StatId : uint32_t {
  // The bus counts frames by command. It counts each frame twice: under its process handler as app
  // id, and under app id 0, which stands for all of them.
  kStatFramesReceived = 9101,
  kStatFramesSent = 9102,
  kStatSendFailed = 9103,

  kStatPeriods = 9109,       // one every five minutes
  kStatBillsWritten = 9110,  // by log type; under the bill's game, and again under 0

  // Gauges of the watchdog. The ratios are in thousandths. The classify id is 2 for a server, and 1
  // for the bus daemon.
  kStatSystemCpuRatio = 9111,
  kStatProcessCpuRatio = 9112,
  kStatMemoryUseRatio = 9113,
  kStatFreeMemory = 9114,  // in bytes

  // The bus counts the frames' bytes in the same way as the frames.
  kStatBytesReceived = 9115,
  kStatBytesSent = 9116,

  kStatAppReloadFailed = 9118,
  kStatClockLate = 9119,  // the classify id is 1 for a server; the bus daemon gives none
  kStatFrameworkReloadFailed = 9132,
  kStatEncodeFailed = 9133,  // by command
  kStatDecodeFailed = 9134,  // by command
  kStatRouteInfoFailed = 9135,
  kStatUnzipFailed = 9137,

  // Overload protection counts by the app id of the request and by its commands.
  kStatRequests = 9601,
  kStatRequestsRefused = 9602,
};

// With the option -A, an application gets an id as a "light application". If the application passes
// this id to init_stat_file(), its statistics file has the id in its name. kNoLightApp stands for
// an application without such an id.
inline constexpr uint32_t kNoLightApp = 2147483647;

}  // namespace comm
