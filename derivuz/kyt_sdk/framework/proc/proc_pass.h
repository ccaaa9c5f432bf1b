// ProcPass keeps the passes of the proc loop apart, whoever drives them.
//
//   const ProcPass pass;
//   if (!pass.begun()) return;  // another pass runs, perhaps the one from which this was called
//
// Only a release waits for a pass to end: the game's callbacks run in passes, and may take as long
// as they like.
#pragma once

#include "commlib/qollib/non_copyable.h"

namespace kyt_sdk_impl {

class ProcPass : public QOL_NON_Copyable {
 public:
  // With kWait, waits for the pass of another thread to end. A thread never waits for its own pass.
  enum Mode { kTry, kWait };

  explicit ProcPass(Mode mode = kTry);
  ~ProcPass();

  bool begun() const { return begun_; }

  // Whether the calling thread is in a pass, as the game's callbacks are, or releases the library.
  static bool runs_here();

 private:
  const bool begun_;
};

}  // namespace kyt_sdk_impl
