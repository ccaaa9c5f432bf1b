// Any thread may call the game, also while another thread replaces the listener, as a start of the
// library and UnLoad do. The caller holds a shared_ptr to its listener, so the references in it
// stay good until the call has ended. Two threads may look up the same method at once: both find
// the same id, and both store it.
#include "derivuz/kyt_sdk/interface/java/vm/listener.h"

#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/life/life.h"
#include "derivuz/kyt_sdk/interface/java/vm/fields.h"

namespace kyt_sdk_impl::java {
namespace {

constexpr jint kLocalReferences = 16;  // enough for one callback

struct Attachment {
  JavaVM* vm = nullptr;

  // While the process ends, the VM may have ended already, and a call of it would never return. The
  // release would wait for this thread for a second, and then end without stopping the plugins.
  ~Attachment() {
    if (vm && !KytSdkFramework::process_is_ending()) vm->DetachCurrentThread();
  }
};

JNIEnv* env_of_this_thread(JavaVM* vm) {
  void* env = nullptr;
  if (vm->GetEnv(&env, JNI_VERSION_1_6) == JNI_OK) return static_cast<JNIEnv*>(env);

  Attachment& attachment = QOL_LIB::thread_own<Attachment>();
  char name[] = "kyt_sdk";
  JavaVMAttachArgs arguments = {JNI_VERSION_1_6, name, nullptr};
  if (const jint result = vm->AttachCurrentThreadAsDaemon(&env, &arguments); result != JNI_OK) {
    SDK_LOG_LIMITED(kLogError, "fail to attach current thread, ret: %d", result);
    return nullptr;
  }
  attachment.vm = vm;
  return static_cast<JNIEnv*>(env);
}

jmethodID find_method(JNIEnv* env, jobject object, const char* name, const char* signature) {
  const Local<jclass> its_class = local(env, env->GetObjectClass(object));
  const jmethodID method = env->GetMethodID(its_class.get(), name, signature);
  if (!method) env->ExceptionClear();
  return method;
}

Copy describe(JNIEnv* env, jthrowable thrown) {
  const jmethodID to_string = find_method(env, thrown, "toString", "()Ljava/lang/String;");
  if (!to_string) return {};
  const Local<jobject> text = local(env, env->CallObjectMethod(thrown, to_string));
  env->ExceptionClear();
  return copy_of(env, static_cast<jstring>(text.get()));
}

}  // namespace

std::optional<int32_t> Listener::call(JNIEnv* env, const Callback& callback,
                                      const KeptClass& argument_class, jobject argument) const {
  std::atomic<jmethodID>& known = methods_[callback.number];
  jmethodID method = known;
  if (!method) {
    const std::string signature = "(" + argument_class.signature() + ")I";
    method = find_method(env, get(), callback.method, signature.c_str());
    if (!method) {
      SDK_LOG_LIMITED(kLogError, "fail to get %s method id", callback.method);
      return {};
    }
    known = method;
  }
  const jint result = env->CallIntMethod(get(), method, argument);
  if (!env->ExceptionCheck()) return result;

  const Local<jthrowable> thrown = local(env, env->ExceptionOccurred());
  env->ExceptionClear();
  SDK_LOG_LIMITED(kLogError, "%s threw %s", callback.method, describe(env, thrown.get()).c_str());
  return {};
}

CallbackFrame::CallbackFrame(JavaVM* vm) : env_(env_of_this_thread(vm)) {
  if (!env_ || env_->PushLocalFrame(kLocalReferences) == JNI_OK) return;
  env_->ExceptionClear();
  env_ = nullptr;
  SDK_LOG_LIMITED(kLogError, "no room for local references");
}

CallbackFrame::~CallbackFrame() {
  if (env_) env_->PopLocalFrame(nullptr);
}

}  // namespace kyt_sdk_impl::java
