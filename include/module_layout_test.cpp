// Modules are built apart from the library, so no member of what they are handed may ever move.
// Whoever compiles this has run the test.
#include <kyt_sdk/module.h>

#include "pinned.h"

using namespace kytsdk_so;

SIZE(KytSdkLightFeatureUserInfo, 116);
AT(KytSdkLightFeatureUserInfo, client_version, 100);
AT(KytSdkLightFeatureUserInfo, user_ext_data, 108);
SIZE(LightFeatureBuf, 128);
AT(LightFeatureBuf, feature_name, 100);
AT(LightFeatureBuf, name_len, 108);
AT(LightFeatureBuf, feature_data, 112);
AT(LightFeatureBuf, data_len, 120);
AT(LightFeatureBuf, data_crc, 124);
SIZE(LightFeaturePluginMsg, 36);
AT(LightFeaturePluginMsg, client_version, 8);
AT(LightFeaturePluginMsg, user_ext_data, 16);
AT(LightFeaturePluginMsg, msg_type, 24);
AT(LightFeaturePluginMsg, feature_buf, 28);

SIZE(KytSdkPbcProtoData, 108);
AT(KytSdkPbcProtoData, version, 100);
AT(KytSdkPbcProtoData, data_len, 104);
SIZE(KytSdkPbcPlaintextLog, 112);
AT(KytSdkPbcPlaintextLog, log_type, 100);
AT(KytSdkPbcPlaintextLog, version, 104);
AT(KytSdkPbcPlaintextLog, data_len, 108);
SIZE(KytSdkPbcInterf, 16);
AT(KytSdkPbcInterf, trans_planttext_log, 8);
SIZE(PbcPluginMsg, 12);
AT(PbcPluginMsg, record, 4);

SIZE(UidcCheckCategoryReq, 44);
AT(UidcCheckCategoryReq, evil_type, 4);
AT(UidcCheckCategoryReq, evil_desc, 8);
AT(UidcCheckCategoryReq, scene_id, 20);
AT(UidcCheckCategoryReq, data_len, 24);
AT(UidcCheckCategoryReq, data, 28);
AT(UidcCheckCategoryReq, for_module, 36);

SIZE(FrameAddress, 6);
AT(FrameAddress, service_id, 2);
SIZE(FrameHead, 50);
AT(FrameHead, options, 4);
AT(FrameHead, command, 8);
AT(FrameHead, uin, 12);
AT(FrameHead, sender, 16);
AT(FrameHead, receiver, 22);
AT(FrameHead, proxy, 28);
AT(FrameHead, transaction_id, 34);
AT(FrameHead, backfill_transaction_id, 38);
AT(FrameHead, process_handler, 42);
AT(FrameHead, sender_ip, 46);
SIZE(ServerMsgFrame, 16);
AT(ServerMsgFrame, account, 8);
