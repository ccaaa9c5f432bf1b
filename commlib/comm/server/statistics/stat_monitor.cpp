#include "commlib/comm/server/statistics/stat_monitor.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "commlib/comm/result_code.h"
#include "commlib/qollib/thread/process_wide.h"

namespace {

struct NameForm {
  std::string_view prefix;
  bool is_brak;
  bool is_light_app;
  bool has_app_id;
};

// The first prefix that fits decides. LIGHT and LIGHTBRAK are only understood:
// build_stat_file_name() doesn't make such names.
constexpr NameForm kNameForms[] = {
    {"BRAK", true, false, false},       {"KYT", false, false, false},
    {"LIGHTBRAK", true, true, false},   {"LIGHT", false, true, false},
    {"APPLIGHTBRAK", true, true, true}, {"APPLIGHT", false, true, true},
};

bool scan_numbers(const char* text, bool has_app_id, Comm_Stat_File_Info* info) {
  uint32_t app = 0, type = 0, id = 0;
  if (has_app_id ? sscanf(text, "_%10u_%10u_%10u.STAT", &app, &type, &id) != 3
                 : sscanf(text, "_%10u_%10u.STAT", &type, &id) != 2) {
    return false;
  }
  info->light_app_id = app;
  info->service.set(static_cast<uint16_t>(type), id);
  return true;
}

}  // namespace

Comm_Stat_Monitor& Comm_Stat_Monitor::instance() {
  return QOL_LIB::ProcessWide<Comm_Stat_Monitor>::get();
}

void Comm_Stat_Monitor::delete_instance() { QOL_LIB::ProcessWide<Comm_Stat_Monitor>::destroy(); }

std::string Comm_Stat_Monitor::build_stat_file_name(bool is_brak, ServicesId service,
                                                    std::optional<uint32_t> light_app_id) {
  std::string name = is_brak ? "BRAK" : "KYT";
  if (light_app_id)
    name = (is_brak ? "APPLIGHTBRAK_" : "APPLIGHT_") + std::to_string(*light_app_id);
  return name + "_" + std::to_string(service.services_type_) + "_" +
         std::to_string(service.services_id_) + ".STAT";
}

int Comm_Stat_Monitor::init_stat_file(ServicesId service, uint32_t light_app_id) {
  const auto light_app =
      light_app_id == comm::kNoLightApp ? std::nullopt : std::optional(light_app_id);
  return init_stat_file(/*is_brak=*/false, service, light_app, StatFileOptions());
}

int Comm_Stat_Monitor::init_stat_file(bool is_brak, ServicesId service,
                                      std::optional<uint32_t> light_app_id,
                                      const StatFileOptions& options, uint64_t hook1,
                                      uint64_t hook2) {
  return init_status(build_stat_file_name(is_brak, service, light_app_id), options, hook1, hook2);
}

int32_t Comm_Stat_Monitor::parse_stat_file_name(const char* name, Comm_Stat_File_Info* info,
                                                std::optional<bool> expects_light_app) {
  *info = Comm_Stat_File_Info();
  const auto* form = std::ranges::find_if(kNameForms, [&](const NameForm& candidate) {
    return std::string_view(name).starts_with(candidate.prefix);
  });
  if (form == std::end(kNameForms)) return comm::kBadStatFileName;
  if (expects_light_app.has_value() && *expects_light_app != form->is_light_app)
    return comm::kBadStatFileName;
  info->is_brak = form->is_brak;
  info->is_light_app = form->is_light_app;
  if (!scan_numbers(name + form->prefix.size(), form->has_app_id, info)) {
    return comm::kBadStatFileName;
  }

  uint64_t size = 0;
  QOL_OS::filesize(QOL_OS::shm_path(name), &size);
  info->with_metric = size == stat_file_size(true, true);
  info->with_classify = info->with_metric || size == stat_file_size(true, false);
  return info->with_classify || size == stat_file_size(false, false) ? 0 : comm::kBadStatFileSize;
}
