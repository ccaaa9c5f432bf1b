// Most log lines of this folder begin with the same tag.
#pragma once

#include <cerrno>
#include <cinttypes>
#include <cstring>

#include "commlib/qollib/log.h"
#include "commlib/qollib/os/net/socket_error.h"

#define CFGSVR_DEBUG(...) QOL_LOG(QOL_LIB::kLogDebug, "[TAG:][cfgsvrsdk]" __VA_ARGS__)
#define CFGSVR_INFO(...) QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][cfgsvrsdk]" __VA_ARGS__)
#define CFGSVR_ERROR(...) QOL_LOG(QOL_LIB::kLogError, "[TAG:][cfgsvrsdk]" __VA_ARGS__)

inline const char* last_error() { return QOL_OS::error_text(errno); }
