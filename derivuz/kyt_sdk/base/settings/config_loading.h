// Where the configuration comes from: kyt_sdk_conf.xml in the configuration folder. The
// configuration thread replaces the file, and the proc pass then reloads it.
//
// The last two functions throw when memory or descriptors are short (shortage.h).
#pragma once

#include <cstdint>
#include <memory>

#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"

namespace kyt_sdk_impl::KytSdkFramework {

// What is in force until init_conf() has read the file, and stays in force if it can't: the
// defaults. Only the log, which opens before that and deletes its old files then, already keeps as
// many as the file says, or a hundred while nobody can tell.
std::shared_ptr<const Config> preliminary_conf();

// At start. 0, or kLockFileFailed when somebody holds the lock for over a second: what was read may
// be about to change.
int32_t init_conf();

// Puts the file in force if it has changed since it was last loaded, and opens the log anew
// if that has other settings now. The caller holds the folder's lock, and tells whoever else
// depends on the configuration. 0, or -1: the next call then tries again.
int32_t reload_sdk_conf();

}  // namespace kyt_sdk_impl::KytSdkFramework
