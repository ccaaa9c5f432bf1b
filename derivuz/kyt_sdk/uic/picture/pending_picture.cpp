/*
 * Writes one bill when a picture has gone to the backend and another when its wait ends. Both
 * functions return before they convert an account if bills are switched off. The request id and
 * the sequence number stand in both bills, so the two can be matched.
 */
#include "derivuz/kyt_sdk/uic/picture/pending_picture.h"

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/uic/bill/bill_line.h"

namespace kyt_sdk_impl {

void bill_picture_sent(const KytSdkPictureCheckInfo& picture, uint32_t seq,
                       const UicCheckReq& request) {
  if (!KytSdkFramework::need_output_bill()) return;
  const AccountRecord account = KytSdkAccountAdapter::from_public(picture.account);
  const UicCommHead& head = request.comm_head_;
  const UicAccount& sender = request.user_data_.send_account_;
  // The first item is the sole one, as make_request() sets pic_cnt_ to 1.
  const UicPicItem& item = request.busi_data_.pic_list_[0];

  // The values carry no names, so their order is the layout of the bill.
  UicBillLine bill(50435008, "send src pic succ", account);
  bill.text(head.request_id_).number(seq).text(picture.pic_url).text(account.account_id_.account_);
  bill.number(head.app_id_).number(head.check_type_).text(head.event_time_).number(head.scene_id_);
  bill.text(head.service_name_).number(head.version_).number(head.rsp_type_);
  bill.text(sender.account_).number(sender.plat_id_).number(sender.area_id_);
  bill.number(sender.channel_id_).text(sender.role_id_).number(sender.role_level_);
  bill.text(sender.role_name_).number(sender.world_id_);
  bill.number(request.busi_data_.pic_cnt_);
  // This is the address as it was put into the request's field, while picture.pic_url above is the
  // game's own text.
  bill.text(item.pic_url_).number(item.pic_scene_).text(item.punish_key_);
  bill.text(request.other_data_.callbackdata_).text(request.other_data_.other_);
  bill.number(picture.callback_data_len);
}

void bill_picture_end(PictureEnd end, const PendingPicture& picture,
                      const KytSdkPictureCheckResult& verdict) {
  if (!KytSdkFramework::need_output_bill()) return;
  // The value of `end` is itself the kind of the bill: kTimeOut gives 504350009 with "recv pic
  // time out".
  UicBillLine(static_cast<uint32_t>(end),
              end == PictureEnd::kReply ? "call back pic" : "recv pic time out",
              KytSdkAccountAdapter::from_public(verdict.account))
      .text(picture.request_id_)
      .number(picture.seq_)
      .number(verdict.error_code)
      .text(verdict.error_msg)
      .number(verdict.label)
      .text(picture.callback_data_.bytes)
      .number(picture.callback_data_.length)
      .number(picture.begin_ms_);
}

}  // namespace kyt_sdk_impl
