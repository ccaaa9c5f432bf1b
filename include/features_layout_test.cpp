// The records of the smaller features: no member may ever move.
#include <kyt_sdk/data_query.h>
#include <kyt_sdk/direct_transfer.h>
#include <kyt_sdk/event_log.h>
#include <kyt_sdk/game_session.h>
#include <kyt_sdk/picture_check.h>
#include <kyt_sdk/safe_mode.h>
#include <kyt_sdk/self_check.h>
#include <kyt_sdk/sensitive_operations.h>
#include <kyt_sdk/ticket.h>
#include <kyt_sdk/user_profile.h>

#include "pinned.h"

// The first argument is the record, and the numbers are bytes. A first member needs no AT, since
// it can only lie at 0. The pointers here take 8 bytes (108 + 8 = 116, 116 + 8 = 124), so the
// numbers hold for 64-bit builds. log_name at 100 is no multiple of 8: without packing, it would
// move to 104.
SIZE(WlaxEventInfo, 124);
AT(WlaxEventInfo, log_name, 100);
AT(WlaxEventInfo, log_buf, 108);
AT(WlaxEventInfo, user_ext_data, 116);
// client_ip takes 164 - 100 = 64 bytes inside the record, and session 1192 - 168 = 1024. Changing
// either length would shift all that follows.
SIZE(GameSessionInfo, 2220);
AT(GameSessionInfo, client_ip, 100);
AT(GameSessionInfo, session_len, 164);
AT(GameSessionInfo, session, 168);
AT(GameSessionInfo, trigger_type, 1192);
AT(GameSessionInfo, reserved, 1196);
// Here 4 bytes precede the account, which ends at 4 + 100 = 104.
SIZE(DirectTransMsg, 116);
AT(DirectTransMsg, account, 4);
AT(DirectTransMsg, anti_data_len_, 104);
AT(DirectTransMsg, anti_data_, 108);

// Unlike in GameSessionInfo, client_ip has just 4 bytes here, 104 to 108.
SIZE(DataQueryRequest, 124);
AT(DataQueryRequest, cli_ver, 100);
AT(DataQueryRequest, client_ip, 104);
AT(DataQueryRequest, role_name, 108);
AT(DataQueryRequest, query_type, 116);
AT(DataQueryRequest, game_event, 120);
SIZE(KytSdkQueryUserDataResult, 124);
AT(KytSdkQueryUserDataResult, query_type, 100);
AT(KytSdkQueryUserDataResult, query_result, 104);
AT(KytSdkQueryUserDataResult, query_value, 108);
AT(KytSdkQueryUserDataResult, query_info_len, 112);
AT(KytSdkQueryUserDataResult, query_info, 116);
SIZE(UidcGetUserProfileReq, 120);
AT(UidcGetUserProfileReq, callback_data_len, 100);
AT(UidcGetUserProfileReq, callback_data, 102);
// The two lengths differ in width: data_len has 4 bytes (100 to 104), callback_data_len only 2
// (112 to 114). Widening the second would move callback_data and break programs built with the
// older header.
SIZE(UidcUserProfileResult, 122);
AT(UidcUserProfileResult, data_len, 100);
AT(UidcUserProfileResult, data, 104);
AT(UidcUserProfileResult, callback_data_len, 112);
AT(UidcUserProfileResult, callback_data, 114);
// An odd size like 5 works only while the record is packed: padding to a multiple of 4 would make
// it 8.
SIZE(KytSdkUidcCategoryResult, 5);
AT(KytSdkUidcCategoryResult, category, 4);
SIZE(KytSdkUidcInterf, 16);
AT(KytSdkUidcInterf, check_category, 8);

// The 2-byte lengths at 108, 138 and 148 leave the members behind them off their natural
// alignment, as with role_name at 110.
SIZE(KytSdkPictureCheckInfo, 158);
AT(KytSdkPictureCheckInfo, scene_id, 100);
AT(KytSdkPictureCheckInfo, role_level, 104);
AT(KytSdkPictureCheckInfo, role_name_len, 108);
AT(KytSdkPictureCheckInfo, role_name, 110);
AT(KytSdkPictureCheckInfo, head_pic_url, 118);
AT(KytSdkPictureCheckInfo, pic_url, 126);
AT(KytSdkPictureCheckInfo, pic_type, 134);
AT(KytSdkPictureCheckInfo, extra_data_len, 138);
AT(KytSdkPictureCheckInfo, extra_data, 140);
AT(KytSdkPictureCheckInfo, callback_data_len, 148);
AT(KytSdkPictureCheckInfo, callback_data, 150);
SIZE(KytSdkPictureCheckResult, 134);
AT(KytSdkPictureCheckResult, error_code, 100);
AT(KytSdkPictureCheckResult, error_msg, 104);
AT(KytSdkPictureCheckResult, label, 112);
AT(KytSdkPictureCheckResult, check_desc, 116);
AT(KytSdkPictureCheckResult, callback_data_len, 124);
AT(KytSdkPictureCheckResult, callback_data, 126);
// The text lies in the record itself, 260 - 4 = 256 bytes, so its capacity is part of the layout.
SIZE(KytSdkSelfCheckResult, 260);
AT(KytSdkSelfCheckResult, text, 4);

