// WordFiles keeps an engine up with the vocabulary and the special words in the configuration
// folder, and with the settings that go with them. Any thread may call.
#pragma once

#include <cstdint>
#include <mutex>
#include <string>

#include "commlib/qollib/os/file/file_version.h"
#include "derivuz/kyt_sdk/uic/engine/uic_engine_mgr.h"

namespace kyt_sdk_impl {

// The plain one or the encrypted one, whichever is in use.
VocabularyFile current_vocabulary();

// Why no text can be judged when the vocabulary is empty, or can't be deciphered.
inline constexpr char kNoWords[] = "no words";

class WordFiles {
 public:
  explicit WordFiles(UicEngineMgr* engine) : engine_(*engine) {}

  // Starts the first load: 0, or what the engine answers.
  int32_t init();

  // Loads the files that were replaced.
  void update_conf();

  // Call it often: it starts the loads that had to wait, or have failed.
  void proc();

  // Gives up the load that runs.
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

  std::mutex mutex_;  // over all that follows
  File vocabulary_;   // the last ones that the engine took
  File special_words_;
  bool vocabulary_waits_ = false;   // it came while another one was loading
  uint64_t last_engine_check_ = 0;  // uptime in seconds
};

}  // namespace kyt_sdk_impl
