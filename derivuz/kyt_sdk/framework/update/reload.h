// Changes of files that take effect while the library runs. The proc pass calls these.
#pragma once

namespace kyt_sdk_impl::KytSdkFramework {

// Once a second: when the configuration thread has replaced files, those who use them read
// them anew. While some process is replacing files, that is put off: it never waits. When it
// ends by an exception, the next call does it all again.
void reload_changed_files();

// Once a minute: when the operator has changed the local override file, the SDK works for
// another game, or with another backend. The access token stays.
void hot_update_changed_key_param();

}  // namespace kyt_sdk_impl::KytSdkFramework