SIZE(YufSdkTicket, 1028);
AT(YufSdkTicket, ticket, 4);

SIZE(SafemodeInitData, 24);
AT(SafemodeInitData, set_verify_url_, 8);
AT(SafemodeInitData, set_verify_result_, 16);
SIZE(YufSdkSafemodeUpdate, 140);
AT(YufSdkSafemodeUpdate, stat_level, 100);
AT(YufSdkSafemodeUpdate, event_type, 104);
AT(YufSdkSafemodeUpdate, safe_code, 108);
SIZE(YufSdkVerifyUrlRequest, 120);
AT(YufSdkVerifyUrlRequest, trace_id, 100);
AT(YufSdkVerifyUrlRequest, scene, 108);
SIZE(YufSdkVerifyUrl, 132);
AT(YufSdkVerifyUrl, trace_id, 100);
AT(YufSdkVerifyUrl, result, 108);
AT(YufSdkVerifyUrl, scene, 112);
AT(YufSdkVerifyUrl, url, 116);
SIZE(YufSdkVerifyResult, 124);
AT(YufSdkVerifyResult, trace_id, 100);
AT(YufSdkVerifyResult, scene, 108);
AT(YufSdkVerifyResult, result, 112);
SIZE(KytSdkSafemodeInitInfo, 24);
AT(KytSdkSafemodeInitInfo, set_verify_url_, 8);
AT(KytSdkSafemodeInitInfo, set_verify_result_, 16);
// From here on, the KytSdk records match the YufSdk ones above, with 4 bytes in front instead of
// 100. Each offset and size is therefore 96 lower: safe_code 108 - 96 = 12, size 140 - 96 = 44. A
// change to one family has to keep this in mind for the other.
SIZE(KytSdkSafemodeUpdate, 44);
AT(KytSdkSafemodeUpdate, stat_level, 4);
AT(KytSdkSafemodeUpdate, event_type, 8);
AT(KytSdkSafemodeUpdate, safe_code, 12);
SIZE(KytSdkVerifyUrlRequest, 24);
AT(KytSdkVerifyUrlRequest, trace_id, 4);
AT(KytSdkVerifyUrlRequest, scene, 12);
SIZE(KytSdkVerifyUrl, 36);
AT(KytSdkVerifyUrl, trace_id, 4);
AT(KytSdkVerifyUrl, result, 12);
AT(KytSdkVerifyUrl, scene, 16);
AT(KytSdkVerifyUrl, url, 20);
SIZE(KytSdkVerifyResult, 28);
AT(KytSdkVerifyResult, trace_id, 4);
AT(KytSdkVerifyResult, scene, 12);
AT(KytSdkVerifyResult, result, 16);

SIZE(YufSdkSensitiveInitInfo, 24);
AT(YufSdkSensitiveInitInfo, set_verify_result_, 8);
AT(YufSdkSensitiveInitInfo, set_manage_url_, 16);
SIZE(YufSdkSensitiveInterf, 16);
AT(YufSdkSensitiveInterf, get_manage_url, 8);
SIZE(KytSdkSensitiveInterf, 16);
AT(KytSdkSensitiveInterf, get_manage_url, 8);
// verify_title takes 173 - 108 = 65 bytes, which puts action_scene, and 256 bytes later
// action_type, at odd offsets.
SIZE(YufSdkLimitQuery, 433);
AT(YufSdkLimitQuery, seq, 100);
AT(YufSdkLimitQuery, op_id, 104);
AT(YufSdkLimitQuery, verify_title, 108);
AT(YufSdkLimitQuery, action_scene, 173);
AT(YufSdkLimitQuery, action_type, 429);
SIZE(YufSdkManageUrlRequest, 108);
AT(YufSdkManageUrlRequest, seq, 100);
AT(YufSdkManageUrlRequest, type, 104);
// From tip to the end there are 4220 - 3188 = 1032 bytes, against 1024 for title. No AT covers
// that tail, so only SIZE notices when its length changes.
SIZE(YufSdkLimitInfo, 4220);
AT(YufSdkLimitInfo, seq, 100);
AT(YufSdkLimitInfo, result, 104);
AT(YufSdkLimitInfo, url, 108);
AT(YufSdkLimitInfo, title_len, 2156);
AT(YufSdkLimitInfo, title, 2160);
AT(YufSdkLimitInfo, tip_len, 3184);
AT(YufSdkLimitInfo, tip, 3188);
SIZE(YufSdkSensitiveVerifyResult, 2172);
AT(YufSdkSensitiveVerifyResult, seq, 100);
AT(YufSdkSensitiveVerifyResult, result, 104);
AT(YufSdkSensitiveVerifyResult, title_len, 108);
AT(YufSdkSensitiveVerifyResult, title, 112);
AT(YufSdkSensitiveVerifyResult, tip_len, 1136);
AT(YufSdkSensitiveVerifyResult, tip, 1140);
// url starts at 108, as in YufSdkLimitInfo, but here 2164 - 108 = 2056 bytes remain to the end of
// the record.
SIZE(YufSdkManageUrl, 2164);
AT(YufSdkManageUrl, seq, 100);
AT(YufSdkManageUrl, result, 104);
AT(YufSdkManageUrl, url, 108);
