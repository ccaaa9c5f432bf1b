#include "derivuz/kyt_sdk/uic/request/src_pkg_callback.h"

#include <charconv>
#include <cstring>

#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/thread_own.h"
#include "derivuz/kyt_sdk/base/json.h"
#include "derivuz/kyt_sdk/base/log/log.h"
#include "derivuz/kyt_sdk/uic/request/field_writer.h"

namespace kyt_sdk_impl {
namespace {

// The parser calls these functions for what it finds in a text, and they pick out the members of a
// package. So no rapidjson::Document is needed, which would allocate memory. A function that
// returns false stops the parser: what stands outside of an object belongs to no package.
struct PackageReader : rapidjson::BaseReaderHandler<rapidjson::UTF8<>, PackageReader> {
  bool StartObject() {
    ++depth;
    return true;
  }
  bool EndObject(size_t) {
    --depth;
    return true;
  }
  bool StartArray() { return depth > 0 && StartObject(); }
  bool EndArray(size_t size) { return EndObject(size); }
  bool Default() { return depth > 0; }

  bool Key(const char* text, size_t length, bool) {
    const std::string_view name(text, length);
    number = name == "seq_"            ? &package.seq_
             : name == "channel_id_"   ? &package.channel_id_
             : name == "account_type_" ? &package.account_type_
                                       : nullptr;
    is_account = name == "account_";
    return true;
  }
  bool RawNumber(const char* text, size_t length, bool) {
    uint32_t value;
    const auto [end, error] = std::from_chars(text, text + length, value);
    if (error == std::errc() && end == text + length && depth == 1 && number) *number = value;
    return Default();
  }
  bool String(const char* text, size_t, bool) {
    if (depth == 1 && is_account) QOL_LIB::bounded_strcpy(package.account_, text);
    return Default();
  }

  SrcPkgCallback package;
  int depth = 0;
  uint32_t* number = nullptr;  // the member that the last key named, if it is a number
  bool is_account = false;     // whether the last key named the account
};

}  // namespace

SrcPkgCallback::SrcPkgCallback(const AccountRecord& account, uint32_t seq)
    : seq_(seq),
      channel_id_(account.channel_id_),
      account_type_(account.account_id_.account_type_) {
  QOL_LIB::bounded_strcpy(account_, account.account_id_.account_);
}

bool SrcPkgCallback::names(const AccountId& player) const {
  return account_type_ == player.account_type_ &&
         strncmp(account_, player.account_, sizeof(account_) - 1) == 0;
}

void src_pkg_callback_pack(const SrcPkgCallback& package, char (&json)[512]) {
  FieldWriter text(json);
  text << R"({"seq_":)" << package.seq_ << R"(,"channel_id_":)" << package.channel_id_
       << R"(,"account_type_":)" << package.account_type_ << R"(,"account_":)";
  rapidjson::Writer(text).String(package.account_);  // allocates nothing for a single text
  text << "}";
}

std::optional<SrcPkgCallback> src_pkg_callback_unpack(std::string_view json) {
  using Parser = rapidjson::GenericReader<rapidjson::UTF8<>, rapidjson::UTF8<>, JsonAllocator>;
  // RapidJSON 1.1.0 would read outside of its table to work out 0.0000000001e-2147483639. So it
  // hands over the numbers as texts.
  constexpr unsigned kFlags =
      rapidjson::kParseIterativeFlag | rapidjson::kParseNumbersAsStringsFlag;
  rapidjson::MemoryStream text(json.data(), json.size());
  PackageReader reader;
  const rapidjson::ParseResult result = QOL_LIB::thread_own<Parser>().Parse<kFlags>(text, reader);
  if (result) return reader.package;
  SDK_LOG_LIMITED(kLogError, "fail to parse json, code=%d, str=%.*s", result.Code(),
                  static_cast<int>(json.size()), json.data());
  return {};
}

}  // namespace kyt_sdk_impl
