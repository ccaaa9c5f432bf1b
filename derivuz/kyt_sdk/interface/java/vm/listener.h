// Calls the methods of a Java object that are the game's callbacks, from any thread.
//
//   const std::shared_ptr<const Listener> game = kept.current();
//   const CallbackFrame frame(game->vm());
//   if (!frame.env()) return kNoGameFunction;
//   FieldWriter packet(frame.env(), packet_class);
//   ...
//   game->call(frame.env(), kAntiSendDataToClient, packet_class, packet.get());
#pragma once

#include <optional>

#include "derivuz/kyt_sdk/interface/java/vm/references.h"

namespace kyt_sdk_impl::java {

// A Java method that takes one object and returns an int.
struct Callback {
  static constexpr size_t kMostOfOneObject = 4;

  const char* method;
  size_t number = 0;  // each callback of the same object has a number of its own, from 0 to 3
};

// The Java object whose methods are called.
class Listener : public Global {
 public:
  using Global::Global;

  // Calls the method with the object `argument`, and returns its result. Returns nothing if there
  // is no such method, or if the method throws. The exception is then logged.
  std::optional<int32_t> call(JNIEnv* env, const Callback& callback,
                              const KeptClass& argument_class, jobject argument) const;

 private:
  mutable std::array<std::atomic<jmethodID>, Callback::kMostOfOneObject> methods_{};
};

// As long as a CallbackFrame lives, its thread may use the VM. Its end also deletes the local
// references that were made meanwhile.
//
// If the VM doesn't know the thread, the thread is attached to the VM, and stays attached until it
// ends: to attach a thread takes as long as hundreds of callbacks. It is attached as a daemon.
// Otherwise the VM, before it ends, would wait for the end of this thread.
class CallbackFrame {
 public:
  explicit CallbackFrame(JavaVM* vm);
  ~CallbackFrame();
  CallbackFrame(const CallbackFrame&) = delete;
  CallbackFrame& operator=(const CallbackFrame&) = delete;

  JNIEnv* env() const { return env_; }  // null if the thread can't use the VM

 private:
  JNIEnv* env_;
};

}  // namespace kyt_sdk_impl::java
