// Owners of references to Java objects and classes. Each deletes its reference when it is
// destroyed.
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

// A reference that is good only on the thread, and during the native call, in which it was made.
template <class Handle>
using Local = std::unique_ptr<std::remove_pointer_t<Handle>, DeleteLocal>;

// Takes the reference that a JNI function has returned. If it is null, the function may have thrown
// an exception. This is cleared here: the next JNI function must not be called while an exception
// is pending, and the game must not get it.
template <class Handle>
Local<Handle> local(JNIEnv* env, Handle handle) {
  if (!handle) env->ExceptionClear();
  return Local<Handle>(handle, {env});
}

// A reference that is good on any thread and at any time. Never make a static object of this class:
// it would be destroyed after the VM has ended, and its destructor calls the VM.
class Global {
 public:
  Global(JNIEnv* env, jobject object);
  ~Global();
  Global(const Global&) = delete;
  Global& operator=(const Global&) = delete;

  JavaVM* vm() const { return vm_; }       // null if the environment doesn't name its VM
  jobject get() const { return object_; }  // null without an object, or without memory

 private:
  JavaVM* vm_ = nullptr;
  jobject object_ = nullptr;
};

// A Java class of which callbacks make objects. Make a KeptClass inside a native method: on a
// thread of the library, the VM doesn't use the game's class loader, and may not find the class.
class KeptClass {
 public:
  // A name looks like "kytsdk/jni/KytSdkAccountId". Throws std::bad_alloc if the VM has no memory
  // to load the class.
  KeptClass(JNIEnv* env, const char* name);

  // Returns null if there is no such class.
  jclass get() const { return static_cast<jclass>(class_.get()); }
  const std::string& signature() const { return signature_; }

  // Makes an object with the constructor that takes no arguments. Returns null if that fails.
  Local<jobject> make(JNIEnv* env) const;

  // Here, FieldWriters keep the ids of the class's fields, in the order in which they set them.
  // They set at most 8 fields of an object.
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
