// Builds a vocabulary file from the game's row in a table with the columns gameid, md5 and
// vocabulary.
//
// The text is fetched only if the row's MD5 differs from the file's. It is installed only if it has
// the row's MD5. No backup of the old file is kept.
#pragma once

#include "derivuz/kyt_sdk/framework/update/database/db_helper.h"
#include "derivuz/kyt_sdk/framework/update/known_files.h"

namespace kyt_sdk_impl {

// `index` is the entry's place in the configuration, for the log.
void check_and_build_vocabulary_file(KytSdkDbHelper& database, const ConfigItem& entry, int index,
                                     KnownFiles* known);

}  // namespace kyt_sdk_impl
