// Light features: a small block of data that the backend has for a player's client. The game asks
// for it, as a rule at the login, and sends it to the client itself.
//
//   char name[66];
//   uint8_t data[30720];
//   const KytSdkLightFeatureUserInfo user = {ann, "1.2.3"};
//   LightFeatureBuf feature = {.feature_name = name, .name_len = sizeof(name),
//                              .feature_data = data, .data_len = sizeof(data)};
//   if (kyt_sdk_get_light_feature_interf()->get_user_light_feature(&user, &feature) == 0)
//     my_send(ann.account_, data, feature.data_len);
//
// The answer comes from a module that the backend provides (module.h).
#ifndef KYT_SDK_LIGHT_FEATURE_H
#define KYT_SDK_LIGHT_FEATURE_H

#include "anti_cheat.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED KytSdkLightFeatureUserInfo {
  KytSdkAccount account;
  const char* client_version;
  const KytSdkUserExtData* user_ext_data;
} KytSdkLightFeatureUserInfo;

// Two buffers of the game's. Each length says before the call how many bytes its buffer takes, and
// afterwards how many the module has written.
typedef struct KYT_SDK_PACKED LightFeatureBuf {
  uint8_t reserved[100];
  char* feature_name;
  uint32_t name_len;  // afterwards without the NUL
  uint8_t* feature_data;
  uint32_t data_len;
  uint32_t data_crc;
} LightFeatureBuf;

typedef struct KytSdkLightFeatureInterf {
  // Answers at once: 0, 1 when a record is missing, or 2 when there is no feature to be had: the
  // module refuses, has yet to arrive, or is being replaced in this very moment. Where the
  // configuration has switched light features off, it returns 0 and both lengths are 0.
  int32_t (*get_user_light_feature)(const KytSdkLightFeatureUserInfo* user,
                                    LightFeatureBuf* feature);
} KytSdkLightFeatureInterf;

// Returns null before the library was started, or when the module refuses to serve.
const KytSdkLightFeatureInterf* kyt_sdk_get_light_feature_interf(void);

KYT_SDK_END_DECLARATIONS

#endif
