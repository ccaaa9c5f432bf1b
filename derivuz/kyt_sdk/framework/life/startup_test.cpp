/*
 * Runs whole starts of the library against a test machine with a backend, and checks the result
 * the game gets, the files on disk and what the backend receives. A start sets state for the whole
 * process, so the tests that start the library do it in fresh processes, where no earlier start
 * shows. The replaced pthread_create() counts threads down, which lets a start fail halfway.
 */
#include "derivuz/kyt_sdk/framework/life/startup.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <pthread.h>

#include <atomic>
#include <cerrno>
#include <chrono>
#include <climits>
#include <string>
#include <thread>
#include <vector>

#include "commlib/qollib/os/file/directory.h"
#include "commlib/qollib/os/file/file.h"
#include "commlib/qollib/thread/locks/file_lock.h"
#include "derivuz/kyt_sdk/base/process/forked_child.h"
#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "derivuz/kyt_sdk/framework/life/life.h"
#include "derivuz/kyt_sdk/framework/testing/machine.h"
#include "derivuz/kyt_sdk/protocol/commands.h"
#include "testing/eventually.h"
#include "testing/files/folder_files.h"
#include "testing/hand_moved_clock.h"
#include "testing/modules/module_files.h"
#include "testing/process/fresh_process.h"

// How many threads the process can still start.
static std::atomic<int> threads_left{INT_MAX};

// The program's own definition comes before the C library's, so the library's threads are counted
// here too. With threads_left at 3, the next three calls see 3, 2 and 1 and go through. The fourth
// sees 0 and gets EAGAIN, as if the system had no threads left.
extern "C" int pthread_create(pthread_t* thread, const pthread_attr_t* attributes,
                              void* (*entry)(void*), void* argument) noexcept {
  // RTLD_NEXT skips this definition. Calling pthread_create by name would only lead back here.
  static const auto create =
      reinterpret_cast<decltype(&pthread_create)>(dlsym(RTLD_NEXT, "pthread_create"));
  if (threads_left-- <= 0) return EAGAIN;
  return create(thread, attributes, entry, argument);
}

