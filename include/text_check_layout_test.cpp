// As layout_test.cpp, for the records of the text check.
#include <kyt_sdk/module_text_check.h>
#include <kyt_sdk/text_check.h>
#include <kyt_sdk/text_check_topics.h>
#include <kyt_sdk/text_check_versions.h>

#include "pinned.h"

SIZE(KytSdkUicNameUserInputInfo, 25);
AT(KytSdkUicNameUserInputInfo, msg, 4);
AT(KytSdkUicNameUserInputInfo, door_level, 12);
AT(KytSdkUicNameUserInputInfo, if_replace, 16);
AT(KytSdkUicNameUserInputInfo, msg_result_flag, 17);
AT(KytSdkUicNameUserInputInfo, dirty_level, 21);

SIZE(KytSdkUicTextUserInputInfo, 154);
AT(KytSdkUicTextUserInputInfo, scene_id, 100);
AT(KytSdkUicTextUserInputInfo, role_level, 104);
AT(KytSdkUicTextUserInputInfo, role_name, 108);
AT(KytSdkUicTextUserInputInfo, head_pic_url, 116);
AT(KytSdkUicTextUserInputInfo, text, 124);
AT(KytSdkUicTextUserInputInfo, language, 132);
AT(KytSdkUicTextUserInputInfo, extra_data, 136);
AT(KytSdkUicTextUserInputInfo, callback_data, 144);
AT(KytSdkUicTextUserInputInfo, callback_data_len, 152);

SIZE(KytSdkUicTextJudgeResultInfo, 148);
AT(KytSdkUicTextJudgeResultInfo, err_msg, 4);
AT(KytSdkUicTextJudgeResultInfo, account, 12);
AT(KytSdkUicTextJudgeResultInfo, check_result, 112);
AT(KytSdkUicTextJudgeResultInfo, lable, 116);
AT(KytSdkUicTextJudgeResultInfo, check_desc, 120);
AT(KytSdkUicTextJudgeResultInfo, filtered_text, 128);
AT(KytSdkUicTextJudgeResultInfo, callback_data, 136);
AT(KytSdkUicTextJudgeResultInfo, callback_data_len, 144);

SIZE(KytSdkUicMultiTextItem, 40);
AT(KytSdkUicMultiTextItem, text, 4);
AT(KytSdkUicMultiTextItem, title, 12);
AT(KytSdkUicMultiTextItem, introduction, 20);
AT(KytSdkUicMultiTextItem, language, 28);
AT(KytSdkUicMultiTextItem, extra_data, 32);

SIZE(KytSdkUicMultiTextUserInputInfo, 536);
AT(KytSdkUicMultiTextUserInputInfo, role_level, 100);
AT(KytSdkUicMultiTextUserInputInfo, role_name, 104);
AT(KytSdkUicMultiTextUserInputInfo, head_pic_url, 112);
AT(KytSdkUicMultiTextUserInputInfo, multi_text_cnt, 120);
AT(KytSdkUicMultiTextUserInputInfo, multi_text_array, 124);
AT(KytSdkUicMultiTextUserInputInfo, callback_data, 524);
AT(KytSdkUicMultiTextUserInputInfo, callback_data_len, 532);

SIZE(KytSdkUicMultiTextResultItem, 28);
AT(KytSdkUicMultiTextResultItem, check_ret, 4);
AT(KytSdkUicMultiTextResultItem, evil_type, 8);
AT(KytSdkUicMultiTextResultItem, evil_desc, 12);
AT(KytSdkUicMultiTextResultItem, result_text, 20);

SIZE(KytSdkUicMultiTextJudgeResultInfo, 408);
AT(KytSdkUicMultiTextJudgeResultInfo, result_msg, 4);
AT(KytSdkUicMultiTextJudgeResultInfo, account, 12);
AT(KytSdkUicMultiTextJudgeResultInfo, multi_text_cnt, 112);
AT(KytSdkUicMultiTextJudgeResultInfo, multi_text_array, 116);
AT(KytSdkUicMultiTextJudgeResultInfo, callback_data, 396);
AT(KytSdkUicMultiTextJudgeResultInfo, callback_data_len, 404);

