#include "derivuz/kyt_sdk/framework/update/database/vocabulary_row.h"

#include <algorithm>
#include <cctype>
#include <cerrno>
#include <cstring>
#include <optional>
#include <string_view>

#include "commlib/qollib/install/file_installer.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFileUtility;
using QOL_LIB::InstallResult;

// Whether the text is a name and nothing else. It comes from a downloaded settings file and goes
// into an SQL statement, so it must not be able to change what the statement does.
bool is_sql_name(std::string_view name) {
  if (name.starts_with('`')) return name.size() > 2 && name.find('`', 1) == name.size() - 1;
  return !name.empty() && std::ranges::all_of(name, [](unsigned char c) {
    return c > 127 || std::isalnum(c) || c == '_' || c == '$';
  });
}

int32_t save_content_to_file(const char* name, const std::string& content, const std::string& md5) {
  const std::string target = get_file_full_name(name);
  QOL_LIB::FileInstaller file(target);
  file.write(content);
  const InstallResult result = file.install({.id = md5, .lock_file = kLockFile});
  const char* const error = strerror(errno);
  const char* const new_file = file.new_file().c_str();
  switch (result) {
    case InstallResult::kInstalled:
      SDK_LOG(kLogDebug, "finish update new content to file %s", target.c_str());
      return 0;
    case InstallResult::kAlreadyThere:
      SDK_LOG(kLogInfo, "the latest file for %s is already exist", name);
      return 0;
    case InstallResult::kNotWritten:
      SDK_LOG(kLogError, "fail to write content to file %s, ret: %d", new_file, kFileNotWritten);
      return kFileNotWritten;
    case InstallResult::kWrongId:
      SDK_LOG(kLogError,
              "fail to get md5 for file %s or md5 not match, ret: 0, file md5: %s, content md5: %s",
              new_file, file.new_id().c_str(), md5.c_str());
      count(KytSdkStatId::kWrongFileIds);
      return -1;
    case InstallResult::kNotLocked:
      SDK_LOG(kLogError, "file lock %s open error when write, ret: -1, error: %s", target.c_str(),
              error);
      return kWriteLockFailed;
    default:
      SDK_LOG(kLogError, "rename new file %s to %s error, msg:%s", new_file, target.c_str(), error);
      count(KytSdkStatId::kRenamesFailed);
      return kFileNotRenamed;
  }
}

class Row {
 public:
  Row(KytSdkDbHelper& database, const ConfigItem& entry, int index)
      : database_(database), entry_(entry), index_(index) {}

  // Returns nothing if there is no row, or if the query fails.
  std::optional<std::string> read_md5() {
    std::string md5;
    if (select("md5", {&md5}, "md5 result") != 1) return {};
    return md5;
  }

  // Returns 0 if the file is in place.
  int32_t do_update_vocabulary_file(const std::string& md5) {
    std::string new_md5, content;
    const int32_t rows = select("md5,vocabulary", {&new_md5, &content}, "vocabulary file content");
    if (rows < 0) return -1;
    if (rows == 0) {
      SDK_LOG(kLogError, "vocabulary file content has been deleted");
      return kRowDeleted;
    }
    if (new_md5 != md5) {
      SDK_LOG(kLogInfo, "vocabulary file content updated, new md5: %s, last: %s", new_md5.c_str(),
              md5.c_str());
      return kRowChanged;
    }
    const int32_t result = save_content_to_file(entry_.name_, content, md5);
    if (result != 0)
      SDK_LOG(kLogError, "save file content to file %s error,ret: %d", entry_.name_, result);
    return result;
  }

 private:
  // Reads the game's row. Returns 1, 0 if there is no row, or -1 if the query fails or finds
  // several rows.
  int32_t select(const std::string& columns, std::initializer_list<std::string*> fields,
                 const char* subject) {
    const MysqlConfig& place = entry_.db_config_;
    const uint32_t game_id = KytSdkFramework::get_game_id();
    if (!is_sql_name(place.db_name_) || !is_sql_name(place.table_name_)) {
      SDK_LOG(kLogError, "fail to generate select sql, ret: -1, game_id: %u, index: %d", game_id,
              index_);
      return -1;
    }
    const int32_t rows =
        database_.get("select " + columns + " from " + place.db_name_ + "." + place.table_name_ +
                          " where gameid=" + std::to_string(game_id),
                      fields);
    if (rows == 0 || rows == 1) return rows;
    SDK_LOG(kLogError, "get %s error, msg: %s, ret: %d, file: %s, index: %d", subject,
            database_.get_error_msg(), rows, entry_.name_, index_);
    count(KytSdkStatId::kDatabaseQueriesFailed);
    return -1;
  }

  KytSdkDbHelper& database_;
  const ConfigItem& entry_;
  const int index_;
};

// Whether the text must be fetched. If the right file lies there already, from an earlier run or
// from another process, it becomes a known file instead.
bool check_if_need_update_vocabulary_file(const char* name, const std::string& md5,
                                          KnownFiles* known) {
  if (!known->is_need_download_file(name, md5)) {
    SDK_LOG(kLogDebug, "cfg file %s is not need update", name);
    return false;
  }
  SDK_LOG(kLogInfo, "get file content md5 from mysql: %s, local file md5: %s", md5.c_str(),
          known->local_id(name).c_str());
  return !known->adopt(name, md5);
}

}  // namespace

void check_and_build_vocabulary_file(KytSdkDbHelper& database, const ConfigItem& entry, int index,
                                     KnownFiles* known) {
  if (!is_plain_name(entry.name_)) {
    SDK_LOG(kLogError, "fail to get full name of %s, ret: %d", entry.name_, kBadArgument);
    return;
  }
  Row row(database, entry, index);
  const std::optional<std::string> md5 = row.read_md5();
  if (!md5 || !check_if_need_update_vocabulary_file(entry.name_, *md5, known)) {
    SDK_LOG(kLogDebug, "do not need update vocabulary file from db");
    return;
  }
  SDK_LOG(kLogDebug, "need build vocabulary file from db");
  if (const int32_t result = row.do_update_vocabulary_file(*md5); result != 0) {
    SDK_LOG(kLogError, "update vocabulary file error, ret: %d", result);
    count(KytSdkStatId::kDatabaseFilesFailed);
    return;
  }
  known->adopt(entry.name_, *md5);
}

}  // namespace kyt_sdk_impl
