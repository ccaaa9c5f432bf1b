/*
 * Stores the Java object and classes that callbacks need, and checks the objects and players that
 * requests bring.
 */
#include "derivuz/kyt_sdk/interface/java/sdk/family.h"

#include "derivuz/kyt_sdk/base/sdk_state.h"

namespace kyt_sdk_impl::java {

void SdkCall::prepare(const Callback& callback, const char* record_class,
                      const Package& accounts) const {
  // Classes can't be looked up without an environment.
  if (!env) return;
  // An object that is already kept stays, so a later feature's init doesn't replace it.
  if (!family.game.current() && KytSdkFramework::if_init_succ())
    family.game.replace(std::make_shared<Listener>(env, self));
  // Replaced as a whole at each init, so a callback never sees classes from two inits mixed.
  family.classes[callback.number].replace(std::shared_ptr<RecordClasses>(new RecordClasses{
      {env, record_class}, {{env, accounts.account_info}, {env, accounts.account_id}}}));
}

bool SdkCall::is_given(const Fields& object, const char* what) const {
  if (!object.ok()) SDK_LOG_AS_LIMITED(kLogError, name, "fail to get %s object class", what);
  return object.ok();
}

std::optional<KytSdkAccount> SdkCall::player_in(FieldReader& request, const char* what) const {
  if (!is_given(request, what)) return {};
  return read_account(request);
}

int32_t refuse_empty(const KytSdkAccount& player, const char* field) {
  SDK_LOG_PLAYER_LIMITED(kLogError, KytSdkAccountAdapter::from_public(player), "recv empty %s",
                         field);
  return kInvalidCall;
}

}  // namespace kyt_sdk_impl::java
