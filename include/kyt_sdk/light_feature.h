// Light features: a small block of data that the backend has for the protection module in a
// player's client. The game asks for it when the player logs in, and sends it to the client itself.
//
//   const KytSdkLightFeatureInterf* features = kyt_sdk_get_light_feature_interf();
//
//   char name[66];  // these sizes are enough unless the provider says otherwise
//   uint8_t data[30720];
//   const KytSdkLightFeatureUserInfo user = {ann, "1.2.3"};
//   LightFeatureBuf feature = {.feature_name = name, .name_len = sizeof(name),
//                              .feature_data = data, .data_len = sizeof(data)};
//   if (features && features->get_user_light_feature(&user, &feature) == 0)
//     my_send(ann.account_, data, feature.data_len);
//
// The provider says whether the protection module also wants the feature's name and checksum, and
// how they have to be sent. The answer comes from a module that the backend has sent (module.h).
#ifndef KYT_SDK_LIGHT_FEATURE_H
#define KYT_SDK_LIGHT_FEATURE_H

#include "anti_cheat.h"

KYT_SDK_BEGIN_DECLARATIONS

typedef struct KYT_SDK_PACKED KytSdkLightFeatureUserInfo {
  KytSdkAccount account;
  const char* client_version;
  const KytSdkUserExtData* user_ext_data;
} KytSdkLightFeatureUserInfo;

// Two buffers of the game's. Before the call, each length says how many bytes its buffer takes, and
// after the call, how many the module has written.
typedef struct KYT_SDK_PACKED LightFeatureBuf {
  uint8_t reserved[100];
  char* feature_name;
  uint32_t name_len;  // after the call, without the NUL
  uint8_t* feature_data;
  uint32_t data_len;
  uint32_t data_crc;
} LightFeatureBuf;

typedef struct KytSdkLightFeatureInterf {
  // Returns at once: 0, or 1 when a record is missing, or 2 when there is no feature, since the
  // module refuses, has yet to arrive, or is being replaced at this moment. Then ask again later.
  // Returns -1 when the module says that it has written more data than the buffer takes.
  // If the settings have closed light features, it returns 0 and both lengths are 0.
  int32_t (*get_user_light_feature)(const KytSdkLightFeatureUserInfo* user,
                                    LightFeatureBuf* feature);
} KytSdkLightFeatureInterf;

// Returns null before the library was started, or when the module refuses to serve. Then call it
// again later.
const KytSdkLightFeatureInterf* kyt_sdk_get_light_feature_interf(void);

KYT_SDK_END_DECLARATIONS

#endif
