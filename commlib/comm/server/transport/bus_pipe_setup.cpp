// How a server's bus is configured, and what its file is called.
#include <cstdio>

#include "commlib/comm/protocol/brak_config.ksb.h"
#include "commlib/comm/result_code.h"
#include "commlib/comm/server/transport/bus_pipe.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/server/property_tree.h"

namespace {

// Both bounds are excluded: lengths from 2097153 to 838860799 bytes pass.
bool is_pipe_length(uint32_t length) { return length > 2 << 20 && length < 800 << 20; }

int32_t bad_key(const char* key) {
  QOL_LOG(QOL_LIB::kLogError, "[TAG:][framework] Get configure file error. %s key error..", key);
  return comm::kBadPipeConfig;
}

// parse_pipe_file_name_ex() compares names with this one, so a change here also changes what is
// accepted there.
std::string file_name(std::string_view beginning, ServicesId service) {
  return std::string(beginning) + "." + std::to_string(service.services_type_) + "." +
         std::to_string(service.services_id_) + ".MMAP";
}

}  // namespace

int32_t Brak_MMAP_BusPipe::set_parameters(uint32_t recv_pipe_len, uint32_t send_pipe_len,
                                          uint32_t type, uint32_t id) {
  // All four values are checked before the first is stored, so a bad one leaves the earlier
  // configuration whole. The type must fit into 16 bits: the cast below would cut 65536 to 0.
  if (!is_pipe_length(recv_pipe_len)) return bad_key("COMMCFG|RECVPIPELEN");
  if (!is_pipe_length(send_pipe_len)) return bad_key("COMMCFG|SENDPIPELEN");
  if (type == 0 || type > UINT16_MAX) return bad_key("SELFCFG|SELFSVRTYPE");
  if (id == 0) return bad_key("SELFCFG|SELFSVRID");
  recv_pipe_len_ = recv_pipe_len;
  send_pipe_len_ = send_pipe_len;
  own_service_.set(static_cast<uint16_t>(type), id);
  return 0;
}

int32_t Brak_MMAP_BusPipe::getpara_from_brakcfg(const brak_config& config) {
  const SvrInfo& self = config.self_cfg.self_svr_info;
  if (const int32_t result =
          set_parameters(config.comm_cfg.recv_pipe_len, config.comm_cfg.send_pipe_len,
                         self.svr_type, self.svr_id)) {
    return result;
  }
  // Taken only once the numbers have passed, so that a refused configuration does not change the
  // flags either.
  single_thread_ = config.comm_cfg.check_pthread != 0;
  use_posix_pipe_ = config.self_cfg.use_posix_brak_pipe != 0;
  return 0;
}

int32_t Brak_MMAP_BusPipe::getpara_from_cfgfile(const QOL_Property_Tree& config) {
  const auto number = [&](const char* section, const char* key) {
    unsigned value = 0;  // stays for a missing key, and is invalid for all four
    config.get_uint(section, key, &value);
    return value;
  };
  // The two flags are not read here and keep their values, which are false in a new object.
  return set_parameters(number("COMMCFG", "RECVPIPELEN"), number("COMMCFG", "SENDPIPELEN"),
                        number("SELFCFG", "SELFSVRTYPE"), number("SELFCFG", "SELFSVRID"));
}

int32_t Brak_MMAP_BusPipe::init_by_cfg(size_t max_frame_len, uint32_t mode, BusStart start) {
  // set_parameters() stores no length of 0, so 0 means that it has not succeeded yet.
  if (recv_pipe_len_ == 0) return -1;  // not configured
  const BusOptions options{
      .sharemem_type = use_posix_pipe_ ? BusOptions::kNamedMemory : BusOptions::kMappedFile,
      .single_thread = single_thread_,
      .max_bus_check_pkg_num = UINT32_MAX,
      .max_bus_check_time_gap = std::chrono::seconds(1)};
  return initialize(get_pipe_file_name(), recv_pipe_len_, send_pipe_len_, max_frame_len, start,
                    mode, options);
}

std::string Brak_MMAP_BusPipe::get_pipe_file_name() const {
  const std::string name = file_name("BRAKPIPE", own_service_);
  return use_posix_pipe_ ? std::string(get_posix_pipe_folder()) + "/" + name : name;
}

int32_t Brak_MMAP_BusPipe::parse_pipe_file_name(const char* path, ServicesId* service) {
  if (!path || !service) return comm::kMissingArgument;
  const std::string name(QOL_OS::basename(path));
  uint32_t type, id;
  // sscanf() counts the numbers it has read, not the text behind them, so
  // BRAKPIPE.20039.7.MMAP.old also gives 2.
  if (sscanf(name.c_str(), "BRAKPIPE.%u.%u.MMAP", &type, &id) != 2) return -1;
  service->set(static_cast<uint16_t>(type), id);
  return 0;
}

int32_t Brak_MMAP_BusPipe::parse_pipe_file_name_ex(const char* path, ServicesId* service,
                                                   uint32_t* number) {
  if (!path || !service || !number) return comm::kMissingArgument;
  const std::string name(QOL_OS::basename(path));
  std::string beginning = "BRAKPIPE";
  uint32_t pipe = 0, type, id;
  // Holds the result until the name has passed, so that a failure leaves the caller's variables
  // alone.
  ServicesId found;
  // If this fails halfway, `pipe` may be set already. But then the name has an underscore where
  // the plain form needs a dot, so that fails too.
  if (sscanf(name.c_str(), "BRAKPIPE_%u.%u.%u.MMAP", &pipe, &type, &id) == 3) {
    beginning += "_" + std::to_string(pipe);
    found.set(static_cast<uint16_t>(type), id);
  } else if (parse_pipe_file_name(path, &found) != 0) {
    return -1;
  }
  // The name is built again from the numbers and compared. BRAKPIPE.020039.7.MMAP gives 20039 and
  // so a name without the zero, which differs. A type beyond 16 bits is caught in the same way, as
  // the cast has changed it.
  if (name != file_name(beginning, found)) return -1;
  *service = found;
  *number = pipe;
  return 0;
}
