// A picture that waits for its verdict, and the bills that tell of its way.
#pragma once

#include <cstdint>

#include "derivuz/kyt_sdk/protocol/service/content_check.ksb.h"
#include "derivuz/kyt_sdk/uic/pending/callback_data.h"
#include "derivuz/kyt_sdk/uic/pending/pending_list.h"
#include "include/kyt_sdk/picture_check.h"

namespace kyt_sdk_impl {

struct PendingPicture : PendingEntry {
  char request_id_[128];
  CallbackData callback_data_;
  int64_t begin_ms_;  // when the game asked, by the wall clock
};

void bill_picture_sent(const KytSdkPictureCheckInfo& picture, uint32_t seq,
                       const UicCheckReq& request);

// How a picture's wait ended. The numbers are the kinds of the bills. These two have nine digits,
// although most kinds have eight.
enum class PictureEnd : uint32_t { kReply = 504350004, kTimeOut = 504350009 };
void bill_picture_end(PictureEnd end, const PendingPicture& picture,
                      const KytSdkPictureCheckResult& verdict);

}  // namespace kyt_sdk_impl
