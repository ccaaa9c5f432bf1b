/*
 * Turns the account object inside a Java request into a KytSdkAccount, and turns a KytSdkAccount
 * back into such an object for a callback's record. Reading goes inwards, from the request to
 * account_info to account_id, and a failure at one level ends it without a player. The package is
 * found by probing the request, and is remembered across calls and threads. Writing goes the other
 * way: the inner object is made first, because the outer one needs a reference to it.
 */
#include "derivuz/kyt_sdk/interface/java/sdk/account.h"

#include <cinttypes>
#include <cstring>

#include "derivuz/kyt_sdk/base/account/account_adapter.h"
#include "derivuz/kyt_sdk/base/log/log.h"

namespace kyt_sdk_impl::java {
namespace {

// These are JNI field signatures, with a leading L and a closing semicolon. The names in Package
// are plain class names and can't be used here.
struct Signatures {
  const char* info;
  const char* id;
};

// Returns the class names of the package that the request uses. If the VM doesn't find a field, it
// makes an exception, which takes long. So the package of the last request is tried first.
const Signatures& signatures_in(const FieldReader& request) {
  static constexpr Signatures kOfPackage[] = {
      {"Lkytsdk/jni/KytSdkAccountInfo;", "Lkytsdk/jni/KytSdkAccountId;"},
      {"Lyufsdk/jni/YufSdkAccountInfo;", "Lyufsdk/jni/YufSdkAccountId;"}};
  static std::atomic<int> last{0};
  // The local copy keeps the result consistent if another thread changes `last` meanwhile.
  // Example: `last` is 0 and the request is from yufsdk. The probe fails, so `package` becomes 1 -
  // 0 = 1, which is stored and returned without a second probe.
  int package = last;
  if (!request.has("account_info", kOfPackage[package].info)) last = package = 1 - package;
  return kOfPackage[package];
}

Local<jobject> needed_object(FieldReader& fields, const char* name, const char* signature) {
  Local<jobject> object = fields.object(name, signature);
  // An object that is null while the reader is still ok() means that the field exists but holds
  // null. Only that case is logged here.
  if (!object && fields.ok()) SDK_LOG_LIMITED(kLogError, "fail to get object field of %s", name);
  return object;
}

}  // namespace

std::optional<KytSdkAccount> read_account(FieldReader& request) {
  const Signatures& signatures = signatures_in(request);
  const Local<jobject> info_object = needed_object(request, "account_info", signatures.info);
  FieldReader info(request.env(), info_object.get());
  const uint32_t plat_id = info.number("plat_id");
  const uint32_t game_id = info.number("game_id");
  const uint32_t world_id = info.number("world_id");
  const uint32_t channel_id = info.number("channel_id");
  const uint64_t role_id = info.long_number("role_id");
  // One check covers the five reads above, and also an info_object that is null.
  if (!info.ok()) return {};
  SDK_LOG(kLogDebug,
          "get plat_id: %u, game_id: %u, world_id: %u, channel_id: %u, role_id: %" PRIu64, plat_id,
          game_id, world_id, channel_id, role_id);

  const Local<jobject> id_object = needed_object(info, "account_id", signatures.id);
  FieldReader id(request.env(), id_object.get());
  const uint32_t type = id.number("account_type");
  const Copy text = id.bytes("account");
  if (!id.ok()) return {};
  // Covers both a null array and an empty one. The pointer in the log tells them apart.
  if (text.length == 0) {
    SDK_LOG_LIMITED(kLogError, "invalid account info, account=%p, len=0",
                    static_cast<const void*>(text.is_null ? nullptr : text.c_str()));
    return {};
  }
  // Here game_id comes before plat_id, unlike in the reads above. Both are uint32_t, so the
  // compiler wouldn't notice a swap.
  return KytSdkAccountAdapter::to_public(KytSdkAccountAdapter::set_account_from_buffer(
      text.c_str(), text.length, type, game_id, plat_id, world_id, channel_id, role_id));
}

void write_account(JNIEnv* env, const AccountClasses& classes, const KytSdkAccount& player,
                   FieldWriter* record) {
  FieldWriter id(env, classes.id);
  // The length is bounded by the array, since the text may fill it without a closing zero.
  id.bytes("account", player.account_, strnlen(player.account_, sizeof(player.account_)))
      .number("account_type", player.account_type_);

  FieldWriter info(env, classes.info);
  // Taken before the other fields are set, so that only a failure of the account's text, type or
  // object makes the record fail.
  const bool names_player =
      info.object("account_id", classes.id, id.ok() ? id.get() : nullptr).ok();
  const auto* const reserved = reinterpret_cast<const char*>(player.reserve_buf_);
  info.number("plat_id", player.plat_id_)
      .number("game_id", player.game_id_)
      .number("world_id", player.world_id_)
      .number("channel_id", player.channel_id_)
      .long_number("role_id", player.role_id_)
      .bytes("reserve_buf", reserved, strnlen(reserved, sizeof(player.reserve_buf_)));
  record->object("account_info", classes.info, names_player ? info.get() : nullptr);
}

}  // namespace kyt_sdk_impl::java
