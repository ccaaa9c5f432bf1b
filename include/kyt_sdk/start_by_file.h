// Starts for game servers whose operator configures the library, in place of the game.
//
// They take no token. The operator lays the file kyt_sdk_local_conf.xml into the game's
// working folder, with game id, token and proxies:
//
//   <?xml version="1.0" encoding="utf-8" standalone="yes" ?>
//   <LocalConfig>
//     <game_id_>1234</game_id_>
//     <auth_token_>our token</auth_token_>
//     <data_proxy_domain_>data.example.com</data_proxy_domain_>
//     <busi_proxy_domain_>busi.example.com</busi_proxy_domain_>
//   </LocalConfig>
//
// For the provider's test environment, add <environment_type_>101</environment_type_>, and its
// proxies as <exp_data_proxy_domain_> and <exp_busi_proxy_domain_>. Leave the other two in.
//
// Some features need the business proxy: start.h says which. Write each value on the line of its
// tags: a line break would be part of the value. If a value is too long, the library ignores the
// whole file: a token has up to 15 characters, and a host name up to 127.
//
// Without this file, these starts return KYT_SDK_INVALID_INIT_ARGUMENT, or null. With the file,
// they return what the starts of start.h do. If a game calls a start of start.h, a file with a game
// id and a data proxy overrides the arguments.
#ifndef KYT_SDK_START_BY_FILE_H
#define KYT_SDK_START_BY_FILE_H

#include "start.h"

KYT_SDK_BEGIN_DECLARATIONS

// The library uses no argument of these starts, since the file says all. But none may be null: the
// start would return -1, or null.

int32_t kyt_sdk_simplified_init_interf(const uint32_t* game_id);
int32_t kyt_sdk_simplified_init_with_domain_interf(const uint32_t* game_id,
                                                   const KytSdkProxyDomainInfo* domains);

// After these two, the game calls proc() itself, as start.h tells.
const KytSdkCommInterf* kyt_sdk_simplified_init_with_proc_interf(const uint32_t* game_id);
const KytSdkCommInterf* kyt_sdk_get_comm_interf_ex(const KytSdkInitInfo* game);

// For the hopvex front end, which connects players to games. After this start, and also after
// kyt_sdk_simplified_init_interf(), the library ignores players on a PC if the operator has set
// is_hopvex_drop_mmog_data_ to 1.
int32_t kyt_sdk_init_with_access_info_for_hopvex_interf(const KytSdkInitInfo* game,
                                                        const KytSdkAccessInfo* access);

// Games with vaj, a protection product for mobile games
// -----------------------------------------------------

typedef struct KytSdkVajInitInfo {
  const char* lib_dir;  // the folder in which the game keeps the library; not null
  uint32_t game_id;
} KytSdkVajInitInfo;

// Both do the same, since the proxies come from the operator's file.
int32_t yuf_sdk_init_with_vaj_interf(const KytSdkVajInitInfo* game);
int32_t yuf_sdk_init_with_vaj_interf_asia(const KytSdkVajInitInfo* game);

// These two do the same as the two above, for callers that have no records.
int32_t yufsdk_vaj_init_simple(uint32_t game_id, const char* lib_dir);
int32_t yufsdk_vaj_init_asia_simple(uint32_t game_id, const char* lib_dir);

// Does the same as kyt_sdk_release_busi_interf().
int32_t yuf_sdk_release_busi_interf(void);

KYT_SDK_END_DECLARATIONS

#endif
