#include "derivuz/kyt_sdk/framework/function_table.h"
#include "derivuz/kyt_sdk/interface/export.h"

// Gives the functions of the framework. The table stays where it is for good.
KYT_EXPORT const kyt_sdk_impl::KytSdkFrameworkInterf* kyt_get_sdk() {
  return &kyt_sdk_impl::framework_functions();
}
