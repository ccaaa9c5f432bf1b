#include "derivuz/kyt_sdk/interface/java/vm/references.h"

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl::java {

Global::Global(JNIEnv* env, jobject object) {
  if (env->GetJavaVM(&vm_) == JNI_OK && object) object_ = env->NewGlobalRef(object);
}

Global::~Global() {
  void* env = nullptr;
  if (object_ && vm_->GetEnv(&env, JNI_VERSION_1_6) == JNI_OK)
    static_cast<JNIEnv*>(env)->DeleteGlobalRef(object_);
}

KeptClass::KeptClass(JNIEnv* env, const char* name)
    : name_(name),
      signature_(std::string("L") + name + ";"),
      class_(env, local(env, env->FindClass(name)).get()) {
  if (!get()) {
    SDK_LOG(kLogError, "fail to find class %s", name);
    return;
  }
  constructor_ = env->GetMethodID(get(), "<init>", "()V");
  if (constructor_) return;
  env->ExceptionClear();
  SDK_LOG(kLogError, "fail to get <init> method");
}

Local<jobject> KeptClass::make(JNIEnv* env) const {
  Local<jobject> object = local(env, constructor_ ? env->NewObject(get(), constructor_) : nullptr);
  if (!object) SDK_LOG_LIMITED(kLogError, "fail to new object for %s", name_);
  return object;
}

}  // namespace kyt_sdk_impl::java
