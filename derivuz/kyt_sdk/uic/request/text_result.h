// What the backend found in a text.
#pragma once

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"

namespace kyt_sdk_impl {

// Returns the reply's result or, if it has none, an empty one. A record is used for one reply after
// the other, so its list may still hold the result of an earlier reply.
inline const UicTextResult& text_result(const UicCheckBatchRsp& reply) {
  static const UicTextResult nothing{};
  return reply.text_result_cnt_ > 0 ? reply.text_result_list_[0] : nothing;
}

}  // namespace kyt_sdk_impl
