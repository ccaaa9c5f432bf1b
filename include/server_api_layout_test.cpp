// As layout_test.cpp, for the records of the server API and of the C++ object.
#include <kyt_sdk/antibot_interface.h>
#include <kyt_sdk/server_api.h>

#include <cstddef>

#define SIZE(record, size) static_assert(sizeof(record) == (size), #record " has changed")
#define AT(record, member, offset) \
  static_assert(offsetof(record, member) == (offset), #record "::" #member " has moved")

SIZE(YufSdkServerAuthInfo, 132);
AT(YufSdkServerAuthInfo, auth_token, 4);
SIZE(YufSdkServerDeploymentInfo, 8);
AT(YufSdkServerDeploymentInfo, distributor, 4);
SIZE(YufSdkServerAccessInfo, 4104);
AT(YufSdkServerAccessInfo, busi_proxy_domain, 1024);
AT(YufSdkServerAccessInfo, exp_data_proxy_domain, 2048);
AT(YufSdkServerAccessInfo, exp_busi_proxy_domain, 3072);
AT(YufSdkServerAccessInfo, environment_type, 4096);
AT(YufSdkServerAccessInfo, network_type, 4100);
SIZE(YufSdkServerExtendInfo, 2112);
AT(YufSdkServerExtendInfo, dev_language, 2048);

SIZE(YufSdkAccount, 81);
AT(YufSdkAccount, account_type, 65);
AT(YufSdkAccount, plat_id, 69);
AT(YufSdkAccount, game_id, 73);
AT(YufSdkAccount, world_id, 77);
SIZE(YufSdkPlayerAddInfo, 1024);
SIZE(YufSdkServerPacket, 2133);
AT(YufSdkServerPacket, packet_len, 81);
AT(YufSdkServerPacket, packet, 85);
SIZE(YufSdkServerPacketList, 213304);
AT(YufSdkServerPacketList, packets, 4);
SIZE(YufSdkServerAntiCheatCore, 40);
AT(YufSdkServerAntiCheatCore, keep_alive_player, 8);
AT(YufSdkServerAntiCheatCore, delete_player, 16);
AT(YufSdkServerAntiCheatCore, on_packet_received, 24);
AT(YufSdkServerAntiCheatCore, get_packet, 32);

SIZE(YufSdkAccountV1, 24);
AT(YufSdkAccountV1, account_type, 8);
AT(YufSdkAccountV1, plat_id, 12);
AT(YufSdkAccountV1, game_id, 16);
AT(YufSdkAccountV1, world_id, 20);
SIZE(YufSdkPlayerAddInfoV1, 8);
SIZE(YufSdkServerPacketV1, 20);
AT(YufSdkServerPacketV1, packet_len, 8);
AT(YufSdkServerPacketV1, packet, 12);
SIZE(YufSdkServerPacketListV1, 12);
AT(YufSdkServerPacketListV1, packets, 4);
SIZE(YufSdkServerAntiCheatCoreV1, 40);
AT(YufSdkServerAntiCheatCoreV1, keep_alive_player, 8);
AT(YufSdkServerAntiCheatCoreV1, delete_player, 16);
AT(YufSdkServerAntiCheatCoreV1, on_packet_received, 24);
AT(YufSdkServerAntiCheatCoreV1, get_packet, 32);

SIZE(YufSdkGameEvent, 32977);
AT(YufSdkGameEvent, log_name, 81);
AT(YufSdkGameEvent, log_buf, 209);
SIZE(YufSdkGameSessionInfo, 2201);
AT(YufSdkGameSessionInfo, client_ip, 81);
AT(YufSdkGameSessionInfo, session_len, 145);
AT(YufSdkGameSessionInfo, session, 149);
AT(YufSdkGameSessionInfo, trigger_type, 1173);
AT(YufSdkGameSessionInfo, reserved, 1177);
SIZE(YufSdkLightFeatureRequest, 256);
SIZE(YufSdkLightFeatureResponse, 131336);
AT(YufSdkLightFeatureResponse, feature_data, 4);
AT(YufSdkLightFeatureResponse, feature_name, 131076);
AT(YufSdkLightFeatureResponse, feature_data_crc, 131332);
SIZE(YufSdkTicket, 1028);
AT(YufSdkTicket, ticket, 4);

SIZE(YufSdkGetSafeModeUpdateRequest, 2197);
AT(YufSdkGetSafeModeUpdateRequest, client_ip, 81);
AT(YufSdkGetSafeModeUpdateRequest, session_len, 145);
AT(YufSdkGetSafeModeUpdateRequest, session, 149);
AT(YufSdkGetSafeModeUpdateRequest, reserved, 1173);
SIZE(YufSdkSafeModeUpdateInfo, 121);
AT(YufSdkSafeModeUpdateInfo, stat_level, 81);
AT(YufSdkSafeModeUpdateInfo, event_type, 85);
AT(YufSdkSafeModeUpdateInfo, safe_code, 89);
SIZE(YufSdkServerSafeModeObject, 16);
AT(YufSdkServerSafeModeObject, get_safe_mode_update_info, 8);

SIZE(YufSdkUicPictureCheckInfo, 5225);
AT(YufSdkUicPictureCheckInfo, channel_id, 81);
AT(YufSdkUicPictureCheckInfo, role_id, 85);
AT(YufSdkUicPictureCheckInfo, role_level, 89);
AT(YufSdkUicPictureCheckInfo, role_name, 93);
AT(YufSdkUicPictureCheckInfo, head_pic_url, 1117);
AT(YufSdkUicPictureCheckInfo, scene_id, 2141);
AT(YufSdkUicPictureCheckInfo, pic_type, 2145);
AT(YufSdkUicPictureCheckInfo, pic_url, 2149);
AT(YufSdkUicPictureCheckInfo, extra_data, 3173);
AT(YufSdkUicPictureCheckInfo, callback_data_len, 4197);
AT(YufSdkUicPictureCheckInfo, callback_data, 4201);
SIZE(YufSdkUicPictureCheckResultInfo, 1757);
AT(YufSdkUicPictureCheckResultInfo, err_code, 81);
AT(YufSdkUicPictureCheckResultInfo, err_msg, 85);
AT(YufSdkUicPictureCheckResultInfo, label, 213);
AT(YufSdkUicPictureCheckResultInfo, check_desc, 217);
AT(YufSdkUicPictureCheckResultInfo, callback_data_len, 729);
AT(YufSdkUicPictureCheckResultInfo, callback_data, 733);
SIZE(YufSdkServerPictureCheckObject, 16);
AT(YufSdkServerPictureCheckObject, uic_picture_check, 8);

SIZE(YufSdkBatchMultiTextItem, 20403);
AT(YufSdkBatchMultiTextItem, text, 4);
AT(YufSdkBatchMultiTextItem, title, 15004);
AT(YufSdkBatchMultiTextItem, introduction, 15304);
AT(YufSdkBatchMultiTextItem, language, 16304);
AT(YufSdkBatchMultiTextItem, extra_data, 16308);
SIZE(YufSdkBatchMultiTextInputInfo, 207203);
AT(YufSdkBatchMultiTextInputInfo, channel_id, 81);
AT(YufSdkBatchMultiTextInputInfo, role_id, 85);
AT(YufSdkBatchMultiTextInputInfo, role_level, 89);
AT(YufSdkBatchMultiTextInputInfo, role_name, 93);
AT(YufSdkBatchMultiTextInputInfo, head_pic_url, 1117);
AT(YufSdkBatchMultiTextInputInfo, multi_text_cnt, 2141);
AT(YufSdkBatchMultiTextInputInfo, multi_text_array, 2145);
AT(YufSdkBatchMultiTextInputInfo, callback_data_len, 206175);
AT(YufSdkBatchMultiTextInputInfo, callback_data, 206179);
SIZE(YufSdkUicBatchMultiTextResult, 15524);
AT(YufSdkUicBatchMultiTextResult, check_ret, 4);
AT(YufSdkUicBatchMultiTextResult, evil_type, 8);
AT(YufSdkUicBatchMultiTextResult, evil_desc, 12);
AT(YufSdkUicBatchMultiTextResult, result_text, 524);
SIZE(YufSdkUicJudgeResultInfoBatchMultiText, 156485);
AT(YufSdkUicJudgeResultInfoBatchMultiText, result_code, 81);
AT(YufSdkUicJudgeResultInfoBatchMultiText, result_msg, 85);
AT(YufSdkUicJudgeResultInfoBatchMultiText, multi_text_cnt, 213);
AT(YufSdkUicJudgeResultInfoBatchMultiText, multi_text_array, 217);
AT(YufSdkUicJudgeResultInfoBatchMultiText, callback_data_len, 155457);
AT(YufSdkUicJudgeResultInfoBatchMultiText, callback_data, 155461);
SIZE(YufSdkServerBatchMultiTextObject, 16);
AT(YufSdkServerBatchMultiTextObject, judge_batch_multi_text, 8);

SIZE(AntibotPlayerInfo, 68);
AT(AntibotPlayerInfo, user_id, 64);
SIZE(AntibotPunishInfo, 32);
AT(AntibotPunishInfo, punish_time, 4);
AT(AntibotPunishInfo, punish_info_len, 20);
AT(AntibotPunishInfo, punish_info, 24);
