// Start and release of the library. A process starts it once, for all features.
//
//   const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "our token"};
//   const KytSdkProxyDomainInfo backend = {"data.example.com", "busi.example.com"};
//   int32_t result = kyt_sdk_init_with_domain_interf(&game, &backend);
//   ...
//   kyt_sdk_release_busi_interf();
//
// Name your backend. A start that names none takes the host names that were built into the library:
// unless its build was given a table of its own, these end in .invalid and lead nowhere.
#ifndef KYT_SDK_START_H
#define KYT_SDK_START_H

#include "declarations.h"

KYT_SDK_BEGIN_DECLARATIONS

// What a start returns besides 0.
enum KytSdkStartResult {
  // The library runs, but has not reached the backend's data proxy yet. It keeps trying, and the
  // game may go on.
  KYT_SDK_BACKEND_UNREACHABLE = 5043001,

  // The game id is 0, or a start of start_by_file.h has found no file with a game id and a data
  // proxy. The library doesn't check the token.
  KYT_SDK_INVALID_INIT_ARGUMENT = 50431201,

  // The library was released before: it starts only once in a process.
  KYT_SDK_RELEASED = 50431223
};

// The game's id and token, which you get from the provider.
typedef struct KytSdkInitInfo {
  void* reserved;
  uint32_t game_id;
  char auth_token[20];  // up to 15 characters
} KytSdkInitInfo;

// Starts the library, with a thread that calls the game's callbacks. The call returns when the data
// proxy (see below) was reached, or after some seconds. It doesn't try the business proxy: with a
// wrong name for that proxy, the start returns 0 all the same.
//
// Returns 0, KYT_SDK_BACKEND_UNREACHABLE, -1 for a null argument or a lack of memory, or another
// number when the library could not start. Its log then says why, and the game may try again. While
// the library runs, another start returns 0 and changes nothing.
int32_t kyt_sdk_init_interf(const KytSdkInitInfo* game);
int32_t kyt_sdk_get_comm_interf(const KytSdkInitInfo* game);  // the older name of the same start

// Stops the library, and returns 0. Call it once, when the game ends. A callback may call it, too.
// The release waits for callbacks on other threads, so hold no lock that they take. Afterwards no
// callback comes.
int32_t kyt_sdk_release_busi_interf(void);

// A backend of your own
// ---------------------

// The backend's proxies, as host names or IPv4 addresses, without a port: the port is always 9000.
// The first two are for production, the other two (exp_) for the provider's test environment. The
// business proxy gets texts, pictures, and the requests of user_profile.h, safe_mode.h and
// sensitive_operations.h. The data proxy gets all else.
//
// Give both proxies of an environment, or "" for the business proxy if there is none. If one of the
// two is null, the library has no backend in that environment, and a start there returns
// KYT_SDK_BACKEND_UNREACHABLE. If neither environment has a backend, the library takes the built-in
// host names.
typedef struct KytSdkProxyDomainInfo {
  const char* data_proxy_domain;
  const char* busi_proxy_domain;
  const char* exp_data_proxy_domain;
  const char* exp_busi_proxy_domain;
} KytSdkProxyDomainInfo;

// Does the same as kyt_sdk_init_interf(), with this backend. `domains` may be null: the library
// then takes the built-in host names.
int32_t kyt_sdk_init_with_domain_interf(const KytSdkInitInfo* game,
                                        const KytSdkProxyDomainInfo* domains);

// The library tells the backend where the game server stands, when it asks for new files. Take
// KYT_SDK_NETWORK_OTHER unless the provider says otherwise.
enum KytSdkNetworkType {
  KYT_SDK_NETWORK_DATA_CENTRE = 0,  // the game server stands in the provider's data centre
  KYT_SDK_NETWORK_OTHER = 1
};

// Which of the two pairs of proxies the library uses. The first of these decides:
//
//   1. environment_type_ in the operator's file kyt_sdk_local_conf.xml (start_by_file.h), if the
//      file also names a game id and a data proxy: 1001, the default, is production, 101 is the
//      test environment
//   2. the game's choice, unless it is KYT_SDK_ENVIRONMENT_DETECT
//   3. the environment variable kytsdk_env_type: a text that begins with PRODUCT means production,
//      and any other text the test environment
//   4. environment_type_ in that file, whatever else the file names
//   5. production
enum KytSdkEnvironmentType {
  // The game doesn't choose. Starts of this header without a KytSdkAccessInfo don't, either.
  KYT_SDK_ENVIRONMENT_DETECT = 0,
  KYT_SDK_ENVIRONMENT_TEST = 101,
  KYT_SDK_ENVIRONMENT_PRODUCT = 1001
};

typedef struct KytSdkAccessInfo {
  uint32_t network_type;
  uint32_t environment_type;
  KytSdkProxyDomainInfo domains;
} KytSdkAccessInfo;

// Does the same as kyt_sdk_init_interf(), with this backend and this environment.
int32_t kyt_sdk_init_with_access_info_interf(const KytSdkInitInfo* game,
                                             const KytSdkAccessInfo* access);

// A thread of your own
// --------------------

// After one of these starts, the library has no thread for callbacks. They come inside proc(),
// which the game calls in its main loop, every few milliseconds and always on the same thread.
// Without these calls nothing arrives: no packet, no verdict, no new settings.
typedef struct KytSdkCommInterf {
  int32_t (*proc)(void);  // returns 0
  uint32_t init_result;   // of the start: 0 or KYT_SDK_BACKEND_UNREACHABLE
} KytSdkCommInterf;

// These return null where the starts above return a failure. Here `domains` must not be null.
const KytSdkCommInterf* kyt_sdk_init_with_proc_interf(const KytSdkInitInfo* game);
const KytSdkCommInterf* kyt_sdk_init_with_domain_and_proc_interf(
    const KytSdkInitInfo* game, const KytSdkProxyDomainInfo* domains);
const KytSdkCommInterf* kyt_sdk_init_with_access_info_and_proc_interf(
    const KytSdkInitInfo* game, const KytSdkAccessInfo* access);

// The library's version
// ---------------------

typedef struct KytSdkInfoInterf {
  const char* (*get_version)(void);  // "1.20.10"
} KytSdkInfoInterf;

// Never returns null, also before the start.
const KytSdkInfoInterf* kyt_sdk_get_sdk_info(void);

KYT_SDK_END_DECLARATIONS

#endif