// Versions by openid.
SIZE(KytSdkFormbgameUicInputInfo, 95);
AT(KytSdkFormbgameUicInputInfo, plat_id, 16);
AT(KytSdkFormbgameUicInputInfo, world_id, 17);
AT(KytSdkFormbgameUicInputInfo, msg_category, 21);
AT(KytSdkFormbgameUicInputInfo, channel_id, 25);
AT(KytSdkFormbgameUicInputInfo, client_ip, 29);
AT(KytSdkFormbgameUicInputInfo, role_id, 33);
AT(KytSdkFormbgameUicInputInfo, role_level, 41);
AT(KytSdkFormbgameUicInputInfo, role_name_len, 45);
AT(KytSdkFormbgameUicInputInfo, role_name, 47);
AT(KytSdkFormbgameUicInputInfo, msg_len, 55);
AT(KytSdkFormbgameUicInputInfo, msg, 59);
AT(KytSdkFormbgameUicInputInfo, door_level, 67);
AT(KytSdkFormbgameUicInputInfo, callback_data_len, 71);
AT(KytSdkFormbgameUicInputInfo, callback_data, 73);
AT(KytSdkFormbgameUicInputInfo, game_data_len, 81);
AT(KytSdkFormbgameUicInputInfo, game_data, 83);
AT(KytSdkFormbgameUicInputInfo, language, 91);

SIZE(KytSdkFormbgameUicJudgeResultInfo, 71);
AT(KytSdkFormbgameUicJudgeResultInfo, plat_id, 16);
AT(KytSdkFormbgameUicJudgeResultInfo, world_id, 17);
AT(KytSdkFormbgameUicJudgeResultInfo, role_id, 21);
AT(KytSdkFormbgameUicJudgeResultInfo, msg_result_flag, 29);
AT(KytSdkFormbgameUicJudgeResultInfo, dirty_level, 33);
AT(KytSdkFormbgameUicJudgeResultInfo, msg_len, 37);
AT(KytSdkFormbgameUicJudgeResultInfo, msg, 41);
AT(KytSdkFormbgameUicJudgeResultInfo, callback_data_len, 49);
AT(KytSdkFormbgameUicJudgeResultInfo, callback_data, 51);
AT(KytSdkFormbgameUicJudgeResultInfo, label, 59);
AT(KytSdkFormbgameUicJudgeResultInfo, check_desc, 63);

SIZE(KytSdkFormbgameUicCategoryResultInfo, 53);
AT(KytSdkFormbgameUicCategoryResultInfo, plat_id, 16);
AT(KytSdkFormbgameUicCategoryResultInfo, world_id, 17);
AT(KytSdkFormbgameUicCategoryResultInfo, role_id, 21);
AT(KytSdkFormbgameUicCategoryResultInfo, msg_judge_category, 29);
AT(KytSdkFormbgameUicCategoryResultInfo, evidence_len, 33);
AT(KytSdkFormbgameUicCategoryResultInfo, evidence, 35);
AT(KytSdkFormbgameUicCategoryResultInfo, callback_data_len, 43);
AT(KytSdkFormbgameUicCategoryResultInfo, callback_data, 45);

// Versions by account.
SIZE(KytSdkUicChatUserInputInfo, 174);
AT(KytSdkUicChatUserInputInfo, msg_category, 100);
AT(KytSdkUicChatUserInputInfo, channel_id, 104);
AT(KytSdkUicChatUserInputInfo, client_ip, 108);
AT(KytSdkUicChatUserInputInfo, role_id, 112);
AT(KytSdkUicChatUserInputInfo, role_level, 120);
AT(KytSdkUicChatUserInputInfo, role_name_len, 124);
AT(KytSdkUicChatUserInputInfo, role_name, 126);
AT(KytSdkUicChatUserInputInfo, msg_len, 134);
AT(KytSdkUicChatUserInputInfo, msg, 138);
AT(KytSdkUicChatUserInputInfo, door_level, 146);
AT(KytSdkUicChatUserInputInfo, callback_data_len, 150);
AT(KytSdkUicChatUserInputInfo, callback_data, 152);
AT(KytSdkUicChatUserInputInfo, game_data_len, 160);
AT(KytSdkUicChatUserInputInfo, game_data, 162);
AT(KytSdkUicChatUserInputInfo, language, 170);

