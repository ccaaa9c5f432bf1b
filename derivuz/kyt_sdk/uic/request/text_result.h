// What the backend found in a text.
#pragma once

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"

namespace kyt_sdk_impl {

// All zero for a reply without a result: what stands behind a count may be of an earlier reply.
inline const UicTextResult& text_result(const UicCheckBatchRsp& reply) {
  static const UicTextResult nothing{};
  return reply.text_result_cnt_ > 0 ? reply.text_result_list_[0] : nothing;
}

}  // namespace kyt_sdk_impl
