// ProcPass keeps the passes of the proc loop apart, whoever drives them.
//
//   const ProcPass pass;
//   if (!pass.begun()) return;      // one runs already: here, further up, or elsewhere
//
// Nobody waits for a pass but who releases the library, since the game's callbacks run
// in it and may take as long as they like.
#pragma once

#include "commlib/qollib/non_copyable.h"

namespace kyt_sdk_impl {

class ProcPass : public QOL_NON_Copyable {
 public:
  enum Mode { kTry, kWait };  // a thread never waits for a pass of its own

  explicit ProcPass(Mode mode = kTry);
  ~ProcPass();

  bool begun() const { return begun_; }

  // Whether the caller is one of the game's callbacks.
  static bool runs_here();

 private:
  const bool begun_;
};

}  // namespace kyt_sdk_impl
