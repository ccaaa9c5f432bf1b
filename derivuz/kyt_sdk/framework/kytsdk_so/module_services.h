// What the library does for its modules, which can't link against it: it sends data, writes bills
// and log lines, and counts. kyt_sdk/module.h tells how a module uses this. Nothing is thrown at
// the module.
#pragma once

#include "include/kyt_sdk/module.h"

namespace kyt_sdk_impl {

// All modules share one object, which is never destroyed.
kytsdk_so::KytsdkFactoryInf& module_services();

}  // namespace kyt_sdk_impl
