// AtScopeEnd calls a function when its scope is left, also by a return or an exception.
//
//   const QOL_LIB::AtScopeEnd closing([&] { close(file); });
//
// The function must not throw.
#pragma once

#include <utility>

#include "commlib/qollib/non_copyable.h"

namespace QOL_LIB {

template <typename Action>
class AtScopeEnd : public QOL_NON_Copyable {
 public:
  explicit AtScopeEnd(Action action) : action_(std::move(action)) {}
  ~AtScopeEnd() { action_(); }

 private:
  Action action_;
};

}  // namespace QOL_LIB
