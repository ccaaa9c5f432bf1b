// PrivateModule: a dynamic module, loaded from a copy of its file that only this object has.
//
//   PrivateModule module;
//   if (!module.load(path, &reason)) return -1;
//   void* entry = module.symbol("init_so");
//
// The system loads each path only once (dynamic_module.h), but each copy has a path of its own. So
// load() gets the code that the file holds now, even while an older version of the module is still
// loaded. The file may be overwritten afterwards. The copy lies in memory, so it leaves nothing on
// the disk if the process dies.
#pragma once

#include <string>
#include <string_view>

#include "commlib/qollib/non_copyable.h"

namespace QOL_OS {

class PrivateModule : public QOL_NON_Copyable {
 public:
  ~PrivateModule() { unload(); }

  // Unloads the module that this object has, and loads another one. Returns false if that fails,
  // with the reason as a text, and as a number in errno: ENOEXEC if the file was read but is no
  // module for this process.
  bool load(std::string_view path, std::string* reason);

  // Returns false if the system refuses; dlerror() (dynamic_module.h) tells why. The object forgets
  // the module all the same.
  bool unload();

  bool is_loaded() const { return handle_ != nullptr; }
  void* symbol(const char* name) const;

 private:
  int copy_ = -1;  // stays open for debuggers, which read the symbols there
  void* handle_ = nullptr;
};

}  // namespace QOL_OS
