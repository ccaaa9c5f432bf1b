// Reads the configuration from kyt_sdk_conf.xml in the configuration folder. The configuration
// thread replaces the file, and proc then reloads it.
//
// init_conf() and reload_sdk_conf() throw when memory or descriptors are short (shortage.h).
#pragma once

#include <cstdint>
#include <memory>

#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"

namespace kyt_sdk_impl::KytSdkFramework {

// Returns the configuration for the time before init_conf(): the defaults. Only the number and the
// size of the log's files already come from the configuration file. The log opens before
// init_conf() and deletes its oldest files then; with the defaults, it would delete files that the
// operator wants to keep. If the configuration file is there but can't be read, a hundred log files
// are kept.
std::shared_ptr<const Config> preliminary_conf();

// Puts the file in force, at the start. If that fails, the configuration stays as it was. Returns
// 0, or kLockFileFailed if another process held the folder's lock for over a second: the file was
// then read without the lock, and may be about to change. If the lock can't be opened at all, the
// file is not read, and the result is 0.
int32_t init_conf();

// Puts the file in force if it has changed since it was last loaded, and calls
// reopen_changed_log(). The caller must hold the folder's lock. Returns 0, or another number
// after a failure: the next call then tries again.
int32_t reload_sdk_conf();

}  // namespace kyt_sdk_impl::KytSdkFramework
