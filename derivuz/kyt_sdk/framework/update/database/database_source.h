// DatabaseSource builds files of the configuration folder from databases, as the setting
// config_from_mysql_ lists them.
//
// Only the configuration thread uses it. Between its passes no connection is open.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "derivuz/kyt_sdk/config/download.ksb.h"
#include "derivuz/kyt_sdk/framework/update/known_files.h"

namespace kyt_sdk_impl {

class KytSdkDbHelper;

class DatabaseSource {
 public:
  DatabaseSource();
  ~DatabaseSource();

  // Brings each file up to date. If one fails, that is logged, the old file stays, and the next
  // call tries again. A file may take as long as a download (request_timeout_), or ten seconds if
  // that setting is lower.
  void check_and_build_config_from_db(KnownFiles* known);

 private:
  void build_file(const ConfigItem& entry, int index, KnownFiles* known);
  int32_t init_and_connect_db(const ConfigItem& entry);

  std::map<std::string, std::unique_ptr<KytSdkDbHelper>> helpers_;  // by file name
};

// To be called when settings have been loaded. If they name a database, this sets up the client
// library for databases. Without this call, the first connection would do so, and a lack of memory
// would then end the game.
void set_up_databases();

// Checks whether the databases of all vocabularies can be reached. Returns 0, or the first failure.
// Takes eight seconds at most. Any thread may call this.
int32_t check_mysql_connect();

}  // namespace kyt_sdk_impl
