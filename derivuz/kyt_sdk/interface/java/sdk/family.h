// The Java classes kytsdk.jni.KytSdk and yufsdk.jni.YufSdk have the same native methods and the
// same callbacks. A Family is what the library keeps for one of these classes. SDK_NATIVE defines a
// native method for both classes:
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

// The class of the record that a callback gets, and the classes of the account in it.
struct RecordClasses {
  KeptClass record;
  AccountClasses account;
};

struct Family {
  const Package& package;

  // The object whose methods are the callbacks: the one on which the game called a start last. A
  // game can also start the library in another way, such as YufVajSdk or the server API. Then it is
  // the object on which the first feature with a callback was initialised. UnLoad sets it to null.
  QOL_LIB::Snapshot<Listener> game = {};

  // The classes for each callback. Callback::number is the index. They are null until the feature
  // of that callback is initialised.
  QOL_LIB::Snapshot<RecordClasses> classes[Callback::kMostOfOneObject] = {};

  KeptTable<KytSdkAntiInterf> anti{"anti interf", "anti interface"};
  KeptTable<KytSdkUicInterf> chat{"uic interf", "uic interface"};
  KeptTable<KytSdkPictureCheckInterf> pictures{"uic pic interf", "uic interface"};
  KeptTable<KytSdkUicTextInterf> texts{"uic text interf", "uic interface"};
};

// The family is never destroyed, since it has Globals (references.h).
template <const Package& package>
Family& family_of() {
  static Family& family = *new Family{package};
  return family;
}

struct SdkCall : Call {
  Family& family;

  // Sets what a callback needs in `family`. The init of a feature calls this first.
  void prepare(const Callback& callback, const char* record_class, const Package& accounts) const;

  // Returns whether the game has given the object. If not, logs an error that calls it `what`.
  bool is_given(const Fields& object, const char* what) const;

  // Returns the player of a request, or nothing if the request is null or its account is missing or
  // incomplete.
  std::optional<KytSdkAccount> player_in(FieldReader& request, const char* what) const;

  // Returns a callback for one of the tables that C games get. It calls `tell` with the family of
  // this call and the record.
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

// For a request in which `field` is null, but must not be: logs an error, and returns kInvalidCall.
int32_t refuse_empty(const KytSdkAccount& player, const char* field);

// Calls a callback of the game. Makes its record, and sets the player in it. `fill` sets the other
// fields.
//
// Returns 0 if the game's method has returned, whatever its result was. Returns kNoGameFunction if
// `family` has no object or no classes for the callback, or if this thread can't use the VM.
// Returns kCallFailed if the record can't be made, or if the method is missing or throws.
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

// Gives the game a packet for a player's client. Returns what tell_game() does, or kInvalidCall for
// a packet without data.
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
