// In a real JVM: a packet of 300 bytes handed to a Java game, beside a bare loop that builds the
// same objects and calls the same method. And a fetch that finds no packets, beside a call that
// only gets the bytes of the same array.
#include <benchmark/benchmark.h>
#include <dlfcn.h>

#include <stdexcept>

#include "bench/link_rig.h"
#include "bench/seconds.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/interface/java/sdk/family.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/channel_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/proto_proc_plugin.h"
#include "derivuz/kyt_sdk/plugins/anti_cheat/user_control_plugin.h"
#include "include/kyt_sdk/server_api.h"

extern "C" {
jint Java_kytsdk_jni_KytSdk_AntiInterfInit(JNIEnv*, jobject);
jint Java_yufsdk_YufSdkServerAntiCheatCoreImpl__1_1yuf_1sdk_1server_1get_1packet(JNIEnv*, jobject,
                                                                                 jobject);
}

namespace {

using namespace kyt_sdk_impl;
using namespace kyt_sdk_impl::java;

constexpr int kCalls = 1000;  // that one side makes before the other one has its turn

JNIEnv* start_jvm() {
  void* const jvm = dlopen(JVM, RTLD_NOW);
  const auto create = reinterpret_cast<decltype(&JNI_CreateJavaVM)>(dlsym(jvm, "JNI_CreateJavaVM"));
  char class_path[] = "-Djava.class.path=" CLASSES;
  char no_signals[] = "-Xrs";
  JavaVMOption options[] = {{class_path, nullptr}, {no_signals, nullptr}};
  JavaVMInitArgs arguments = {JNI_VERSION_1_6, 2, options, false};
  JavaVM* vm;
  void* env;
  if (!create || create(&vm, &env, &arguments) != JNI_OK) throw std::runtime_error("no JVM");
  return static_cast<JNIEnv*>(env);
}

JNIEnv* running_game() {
  static JNIEnv* const env = start_jvm();
  link_rig::linked_peer();
  KytSdkChannelPlugin::instance();
  KytSdkUserControlPlugin::instance();
  KytSdkProtoProcPlugin::instance();
  KytSdkFramework::set_init_succ(true);
  return env;
}

template <class Ours, class Peer>
void compare(benchmark::State& state, const char* peers_name, Ours ours, Peer peer) {
  const auto time = [](auto call) {
    return seconds([&] {
      for (int i = 0; i < kCalls; ++i) call();
    });
  };
  double our_seconds = 0, peer_seconds = 0;
  for (auto _ : state) {
    our_seconds += time(ours);
    peer_seconds += time(peer);
  }
  state.counters["ns"] = 1e9 * our_seconds / static_cast<double>(kCalls * state.iterations());
  state.counters[peers_name] = peer_seconds / our_seconds;
}

// Hands packets to a Java game in the fastest way: all classes and fields are looked up beforehand,
// and no result is checked.
class BareLoop {
 public:
  BareLoop(JNIEnv* env, jobject game) : env_(env), game_(game) {}

  void hand_over(const KytSdkAntiSendDataInfo& packet) const {
    const KytSdkAccount& player = packet.account;
    env_->PushLocalFrame(16);
    const jobject id = make(id_);
    env_->SetObjectField(id, account_, array(player.account_, strlen(player.account_)));
    env_->SetIntField(id, account_type_, player.account_type_);
    const jobject info = make(info_);
    env_->SetObjectField(info, account_id_, id);
    env_->SetIntField(info, plat_id_, player.plat_id_);
    env_->SetIntField(info, game_id_, player.game_id_);
    env_->SetIntField(info, world_id_, player.world_id_);
    env_->SetIntField(info, channel_id_, player.channel_id_);
    env_->SetLongField(info, role_id_, player.role_id_);
    env_->SetObjectField(info, reserve_buf_, env_->NewByteArray(0));
    const jobject record = make(record_);
    env_->SetObjectField(record, account_info_, info);
    env_->SetObjectField(record, anti_data_, array(packet.anti_data, packet.anti_data_len));
    env_->SetObjectField(record, user_ext_data_, env_->NewByteArray(0));
    env_->CallIntMethod(game_, method_, record);
    env_->PopLocalFrame(nullptr);
  }

