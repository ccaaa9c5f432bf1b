// PrivateModule: a dynamic module, loaded from a copy of its file that only this object has.
//
//   PrivateModule module;
//   if (!module.load(path, &reason)) return -1;
//   void* entry = module.symbol("init_so");
//
// So it is the code that the file holds now, also while the system still has an older version of
// it, and the file may be overwritten afterwards. The copy lies in memory: whenever the process
// dies, nothing is left behind.
#pragma once

#include <string>
#include <string_view>

#include "commlib/qollib/non_copyable.h"

namespace QOL_OS {

class PrivateModule : public QOL_NON_Copyable {
 public:
  ~PrivateModule() { unload(); }

  // False, with errno, which is ENOEXEC when the file was read but is no module for this process.
  // One that is loaded goes first.
  bool load(std::string_view path, std::string* reason);

  // False, with dlerror() (dynamic_module.h), when the system refuses. It is forgotten anyway.
  bool unload();

  bool is_loaded() const { return handle_ != nullptr; }
  void* symbol(const char* name) const;

 private:
  int copy_ = -1;  // stays open for debuggers, which read the symbols there
  void* handle_ = nullptr;
};

}  // namespace QOL_OS
