// Game servers that were built years ago pass these records, so no member may ever move.
// Whoever compiles this has run the test.
#include <kyt_sdk/anti_cheat_versions.h>
#include <kyt_sdk/kyt_sdk.h>
#include <kyt_sdk/start_by_file.h>

#include "pinned.h"

SIZE(KytSdkInitInfo, 32);
AT(KytSdkInitInfo, game_id, 8);
AT(KytSdkInitInfo, auth_token, 12);
SIZE(KytSdkProxyDomainInfo, 32);
AT(KytSdkProxyDomainInfo, busi_proxy_domain, 8);
AT(KytSdkProxyDomainInfo, exp_data_proxy_domain, 16);
AT(KytSdkProxyDomainInfo, exp_busi_proxy_domain, 24);
SIZE(KytSdkAccessInfo, 40);
AT(KytSdkAccessInfo, environment_type, 4);
AT(KytSdkAccessInfo, domains, 8);
SIZE(KytSdkCommInterf, 16);
AT(KytSdkCommInterf, init_result, 8);
SIZE(KytSdkVajInitInfo, 16);
AT(KytSdkVajInitInfo, game_id, 8);

SIZE(KytSdkAccount, 100);
AT(KytSdkAccount, account_type_, 65);
AT(KytSdkAccount, plat_id_, 67);
AT(KytSdkAccount, game_id_, 69);
AT(KytSdkAccount, world_id_, 73);
AT(KytSdkAccount, channel_id_, 77);
AT(KytSdkAccount, role_id_, 81);
AT(KytSdkAccount, reserve_buf_, 89);
SIZE(KytSdkOpenid, 16);
AT(KytSdkOpenid, openid_len, 8);

SIZE(KytSdkUserExtData, 1028);
AT(KytSdkUserExtData, length, 1024);
SIZE(KytSdkAddUserExInfo, 124);
AT(KytSdkAddUserExInfo, client_ip_, 100);
AT(KytSdkAddUserExInfo, role_name_, 108);
AT(KytSdkAddUserExInfo, user_ext_data_, 116);
SIZE(KytSdkAddUserV1Info, 128);
AT(KytSdkAddUserV1Info, change_svr_, 116);
AT(KytSdkAddUserV1Info, user_ext_data_, 120);
SIZE(KytSdkDelUserInfo, 108);
AT(KytSdkDelUserInfo, user_ext_data_, 100);
SIZE(KytSdkRecvDataInfo, 120);
AT(KytSdkRecvDataInfo, anti_data_len_, 100);
AT(KytSdkRecvDataInfo, anti_data_, 104);
AT(KytSdkRecvDataInfo, user_ext_data_, 112);
SIZE(KytSdkAntiSendDataInfo, 120);
AT(KytSdkAntiSendDataInfo, anti_data_len, 100);
AT(KytSdkAntiSendDataInfo, anti_data, 104);
AT(KytSdkAntiSendDataInfo, user_ext_data, 112);
SIZE(KytSdkPunishInfo, 128);
AT(KytSdkPunishInfo, punish_mode, 100);
AT(KytSdkPunishInfo, punish_time, 104);
AT(KytSdkPunishInfo, punish_reason_len, 108);
AT(KytSdkPunishInfo, punish_reason, 110);
AT(KytSdkPunishInfo, punish_info_len, 118);
AT(KytSdkPunishInfo, punish_info, 120);

SIZE(KytSdkAddUserInfoV0, 32);
AT(KytSdkAddUserInfoV0, client_ip, 20);
AT(KytSdkAddUserInfoV0, role_name, 24);
SIZE(KytSdkDelUserInfoV0, 16);
SIZE(KytSdkRecvDataInfoV0, 28);
AT(KytSdkRecvDataInfoV0, anti_data, 16);
AT(KytSdkRecvDataInfoV0, anti_data_len, 24);
SIZE(KytSdkSendDataInfoV0, 26);
AT(KytSdkSendDataInfoV0, anti_data_len, 16);
AT(KytSdkSendDataInfoV0, anti_data, 18);

SIZE(KytSdkAddUserInfoEx, 33);
AT(KytSdkAddUserInfoEx, plat_id, 16);
AT(KytSdkAddUserInfoEx, world_id, 17);
AT(KytSdkAddUserInfoEx, client_ip, 21);
AT(KytSdkAddUserInfoEx, role_name, 25);
SIZE(KytSdkDelUserInfoEx, 17);
SIZE(KytSdkRecvDataInfoEx, 29);
AT(KytSdkRecvDataInfoEx, anti_data, 17);
AT(KytSdkRecvDataInfoEx, anti_data_len, 25);
SIZE(KytSdkSendDataInfoEx, 27);
AT(KytSdkSendDataInfoEx, anti_data_len, 17);
AT(KytSdkSendDataInfoEx, anti_data, 19);
SIZE(KytSdkSendDataInfoEx2, 35);
AT(KytSdkSendDataInfoEx2, anti_data, 19);
AT(KytSdkSendDataInfoEx2, reserved, 27);

SIZE(KytSdkAddUserInfoV3, 45);
AT(KytSdkAddUserInfoV3, world_id, 17);
AT(KytSdkAddUserInfoV3, role_id, 21);
AT(KytSdkAddUserInfoV3, client_ip, 33);
AT(KytSdkAddUserInfoV3, role_name, 37);
SIZE(KytSdkAddUserInfoV4, 53);
AT(KytSdkAddUserInfoV4, client_ip, 33);
AT(KytSdkAddUserInfoV4, role_name, 45);
SIZE(KytSdkDelUserInfoV3, 29);
AT(KytSdkDelUserInfoV3, role_id, 21);
SIZE(KytSdkRecvDataInfoV3, 49);
AT(KytSdkRecvDataInfoV3, anti_data, 29);
AT(KytSdkRecvDataInfoV3, anti_data_len, 37);
SIZE(KytSdkDecryptPkgInfoV3, 61);
AT(KytSdkDecryptPkgInfoV3, anti_data, 29);
AT(KytSdkDecryptPkgInfoV3, anti_data_len, 37);
SIZE(KytSdkSendDataInfoV3, 47);
AT(KytSdkSendDataInfoV3, anti_data_len, 29);
AT(KytSdkSendDataInfoV3, anti_data, 31);
AT(KytSdkSendDataInfoV3, reserved, 39);

SIZE(KytSdkAddUserInfoV6, 116);
AT(KytSdkAddUserInfoV6, client_ip, 104);
AT(KytSdkAddUserInfoV6, role_name, 108);
SIZE(KytSdkDecryptPkgInfoV6, 112);
AT(KytSdkDecryptPkgInfoV6, anti_data, 100);
AT(KytSdkDecryptPkgInfoV6, anti_data_len, 108);
SIZE(KytSdkSendDataInfoV6, 110);
AT(KytSdkSendDataInfoV6, anti_data_len, 100);
AT(KytSdkSendDataInfoV6, anti_data, 102);

// Tables of functions.
SIZE(KytSdkAntiInterfV0, 48);
SIZE(KytSdkAntiInterfV3Ex, 56);
SIZE(KytSdkAntiInterfV6, 56);
AT(KytSdkAntiInterfV6, tick_user, 48);
