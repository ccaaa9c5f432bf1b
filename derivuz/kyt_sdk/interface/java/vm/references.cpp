#include "derivuz/kyt_sdk/interface/java/vm/references.h"

#include <new>

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl::java {
namespace {

// Takes what a look-up has returned: a class, a method, or null. Null can also mean that the VM had
// no memory or stack left. Then this function throws, so that nobody remembers that the class or
// the method doesn't exist.
template <class Handle>
Handle looked_up(JNIEnv* env, Handle handle) {
  if (handle) return handle;
  const Local<jthrowable> thrown = local(env, env->ExceptionOccurred());
  env->ExceptionClear();
  const Local<jclass> shortage = local(env, env->FindClass("java/lang/VirtualMachineError"));
  if (thrown && shortage && env->IsInstanceOf(thrown.get(), shortage.get())) throw std::bad_alloc();
  return nullptr;
}

}  // namespace

Global::Global(JNIEnv* env, jobject object) {
  if (env->GetJavaVM(&vm_) == JNI_OK && object) object_ = env->NewGlobalRef(object);
}

// If the VM doesn't know this thread, the reference can't be deleted, and stays until the VM ends.
Global::~Global() {
  void* env = nullptr;
  if (object_ && vm_->GetEnv(&env, JNI_VERSION_1_6) == JNI_OK)
    static_cast<JNIEnv*>(env)->DeleteGlobalRef(object_);
}

KeptClass::KeptClass(JNIEnv* env, const char* name)
    : name_(name),
      signature_(std::string("L") + name + ";"),
      class_(env, local(env, looked_up(env, env->FindClass(name))).get()) {
  if (!get()) {
    SDK_LOG(kLogError, "fail to find class %s", name);
    return;
  }
  constructor_ = looked_up(env, env->GetMethodID(get(), "<init>", "()V"));
  if (!constructor_) SDK_LOG(kLogError, "fail to get <init> method");
}

Local<jobject> KeptClass::make(JNIEnv* env) const {
  Local<jobject> object = local(env, constructor_ ? env->NewObject(get(), constructor_) : nullptr);
  if (!object) SDK_LOG_LIMITED(kLogError, "fail to new object for %s", name_);
  return object;
}

}  // namespace kyt_sdk_impl::java