SIZE(KytSdkUicResultInfo, 130);
AT(KytSdkUicResultInfo, msg_result_flag, 100);
AT(KytSdkUicResultInfo, dirty_level, 104);
AT(KytSdkUicResultInfo, msg_len, 108);
AT(KytSdkUicResultInfo, msg, 112);
AT(KytSdkUicResultInfo, callback_data_len, 120);
AT(KytSdkUicResultInfo, callback_data, 122);

SIZE(KytSdkUicChatJudgeCategoryInfo, 124);
AT(KytSdkUicChatJudgeCategoryInfo, msg_judge_category, 100);
AT(KytSdkUicChatJudgeCategoryInfo, evidence_len, 104);
AT(KytSdkUicChatJudgeCategoryInfo, evidence, 106);
AT(KytSdkUicChatJudgeCategoryInfo, callback_data_len, 114);
AT(KytSdkUicChatJudgeCategoryInfo, callback_data, 116);

// Version 4.
AT(KytSdkUicAccountV4, account_type, 0);
AT(KytSdkUicAccountV4, account, 4);
AT(KytSdkUicAccountV4, plat_id, 68);
AT(KytSdkUicAccountV4, area_id, 72);
AT(KytSdkUicAccountV4, world_id, 76);
AT(KytSdkUicAccountV4, role_name, 384);
AT(KytSdkUicAccountV4, role_level, 1408);
AT(KytSdkUicAccountV4, client_ip, 5782);

AT(KytSdkUicTextInputInfoV4, scene_id, 296);
AT(KytSdkUicTextInputInfoV4, check_type, 300);
AT(KytSdkUicTextInputInfoV4, account, 372);
AT(KytSdkUicTextInputInfoV4, text, 388);
AT(KytSdkUicTextInputInfoV4, language, 1416);
AT(KytSdkUicTextInputInfoV4, door_level, 1421);
AT(KytSdkUicTextInputInfoV4, callback_data, 1937);
AT(KytSdkUicTextInputInfoV4, extra_data, 2449);

SIZE(KytSdkUicTextResultSlotV4, 1548);
AT(KytSdkUicTextResultSlotV4, value, 4);
AT(KytSdkUicTextResultSlotV4, level, 8);
AT(KytSdkUicTextResultSlotV4, check_desc, 12);
AT(KytSdkUicTextResultSlotV4, filtered_text, 524);
SIZE(KytSdkUicTextJudgeResultInfoV4, 19932);
AT(KytSdkUicTextJudgeResultInfoV4, account, 4);
AT(KytSdkUicTextJudgeResultInfoV4, err_code, 68);
AT(KytSdkUicTextJudgeResultInfoV4, err_msg, 72);
AT(KytSdkUicTextJudgeResultInfoV4, request_id, 200);
AT(KytSdkUicTextJudgeResultInfoV4, result_cnt, 328);
AT(KytSdkUicTextJudgeResultInfoV4, results, 332);
AT(KytSdkUicTextJudgeResultInfoV4, callback_data, 18908);

// Version 5 ex.
AT(KytSdkUicAccountV5, account_type, 0);
AT(KytSdkUicAccountV5, account, 4);
AT(KytSdkUicAccountV5, plat_id, 69);
AT(KytSdkUicAccountV5, area_id, 73);
AT(KytSdkUicAccountV5, world_id, 77);
AT(KytSdkUicAccountV5, role_name, 385);
AT(KytSdkUicAccountV5, role_level, 1409);
AT(KytSdkUicAccountV5, client_ip, 5783);

