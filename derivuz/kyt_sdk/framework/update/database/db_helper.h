// KytSdkDbHelper: the connection to a database that the configuration names.
//
//   KytSdkDbHelper database(entry.db_config_);
//   if (database.init() == 0 && database.get("select name from ...", {&name}) == 1) ...
//
// Each wait takes three seconds at most. An object belongs to one thread.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>

#include "commlib/comm/host_ip_cache.h"
#include "commlib/qollib/database/db_handler.h"
#include "derivuz/kyt_sdk/config/download.ksb.h"

namespace kyt_sdk_impl {

class KytSdkDbHelper {
 public:
  explicit KytSdkDbHelper(const MysqlConfig& settings) : settings_(settings) {}
  ~KytSdkDbHelper() { disconnect(); }

  // They count from the next connection on.
  void set_config(const MysqlConfig& settings) { settings_ = settings; }

  // Both look the host up, if that is due, and connect; init() tells the log more about it. 0,
  // comm::kHostUnknown or -1.
  int32_t init();
  int32_t connect();
  void disconnect();

  // Reads one row, field by field. The number of rows, or -1; 2 stands for any more, which are not
  // read: there may be no end to them.
  int32_t get(const std::string& sql, std::initializer_list<std::string*> fields);

  const char* get_error_msg() { return handler_.error_message(); }

 private:
  int32_t look_up_host();
  int32_t connect_to_address();

  MysqlConfig settings_;
  HostIpCache host_;
  std::string address_;
  bool address_changed_ = false;
  QOL_Db_Handler handler_;
};

}  // namespace kyt_sdk_impl
