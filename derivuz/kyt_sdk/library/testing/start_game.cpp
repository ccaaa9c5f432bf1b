// A game server that calls one of the functions that start the library: twice, and once more after
// the release:
//
//   start_game FUNCTION BACKEND
//
// The output is what the function returned each time. The built-in host names of all proxies lead
// to BACKEND.
#include <kyt_sdk/kyt_sdk.h>
#include <kyt_sdk/start_by_file.h>

#include <cstdio>
#include <cstring>
#include <functional>
#include <map>
#include <string>

#include "derivuz/kyt_sdk/link/address/default_domains.h"
#include "testing/network/fixed_resolver.h"

namespace {

const uint32_t game_id = 1234;
KytSdkInitInfo game = {nullptr, game_id, {}};
KytSdkAccessInfo access = {KYT_SDK_NETWORK_OTHER, KYT_SDK_ENVIRONMENT_PRODUCT, {}};
const KytSdkVajInitInfo vaj = {"/opt/game", game_id};

std::string answer(int32_t result) { return std::to_string(result); }
// The return type of the start function picks the overload. One that returns a table is answered
// with "null" or with the table's init_result, read after one call of proc().
std::string answer(const KytSdkCommInterf* library) {
  if (!library) return "null";
  library->proc();
  return std::to_string(library->init_result);
}

// START(kyt_sdk_init_interf, &game) becomes {"kyt_sdk_init_interf", [] { return
// answer(kyt_sdk_init_interf(&game)); }}. The arguments are evaluated when the lambda runs, so
// main() can still fill `game` and `access` after this map is built.
#define START(function, ...)                                \
  {                                                         \
#function, [] { return answer(function(__VA_ARGS__)); } \
  }
const std::map<std::string, std::function<std::string()>> kStarts = {
    START(kyt_sdk_init_interf, &game),
    START(kyt_sdk_get_comm_interf, &game),
    START(kyt_sdk_init_with_domain_interf, &game, &access.domains),
    START(kyt_sdk_init_with_access_info_interf, &game, &access),
    START(kyt_sdk_init_with_proc_interf, &game),
    START(kyt_sdk_init_with_domain_and_proc_interf, &game, &access.domains),
    START(kyt_sdk_init_with_access_info_and_proc_interf, &game, &access),
    START(kyt_sdk_simplified_init_interf, &game_id),
    START(kyt_sdk_simplified_init_with_domain_interf, &game_id, &access.domains),
    START(kyt_sdk_simplified_init_with_proc_interf, &game_id),
    START(kyt_sdk_get_comm_interf_ex, &game),
    START(kyt_sdk_init_with_access_info_for_hopvex_interf, &game, &access),
    START(yuf_sdk_init_with_vaj_interf, &vaj),
    START(yuf_sdk_init_with_vaj_interf_asia, &vaj),
    START(yufsdk_vaj_init_simple, game_id, "/opt/game"),
    START(yufsdk_vaj_init_asia_simple, game_id, "/opt/game"),
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return 2;
  const char* const backend = arguments[2];
  // The literal has 20 characters and a NUL. If auth_token grew to 21 bytes, the NUL would be
  // copied too, and beyond that memcpy() would read past the literal.
  memcpy(game.auth_token, "a token that fills !", sizeof(game.auth_token));  // no room for a NUL
  access.domains = {backend, backend, nullptr, nullptr};
  FixedResolver::Names names;
  for (const auto& domains : kyt_sdk_impl::kDefaultDomains) {
    names[domains.data_proxy_domain_] = {backend};
    names[domains.busi_proxy_domain_] = {backend};
  }
  // Made before the first start and kept until main() returns, so it is there for all three
  // starts.
  const FixedResolver resolver(names);
  const auto& start = kStarts.at(arguments[1]);
  // Declarators are initialised from left to right, so `first` really is the first call. The third
  // is in the printf() below, after the release.
  const std::string first = start(), second = start();
  const int32_t released = kyt_sdk_release_busi_interf();
  printf("%s %s %s", first.c_str(), second.c_str(), start().c_str());
  return released;
}
