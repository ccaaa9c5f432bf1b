// What the library does for its modules, which can't link against it: it sends, writes bills and
// log lines, and counts. kyt_sdk/module.h tells how each is used. None throws into the module.
#pragma once

#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {

// One for all modules, and never destroyed.
kytsdk_so::KytsdkFactoryInf& module_services();

}  // namespace kyt_sdk_impl
