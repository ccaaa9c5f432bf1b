// KytSdkDbHelper: the connection to a database that the configuration names.
//
//   KytSdkDbHelper database(entry.db_config_);
//   if (database.init() == 0 && database.get("select name from ...", {&name}) == 1) ...
//
// Each wait for the database takes three seconds at most. The look-up of its host has no such
// limit, but can be interrupted (interruption.h). An object belongs to one thread.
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

  // The new settings count from the next connection on.
  void set_config(const MysqlConfig& settings) { settings_ = settings; }

  // Both look up the host, if that is due, and connect. init() logs more about it. They return 0,
  // comm::kHostUnknown or -1.
  int32_t init();
  int32_t connect();
  void disconnect();

  // Reads the first row of the result into `fields`. Returns the number of rows, or -1 if the query
  // fails. 2 means two or more: further rows aren't read, since there may be too many.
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
