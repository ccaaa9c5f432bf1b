// A player in Java: the field account_info of a request or of what a callback gets.
#pragma once

#include <optional>

#include "derivuz/kyt_sdk/interface/java/vm/fields.h"
#include "include/kyt_sdk/player.h"

namespace kyt_sdk_impl::java {

// The names of the classes that each of the two packages has.
struct Package {
  const char* account_info;
  const char* account_id;
  const char* packet;
};

inline constexpr Package kKytPackage = {"kytsdk/jni/KytSdkAccountInfo",
                                        "kytsdk/jni/KytSdkAccountId",
                                        "kytsdk/jni/KytSdkAntiSendDataInfo"};
inline constexpr Package kYufPackage = {"yufsdk/jni/YufSdkAccountInfo",
                                        "yufsdk/jni/YufSdkAccountId",
                                        "yufsdk/jni/YufSdkAntiSendDataInfo"};

struct AccountClasses {
  KeptClass info;
  KeptClass id;
};

// Takes the classes of either package. Nothing when a field is missing, or the account is empty.
std::optional<KytSdkAccount> read_account(FieldReader& request);

// The record fails unless the account at least names its player.
void write_account(JNIEnv* env, const AccountClasses& classes, const KytSdkAccount& player,
                   FieldWriter* record);

}  // namespace kyt_sdk_impl::java
