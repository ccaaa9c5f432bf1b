// How a callback gets into Java, from whichever thread.
//
//   const std::shared_ptr<const Listener> game = kept.current();  // alive until we are done
//   const CallbackFrame frame(game->vm());
//   if (!frame.env()) return kNoGameFunction;
//   FieldWriter packet(frame.env(), packet_class);
//   ...
//   game->call(frame.env(), kAntiSendDataToClient, packet_class, packet.get());
#pragma once

#include <optional>

#include "derivuz/kyt_sdk/interface/java/vm/references.h"

namespace kyt_sdk_impl::java {

// A method that takes one object and returns an int.
struct Callback {
  static constexpr size_t kMostOfOneObject = 4;

  const char* method;
  size_t number = 0;  // among those of its object
};

// The game's object whose methods the library calls.
class Listener : public Global {
 public:
  using Global::Global;

  // What the method returns. Nothing when there is no such method, or when it throws: the
  // exception then ends in the log.
  std::optional<int32_t> call(JNIEnv* env, const Callback& callback,
                              const KeptClass& argument_class, jobject argument) const;

 private:
  mutable std::array<std::atomic<jmethodID>, Callback::kMostOfOneObject> methods_{};
};

// While it lives, this thread may use the VM; its local references end with it. A thread that the
// VM doesn't know is attached for the rest of its life: that takes as long as hundreds of
// callbacks. It is a daemon, or the VM would wait for it at its end.
class CallbackFrame {
 public:
  explicit CallbackFrame(JavaVM* vm);
  ~CallbackFrame();
  CallbackFrame(const CallbackFrame&) = delete;
  CallbackFrame& operator=(const CallbackFrame&) = delete;

  JNIEnv* env() const { return env_; }  // null when the VM refuses

 private:
  JNIEnv* env_;
};

}  // namespace kyt_sdk_impl::java
