// Any thread may call the game, while another one starts the library anew or unloads it. A call
// holds on to the listener that it has found, so the references in there outlive it. Two threads
// that look for the same method at once find the same number, and both write it down. A thread that
// the VM doesn't know is attached by its first callback, and detaches itself at its end.
#include "derivuz/kyt_sdk/interface/java/vm/listener.h"

#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/framework/life/life.h"
#include "derivuz/kyt_sdk/interface/java/vm/fields.h"

namespace kyt_sdk_impl::java {
namespace {

constexpr jint kLocalReferences = 16;

struct Attachment {
  JavaVM* vm = nullptr;

  // A call into a VM that has ended never returns. The release at the process's end would then give
  // up on this thread, and leave the plugins unstopped.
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
