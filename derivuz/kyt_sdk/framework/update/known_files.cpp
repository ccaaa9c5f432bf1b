#include "derivuz/kyt_sdk/framework/update/known_files.h"

#include "commlib/qollib/install/file_installer.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"

namespace kyt_sdk_impl {
namespace {

std::string path_of(const std::string& name) { return KytSdkFileUtility::kConfigFolder + name; }

}  // namespace

std::map<std::string, std::string> KnownFiles::ids() const {
  std::map<std::string, std::string> ids;
  for (const auto& [name, file] : known_) ids[name] = file.id_now();
  return ids;
}

bool KnownFiles::is_need_download_file(const std::string& name, const std::string& id) const {
  const auto known = known_.find(name);
  if (known == known_.end()) return true;
  const File& file = known->second;
  SDK_LOG(kLogDebug, "memory file id: %s, recv file id: %s", file.id.c_str(), id.c_str());
  return !QOL_LIB::is_same_id(file.id_now(), id);
}

bool KnownFiles::adopt(const std::string& name, const std::string& id) {
  if (!QOL_LIB::is_same_id(local_id(name), id)) return false;
  changed_ = true;
  File& file = known_[name];
  SDK_LOG(kLogDebug, "before update cfg item for file: %s, old md5: %s, new md5: %s", name.c_str(),
          file.id.c_str(), id.c_str());
  file = {path_of(name), seen_[name].version, id};
  return true;
}

void KnownFiles::set_blocked(const std::string& name, const std::string& id,
                             const std::string& obstacle) {
  known_[name] = File::blocked(obstacle, id);
}

const std::string& KnownFiles::local_id(const std::string& name) {
  const std::string path = path_of(name);
  File& file = seen_[name];
  if (!file.id_now().empty()) return file.id;
  file = {path, QOL_OS::FileVersion::of(path)};
  if (file.version == QOL_OS::FileVersion()) {
    SDK_LOG(kLogInfo, "cfg file %s is not exist", path.c_str());
  } else if ((file.id = QOL_LIB::file_id(path)).empty()) {
    SDK_LOG(kLogInfo, "fail to get md5 of file %s, ret: -1", path.c_str());
  }
  return file.id;
}

void KnownFiles::withdraw(const std::string& name) {
  changed_ |= known_.erase(name) > 0;  // only once, since the backend may go on listing the file
}

}  // namespace kyt_sdk_impl
