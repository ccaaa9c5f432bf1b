// DatabaseSource builds the files that config_from_mysql_ lists from their databases.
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

  // What fails is logged and counted; the old file stays, and the next call tries again. A file has
  // the time of request_timeout_, but ten seconds at least.
  void check_and_build_config_from_db(KnownFiles* known);

 private:
  void build_file(const ConfigItem& entry, int index, KnownFiles* known);
  int32_t init_and_connect_db(const ConfigItem& entry);

  std::map<std::string, std::unique_ptr<KytSdkDbHelper>> helpers_;  // by file name
};

// To be called when settings have come. If they name a database, its client library is set up now:
// at the first connection, a lack of memory would end the game.
void set_up_databases();

// Whether the database of every vocabulary can be reached, for any thread to ask: 0, or the first
// failure. It takes eight seconds at most.
int32_t check_mysql_connect();

}  // namespace kyt_sdk_impl
