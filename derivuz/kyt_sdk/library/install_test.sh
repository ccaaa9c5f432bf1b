#!/usr/bin/env bash
# install_test.sh BUILD_FOLDER LIBDIR SANITIZERS
#
# Installs the library into a temporary folder. Builds the installed examples, and the programs in
# the README and in kyt_sdk.h, and runs some of them. Follows the links of the installed pages. At
# the end it makes the mistakes that newcomers make.
set -euo pipefail
build=$1 libdir=$2 flags=${3:+-fsanitize=$3}
source=$(cd "$(dirname "$0")/../../.." && pwd)
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT

cmake --install "$build" --prefix "$work/usr" >/dev/null
cp -r "$work/usr/share/doc/kyt_sdk/examples" "$work"

# The game contains a static protobuf of another version. If the library called a function of this
# protobuf, it would end the process.
cat >"$work/protobuf.c" <<'END'
#include <stdlib.h>
void games_protobuf(void) {}
void add_descriptors(void) __asm__("_ZN6google8protobuf8internal20AddDescriptorsRunnerC1EPKNS1_15DescriptorTableE");
void add_descriptors(void) { abort(); }
END
cc -c -o "$work/protobuf.o" "$work/protobuf.c"
ar rc "$work/libprotobuf.a" "$work/protobuf.o"
own_protobuf="-u games_protobuf $work/libprotobuf.a"

cmake -G Ninja -S "$work/examples/game_server" -B "$work/with_cmake" \
  -DCMAKE_PREFIX_PATH="$work/usr" -DCMAKE_C_FLAGS="$flags" -DCMAKE_C_STANDARD_LIBRARIES="$own_protobuf" >/dev/null
cmake --build "$work/with_cmake" >/dev/null
"$build/demo" "$work/with_cmake/game_server"

cmake -G Ninja -S "$work/examples/module" -B "$work/modules" \
  -DCMAKE_PREFIX_PATH="$work/usr" -DCMAKE_CXX_FLAGS="$flags" >/dev/null
cmake --build "$work/modules" >/dev/null
OTHER_MODULES=$work/modules "$build/derivuz/kyt_sdk/interface/interface_test" \
  --gtest_filter='ExampleModules.*' | grep 'PASSED.* [1-9]'

export PKG_CONFIG_PATH=$work/usr/$libdir/pkgconfig LD_LIBRARY_PATH=$work/usr/$libdir
compile() { cc $flags "$@" $(pkg-config --cflags --libs kyt_sdk); }
compile -o "$work/game_server" "$work/examples/game_server/game_server.c" $own_protobuf
"$build/demo" "$work/game_server"

fail() { echo "$*" >&2; exit 1; }

# The examples say themselves how they are built.
export CGO_CFLAGS=-I$work/usr/include CGO_LDFLAGS=-L$work/usr/$libdir
export GOCACHE=$build/examples/go_server.cache
for folder in "$work"/examples/*_server; do
  command=$(grep -rhoP '^(//)?\s+\K(cc|c\+\+|go build|javac) .*' "$folder" | head -n 1)
  (cd "$folder" && eval "${command:?is missing in $folder}") || fail "$folder can't be built"
done

manual=$work/usr/include/kyt_sdk/kyt_sdk.h

for header in "$work"/usr/include/kyt_sdk/*.h; do
  [ "$header" = "$manual" ] || grep -qwF "${header##*/}" "$manual" ||
    fail "kyt_sdk.h doesn't lead to ${header##*/}"
done

for page in $(find "$work/usr/share/doc/kyt_sdk" -name '*.md'); do
  for link in $(grep -oP '\]\(\K[^)#]+' "$page"); do
    [ -e "${page%/*}/$link" ] || fail "$page leads to $link, which is not installed"
  done
done

sed -n '/^```c$/,/^```$/{ /^```/!p }' "$source/README.md" >"$work/readme.c"