 private:
  struct Class {
    jclass type;
    jmethodID constructor;
  };

  Class find(const char* name) const {
    const jclass type = env_->FindClass(name);
    return {type, env_->GetMethodID(type, "<init>", "()V")};
  }
  jfieldID field(const Class& of, const char* name, const char* signature = "I") const {
    return env_->GetFieldID(of.type, name, signature);
  }
  jobject make(const Class& of) const { return env_->NewObject(of.type, of.constructor); }
  jobject array(const void* bytes, jsize length) const {
    const jbyteArray made = env_->NewByteArray(length);
    env_->SetByteArrayRegion(made, 0, length, static_cast<const jbyte*>(bytes));
    return made;
  }

  JNIEnv* const env_;
  const jobject game_;
  const Class id_ = find(kKytPackage.account_id), info_ = find(kKytPackage.account_info),
              record_ = find(kKytPackage.packet);
  const jfieldID account_ = field(id_, "account", "[B"), account_type_ = field(id_, "account_type");
  const jfieldID account_id_ = field(info_, "account_id", "Lkytsdk/jni/KytSdkAccountId;");
  const jfieldID plat_id_ = field(info_, "plat_id"), game_id_ = field(info_, "game_id");
  const jfieldID world_id_ = field(info_, "world_id"), channel_id_ = field(info_, "channel_id");
  const jfieldID role_id_ = field(info_, "role_id", "J");
  const jfieldID reserve_buf_ = field(info_, "reserve_buf", "[B");
  const jfieldID account_info_ = field(record_, "account_info", "Lkytsdk/jni/KytSdkAccountInfo;");
  const jfieldID anti_data_ = field(record_, "anti_data", "[B");
  const jfieldID user_ext_data_ = field(record_, "user_ext_data", "[B");
  const jmethodID method_ = env_->GetMethodID(env_->GetObjectClass(game_), "AntiSendDataToClient",
                                              "(Lkytsdk/jni/KytSdkAntiSendDataInfo;)I");
};

void hand_a_packet_to_java(benchmark::State& state) {
  JNIEnv* const env = running_game();
  const Local<jobject> game = KeptClass(env, "kytsdk/jni/KytSdk").make(env);
  Family& family = family_of<kKytPackage>();
  family.game.replace(std::make_shared<Listener>(env, game.get()));
  Java_kytsdk_jni_KytSdk_AntiInterfInit(env, game.get());

  const uint8_t bytes[300] = {};
  const KytSdkAntiSendDataInfo packet = {
      {"an openid of 28 characters..", 4, 1, 1234, 5, 7, 9, {}}, sizeof(bytes), bytes, nullptr};
  if (send_data_to_client_java(family, packet) != 0) return state.SkipWithError("not delivered");
  const BareLoop bare(env, game.get());
  compare(
      state, "to_bare_loop", [&] { send_data_to_client_java(family, packet); },
      [&] { bare.hand_over(packet); });
}
BENCHMARK(hand_a_packet_to_java)->Iterations(500);

void fetch_nothing_from_java(benchmark::State& state) {
  JNIEnv* const env = running_game();
  const KeptClass stream_class(env, "yufsdk/YufSdkByteStream");
  const std::string zeros(sizeof(YufSdkServerPacketList), '\0');
  FieldWriter list(env, stream_class);
  list.bytes("data_", zeros.data(), zeros.size()).number("capacity_", zeros.size());
  const auto fetch = [&] {
    return Java_yufsdk_YufSdkServerAntiCheatCoreImpl__1_1yuf_1sdk_1server_1get_1packet(env, nullptr,
                                                                                       list.get());
  };
  if (fetch() != 0) return state.SkipWithError("nothing can be fetched");

  const Local<jbyteArray> array = local(env, env->NewByteArray(zeros.size()));
  compare(state, "to_pinning", fetch, [&] {
    env->ReleaseByteArrayElements(array.get(), env->GetByteArrayElements(array.get(), nullptr), 0);
  });
}
BENCHMARK(fetch_nothing_from_java)->Iterations(50);

}  // namespace