AT(KytSdkUicTextInputInfoV5Ex, scene_id, 0);
AT(KytSdkUicTextInputInfoV5Ex, account, 108);
AT(KytSdkUicTextInputInfoV5Ex, text, 8203);
AT(KytSdkUicTextInputInfoV5Ex, language, 10251);
AT(KytSdkUicTextInputInfoV5Ex, door_level, 10255);
AT(KytSdkUicTextInputInfoV5Ex, callback_data, 10771);
AT(KytSdkUicTextInputInfoV5Ex, callback_data_len, 11795);
AT(KytSdkUicTextInputInfoV5Ex, extra_data, 11799);

SIZE(KytSdkUicTextResultV5Ex, 2572);
AT(KytSdkUicTextResultV5Ex, value, 4);
AT(KytSdkUicTextResultV5Ex, level, 8);
AT(KytSdkUicTextResultV5Ex, check_desc, 12);
AT(KytSdkUicTextResultV5Ex, filtered_text, 524);
SIZE(KytSdkUicTopicResultV5Ex, 2604);
AT(KytSdkUicTopicResultV5Ex, result, 32);
SIZE(KytSdkUicTextJudgeResultInfoV5Ex, 35181);
AT(KytSdkUicTextJudgeResultInfoV5Ex, account, 4);
AT(KytSdkUicTextJudgeResultInfoV5Ex, err_code, 69);
AT(KytSdkUicTextJudgeResultInfoV5Ex, err_msg, 73);
AT(KytSdkUicTextJudgeResultInfoV5Ex, request_id, 201);
AT(KytSdkUicTextJudgeResultInfoV5Ex, default_result, 329);
AT(KytSdkUicTextJudgeResultInfoV5Ex, topic_cnt, 2901);
AT(KytSdkUicTextJudgeResultInfoV5Ex, topics, 2905);
AT(KytSdkUicTextJudgeResultInfoV5Ex, callback_data, 34153);
AT(KytSdkUicTextJudgeResultInfoV5Ex, callback_data_len, 35177);

SIZE(KytSdkUicTextResultRefV5Ex, 28);
AT(KytSdkUicTextResultRefV5Ex, value, 4);
AT(KytSdkUicTextResultRefV5Ex, level, 8);
AT(KytSdkUicTextResultRefV5Ex, check_desc, 12);
AT(KytSdkUicTextResultRefV5Ex, filtered_text, 20);
SIZE(KytSdkUicTopicResultRefV5Ex, 36);
AT(KytSdkUicTopicResultRefV5Ex, result, 8);
SIZE(KytSdkUicTextJudgeResultRefV5Ex, 508);
AT(KytSdkUicTextJudgeResultRefV5Ex, account, 4);
AT(KytSdkUicTextJudgeResultRefV5Ex, err_code, 12);
AT(KytSdkUicTextJudgeResultRefV5Ex, err_msg, 16);
AT(KytSdkUicTextJudgeResultRefV5Ex, request_id, 24);
AT(KytSdkUicTextJudgeResultRefV5Ex, default_result, 32);
AT(KytSdkUicTextJudgeResultRefV5Ex, topic_cnt, 60);
AT(KytSdkUicTextJudgeResultRefV5Ex, topics, 64);
AT(KytSdkUicTextJudgeResultRefV5Ex, callback_data, 496);
AT(KytSdkUicTextJudgeResultRefV5Ex, callback_data_len, 504);

// What modules are handed.
SIZE(UicClientMsg, 16);
AT(UicClientMsg, record, 8);

