// WordFiles keeps an engine up with the vocabulary and the special words in the configuration
// folder, and with the settings that go with them. Any thread may call.
#pragma once

#include <cstdint>
#include <mutex>
#include <string>

#include "commlib/qollib/os/file/file_version.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"

namespace kyt_sdk_impl {

// Returns the vocabulary that is in use: the plain or the encrypted one.
VocabularyFile current_vocabulary();

// The reason that a UicPluginReadyInfo gives if the vocabulary is missing or empty, or can't be
// deciphered.
inline constexpr char kNoWords[] = "no words";

class WordFiles {
 public:
  explicit WordFiles(UicEngineMgr* engine) : engine_(*engine) {}

  // Starts the first load. Returns what UicEngineMgr::init() returns.
  int32_t init();

  // Loads the files that were replaced since the last load, and takes over the settings.
  void update_conf();

  // Call this often: it starts loads that had to wait or have failed, and looks for a vocabulary as
  // long as there are no words, or the file may still be being copied.
  void proc();

  // Tells the load that runs to give up, and waits until it has ended.
  void stop();

 private:
  struct File {
    std::string name;
    QOL_OS::FileVersion version;
    bool exists = false;
    bool operator==(const File&) const = default;
  };

  static File look_at(const std::string& name);
  void reload_vocabulary();
  void reload_special_words();
  void check_engine_stat();

  UicEngineMgr& engine_;

  std::mutex mutex_;  // guards the members below

  // The files that the engine took last.
  File vocabulary_;
  File special_words_;

  bool vocabulary_waits_ = false;    // a new file came while another one was loading
  bool vocabulary_may_grow_ = true;  // until check_engine_stat() finds no new file
  uint64_t last_engine_check_ = 0;   // uptime in seconds; a new file counts as a check
};

}  // namespace kyt_sdk_impl
