#include "commlib/comm/server/application/server_application.h"

#include <strings.h>

#include <cstdlib>
#include <cstring>

namespace {

constexpr char kNoBusName[] = "dazevar";
constexpr char kMainServerName[] = "mainsvr";
constexpr uint16_t kMainServerType = 20006;
constexpr std::string_view kProgramEnding = ".exe";

std::atomic<Comm_Svrd_Appliction*> running{nullptr};

bool begins_with(const std::string& name, const char* beginning) {
  return strncasecmp(name.c_str(), beginning, strlen(beginning)) == 0;
}

}  // namespace

Comm_Svrd_Appliction* Comm_Svrd_Appliction::instance() { return running; }

Comm_Svrd_Appliction::Comm_Svrd_Appliction(std::string_view program, ServicesId own_service)
    : name_(program),
      own_service_(own_service),
      in_kubernetes_(getenv("KUBERNETES_SERVICE_HOST") != nullptr) {
  if (name_.size() >= kProgramEnding.size()) {
    const size_t stem = name_.size() - kProgramEnding.size();
    if (strcasecmp(name_.c_str() + stem, kProgramEnding.data()) == 0) name_.resize(stem);
  }
  running = this;
}

Comm_Svrd_Appliction::~Comm_Svrd_Appliction() { running = nullptr; }

bool Comm_Svrd_Appliction::uses_bus() const { return !begins_with(name_, kNoBusName); }

const char* Comm_Svrd_Appliction::get_app_kind_name() const {
  if (!uses_bus()) return kNoBusName;
  if (begins_with(name_, kMainServerName) && own_service_.services_type_ == kMainServerType)
    return "brakmainsvr";
  return "appframework";
}
