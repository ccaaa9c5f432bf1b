#include "derivuz/kyt_sdk/framework/update/database/database_source.h"

#include <algorithm>
#include <iterator>
#include <span>

#include "commlib/qollib/os/thread/interruption.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/update/database/db_helper.h"
#include "derivuz/kyt_sdk/framework/update/database/vocabulary_row.h"

namespace kyt_sdk_impl {
namespace {

constexpr uint8_t kVocabulary = 1;  // the only type of file

// For scopes that only need a time limit. A release still interrupts the configuration thread
// through the scope around them.
const std::atomic<bool> never{false};

std::span<const ConfigItem> entries_of(const Config& settings) {
  const ConfigFromDB& files = settings.config_from_mysql_;
  return {files.config_list_, files.cnt_};
}

// How long one file may take. The operator knows how slow a distant server is, and sets the limit.
// There is always one, since a server that sends a few bytes now and then would hold up the thread
// for ever.
std::chrono::seconds longest_update() {
  return std::chrono::seconds(std::max(KytSdkFramework::get_http_request_timeout(), 10u));
}

int32_t init_helper(KytSdkDbHelper* database, const char* file) {
  const int32_t result = database->init();
  if (result != 0) SDK_LOG(kLogError, "db helper init error,file: %s, ret: %d", file, result);
  return result;
}

}  // namespace

DatabaseSource::DatabaseSource() = default;
DatabaseSource::~DatabaseSource() = default;

void DatabaseSource::check_and_build_config_from_db(KnownFiles* known) {
  const auto settings = config();
  const auto entries = entries_of(*settings);
  for (int index = 0; index < std::ssize(entries) && !QOL_OS::interrupted(); ++index)
    build_file(entries[index], index, known);
}

void DatabaseSource::build_file(const ConfigItem& entry, int index, KnownFiles* known) {
  const QOL_OS::InterruptibleScope bounded(never, longest_update());
  if (const int32_t result = init_and_connect_db(entry); result != 0) {
    SDK_LOG(kLogError, "init or connect db error, ret:%d", result);
    return count(KytSdkStatId::kDatabaseNotConnected);
  }
  SDK_LOG(kLogDebug, "connect db success, index: %d, file: %s", index, entry.name_);
  KytSdkDbHelper& database = *helpers_.at(entry.name_);
  if (entry.type_ == kVocabulary) {
    check_and_build_vocabulary_file(database, entry, index, known);
  } else {
    SDK_LOG(kLogError, "get unknow file type %d, file: %s", entry.type_, entry.name_);
  }
  database.disconnect();
}

int32_t DatabaseSource::init_and_connect_db(const ConfigItem& entry) {
  std::unique_ptr<KytSdkDbHelper>& database = helpers_[entry.name_];
  if (!database) {
    database = std::make_unique<KytSdkDbHelper>(entry.db_config_);
    return init_helper(database.get(), entry.name_);
  }
  database->set_config(entry.db_config_);
  const int32_t result = database->connect();
  if (result != 0) {
    kyt_sdk_log_msg(kLogError, "connect db error,file: %s, ret: %d, msg: %s", entry.name_, result,
                    database->get_error_msg());
  }
  return result;
}

void set_up_databases() {
  if (!entries_of(*config()).empty()) QOL_Db_Connection::set_up_library();
}

int32_t check_mysql_connect() {
  const QOL_OS::InterruptibleScope bounded(never, std::chrono::seconds(8));
  const auto settings = config();
  for (const ConfigItem& entry : entries_of(*settings)) {
    if (entry.type_ != kVocabulary) continue;
    const auto database = std::make_unique<KytSdkDbHelper>(entry.db_config_);
    if (const int32_t result = init_helper(database.get(), entry.name_); result != 0) return result;
  }
  return 0;
}

}  // namespace kyt_sdk_impl
