// Puts changed files in force while the library runs. The passes of proc call these functions.
#pragma once

namespace kyt_sdk_impl::KytSdkFramework {

// Called once a second. Reloads the settings, the modules and the plugins' files if the
// configuration thread has replaced files. If some process is replacing files at that moment, it
// doesn't wait: the next call tries again. The next call also repeats a reload that has ended by an
// exception. Without new files, this only tries the modules again that were put off
// (processing_module.h).
void reload_changed_files();

// Called once a minute. If the operator has changed kyt_sdk_local_conf.xml, and the file sets
// is_open_hot_update_, the library takes its game id and its backend from there. The access token
// stays the same, and isn't sent again.
void hot_update_changed_key_param();

}  // namespace kyt_sdk_impl::KytSdkFramework
