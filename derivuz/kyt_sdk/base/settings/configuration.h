// The configuration in force.
//
//   if (KytSdkFramework::if_echo_anti_data()) ...
//
//   const auto settings = config();         // for several values that belong together
//   open(settings->log_config_.log_path_, settings->log_config_.log_level_);
//
// A reload replaces the whole configuration. Code that has called config() keeps the one that it
// got, so its values belong together. Until a file is loaded, all settings have their defaults.
// What each setting means stands in the declarations of the records, derivuz/kyt_sdk/config/*.ksb.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "derivuz/kyt_sdk/config/kyt_sdk_conf.ksb.h"

namespace kyt_sdk_impl {

std::shared_ptr<const Config> config();

// For reading a single value at once, without the cost of a shared pointer. The result is good only
// until this thread calls this function, config() or a getter below. It can be null when memory is
// short.
const Config* look_at_config();

// Puts another configuration in force: default_config() with changes, or read from a file.
void set_config(std::shared_ptr<const Config> next);
std::shared_ptr<Config> default_config();

namespace KytSdkFramework {

// Most settings have a getter. Some getters have no caller in this repository, and stay for code
// outside of it.
//
// SETTING(type, getter, member of Config)
#define SETTING(type, getter, member)                      \
  inline type getter() {                                   \
    const Config* const settings = look_at_config();       \
    return settings ? settings->member : config()->member; \
  }

// clang-format off
SETTING(uint32_t, get_max_proc_pkg_per_second, base_config_.max_proc_pkg_per_second_)
SETTING(FrameworkProcInterval, get_framework_proc_interval, base_config_.framework_proc_interval_)
SETTING(uint32_t, get_plugin_proc_interval, base_config_.plugin_proc_interval_)
SETTING(std::string, get_local_cfg_file_path, base_config_.local_cfg_file_path_)
SETTING(uint8_t, get_is_repair_account_type, base_config_.is_repair_account_type_)
SETTING(bool, if_need_repair_anti_game_id, base_config_.if_need_repair_anti_game_id_)
SETTING(uint64_t, get_proc_call_min_interval, base_config_.proc_call_min_interval_)
SETTING(uint16_t, get_max_mem_pool_capacity, base_config_.max_mem_pool_capacity_)
SETTING(uint32_t, get_socket_bus_recv_buf_size, base_config_.socket_bus_recv_buf_size_)
SETTING(uint32_t, get_socket_bus_send_buf_size, base_config_.socket_bus_send_buf_size_)
SETTING(uint32_t, get_anti_cheat_bus_recv_buf_size, base_config_.anti_cheat_bus_recv_buf_size_)
SETTING(uint32_t, get_report_version_interval, base_config_.report_version_interval_)
SETTING(bool, get_is_hopvex_drop_mmog_data, base_config_.is_hopvex_drop_mmog_data_)
SETTING(uint32_t, get_send_keepalive_pkg_interval, base_config_.send_keepalive_pkg_interval_)
SETTING(bool, if_data_proxy_keepalive, base_config_.if_data_proxy_keepalive)
SETTING(bool, if_busi_proxy_keepalive, base_config_.if_busi_proxy_keepalive)

SETTING(bool, if_echo_anti_data, access_test_config_.is_echo_anti_data_)
SETTING(bool, if_send_server_info_to_checker, access_test_config_.is_send_server_info_to_checker_)
SETTING(bool, if_send_all_server_tick_to_checker, access_test_config_.is_send_all_server_tick_to_checker_)

SETTING(uint8_t, get_client_data_type, channel_config_.client_data_type_)
SETTING(bool, if_notify_gamesvr_network_error, channel_config_.is_notify_gamesvr_network_error_)
SETTING(bool, if_detect_up_proto_type, channel_config_.is_detect_up_proto_type_)
SETTING(bool, if_diff_down_proto_type, channel_config_.is_diff_down_proto_type_)
SETTING(bool, if_dp_anti_data_merge, channel_config_.is_dp_anti_data_merge_)

SETTING(bool, need_output_bill, log_config_.bill_output_)
SETTING(SoConfig, get_so_config, so_config_)
SETTING(uint32_t, get_http_connect_timeout, curl_config_.connect_timeout_)
SETTING(uint32_t, get_http_request_timeout, curl_config_.request_timeout_)

SETTING(std::string, get_special_words_path, uic_config_.special_words_path_)
SETTING(uint32_t, get_uic_use_backend_check, uic_config_.use_backend_check_)
SETTING(bool, is_conv_error_punish, uic_config_.if_conv_error_punish_)
SETTING(bool, is_conv_back_error_punish, uic_config_.if_conv_back_error_punish_)
SETTING(bool, if_return_timeout_err_code, uic_config_.if_return_timeout_err_code_)
SETTING(uint32_t, get_uic_backend_check_timeout, uic_config_.backend_check_timeout_)
SETTING(uint32_t, get_uic_check_door_level, uic_config_.uic_check_door_level_)
SETTING(uint8_t, get_uic_user_input_code, uic_config_.user_input_code_)
SETTING(bool, if_open_pic_errcode, uic_config_.v5_config_.if_open_pic_errcode_)
SETTING(LocalEngineCfg, get_local_engine_cfg, uic_config_.local_engine_cfg_)
SETTING(uint8_t, get_uic_is_mixture_lan, uic_config_.is_mixture_lan_)
SETTING(bool, is_exclude_check_english, uic_config_.exclude_check_english_)
SETTING(bool, is_exclude_check_chinese, uic_config_.exclude_check_chinese_)
SETTING(bool, is_exclude_check_mixture, uic_config_.exclude_check_mixture_)
SETTING(bool, if_need_check_local_sense_word, uic_config_.if_need_check_local_sense_word_)
SETTING(bool, if_need_repair_uic_game_id, uic_config_.if_need_repair_uic_game_id_)
SETTING(uint8_t, get_uic_client_ip_type, uic_config_.client_ip_type_)
SETTING(uint8_t, get_uic_per_user_input_code, uic_config_.per_user_input_code_)
SETTING(uint8_t, get_uic_language, uic_config_.language_)
SETTING(bool, if_shield_when_reload, uic_config_.if_shield_when_reload_)
SETTING(bool, if_check_cfg_dir_permissions, uic_config_.check_cfg_dir_permissions_)
SETTING(uint64_t, get_check_engine_interval, uic_config_.check_engine_interval_)
SETTING(uint32_t, get_pic_check_req_timeout, uic_config_.pic_check_conf_.req_timeout_)
SETTING(uint32_t, get_pic_check_backend_service, uic_config_.pic_check_conf_.backend_service_)
SETTING(uint32_t, get_pic_check_max_cache_node_cnt, uic_config_.pic_check_conf_.max_cache_node_cnt_)
SETTING(bool, if_dump_user_input_info, uic_config_.if_dump_user_input_info_)
SETTING(uint32_t, get_dump_user_input_interval, uic_config_.dump_user_input_interval_)
SETTING(uint32_t, get_force_expire_user_input_num, uic_config_.force_expire_user_input_num_)
SETTING(bool, if_return_backend_error, uic_config_.if_return_backend_error_)
SETTING(bool, if_check_engine_empty_and_reload, uic_config_.if_check_engine_empty_and_reload_)
SETTING(bool, if_force_init_succ_when_network_error, uic_config_.if_force_init_succ_when_network_error_)

SETTING(uint32_t, get_uidc_req_timeout, uidc_config_.req_timeout_)
SETTING(uint32_t, get_uidc_backend_service, uidc_config_.backend_service_)
SETTING(uint32_t, get_uidc_get_user_profile_cmd, uidc_config_.get_user_profile_cmd_)
SETTING(bool, is_uidc_so_in_use, uidc_config_.uidc_so_in_use_)

SETTING(uint8_t, get_self_check_if_close, self_check_config_.if_close_)
SETTING(uint8_t, get_config_from_db_cnt, config_from_mysql_.cnt_)
SETTING(uint8_t, get_monitor_landing, monitor_config_.landing_)
SETTING(std::string, get_monitor_path, monitor_config_.monitor_path_)

SETTING(ConnectConfig, get_connect_config, connect_config_)
SETTING(uint32_t, get_init_network_detect_max_cnt, connect_config_.init_network_detect_max_cnt_)
SETTING(uint32_t, get_init_network_detect_connect_timeout_seconds, connect_config_.init_network_detect_connect_timeout_seconds_)
// clang-format on
#undef SETTING

std::string get_vocabulary_path(bool encrypted);

// Returns how many connections there should be to the data proxy (20039) or to the business proxy
// (20040).
int8_t get_connect_cnt(uint32_t proxy_type);

// Some configuration files are made of a database table. These functions describe the one with this
// index. From the index get_config_from_db_cnt() on, all values are 0 or empty.
inline constexpr uint32_t get_config_from_db_max_cnt() {
  return sizeof(ConfigFromDB::config_list_) / sizeof(ConfigItem);
}
std::string get_config_from_db_name(uint32_t index);
uint8_t get_config_from_db_type(uint32_t index);
MysqlConfig get_config_from_db_mysql_config(uint32_t index);
std::string get_config_from_db_db_name(uint32_t index);
std::string get_config_from_db_table_name(uint32_t index);

}  // namespace KytSdkFramework
}  // namespace kyt_sdk_impl