# The program in the comment at the top of kyt_sdk.h, and before it what every game has anyway.
cat >"$work/manual.c" <<'END'
#include <stdint.h>
static const uint8_t my_packet[20] = {0, 0, 0, 1, 0, 20};
static const uint32_t my_packet_length = sizeof(my_packet);
static int32_t my_send(const char* player, const uint8_t* data, uint32_t length) {
  return player && data && length ? 0 : 1;
}
static int32_t my_kick(const char* player) { return player ? 0 : 1; }
END
sed -n '\|^//   #include|,\|^// Build it|{ \|^// Build it|!s|^// *||p }' "$manual" >>"$work/manual.c"

# When these programs run without a backend, they use the installed file with the default settings.
root=$work/root nobody=127.0.0.2
install -D -t "$root/TEMP/kytsdk_cfg" "$work/usr/share/kyt_sdk/kyt_sdk_conf.xml"

for sample in readme manual; do
  for language in c99 c++11 c++14 c++17 c++20; do
    compile -Wall -Werror -fsyntax-only -std=$language -x ${language%%[0-9]*} "$work/$sample.c"
  done
  compile -o "$work/$sample" "$work/$sample.c"
  "$build/demo" "$work/$sample" | grep "packet is on its way" || fail "$sample: fails with a backend"
  said=$(KYT_SDK_ROOT=$root "$work/$sample" $nobody) || fail "$sample: ends without a backend"
  [[ $said == "No backend answers at $nobody"*"packet is on its way" ]] ||
    fail "$sample: without a backend it says: $said"
done

# The example's player isn't punished then, and leaves by herself.
said=$(KYT_SDK_ROOT=$root "$work/game_server" $nobody) && fail "the example succeeds without a backend"
[[ $said == *"No backend answers"*"Ann is gone" ]] || fail "without a backend the example says: $said"

# A game that crashes after seven seconds. By then, the library's first question to the backend
# would have timed out if the demo's backend didn't answer it.
cat >"$work/crash.c" <<'END'
#include <kyt_sdk/kyt_sdk.h>
#include <stdlib.h>
#include <unistd.h>
int main(int count, char** arguments) {
  const char* backend = arguments[count - 1];
  const KytSdkProxyDomainInfo proxies = {backend, backend, backend, backend};
  const KytSdkInitInfo game = {.game_id = 1234, .auth_token = "token"};
  if (kyt_sdk_init_with_domain_interf(&game, &proxies) != 0) return 1;
  sleep(7);
  abort();
}
END
compile -o "$work/crash" "$work/crash.c"
said=$("$build/demo" "$work/crash") && fail "a crash is fine with the demo"
[[ $said == *Aborted* ]] || fail "the demo doesn't name the game's signal: $said"
[[ $said != *"time out"* ]] || fail "the demo's backend leaves a question unanswered: $said"
log=$(grep 'kyt_sdk.log$' <<<"$said") && grep -q "init start" "$log" || fail "its log is gone: $said"

# The help needs only these three programs. Without any others, `run` can neither install nor build.
mkdir "$work/bin"
ln -s "$(command -v bash)" "$(command -v dirname)" "$(command -v sed)" "$work/bin"
for words in help --help "demo --help" "bench --help" "test asan --help"; do
  PATH=$work/bin "$source/run" $words | grep "run demo" >/dev/null || fail "./run $words doesn't help"
done

grep -q '<log_level_> 4 <' "$root/TEMP/kytsdk_cfg/kyt_sdk_conf.xml" || fail "the defaults are missing"
python3 -c 'import sys, xml.dom.minidom as xml; xml.parse(sys.argv[1])' \
  "$root/TEMP/kytsdk_cfg/kyt_sdk_conf.xml" || fail "the defaults are not what their first line says"
if grep -E 'fail to read xml|config file is not exist' "$root/TEMP/kyt_sdk.log"; then
  fail "the library doesn't read its default settings"
fi
