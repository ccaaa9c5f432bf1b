// Reads and writes the field account_info, which names the player in the objects that Java and the
// library give each other.
#pragma once

#include <optional>

#include "derivuz/kyt_sdk/interface/java/vm/fields.h"
#include "include/kyt_sdk/player.h"

namespace kyt_sdk_impl::java {

// The names of three classes that both Java packages have: kytsdk.jni and yufsdk.jni.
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

// Returns the player of a request. The classes of the account may come from either package. Returns
// nothing if a field is missing, or if the account has no text.
std::optional<KytSdkAccount> read_account(FieldReader& request);

// Sets the field account_info of a record. If even the account's text or type can't be set, the
// record isn't ok() any more. Failures of the other fields are only logged.
void write_account(JNIEnv* env, const AccountClasses& classes, const KytSdkAccount& player,
                   FieldWriter* record);

}  // namespace kyt_sdk_impl::java
