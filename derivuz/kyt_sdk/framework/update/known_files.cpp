#include "derivuz/kyt_sdk/framework/update/known_files.h"

#include "commlib/qollib/install/file_installer.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"

namespace kyt_sdk_impl {

bool KnownFiles::is_need_download_file(const std::string& name, const std::string& id) const {
  const auto known = ids_.find(name);
  if (known == ids_.end()) return true;
  SDK_LOG(kLogDebug, "memory file id: %s, recv file id: %s", known->second.c_str(), id.c_str());
  return !KytSdkFileUtility::is_local_file_exist(name) || !QOL_LIB::is_same_id(known->second, id);
}

void KnownFiles::update_cfg_item(const std::string& name, const std::string& id) {
  changed_ = true;
  std::string& known_id = ids_[name];
  SDK_LOG(kLogDebug, "before update cfg item for file: %s, old md5: %s, new md5: %s", name.c_str(),
          known_id.c_str(), id.c_str());
  known_id = id;
}

void KnownFiles::withdraw(const std::string& name) {
  changed_ |= ids_.erase(name) > 0;  // the backend may go on listing it
}

}  // namespace kyt_sdk_impl
