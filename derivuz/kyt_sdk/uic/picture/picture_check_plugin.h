// KytSdkUicPictureCheckPlugin has the backend look at pictures; there is no local check.
//
// A picture waits in a table until its reply comes or its time is over. Then it is taken out, and
// the plugin's callback gets one PictureNotice. No lock is held during the callback.
#pragma once

#include <atomic>
#include <cstdint>

#include "derivuz/kyt_sdk/framework/plugin/feature_plugin.h"
#include "derivuz/kyt_sdk/uic/pending/pending_table.h"
#include "derivuz/kyt_sdk/uic/picture/pending_picture.h"
#include "include/kyt_sdk/picture_check.h"

namespace kyt_sdk_impl {

enum PictureCheckResult : int32_t {
  kPictureCheckNotInited = 50432301,
  kNoPicture = 50432302,
  kTooManyPictures = 50432303,
  kPictureNotSent = 50432304,  // but the picture waits for its time-out
  kNoPictureWaits = 50432305,  // for this reply
  kPictureReplyUnreadable = 50432307,
  kPictureReplyEmpty = 50432308,
};

struct PictureNotice {
  enum Cause : uint32_t { kReply = 1, kTimeOut = 2 };

  Cause cause;
  KytSdkPictureCheckResult verdict;
};

class KytSdkUicPictureCheckPlugin final
    : public FeaturePlugin<KytSdkUicPictureCheckPlugin, KytSdkPluginId::kPictureCheck,
                           const KytSdkPictureCheckInfo> {
 public:
  int32_t init(void* argument) override;
  void proc() override;
  int32_t stop() override;  // forgets all pictures that wait

 private:
  friend FeaturePlugin;
  KytSdkUicPictureCheckPlugin();

  int32_t from_game(const KytSdkPictureCheckInfo& picture) override;
  int32_t from_backend(const Comm_App_Frame& frame, const AccountRecord& account) override;

  int32_t on_recv_picture_check_result(const Comm_App_Frame& frame, const AccountRecord& account);
  void time_out(const PendingPicture& picture);
  int32_t tell_game(PictureNotice notice);

  std::atomic<size_t> capacity_{0};
  PendingTable<PendingPicture> pending_;
};

}  // namespace kyt_sdk_impl
