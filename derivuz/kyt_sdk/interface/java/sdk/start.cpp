// The native methods that start, drive and release the library.
#include "derivuz/kyt_sdk/interface/start/start.h"

#include <array>

#include "commlib/qollib/text/bounded_copy.h"
#include "derivuz/kyt_sdk/framework/life/life.h"
#include "derivuz/kyt_sdk/interface/java/sdk/family.h"

namespace kyt_sdk_impl::java {
namespace {

constexpr StartWay kInit = {0, StartWay::kLibrary, StartWay::kFirst15};
constexpr StartWay kInitWithDomain = {2, StartWay::kLibrary, StartWay::kFirst15};
constexpr StartWay kLoadAndInit = {10, StartWay::kLibrary, StartWay::kFirst15};
constexpr StartWay kLoadAndInitWithProc = {11, StartWay::kGame, StartWay::kFirst15};

// The results for a missing object or field. If the field of a text exists but is null, the result
// is lower by 1: a token that is null gives -10006.
enum Missing : int32_t {
  kNoEnv = -10001,
  kNoGame = -10002,
  kNoAccess = -10003,
  kNoGameId = -10004,
  kNoToken = -10005,
  kNoNetworkType = -10007,
  kNoEnvironmentType = -10008,
  kNoFirstDomain = -10009,

  kNoVajGameId = -10003,
  kNoVajFolder = -10004,
};

int32_t read_number(FieldReader& fields, const char* name, Missing missing, int32_t* number) {
  *number = fields.number(name);
  return fields.ok() ? 0 : missing;
}

int32_t read_text(FieldReader& fields, const char* name, int32_t missing, Copy* text) {
  *text = fields.text(name);
  return !fields.ok() ? missing : text->is_null ? missing - 1 : 0;
}

int32_t read_game(FieldReader& fields, KytSdkInitInfo* game) {
  game->game_id = fields.number("game_id");
  if (!fields.ok()) return kNoGameId;
  Copy token;
  if (const int32_t result = read_text(fields, "auth_token", kNoToken, &token)) return result;
  QOL_LIB::bounded_strcpy(game->auth_token, token.c_str());
  return 0;
}

class Domains {
 public:
  // Reads the host names of the proxies. The fields of the last two have a prefix, which depends on
  // the object's class.
  int32_t read(FieldReader& fields, const std::string& prefix) {
    const std::string names[] = {"data_proxy_domain", "busi_proxy_domain",
                                 prefix + "data_proxy_domain", prefix + "busi_proxy_domain"};
    for (int i = 0; i < 4; ++i) {  // each text has two results of its own: for missing and for null
      const int32_t result =
          read_text(fields, names[i].c_str(), kNoFirstDomain - 2 * i, &texts_[i]);
      if (result != 0) return result;
    }
    info_ = {texts_[0].c_str(), texts_[1].c_str(), texts_[2].c_str(), texts_[3].c_str()};
    return 0;
  }

  const KytSdkProxyDomainInfo* info() const { return &info_; }

 private:
  std::array<Copy, 4> texts_;
  KytSdkProxyDomainInfo info_ = {};
};

// From now on, callbacks go to the object on which the game calls this start, also if the start
// fails later. Returns 0, kNoEnv, or kNoGame if the game has given no object.
int32_t begin(const SdkCall& call, const FieldReader& game) {
  if (!call.env) return kNoEnv;
  const auto listener = std::make_shared<Listener>(call.env, call.self);
  call.family.game.replace(listener);
  SDK_LOG_AS(kLogInfo, call.name, "get java_vm: %p, jobject: %p, java_env: %p",
             static_cast<void*>(listener->vm()), static_cast<void*>(listener->get()),
             static_cast<void*>(call.env));
  return game.ok() ? 0 : kNoGame;
}

int32_t logged(const Call& call, const char* product, int32_t result) {
  if (result != 0) SDK_LOG_AS(kLogError, call.name, "fail to init %s, ret: %d", product, result);
  return result;
}

template <const StartWay& way>
int32_t init(const SdkCall& call, jobject game_object) {
  FieldReader fields(call.env, game_object);
  KytSdkInitInfo game = {};
  if (const int32_t result = begin(call, fields)) return result;
  if (const int32_t result = read_game(fields, &game)) return result;
  if (&way == &kInit) return logged(call, "kyt_sdk", start(way, &game));

  Domains domains;
  if (const int32_t result = domains.read(fields, "exp_")) return result;
  return logged(call, "kyt_sdk", start(way, &game, {domains.info()}));
}

template <const StartWay& way>
int32_t load_and_init(const SdkCall& call, jobject game_object, jobject access_object) {
  FieldReader fields(call.env, game_object);
  FieldReader access(call.env, access_object);
  if (const int32_t result = begin(call, fields)) return result;
  if (!access.ok()) return kNoAccess;

  KytSdkInitInfo game = {};
  int32_t network = 0;
  int32_t environment = 0;
  Domains domains;
  int32_t result = read_game(fields, &game);
  if (!result) result = read_number(access, "network_type", kNoNetworkType, &network);
  if (!result) result = read_number(access, "backend_env_type", kNoEnvironmentType, &environment);
  if (!result) result = domains.read(access, "test_");
  if (!result) result = KytSdkFrameworkHelper::check_valid_network_type(network, &network);
  if (!result)
    result = KytSdkFrameworkHelper::check_valid_backend_env_type(environment, &environment);
  if (result != 0) return result;

  const BackendChoice backend = {domains.info(), static_cast<uint32_t>(network),
                                 static_cast<uint32_t>(environment)};
  return logged(call, "kyt_sdk", start(way, &game, backend));
}

int32_t proc(const SdkCall&) { return KytSdkFramework::proc_with_lock(); }

int32_t unload(const SdkCall& call) {
  const int32_t result = kyt_sdk_release();
  call.family.game.replace(nullptr);
  return result;
}

// YufVajSdk has no callbacks, so the library doesn't keep its object.
template <auto start_vaj>
int32_t load_vaj(const Call& call, jobject game) {
  if (!call.env) return kNoEnv;
  FieldReader fields(call.env, game);
  if (!fields.ok()) return kNoGame;
  const uint32_t game_id = fields.number("game_id");
  if (!fields.ok()) return kNoVajGameId;
  Copy folder;
  if (const int32_t result = read_text(fields, "yuf_sdk_lib_dir", kNoVajFolder, &folder))
    return result;
  return logged(call, "yuf_sdk", start_vaj(game_id, folder.c_str()));
}

int32_t unload_vaj(const Call&) { return kyt_sdk_release(); }

}  // namespace

extern "C" JNIEXPORT jint JNI_OnLoad(JavaVM*, void*) { return JNI_VERSION_1_6; }

SDK_NATIVE(Init, init<kInit>, game)
SDK_NATIVE(InitWithDomain, init<kInitWithDomain>, game)
SDK_NATIVE(LoadAndInit, load_and_init<kLoadAndInit>, game, access)
SDK_NATIVE(LoadAndInitWithProc, load_and_init<kLoadAndInitWithProc>, game, access)
SDK_NATIVE(proc, proc)
SDK_NATIVE(UnLoad, unload)

JAVA_NATIVE(Java_yufsdk_jni_YufVajSdk_LoadAndInit, load_vaj<yufsdk_vaj_init_simple>, game)
JAVA_NATIVE(Java_yufsdk_jni_YufVajSdk_LoadAndInitAsia, load_vaj<yufsdk_vaj_init_asia_simple>, game)
JAVA_NATIVE(Java_yufsdk_jni_YufVajSdk_UnLoad, unload_vaj)

}  // namespace kyt_sdk_impl::java
