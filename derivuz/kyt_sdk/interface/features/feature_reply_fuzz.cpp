// Whatever bytes the backend sends as a reply, the game can read all of the record that its
// callback gets. And for each picture and each profile that it has asked for, the game gets exactly
// one callback.
//
// The first byte of an input chooses the command of the reply. Its highest bit decides whether the
// reply is changed so that it matches the request that waits.
#include <cstring>
#include <string>

#include "derivuz/kyt_sdk/interface/features/testing/running_features.h"
#include "derivuz/kyt_sdk/link/testing/sent_messages.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "include/kyt_sdk/safe_mode.h"
#include "include/kyt_sdk/sensitive_operations.h"

using namespace kyt_sdk_impl;

namespace {

constexpr uint32_t kCommands[] = {
    commands::kProfileReply,   commands::kPictureReply,      commands::kDataQueryReply,
    commands::kSafeModeStatus, commands::kSafeModePageReply, commands::kSafeModeResult,
    commands::kVerifyResult,   commands::kManageUrlReply,    commands::kVerifyMethodsReply};
constexpr KytSdkAccount kAnn = {"Ann", KYT_SDK_ACCOUNT_OPENID, 1, 77, 5, 0, 0, {}};

// How long a picture waits for the backend's reply. A profile doesn't wait so long.
constexpr std::chrono::seconds kLongestTimeOut{6};

int callbacks;

// Reads all bytes, so that the address sanitiser notices those that may not be read. The result
// depends on the bytes, or the compiler could leave out the reading.
int32_t read_all(const void* bytes, size_t length) {
  ++callbacks;
  return std::string(static_cast<const char*>(bytes), length).ends_with('!');
}

// Returns the text's length. The array must hold a NUL.
template <size_t size>
size_t length_of(const char (&text)[size]) {
  if (strnlen(text, size) == size) __builtin_trap();
  return strlen(text);
}

template <class Record>
int32_t read_title_and_tip(const Record* record) {
  if (length_of(record->title) != record->title_len) __builtin_trap();
  if (length_of(record->tip) != record->tip_len) __builtin_trap();
  return 0;
}

struct Game : RunningFeatures {
  Game() {
    const KytSdkDataQueryInitInfo query = {
        [](auto* answer) { return read_all(answer->query_info, answer->query_info_len); }};
    const SafemodeInitData safe_mode = {
        [](auto* update) { return read_all(update->safe_code, length_of(update->safe_code)); },
        [](auto* page) {  // also reads the first byte of the trace id
          return read_all(page->url, strlen(page->url)) + !*page->trace_id;
        },
        [](auto* result) { return read_all(result->trace_id, strlen(result->trace_id)); }};
    const YufSdkSensitiveInitInfo sensitive = {
        [](auto* limit) {
          return read_all(limit->url, length_of(limit->url)) + read_title_and_tip(limit);
        },
        read_title_and_tip, [](auto* page) { return read_all(page->url, length_of(page->url)); }};
    const KytSdkUidcInitInfo profile = {
        [](auto* answer) { return read_all(answer->data, answer->data_len); }};
    const KytSdkPictureCheckInitInfo picture = {
        [](auto* verdict) { return read_all(verdict->error_msg, strlen(verdict->error_msg)); }};
    kyt_sdk_get_user_data_query_interf(&query);
    yuf_sdk_get_safemode_interf(&safe_mode);
    yuf_sdk_get_sensitive_interf(&sensitive);
    profiles = kyt_sdk_get_uidc_interf(&profile);
    pictures = kyt_sdk_get_picture_check_interf(&picture);
  }

  // Both send a request, and return the reply changed so that it matches this request. A reply that
  // is too short for that, or can't be read, is returned as it is.
  std::string ask_for_profile(std::string reply) const {
    constexpr size_t kSeqAt = 8;
    const UidcGetUserProfileReq request = {kAnn, 0, nullptr, 0, 0};
    profiles->get_user_profile(&request);
    const std::string seq = take_sent_messages().at(0).body.substr(kSeqAt, 4);
    return reply.size() < kSeqAt ? reply : reply.replace(kSeqAt, seq.size(), seq);
  }

  std::string ask_about_picture(const std::string& reply) const {
    KytSdkPictureCheckInfo picture = {};
    picture.account = kAnn;
    picture.pic_url = "";
    pictures->check_picture(&picture);
    const auto request = unpacked_record<UicCheckReq>(take_sent_messages().at(0).body);
    UicCheckBatchRsp record;
    if (record.unpack_from_buffer(reply.data(), reply.size(), nullptr) != 0) return reply;
    strcpy(record.callbackdata_, request.other_data_.callbackdata_);
    return packed_record(record);
  }

  const KytSdkUidcInterf* profiles;
  const KytSdkPictureCheckInterf* pictures;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  if (size == 0 || size > 32768) return 0;
  static Game game;
  const uint32_t command = kCommands[(bytes[0] & 0x7F) % std::size(kCommands)];
  std::string reply(bytes + 1, bytes + size);
  if (command != commands::kProfileReply && command != commands::kPictureReply) {
    game.receive(command, reply, kAnn);
    return 0;
  }
  callbacks = 0;
  const std::string matching = command == commands::kProfileReply ? game.ask_for_profile(reply)
                                                                  : game.ask_about_picture(reply);
  if (bytes[0] & 0x80) reply = matching;
  game.receive(command, reply, kAnn);
  game.receive(command, reply, kAnn);
  game.wait(kLongestTimeOut);
  if (callbacks != 1) __builtin_trap();
  return 0;
}
