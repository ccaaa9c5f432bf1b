// Comm_Svrd_Appliction: the server application that runs in this process, as the rest of
// the framework sees it. Inside the SDK there is none.
#pragma once

#include <atomic>
#include <string>
#include <string_view>
#include <vector>

#include "commlib/comm/services_id.h"
#include "commlib/qollib/non_copyable.h"

class Comm_Svrd_Appliction : public QOL_NON_Copyable {
 public:
  // Null while no application runs.
  static Comm_Svrd_Appliction* instance();

  // Becomes the process's application. `program` is the file name of its executable.
  Comm_Svrd_Appliction(std::string_view program, ServicesId own_service);
  virtual ~Comm_Svrd_Appliction();

  const std::string& get_app_name() const { return name_; }  // without ".exe"
  const char* get_app_kind_name() const;
  ServicesId get_own_service() const { return own_service_; }

  // Applications of the kind "dazevar" do without the bus.
  bool uses_bus() const;
  bool runs_in_kubernetes() const { return in_kubernetes_; }

  // New configuration files have come; the application's main loop loads them.
  bool is_reload_pending() const { return reload_pending_; }
  void set_reload_pending(bool pending) { reload_pending_ = pending; }

  // Their names. Only the application's main thread deals with them.
  std::vector<std::string>& updated_config_files() { return updated_config_files_; }

 private:
  std::string name_;
  const ServicesId own_service_;
  const bool in_kubernetes_;
  std::atomic<bool> reload_pending_{false};
  std::vector<std::string> updated_config_files_;
};
