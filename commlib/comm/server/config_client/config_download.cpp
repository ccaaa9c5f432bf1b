/*
 * Brings one file from a configuration server into cfg/, over a link that the caller has made or,
 * for a tool, one that is made here. download() checks the name, lets fetch() gather the content
 * in memory, and stores it only when its MD5 agrees, so a broken transfer leaves the old file
 * alone. fetch() asks for piece after piece, and take_piece() judges the replies. The outcome
 * travels back in a Download, whose `known` tells what to remember of the file.
 * get_config_file_ex() finds a slave first, by its note or through the master, and turns the
 * Download into one number.
 */
#include "commlib/comm/server/config_client/config_download.h"

#include <algorithm>
#include <memory>

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/config_client/client_log.h"
#include "commlib/comm/server/config_client/server_addresses.h"
#include "commlib/qollib/os/thread/interruption.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/text/bounded_copy.h"

namespace cfgsvr {
namespace {

constexpr char kCaller[] = "get_config_file";

// Without this limit, a server that sends one byte at a time could keep the client busy for years.
constexpr QOL_Time_Value kLongestDownload(600);

constexpr char kMasterFile[] = "cfg/master_ip";
constexpr char kSlaveFile[] = "cfg/slave_ip";

// The number -2 has no name here: it comes from read_first_line() and is passed on as it is. The
// numbers from -5 down belong to Download::Step.
enum ExtraResult { kNoMasterFile = -1, kNoSlave = -3, kNoLink = -4 };

// The copy takes its length from the reply, so cfg_md5_ must not be longer than a Digest.
Digest digest_in(const CfgSvrGetConfigFileRsp& reply) {
  Digest digest;
  std::ranges::copy(reply.cfg_md5_, digest.begin());
  return digest;
}

Digest digest_of(const std::string& content) {
  Digest digest;
  QOL_LIB::md5(content.data(), content.size(), digest.data());
  return digest;
}

// Tells whether the reply says that the file is current. Then the length in the reply is 0. It is
// also 0 for an empty file, but that reply has the digest of an empty file.
bool says_current(const CfgSvrGetConfigFileRsp& reply) {
  return reply.cfg_len_ == 0 && digest_in(reply) != digest_of("");
}

enum class Piece { kTaken, kWrong, kOfTooLargeFile };

// Checks a reply, and appends its data to `content`.
Piece take_piece(const CfgSvrGetConfigFileRsp& reply, ServicesId own_service,
                 const std::string& name, std::string* content) {
  constexpr char kReader[] = "recv_config_file_rsp";
  const CfgSvrCfgBaseInfo& about = reply.cfg_base_info_;
  // Pieces are joined without any other mark, so a reply about another file or service would
  // otherwise be mixed into this one.
  if (ServicesId(about.svc_type_, about.svc_id_) != own_service || about.cfg_name_ != name) {
    CFGSVR_ERROR("%s recv error file, file_name %s, recv_name %s", kReader, name.c_str(),
                 about.cfg_name_);
    return Piece::kWrong;
  }
  // The length of the whole file is judged before any byte is added, so a file that is too large
  // is refused at its first reply.
  if (reply.cfg_len_ > kLargestFile) {
    CFGSVR_ERROR("%s recv file too large, %s, recv_len=%zu, data_len_=%u", kReader, name.c_str(),
                 content->size(), reply.data_len_);
    return Piece::kOfTooLargeFile;
  }
  content->append(reinterpret_cast<const char*>(reply.data_buf_), reply.data_len_);
  if (content->size() == reply.cfg_len_) {
    CFGSVR_INFO("%s get config file, |%s|%u|", kReader, about.cfg_name_, reply.cfg_len_);
  } else if (content->size() > reply.cfg_len_ || reply.data_len_ == 0) {
    // Either there are more bytes than the file has, such as 3 of 2, or the piece is empty while
    // some are due. After an empty piece, the next request would ask for the same place again.
    CFGSVR_ERROR("%s get config file failed, %s, recv_len=%zu, cfg_len=%u", kReader, name.c_str(),
                 content->size(), reply.cfg_len_);
    return Piece::kWrong;
  }
  // This is also reached while more pieces are due. The loop in fetch() compares the lengths to
  // tell whether it must go on.
  return Piece::kTaken;
}

// Fetches the content of a file, unless the file is current: then the result has `known`.
Download fetch(ConfigLink& link, ServicesId own_service, const std::string& name,
               std::string* content) {
  // This is read once, before the first request. If the file is missing, its digest is all zeros,
  // so the server sends the content.
  const KnownFile file = look_at(name);
  CfgSvrGetConfigFileReq request{};
  request.cfg_base_info_.svc_type_ = own_service.services_type_;
  request.cfg_base_info_.svc_id_ = own_service.services_id_;
  QOL_LIB::bounded_strcpy(request.cfg_base_info_.cfg_name_, name.c_str());
  std::ranges::copy(file.id, request.cfg_md5_);

  // The reply has room for the data of a piece, so it lies on the heap, and one object serves all
  // rounds.
  const auto reply = std::make_unique<CfgSvrGetConfigFileRsp>();
  const QOL_Time_Value deadline = QOL_OS::get_uptime() + kLongestDownload;
  const auto fail = [&](int32_t code) {
    CFGSVR_ERROR(" %s recv rsp pkg for %s failed, ret=%d, error: %s", kCaller, name.c_str(), code,
                 last_error());
    return Download{Download::kReply, code};
  };
  do {
    // The bytes received so far are the place where the next piece begins. With pieces of 64000
    // bytes, a file of 150000 is asked for at 0, 64000 and 128000.
    request.recv_len_ = static_cast<uint32_t>(content->size());
    if (const int32_t result = link.send_config_file_req(request)) {
      CFGSVR_ERROR(" %s send req pkg for %s failed, ret=%d, error: %s", kCaller, name.c_str(),
                   result, last_error());
      return {Download::kSend, result};
    }
    if (const int32_t result = link.recv_config_file_rsp(name, reply.get())) return fail(result);
    // This must come before take_piece(), which would take the length 0 for a whole, empty file.
    // The digest check at the end would then fail.
    if (says_current(*reply)) return {.known = file};
    if (QOL_OS::get_uptime() > deadline || QOL_OS::interrupted())
      return fail(comm::kConfigFileFailed);
    const Piece piece = take_piece(*reply, own_service, name, content);
    if (piece != Piece::kTaken) {
      Download failed = fail(comm::kConfigFileFailed);
      // The path and version are those of the local file, which stays, but the digest is that of
      // the refused one. Remembering it keeps the client from asking for the same large file in
      // each pass.
      if (piece == Piece::kOfTooLargeFile)
        failed.known = {file.path, file.version, digest_in(*reply)};
      return failed;
    }
  } while (content->size() < reply->cfg_len_);

  // The digest is that of the last reply. If the file changes on the server between two pieces,
  // the mixture fails here. `known` stays empty, as nothing is stored yet.
  if (digest_of(*content) == digest_in(*reply)) return {.length = reply->cfg_len_};
  CFGSVR_ERROR(" %s md5 check error", kCaller);
  return {Download::kDigest, comm::kConfigFileFailed};
}

// Uses a link of its own for one question. A link that can't be made and a question that fails are
// the same to the caller, and only the log has the code.
bool ask_for_slave(const ConfigServer& master, ServicesId service, ConfigServer* slave) {
  ConfigLink link;
  int32_t result = link.init_plov_ex(master);
  if (result != 0) {
    CFGSVR_ERROR("%s init plov error, ret=%d", "get_slave_cfgsvr_info_by_svcid", result);
  } else {
    result = link.get_slave_cfgsvr_info_by_svcid(service, slave);
  }
  if (result != 0)
    CFGSVR_ERROR("%s get slave cfgsvr info from master cfgsvr failed, ret=%d", "get_config_file_ex",
                 result);
  return result == 0;
}

}  // namespace

Download download(ConfigLink& link, ServicesId own_service, const std::string& name) {
  // The name is refused before it reaches the server or a path on the disk.
  if (!is_safe_name(name)) {
    CFGSVR_ERROR(" %s refuses a name that is no file's in cfg/", kCaller);
    return {Download::kStore, comm::kConfigFileFailed};
  }
  std::string content;
  Download file = fetch(link, own_service, name, &content);
  if (file.code != 0) return file;
  if (file.known) {
    CFGSVR_INFO(" %s local config file [%s] is newest, no need update", kCaller, name.c_str());
    return file;
  }

  // Stays empty if the name isn't an archive's, or if the same archive was there already and
  // nothing was unpacked.
  std::optional<QOL_LIB::Unzipped> unpacked;
  const int32_t stored = name.ends_with(".zip")
                             ? write_and_uncompress_file(name, content, &unpacked)
                             : write_local_file_with_lock(name, content);
  // Looks at the disk instead of using the digest of `content`, as another server may have
  // replaced the file since.
  if (stored == 0) file.known = look_at(name);
  // This is asked before `stored`, because an unpacking that another try may complete also makes
  // the storing fail. The step to report is then kUnpack, not kStore.
  if (unpacked && !unpacked->whole) {
    file.code = comm::kConfigFileFailed;
    CFGSVR_ERROR(" %s uncompress file %s error, ret=%d", kCaller, name.c_str(), file.code);
    file.failed_at = Download::kUnpack;
    file.ran_short = unpacked->ran_short();
    if (const std::string& obstacle = unpacked->obstacle; !obstacle.empty())
      file.known = KnownFile::blocked(obstacle, digest_of(content));
  } else if (stored != 0) {
    file.code = stored;
    CFGSVR_ERROR(" %s write file %s local error, ret=%d", kCaller, name.c_str(), stored);
    file.failed_at = Download::kStore;
  } else {
    CFGSVR_INFO(" %s config update succ, %s", kCaller, name.c_str());
  }
  return file;
}

int32_t get_config_file_ex(ServicesId service, const std::string& name) {
  std::string master_ip;
  if (const int32_t result = read_first_line(kMasterFile, &master_ip)) {
    QOL_LOG(QOL_LIB::kLogError, "[TAG:][%s] %s master ip config file %s error", __func__,
            result == kNoMasterFile ? "open" : "read", kMasterFile);
    return result;
  }
  QOL_LOG(QOL_LIB::kLogInfo, "[TAG:][%s] get master ip %s from config file %s", __func__,
          master_ip.c_str(), kMasterFile);
  return get_config_file_ex(master_ip, service, name);
}

int32_t get_config_file_ex(const std::string& master_ip, ServicesId service,
                           const std::string& name) {
  CFGSVR_INFO("%s begin get file %s|%s|%u|%u", __func__, master_ip.c_str(), name.c_str(),
              service.services_type_, service.services_id_);
  const ConfigServer master = ConfigServer::master_at(master_ip);
  ConfigServer slave;
  const int32_t note_result = get_slave_cfgsvr_info_from_file(kSlaveFile, &slave);
  if (note_result != 0) {
    CFGSVR_INFO(
        "%s get slave cfgsvr info from file %s failed, ret=%d, will get slave info from master "
        "cfgsvr",
        __func__, kSlaveFile, note_result);
    if (!ask_for_slave(master, service, &slave)) return kNoSlave;
  }
  CFGSVR_INFO("%s master cfgsvr %s", __func__, master.text().c_str());
  CFGSVR_INFO("%s slave cfgsvr %s", __func__, slave.text().c_str());

  ConfigLink link;
  int32_t result = link.init_plov_ex(slave);
  // Only a slave that came from the note is worth a second question. Without a note, the master
  // has just named this one.
  if (result != 0 && note_result == 0) {  // the slave may have changed since it was noted
    if (!ask_for_slave(master, service, &slave)) return kNoSlave;
    result = link.init_plov_ex(slave);
  }
  if (result != 0) {
    CFGSVR_ERROR("%s init plov to slave cfgsvr error, ret=%d", __func__, result);
    return kNoLink;
  }
  // The note is written only when the link stands, so a slave that can't be reached doesn't
  // replace the one noted before.
  write_slave_cfgsvr_info(kSlaveFile, slave);

  const Download file = download(link, service, name);
  if (file.code != 0) return file.failed_at;
  CFGSVR_INFO(
      "%s %s, %s", __func__,
      file.length > 0 ? "config file updated succ" : "config now newest and not need update",
      name.c_str());
  // The cast can't overflow, as take_piece() refuses files above kLargestFile, which is 52428800.
  return static_cast<int32_t>(file.length);
}

}  // namespace cfgsvr
