/*
 * Packs the sequence number, channel and player of a request into JSON, and reads them from the
 * reply that brings them back. The names of the members are written out in both functions and have
 * to match. Reading forgives single members, which become 0 or empty if they are missing or of the
 * wrong type, but text that isn't one JSON object gives nothing.
 */
#include "derivuz/kyt_sdk/uic/backend/src_pkg_callback.h"

#include <cstring>

#include "derivuz/kyt_sdk/base/json.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl {
namespace {

constexpr size_t kLongestAccount = 63;

}  // namespace

SrcPkgCallback::SrcPkgCallback(const AccountRecord& account, uint32_t seq)
    : seq_(seq),
      channel_id_(account.channel_id_),
      account_type_(account.account_id_.account_type_),
      account_(account.account_id_.account_,
               strnlen(account.account_id_.account_, kLongestAccount)) {}

// Compares no more than the 63 bytes that a package keeps, so an account that was cut still
// matches its player.
bool SrcPkgCallback::names(const AccountId& player) const {
  return account_type_ == player.account_type_ &&
         strncmp(account_.c_str(), player.account_, kLongestAccount) == 0;
}

std::string src_pkg_callback_pack(const SrcPkgCallback& package) {
  JsonBuffer json;
  JsonWriter writer(json);
  writer.StartObject();
  writer.Key("seq_");
  writer.Uint(package.seq_);
  writer.Key("channel_id_");
  writer.Uint(package.channel_id_);
  writer.Key("account_type_");
  writer.Uint(package.account_type_);
  writer.Key("account_");
  writer.String(package.account_.c_str());
  writer.EndObject();
  return json.GetString();
}

std::optional<SrcPkgCallback> src_pkg_callback_unpack(std::string_view text) {
  JsonDocument json;
  // Parses without recursion, because the text comes from outside: 100000 opening brackets would
  // otherwise use up the stack.
  json.Parse<rapidjson::kParseIterativeFlag>(text.data(), text.size());
  if (json.HasParseError() || !json.IsObject()) {
    SDK_LOG_LIMITED(kLogError, "fail to parse json, code=%d, str=%.*s", json.GetParseError(),
                    static_cast<int>(text.size()), text.data());
    return {};
  }
  const auto number = [&json](const char* name) {
    const auto member = json.FindMember(name);
    // A negative number isn't a Uint, so -1 is read as 0.
    return member != json.MemberEnd() && member->value.IsUint() ? member->value.GetUint() : 0;
  };
  SrcPkgCallback package;
  package.seq_ = number("seq_");
  package.channel_id_ = number("channel_id_");
  package.account_type_ = number("account_type_");
  const auto account = json.FindMember("account_");
  if (account != json.MemberEnd() && account->value.IsString()) {
    package.account_ = std::string(account->value.GetString()).substr(0, kLongestAccount);
  }
  return package;
}

}  // namespace kyt_sdk_impl
