#include <ostream>
#include <sstream>

#include "commlib/comm/frame/app_frame.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/text/hex_text.h"

namespace {

constexpr uint32_t kLongestDump = sizeof(Comm_App_Frame) + 65536;

// The names that the log shows. kAccountTail has none.
constexpr struct {
  uint32_t bit;
  const char* name;
} kOptionNames[] = {
#define OPTION(name) \
  { Comm_App_Frame::name, #name }
    OPTION(DESC_HIGH_PRIORITY),       OPTION(DESC_SEND_ERROR),
    OPTION(DESC_SEND_FAIL_RECORD),    OPTION(DESC_SNDPRC_NOTIFY_APP),
    OPTION(DESC_SNDPRC_CLOSE_PEER),   OPTION(DESC_APPEND_SESSION_KEY),
    OPTION(DESC_APPEND_LOGIN_IP),     OPTION(DESC_UDP_FRAME),
    OPTION(DESC_TCP_FRAME),           OPTION(DESC_NO_SEND_FAIL_MONITOR),
    OPTION(DESC_DYNAMIC_ROUTE_FRAME), OPTION(DESC_MULTI_CAST_FRAME),
    OPTION(DESC_MONITOR_TRACK),       OPTION(DESC_HEAD_WITH_SIGNATURE),
    OPTION(DESC_SESSION_ENCRYPT),     OPTION(DESC_SPECIAL_NO_ENCRYPT),
    OPTION(DESC_MONITOR_TRACK_SPEC),  OPTION(DESC_V1_VERSION),
    OPTION(DESC_V2_VERSION),
#undef OPTION
};

std::ostream& operator<<(std::ostream& out, ServicesId service) {
  return out << service.services_type_ << '|' << service.services_id_;
}

void log_text(const char* label, int level, const std::ostringstream& text) {
  QOL_LOG(level, "[framework] [%s]%s", label, text.str().c_str());
}

// A stream takes a number by reference, and packed fields can't be bound to one. So it gets a copy.
template <class Number>
Number value(Number number) {
  return number;
}

}  // namespace

void Comm_App_Frame::dump_framehead_text(std::ostream& out) const {
  out << "Len:" << value(frame_len_) << " Framedesc:0x "
      << value(frame_desc_)  // decimal, in spite of the "0x"
      << " Command:" << value(frame_command_) << " Uin:" << value(frame_uin_)
      << " TransactionID:" << value(transaction_id_)
      << " BackfillTransID:" << value(backfill_trans_id_)
      << " ProcessHandler:" << value(process_handler_) << " Sendip:" << value(send_ip_)
      << "Rcvsvr:" << recv_service_ << " Sndsvr:" << send_service_
      << " Proxysvr:" << proxy_service_;
}

void Comm_App_Frame::dump_appdata_text(std::ostream& out) const {
  out << " data:";
  if (frame_len_ > kLongestDump) return;
  out << QOL_LIB::hex_text(appdata().data(), appdata().size(), /*upper=*/true);
}

void Comm_App_Frame::dump_frame_text(std::ostream& out) const {
  dump_framehead_text(out);
  dump_appdata_text(out);
}

void Comm_App_Frame::dump_option_names(std::ostream& out) const {
  for (const auto& option : kOptionNames)
    if (frame_desc_ & option.bit) out << option.name << ' ';
}

void Comm_App_Frame::dump_frame_head(const char* label, int level) const {
  std::ostringstream text;
  dump_framehead_text(text);
  log_text(label, level, text);
}

void Comm_App_Frame::dump_frame_info(const char* label, int level) const {
  std::ostringstream text;
  dump_frame_text(text);
  log_text(label, level, text);
}
