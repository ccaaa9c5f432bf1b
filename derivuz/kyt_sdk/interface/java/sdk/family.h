// kytsdk.jni.KytSdk and yufsdk.jni.YufSdk have the same natives and the same callbacks. A Family
// is what the library keeps for one of the two, and SDK_NATIVE makes a native of both:
//
//   int32_t add_user(const SdkCall& call, jobject player);
//   SDK_NATIVE(AntiAddUser, add_user, player)
#pragma once

#include <optional>

#include "commlib/qollib/thread/snapshot.h"
#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/interface/java/native.h"
#include "derivuz/kyt_sdk/interface/java/sdk/account.h"
#include "derivuz/kyt_sdk/interface/java/vm/listener.h"
#include "derivuz/kyt_sdk/interface/other_languages.h"

struct KytSdkPictureCheckInterf;
struct KytSdkUicInterf;
struct KytSdkUicTextInterf;

namespace kyt_sdk_impl::java {

// The class of what a callback gets, and those of the account in it.
struct RecordClasses {
  KeptClass record;
  AccountClasses account;
};

struct Family {
  const Package& package;

  // The object on which the latest start was called, until UnLoad. Where another class has started
  // the library, that of the first init of a feature with callbacks.
  QOL_LIB::Snapshot<Listener> game = {};

  // What the callbacks give the game, by their numbers. Each is there once the init of its feature
  // was called.
  QOL_LIB::Snapshot<RecordClasses> classes[Callback::kMostOfOneObject] = {};

  KeptTable<KytSdkAntiInterf> anti{"anti interf", "anti interface"};
  KeptTable<KytSdkUicInterf> chat{"uic interf", "uic interface"};
  KeptTable<KytSdkPictureCheckInterf> pictures{"uic pic interf", "uic interface"};
  KeptTable<KytSdkUicTextInterf> texts{"uic text interf", "uic interface"};
};

template <const Package& package>
Family& family_of() {
  static Family& family = *new Family{package};
  return family;
}

struct SdkCall : Call {
  Family& family;

  // Looks up what the callback will need.
  void prepare(const Callback& callback, const char* record_class, const Package& accounts) const;

  // Whether there is such an object. The log calls it `what`.
  bool is_given(const Fields& object, const char* what) const;

  // The player whom a request is about. Nothing without a request, or without an account in it.
  std::optional<KytSdkAccount> player_in(FieldReader& request, const char* what) const;

  // A C callback that hands its record, and this call's family, to `tell`.
  template <auto tell, class Record>
  auto callback() const -> int32_t (*)(const Record*) {
    return &family.package == &kKytPackage ? relay<kKytPackage, tell, Record>
                                           : relay<kYufPackage, tell, Record>;
  }

 private:
  template <const Package& package, auto tell, class Record>
  static int32_t relay(const Record* record) {
    if (record) return guarded([&] { return tell(family_of<package>(), *record); }, kCallFailed);
    SDK_LOG_LIMITED(kLogError, "invalid args");
    return kInvalidCall;
  }
};

// Answers a request whose `field` must not be null: a line in the log, and kInvalidCall.
int32_t refuse_empty(const KytSdkAccount& player, const char* field);

// Makes an object with the player's account, has `fill` set its other fields, and calls the game
// with it. 0 whatever the game returns, kNoGameFunction when there is no game or no way to it, or
// kCallFailed.
template <class Fill>
int32_t tell_game(Family& family, const Callback& callback, const KytSdkAccount& player,
                  Fill fill) {
  const auto game = family.game.current();
  const auto classes = family.classes[callback.number].current();
  if (!game || !game->get() || !classes) {
    SDK_LOG_LIMITED(kLogError, "JavaVM or jobject is null, java_vm=%p, jobject=%p",
                    game ? static_cast<void*>(game->vm()) : nullptr,
                    game ? static_cast<void*>(game->get()) : nullptr);
    return kNoGameFunction;
  }
  const CallbackFrame frame(game->vm());
  JNIEnv* const env = frame.env();
  if (!env) return kNoGameFunction;
  SDK_LOG_PLAYER(kLogInfo, KytSdkAccountAdapter::from_public(player),
                 "get java_vm: %p, jobject: %p, java_env: %p", static_cast<void*>(game->vm()),
                 static_cast<void*>(game->get()), static_cast<void*>(env));

  FieldWriter record(env, classes->record);
  write_account(env, classes->account, player, &record);
  fill(record);
  return record.ok() && game->call(env, callback, classes->record, record.get()) ? 0 : kCallFailed;
}

// What becomes of a packet for a client.
int32_t send_data_to_client_java(Family& family, const KytSdkAntiSendDataInfo& packet);

}  // namespace kyt_sdk_impl::java

#define SDK_NATIVE(method, function, ...)                                       \
  JAVA_NATIVE(Java_kytsdk_jni_KytSdk_##method,                                  \
              SDK_NATIVE_IN_(kKytPackage, function) __VA_OPT__(, ) __VA_ARGS__) \
  JAVA_NATIVE(Java_yufsdk_jni_YufSdk_##method,                                  \
              SDK_NATIVE_IN_(kYufPackage, function) __VA_OPT__(, ) __VA_ARGS__)

#define SDK_NATIVE_IN_(package, function)                             \
  ([](const Call& call, auto... objects) -> int32_t {                 \
    return function(SdkCall{call, family_of<package>()}, objects...); \
  })
