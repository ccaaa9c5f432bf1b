// JudgedText: a text as the game gets it back after the backend has judged it.
//
//   JudgedText text(engine, input);
//   text.found_dirty(result);        // or found_clean()
//   tell_the_game(text.info());
//
// Of a long text, a request holds only the beginning. The rest is judged here, by the text's own
// door level. The beginning is judged once more with it, because a word may stand across the cut.
#pragma once

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"
#include "derivuz/kyt_sdk/uic/pending/user_input_info.h"

namespace kyt_sdk_impl {

class JudgedText : public QOL_NON_Copyable {
 public:
  JudgedText(const UicEngineMgr& engine, const UicUserInputInfo& input);

  // Returns false if there is a rest, and it couldn't be judged here. The rest is then dirty.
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
  const size_t seen_;  // how many bytes of the text the backend got
  KytSdkUicResultInfo info_;
};

}  // namespace kyt_sdk_impl
