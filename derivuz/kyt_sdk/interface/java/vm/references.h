// References to Java's objects and classes that let go by themselves.
#pragma once

#include <jni.h>

#include <array>
#include <atomic>
#include <memory>
#include <string>

namespace kyt_sdk_impl::java {

struct DeleteLocal {
  JNIEnv* env = nullptr;
  void operator()(jobject object) const { env->DeleteLocalRef(object); }
};

// A reference that is good on the thread and in the call in which it was made.
template <class Handle>
using Local = std::unique_ptr<std::remove_pointer_t<Handle>, DeleteLocal>;

// Takes what a JNI function has returned. Null stands for an exception, which is cleared: none
// may be pending in the next call, or reach the game.
template <class Handle>
Local<Handle> local(JNIEnv* env, Handle handle) {
  if (!handle) env->ExceptionClear();
  return Local<Handle>(handle, {env});
}

// A reference that is good on any thread and at any time. Never let one be a static object: the VM
// ends before those do.
class Global {
 public:
  Global(JNIEnv* env, jobject object);
  ~Global();
  Global(const Global&) = delete;
  Global& operator=(const Global&) = delete;

  JavaVM* vm() const { return vm_; }       // null when there is none to be had,
  jobject get() const { return object_; }  // and so is this

 private:
  JavaVM* vm_ = nullptr;
  jobject object_ = nullptr;
};

// A class of the game's, of which callbacks make objects. Look it up inside a native method: no
// other place sees the game's class loader.
class KeptClass {
 public:
  // `name` is such as "kytsdk/jni/KytSdkAccountId". Throws while the VM is short of memory.
  KeptClass(JNIEnv* env, const char* name);

  jclass get() const { return static_cast<jclass>(class_.get()); }  // null: there is none such
  const std::string& signature() const { return signature_; }

  // Makes an object by the constructor without arguments. Null when that fails.
  Local<jobject> make(JNIEnv* env) const;

  // Where a FieldWriter remembers the fields, in the order in which it sets them.
  using FieldIds = std::array<std::atomic<jfieldID>, 8>;
  FieldIds& field_ids() const { return field_ids_; }

 private:
  const char* const name_;
  const std::string signature_;
  const Global class_;
  jmethodID constructor_ = nullptr;
  mutable FieldIds field_ids_{};
};

}  // namespace kyt_sdk_impl::java
