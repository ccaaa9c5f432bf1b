#include "derivuz/kyt_sdk/framework/update/database/db_helper.h"

#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {

int32_t KytSdkDbHelper::init() {
  SDK_LOG(kLogDebug, "init mysql connect, hostname: %s, account: %s, port: %u", settings_.hostname_,
          settings_.account_, settings_.port_);
  if (const int32_t result = look_up_host(); result != 0) return result;
  if (const int32_t result = connect_to_address(); result != 0) {
    SDK_LOG(kLogError, "init NolDB fail, host_name: %s, account: %s, port: %u, ret: %d , msg: %s",
            settings_.hostname_, settings_.account_, settings_.port_, result, get_error_msg());
    return result;
  }
  kyt_sdk_log_msg(kLogDebug, "init KytSdkDbHelper success host_name=%s, if_change=%d, msg=%s.",
                  address_.c_str(), address_changed_, get_error_msg());
  return 0;
}

int32_t KytSdkDbHelper::connect() {
  if (handler_.is_connected()) return 0;
  const int32_t result = look_up_host();
  return result != 0 ? result : connect_to_address();
}

int32_t KytSdkDbHelper::look_up_host() {
  host_.set_host(settings_.host_name_resolve_tm_, settings_.hostname_);
  const int32_t result = host_.get_ip_text(&address_, &address_changed_);
  if (result != 0) {
    SDK_LOG(kLogError, "get resolve ip fail, host_name: %s, ret: %d", settings_.hostname_, result);
  }
  return result;
}

int32_t KytSdkDbHelper::connect_to_address() {
  constexpr uint32_t kTimeoutSeconds = 3;
  constexpr size_t kLongestRow = 64 << 20;  // in bytes; vocabularies are much smaller
  handler_.set_longest_row(kLongestRow);
  // With "utf8" a character of four bytes would arrive as '?', and the MD5 would never match.
  return handler_.set_server(address_.c_str(), settings_.account_, settings_.password_,
                             settings_.port_, /*connect_now=*/true, kTimeoutSeconds, "utf8mb4");
}

void KytSdkDbHelper::disconnect() {
  if (!handler_.is_connected()) return;
  SDK_LOG(kLogDebug, "destory mysql connect, hostname: %s, account: %s, port: %u",
          settings_.hostname_, settings_.account_, settings_.port_);
  handler_.disconnect();
}

int32_t KytSdkDbHelper::get(const std::string& sql, std::initializer_list<std::string*> fields) {
  QOL_Db_Result rows;
  const int result = handler_.execute_query_use(sql.c_str(), &rows);
  const bool has_row = rows.fetch_row_next();
  if (has_row)
    for (std::string* const field : fields) rows >> *field;
  if (has_row && rows.fetch_row_next()) {
    handler_.disconnect();  // otherwise the next statement would first read all further rows
    return 2;
  }
  if (result == 0 && handler_.error_code() == 0) return has_row;
  SDK_LOG(kLogError, "fail to process sql: %s, ret: %d, err_msg: %s", sql.c_str(), result,
          get_error_msg());
  return -1;
}

}  // namespace kyt_sdk_impl