namespace kyt_sdk_impl {
namespace {

TEST(Init, FailsAndSucceeds) {
  struct Case {
    const char* behaviour;
    uint32_t game_id;
    const char* token;
    std::string local_config;
    const char* domain;
    // kBackendUnreachable is the network status of a library that runs, while kInvalidInitArgument
    // comes from check(), which ends the start early.
    int32_t result;
    const char* recorded;  // in the init record
  };
  // In the fifth row, the file's id 20002 and token replace 0 and null, so the start succeeds,
  // with version 16. In the last two rows the file is refused as a whole: the game's id 20001 and
  // version 3 stay, but so does its null token, and check() fails.
  const Case kCases[] = {
      {"all is given", 20001, "t", "", "data.test", 0,
       "\"game_id\":20001,\"init_interf_version\":3"},
      {"no game", 0, "t", "", "data.test", kInvalidInitArgument, "\"init_ret\":50431201"},
      {"no token", 20001, nullptr, "", "data.test", kInvalidInitArgument, "\"init_ret\":50431201"},
      {"no backend", 20001, "t", "", "nowhere.test", kBackendUnreachable, "\"init_ret\":5043001"},
      {"the operator's file names all", 0, nullptr, local_config("20002", "data.test"), "", 0,
       "\"game_id\":20002,\"init_interf_version\":16"},
      {"a file without a game doesn't count", 20001, nullptr, local_config("0", "data.test"),
       "data.test", kInvalidInitArgument, "\"init_interf_version\":3"},
      {"a file without a proxy doesn't count", 20001, nullptr, local_config("20002", ""),
       "data.test", kInvalidInitArgument, "\"game_id\":20001"},
  };
  for (const Case& c : kCases) {
    SCOPED_TRACE(c.behaviour);
    in_fresh_process([&c] {
      const Machine machine;
      // The file has to exist before the start, which reads it ahead of checking the game's
      // arguments.
      if (!c.local_config.empty()) machine.write_file("kyt_sdk_local_conf.xml", c.local_config);
      EXPECT_EQ(Machine::init_as(c.game_id, c.token, c.domain), c.result);
      const std::string record = content_of("C:\\TEMP\\kyt_sdk_init.log");
      EXPECT_NE(record.find(c.recorded), record.npos) << record;
      sdk.fini(0);
    });
  }
}

// The log has 150 MB, and three older files of one, two and three bytes.
TEST(Init, LeavesTheLogToWhatTheSettingsSay) {
  const struct {
    const char* behaviour;
    const char* settings;
    std::string kept;  // the sizes of the older files, the large one left out
  } kCases[] = {
      {"four files of up to 200 MB",
       "<Config><log_config_><max_log_file_num_>4</max_log_file_num_><max_log_file_size_>"
       "200000000</max_log_file_size_></log_config_></Config>",
       "123"},
      {"three files of up to 100 MB, so a new one begins",
       "<Config><log_config_><max_log_file_num_>3</max_log_file_num_></log_config_></Config>", "1"},
      {"broken settings delete nothing", "<Config><log_config_><max_log_file_num_>4", "123"},
      {"without settings, two files are kept", nullptr, ""},
  };
  for (const auto& c : kCases) {
    // The first log is opened before check() refuses the id 0, so a failed start could delete old
    // files as well. Both starts must keep the same ones.
    for (const uint32_t game_id : {0, 20001}) {  // the start without an id fails
      SCOPED_TRACE(c.behaviour + std::to_string(game_id));
      in_fresh_process([&] {
        const Machine machine;
        QOL_OS::mkdir_path("C:\\TEMP\\kytsdk_cfg");
        if (c.settings) Machine::write_file("TEMP/kytsdk_cfg/kyt_sdk_conf.xml", c.settings);
        const std::string log = "C:\\TEMP\\kyt_sdk.log";
        QOL_OS::truncate(log, 150'000'000);
        for (const int number : {1, 2, 3})
          QOL_OS::truncate(log + "." + std::to_string(number), number);
        Machine::init_as(game_id, "t", "data.test");
        sdk.fini(0);
        std::string kept;
        for (const int number : {1, 2, 3, 4}) {
          uint64_t size = 0;
          QOL_OS::filesize(log + "." + std::to_string(number), &size);
          // A missing file leaves the size at 0, and the large log is over 3 bytes, so neither is
          // listed. With three files of up to 100 MB, the 150 MB log moves to .1 and the file of
          // one byte to .2, and the others go: "1" is left. With two files, only the large one
          // stays, which gives "".
          if (size > 0 && size <= 3) kept += std::to_string(size);
        }
        EXPECT_EQ(kept, c.kept);
      });
    }
  }
}

// Eight threads call init() at once. Each must get 0, also those that find the start under way or
// done, but the token may be reported just once.
TEST(Init, RunsOnceForAllThreads) {
  in_fresh_process([] {
    Machine machine;
    std::vector<std::thread> threads;
    for (int i = 0; i < 8; ++i) threads.emplace_back([] { EXPECT_EQ(Machine::init(), 0); });
    for (std::thread& thread : threads) thread.join();
    sdk.fini(0);
    // The report can arrive after init() has returned, so the test waits for the first one before
    // it counts.
    EXPECT_TRUE(eventually([&] { return machine.received(commands::kTokenReport) > 0; }));
    EXPECT_EQ(machine.received(commands::kTokenReport), 1u);
  });
}

TEST(Init, DoesNotStartTheLibraryAnewDuringARelease) {
  in_fresh_process([] {
    const Machine machine;
    EXPECT_EQ(Machine::init(), 0);
    const auto settings = config();
    KytSdkFramework::set_init_succ(false);  // as a release does before it waits for its turn
    EXPECT_EQ(Machine::init(), 0);
    // A second start would have put preliminary_conf() in place of these settings. The same object
    // shows that inner_init() didn't run again.
    EXPECT_EQ(config(), settings);
    EXPECT_FALSE(KytSdkFramework::if_init_succ());
    sdk.fini(0);
  });
}

TEST(Init, ChecksTheTypesThatGamesPass) {
  int32_t valid = -1;
  // A refused type comes back as part of the result: 1000000 + 2 for the network, 10000000 + 7 for
  // the environment.
  EXPECT_EQ(KytSdkFrameworkHelper::check_valid_network_type(2, &valid), 1000002);
  EXPECT_EQ(KytSdkFrameworkHelper::check_valid_backend_env_type(7, &valid), 10000007);
  // Added to 1000000, the first value would give 0, which means success, and the second would
  // overflow an int32_t. Both must still give an error.
  for (const int32_t odd : {-1000000, INT32_MAX})
    EXPECT_NE(KytSdkFrameworkHelper::check_valid_network_type(odd, &valid), 0) << odd;
  // The refused types have left the output as it was.
  EXPECT_EQ(valid, -1);
  EXPECT_EQ(KytSdkFrameworkHelper::check_valid_network_type(1, &valid), 0);
  EXPECT_EQ(valid, 1);
  EXPECT_EQ(KytSdkFrameworkHelper::check_valid_backend_env_type(101, &valid), 0);
  EXPECT_EQ(valid, 101);
}

TEST(Init, DoesNotWaitForASilentNameServer) {
  in_fresh_process([] {
    Machine machine;
    static HandMovedClock clock;
    // The resolver's lambda captures nothing, so it can use the clock and this flag only because
    // they are static.
    static std::atomic<bool> silent{true};
    const FixedResolver names({{"data.test", {machine.backend.ip()}}}, [] {
      // The lookup takes nine seconds by the clock and then blocks until the flag changes. If
      // init() waited for its end, the test would hang here.
      if (silent) clock.advance(std::chrono::seconds(9));
      silent.wait(true);
    });
    EXPECT_EQ(Machine::init(), kBackendUnreachable);

    // The flag must change before the notification: a woken wait(true) looks at the value again
    // and sleeps on if it is still true.
    silent = false;
    silent.notify_all();
    EXPECT_TRUE(eventually([&] {
      // This clock moves only by hand, so each try adds a second, or whatever waits for a later
      // time would never be due.
      clock.advance(std::chrono::seconds(1));
      return KytSdkFramework::get_frame_init_network_status() == 0;
    }));
    sdk.fini(0);
  });
}

TEST(Init, TellsItsTokenToABackendThatComesLater) {
  in_fresh_process([] {
    Machine machine;
    machine.backend.stop();
    // The token can't be delivered now, but the library runs. It must send the token by itself
    // once the backend is there, as init() isn't called again.
    EXPECT_EQ(Machine::init(true), kBackendUnreachable);
    machine.backend.start();
    EXPECT_TRUE(eventually([&] { return machine.received(commands::kTokenReport) > 0; }));
    sdk.fini(0);
  });
}

TEST(Init, DoesNotWaitForHeldLockFiles) {
  in_fresh_process([] {
    const Machine machine;
    QOL_OS::mkdir_path("C:\\TEMP\\kytsdk_cfg");
    Machine::write_file("TEMP/kytsdk_cfg/kyt_sdk_conf.xml",
                        "<Config><base_config_><max_proc_pkg_per_second_>7"
                        "</max_proc_pkg_per_second_></base_config_></Config>");
    QOL_File_Lock settings, record;
    settings.open("TEMP/kytsdk_cfg/.cfg.lock", O_CREAT, 0600);
    record.open("TEMP/.kytsdk_init_log.lock", O_CREAT, 0600);
    // Without both locks really held, the start would have nothing to wait for and the test would
    // prove nothing.
    EXPECT_TRUE(settings.try_lock_write() && record.try_lock_write());
    EXPECT_EQ(Machine::init(), 0);
    // The 7 stands only in the file, so the settings were read although their lock was held.
    EXPECT_EQ(KytSdkFramework::get_max_proc_pkg_per_second(), 7u);
    sdk.fini(0);
  });
}

TEST(Init, LetsAForkedChildStartTheLibraryAfterAFailure) {
  in_fresh_process([] {
    const TempRoot root;
    // The id 0 makes the start fail in the parent, before the child is forked.
    EXPECT_EQ(Machine::init_as(0, "t", "data.test", true), kInvalidInitArgument);
    in_fresh_process([] {
      const Machine machine;
      // A failed start must not mark the process as one that runs the library, or its child would
      // count as a forked child and couldn't start it.
      EXPECT_FALSE(ForkedChild::is_here());
      EXPECT_EQ(Machine::init(true), 0);
      sdk.fini(0);
    });
  });
}

TEST(Init, LetsModulesSendUntilTheirFiniAlsoWhenTheStartFails) {
  in_fresh_process([] {
    constexpr uint32_t kLastWord = 9100002;
    Machine machine;
    put_in_folder({{"pbc.so", built_module("sender")},
                   {"kyt_sdk_conf.xml", config_with({{"pbc", "pbc.so"}})}});
    // The module, the lookup of the proxy's name and the I/O take these threads. The configuration
    // thread can't start.
    threads_left = 3;
    // Modules are loaded before the child threads start, so the module already runs when the
    // fourth thread is refused.
    EXPECT_EQ(Machine::init(), -1);
    // The module's last message must reach the backend exactly once, though the start has failed.
    EXPECT_TRUE(eventually([&] { return machine.received(kLastWord) == 1; }));
    threads_left = INT_MAX;
    // The failed start must leave nothing behind that blocks a new one in the same process.
    EXPECT_EQ(Machine::init(), 0);
    sdk.fini(0);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
