#include "derivuz/kyt_sdk/framework/function_table.h"

// Returns the functions of the framework. The table is never moved or freed.
extern "C" __attribute__((visibility("default"))) const kyt_sdk_impl::KytSdkFrameworkInterf*
kyt_get_sdk() {
  return &kyt_sdk_impl::framework_functions();
}