SIZE(KytSdkUicInputInfo, 10344);
AT(KytSdkUicInputInfo, account_type_, 66);
AT(KytSdkUicInputInfo, plat_id_, 68);
AT(KytSdkUicInputInfo, game_id_, 72);
AT(KytSdkUicInputInfo, channel_id_, 76);
AT(KytSdkUicInputInfo, world_id_, 208);
AT(KytSdkUicInputInfo, client_ip_type_, 276);
AT(KytSdkUicInputInfo, client_ip_, 280);
AT(KytSdkUicInputInfo, role_level_, 408);
AT(KytSdkUicInputInfo, role_id_, 416);
AT(KytSdkUicInputInfo, role_name_len_, 424);
AT(KytSdkUicInputInfo, role_name_, 428);
AT(KytSdkUicInputInfo, req_id_, 1452);
AT(KytSdkUicInputInfo, area_id_, 1580);
AT(KytSdkUicInputInfo, msg_key_len_, 1584);
AT(KytSdkUicInputInfo, msg_key_, 1588);
AT(KytSdkUicInputInfo, msg_len_, 2100);
AT(KytSdkUicInputInfo, msg_, 2104);
AT(KytSdkUicInputInfo, door_level_, 4152);
AT(KytSdkUicInputInfo, msg_scene_, 4156);
AT(KytSdkUicInputInfo, code_, 4160);
AT(KytSdkUicInputInfo, language_, 4164);
AT(KytSdkUicInputInfo, head_pic_url_, 4168);
AT(KytSdkUicInputInfo, callback_data_len_, 5192);
AT(KytSdkUicInputInfo, callback_data_, 5196);
AT(KytSdkUicInputInfo, reserve_buf_len_, 6220);
AT(KytSdkUicInputInfo, reserve_buf_, 6224);
AT(KytSdkUicInputInfo, multi_text_cnt_, 10320);
AT(KytSdkUicInputInfo, multi_text_array_, 10328);
AT(KytSdkUicInputInfo, result_handler_, 10336);

SIZE(KytSdkUicNameCheckInfo, 176);
AT(KytSdkUicNameCheckInfo, text_type_, 100);
AT(KytSdkUicNameCheckInfo, msg_result_flag_, 104);
AT(KytSdkUicNameCheckInfo, if_replace_, 108);
AT(KytSdkUicNameCheckInfo, msg_len_, 112);
AT(KytSdkUicNameCheckInfo, msg_, 120);
AT(KytSdkUicNameCheckInfo, door_level_, 160);
AT(KytSdkUicNameCheckInfo, dirty_level_, 164);
AT(KytSdkUicNameCheckInfo, language_, 168);

SIZE(UicPluginReadyInfo, 260);
AT(UicPluginReadyInfo, reason, 4);

SIZE(UicIpIsolateEntryResult, 2444);
AT(UicIpIsolateEntryResult, result_flag, 128);
AT(UicIpIsolateEntryResult, value, 132);
AT(UicIpIsolateEntryResult, level, 136);
AT(UicIpIsolateEntryResult, check_desc, 140);
AT(UicIpIsolateEntryResult, text, 396);

SIZE(UicIpIsolateResult, 31952);
AT(UicIpIsolateResult, account, 8);
AT(UicIpIsolateResult, error_code, 16);
AT(UicIpIsolateResult, error_msg, 20);
AT(UicIpIsolateResult, request_id, 152);
AT(UicIpIsolateResult, default_result, 160);
AT(UicIpIsolateResult, topic_count, 2604);
AT(UicIpIsolateResult, topics, 2608);
AT(UicIpIsolateResult, callback_data, 31936);
AT(UicIpIsolateResult, callback_data_len, 31944);

SIZE(KytSdkUicCallbackInfo, 480);
AT(KytSdkUicCallbackInfo, result_msg, 4);
AT(KytSdkUicCallbackInfo, result_info, 136);
AT(KytSdkUicCallbackInfo, callback_type, 144);
AT(KytSdkUicCallbackInfo, msg_judge_category, 148);
AT(KytSdkUicCallbackInfo, evil_len, 152);
AT(KytSdkUicCallbackInfo, evil, 160);
AT(KytSdkUicCallbackInfo, label, 168);
AT(KytSdkUicCallbackInfo, check_desc, 176);
AT(KytSdkUicCallbackInfo, item_count, 184);
AT(KytSdkUicCallbackInfo, items, 188);
AT(KytSdkUicCallbackInfo, isolate_result, 472);

SIZE(UicInitRecord, 8);
