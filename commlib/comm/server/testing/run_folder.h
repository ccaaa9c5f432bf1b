// RunFolder: an empty folder for a server to run in. It is the working folder as long as the object
// lives. The destructor deletes the process's configuration, and its client of the configuration
// servers, so that the next test begins with new ones.
//
//   RunFolder folder;
//   folder.set_command_line("-t 20039 -a " + master.ip());
//   CfgSvrSdk::instance().init(true);
#pragma once

#include <filesystem>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

#include "commlib/comm/server/config_client/config_server_client.h"
#include "commlib/comm/server/settings/server_config.h"
#include "testing/files/temp_root.h"

// The words of a line, as main() gets them.
class Arguments {
 public:
  explicit Arguments(const std::string& line) {
    std::istringstream stream(line);
    for (std::string word; stream >> word;) words_.push_back(word);
    for (std::string& word : words_) argv_.push_back(word.data());
    argv_.push_back(nullptr);
  }

  int argc() const { return static_cast<int>(words_.size()); }
  char** argv() { return argv_.data(); }

 private:
  std::vector<std::string> words_;
  std::vector<char*> argv_;
};

// Changes a configuration file. If there is none, changes the defaults and writes them.
template <class Record, class Change>
void edit_config(const std::string& path, Change change) {
  const auto record = std::make_unique<Record>();
  record->construct();
  record->load_from_file(path.c_str());
  change(*record);
  record->save_to_file(path.c_str());
}

class RunFolder {
 public:
  RunFolder() {
    std::filesystem::create_directories(path() + "/cfg");
    std::filesystem::current_path(path());
  }
  ~RunFolder() {
    CfgSvrSdk::clean_instance();
    Comm_Svrd_Config::delete_instance();
    std::filesystem::current_path(folder_before_);
  }

  // The folder lies two levels below the top, as a server looks for a file in ../../bin.
  std::string top() const { return root_.path(); }
  std::string path() const { return top() + "/servers/game"; }

  void set_command_line(const std::string& options) {
    arguments_ = std::make_unique<Arguments>("gamesvr " + options);
    Comm_Svrd_Config::instance().proc_start_arg("gamesvr", arguments_->argc(), arguments_->argv());
  }

 private:
  const std::filesystem::path folder_before_ = std::filesystem::current_path();
  TempRoot root_;
  std::unique_ptr<Arguments> arguments_;
};
