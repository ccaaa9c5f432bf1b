// What the framework counts. Unless a line says otherwise, the app id is the game's.
#pragma once

#include <cstdint>

namespace comm {

enum StatId : uint32_t {
  // The bus counts its frames by process handler, again under 0, and by command.
  kStatFramesReceived = 9101,
  kStatFramesSent = 9102,
  kStatSendFailed = 9103,

  kStatWatchdogSteps = 9109,
  kStatBillsWritten = 9110,  // by the bill's game, again under 0, and by log type

  // Gauges of the watchdog.
  kStatSystemCpuRatio = 9111,
  kStatProcessCpuRatio = 9112,
  kStatMemoryUseRatio = 9113,
  kStatMemory = 9114,

  // The bus counts bytes as it counts frames.
  kStatBytesReceived = 9115,
  kStatBytesSent = 9116,

  kStatAppReloadFailed = 9118,
  kStatClockLate = 9119,
  kStatFrameworkReloadFailed = 9132,
  kStatEncodeFailed = 9133,  // by command
  kStatDecodeFailed = 9134,  // by command
  kStatRouteInfoFailed = 9135,
  kStatUnzipFailed = 9137,

  // Overload protection counts by the request's app id and commands.
  kStatRequests = 9601,
  kStatRequestsRefused = 9602,
};

}  // namespace comm
