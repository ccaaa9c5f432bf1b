// Makes a file of the game's row in a table with the columns gameid, md5 and vocabulary.
//
// The text is fetched only when the row's MD5 is not the file's, and installed only when it has
// that MD5. No backup is kept.
#pragma once

#include "derivuz/kyt_sdk/framework/update/database/db_helper.h"
#include "derivuz/kyt_sdk/framework/update/known_files.h"

namespace kyt_sdk_impl {

// `index` is the entry's place in the configuration, for the log.
void check_and_build_vocabulary_file(KytSdkDbHelper& database, const ConfigItem& entry, int index,
                                     KnownFiles* known);

}  // namespace kyt_sdk_impl
