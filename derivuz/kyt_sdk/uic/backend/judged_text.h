// JudgedText: a text as the game gets it back when the backend has spoken.
//
//   JudgedText text(engine, input);
//   text.found_dirty(result);        // or found_clean()
//   tell_the_game(text.info());
//
// A request holds no more than the beginning of a long text. The rest is judged here, at the text's
// own level, and together with that beginning: a word may stand across the cut.
#pragma once

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

class JudgedText : public QOL_NON_Copyable {
 public:
  JudgedText(const UicEngineMgr& engine, const UicUserInputInfo& input);

  // False when a part is left that nobody could judge: that part is dirty.
  bool found_clean();
  void found_dirty(const UicTextResult& found);

  const KytSdkUicResultInfo& info() const { return info_; }

 private:
  int32_t check_locally(uint32_t door_level, size_t from);
  int32_t check_rest(size_t from);

  const UicEngineMgr& engine_;
  const UicUserInputInfo& input_;
  const TextEncoding encoding_;
  TextInWork text_;
  const size_t seen_;  // by the backend, in bytes
  KytSdkUicResultInfo info_;
};

}  // namespace kyt_sdk_impl
