// Start and release of the library. One start in a process is enough for all features.
//
//   const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "our token"};
//   const KytSdkProxyDomainInfo backend = {"data.example.com", "busi.example.com"};
//   int32_t result = kyt_sdk_init_with_domain_interf(&game, &backend);
//   ...
//   kyt_sdk_release_busi_interf();
//
// A start that names no backend takes the names that were built into the library. Unless its build
// was given a table of its own, those end in .invalid and lead nowhere.
#ifndef KYT_SDK_START_H
#define KYT_SDK_START_H

#include "declarations.h"

KYT_SDK_BEGIN_DECLARATIONS

// What a start answers besides 0.
enum KytSdkStartResult {
  // The library runs and goes on looking for its backend: no failure.
  KYT_SDK_BACKEND_UNREACHABLE = 5043001,

  // The game id is 0, or the token is missing. An empty token is not refused.
  KYT_SDK_INVALID_INIT_ARGUMENT = 50431201,

  // The library was released: it starts only once in a process.
  KYT_SDK_RELEASED = 50431223
};

// Who the game is. Both come from the service's provider.
typedef struct KytSdkInitInfo {
  void* reserved;
  uint32_t game_id;
  char auth_token[20];  // up to 15 characters
} KytSdkInitInfo;

// Starts the library with a thread of its own, which calls the game's callbacks. It looks
// for its backend first, which may take some seconds.
//
// Returns 0, KYT_SDK_BACKEND_UNREACHABLE, -1 for a null argument or a lack of memory, or another
// number when the library could not start; its log says why, and the game may try again. While the
// library runs, every further start returns 0 and changes nothing; after its release, it returns
// KYT_SDK_RELEASED.
int32_t kyt_sdk_init_interf(const KytSdkInitInfo* game);
int32_t kyt_sdk_get_comm_interf(const KytSdkInitInfo* game);  // the same by its older name

// Stops the library: joins its threads and returns 0. Afterwards no callback runs: it waits for one
// that does, so hold no lock that your callbacks take. Call it once, at the end: a library that was
// released doesn't start again in the same process.
int32_t kyt_sdk_release_busi_interf(void);

// A backend of your own
// ---------------------

// The backend's proxies, as host names or IPv4 addresses, without a port: that is always 9000. One
// pair is for production, the other (exp_) for tests. A proxy counts only with its partner, so give
// both of a pair or neither.
typedef struct KytSdkProxyDomainInfo {
  const char* data_proxy_domain;
  const char* busi_proxy_domain;
  const char* exp_data_proxy_domain;
  const char* exp_busi_proxy_domain;
} KytSdkProxyDomainInfo;

// As kyt_sdk_init_interf(). Null domains mean the built-in ones.
int32_t kyt_sdk_init_with_domain_interf(const KytSdkInitInfo* game,
                                        const KytSdkProxyDomainInfo* domains);

enum KytSdkNetworkType {
  KYT_SDK_NETWORK_DATA_CENTRE = 0,  // the game server stands in the provider's data centre
  KYT_SDK_NETWORK_OTHER = 1
};

enum KytSdkEnvironmentType {
  KYT_SDK_ENVIRONMENT_DETECT = 0,  // the variable kytsdk_env_type says TEST or PRODUCT
  KYT_SDK_ENVIRONMENT_TEST = 101,
  KYT_SDK_ENVIRONMENT_PRODUCT = 1001
};

typedef struct KytSdkAccessInfo {
  uint32_t network_type;
  uint32_t environment_type;
  KytSdkProxyDomainInfo domains;
} KytSdkAccessInfo;

// As kyt_sdk_init_interf(), with nothing left to detect.
int32_t kyt_sdk_init_with_access_info_interf(const KytSdkInitInfo* game,
                                             const KytSdkAccessInfo* access);

// A thread of your own
// --------------------

// The library then has no thread that works for the game. The game calls proc() in its main
// loop, every few milliseconds and always on the same thread. All callbacks run inside that call.
typedef struct KytSdkCommInterf {
  int32_t (*proc)(void);  // returns 0
  uint32_t init_result;   // 0 or KYT_SDK_BACKEND_UNREACHABLE
} KytSdkCommInterf;

// These return null where the others return a failure. What they return stays good.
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

// May be called before the start. Never null.
const KytSdkInfoInterf* kyt_sdk_get_sdk_info(void);

KYT_SDK_END_DECLARATIONS

#endif
