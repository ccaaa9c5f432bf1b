#include "derivuz/kyt_sdk/plugins/ticket/ticket_plugin.h"

#include <random>
#include <string>

#include "commlib/cipher/ky_local.h"
#include "commlib/qollib/hash/crc.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/encoders.h"
#include "commlib/qollib/text/hex_text.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/key_file.h"
#include "derivuz/kyt_sdk/base/statistics/reporter.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/link/backend_sending.h"
#include "derivuz/kyt_sdk/plugins/kept_keys.h"
#include "derivuz/kyt_sdk/plugins/plugin_result.h"
#include "derivuz/kyt_sdk/plugins/ticket/key_sealer.h"
#include "derivuz/kyt_sdk/protocol/commands.h"

namespace kyt_sdk_impl {
namespace {

struct Sealer : TicketKeySealer {
  Sealer() : TicketKeySealer(read_key("ticket_public_key"), read_key("ticket_mask")) {}
};

// The number comes from the system's secure source, since half of the key consists of it.
uint32_t secret_random_number() { return std::random_device("getentropy")(); }

// Returns both halves of the key as hexadecimal digits, each number with its lowest byte first.
std::string make_key(uint32_t random) {
  const std::string token = KytSdkFramework::get_auth_token();
  const uint32_t halves[] = {~QOL_LIB::crc32(0xFFFFFFFF, token.data(), token.size()), random};
  return QOL_LIB::hex_text(halves, sizeof(halves), /*upper=*/true);
}

int32_t generate_ticket(const AccountRecord& account, TicketData* ticket) {
  TicketInfo content;
  content.account_info_ = account;
  content.timestamp_ = static_cast<uint32_t>(QOL_OS::wall_seconds());
  content.random_ = secret_random_number();
  size_t length = 0;
  const int32_t result = content.pack_to_buffer(ticket->ticket_, sizeof(ticket->ticket_), &length);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to pack ticket, ret : %d", result);
    return 1;
  }
  ticket->ticket_len_ = static_cast<uint16_t>(length);
  ticket->ticket_crc_ = QOL_LIB::checksum({ticket->ticket_, length});

  const std::string key = make_key(content.random_);
  ky_local_rc6_crypt(key.c_str(), kEncipher, ticket->ticket_, length);
  const auto sealer = KeptKeys<Sealer>::get([](const Sealer& one) { return one.has_a_key(); });
  if (!sealer->seal(key, ticket)) return 2;
  SDK_LOG_PLAYER(kLogDebug, account, "ticket_info:%u|%hu|%hu", content.timestamp_,
                 ticket->key_encrypt_mode_, ticket->ticket_key_len_);
  return 0;
}

int32_t encode(const AccountRecord& account, TicketData& ticket, YufSdkTicket* text) {
  uint8_t packed[1024];
  size_t packed_length = 0;
  if (ticket.pack_to_buffer(packed, sizeof(packed), &packed_length) != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to pack ticket");
    count(KytSdkStatId::kTicketsNotPacked);
    return kTicketNotPacked;
  }
  size_t length = sizeof(text->ticket);
  const int32_t result = QOL_LIB::base64_encode(packed, packed_length, text->ticket, &length);
  if (result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account,
                           "fail to base64_encode ticket, ret=%d, ticket_info_used_len=%zu", result,
                           packed_length);
    count(KytSdkStatId::kTicketsNotEncoded);
    return kTicketNotEncoded;
  }
  text->ticket_len = static_cast<uint32_t>(length + 1);
  SDK_LOG_PLAYER(kLogDebug, account, "succ to generate ticket, %zu|%zu|%u", packed_length, length,
                 text->ticket_len);
  return 0;
}

void write_bill(const AccountRecord& account, const TicketData& ticket, uint32_t text_length) {
  KytSdkBillRecorder::record()
      .set_log_type(1300)
      .set_account_record(account)
      .add_str("yuf ticket")
      .add_int(text_length)
      .add_int(ticket.ticket_ver_)
      .add_int(ticket.key_encrypt_mode_)
      .add_int(ticket.ticket_key_len_)
      .add_int(ticket.ticket_crc_)
      .add_int(ticket.ticket_len_)
      .flush();
}

}  // namespace

KytSdkTicketPlugin::KytSdkTicketPlugin() : FeaturePlugin({kTicketsNotInited, kNoTicketRequest}) {}

int32_t KytSdkTicketPlugin::init(void* argument) {
  if (is_inited()) {
    SDK_LOG(kLogInfo, "already inited");
    return 0;
  }
  KeptKeys<Sealer>::read();
  SDK_LOG(kLogDebug, "ticket plugin init succ");
  return FeaturePlugin::init(argument);
}

int32_t KytSdkTicketPlugin::from_game(TicketPluginMsg& request) {
  const AccountRecord& account = request.account;
  TicketPkg package{};
  TicketData& ticket = package.ticket_info_;
  if (const int32_t result = generate_ticket(account, &ticket); result != 0) {
    SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to generate ticket, ret=%d", result);
    count(KytSdkStatId::kTicketsNotGenerated, result);
    return kTicketNotGenerated;
  }
  if (const int32_t result = encode(account, ticket, &request.ticket); result != 0) return result;
  write_bill(account, ticket, request.ticket.ticket_len);
  if (KytSdkCommSvc::send_pkg_to_data_proxy(commands::kTicket, &account, package) == 0) return 0;
  SDK_LOG_PLAYER_LIMITED(kLogError, account, "fail to send ticket");
  return kTicketNotSent;
}

}  // namespace kyt_sdk_impl
