#include "commlib/comm/server/metrics/prom_registry.h"

#include <cstdio>
#include <sstream>

#include "commlib/qollib/os/file/file_replacement.h"

using comm::metrics::Registry;
using comm::metrics::TextSerializer;

void Comm_Prom_Registry::tell_build_failed(prometheus::MetricType kind, const std::string& name) {
  using enum prometheus::MetricType;
  const char* word = kind == Counter     ? "counter"
                     : kind == Gauge     ? "gauge"
                     : kind == Histogram ? "histogram"
                                         : "summary";
  fprintf(stderr, "create %s fail, maybe the same name(%s) metric has exist\n", word, name.c_str());
}

bool Comm_Prom_Registry::write_to_file(const std::string& path) const {
  const std::string text = TextSerializer().Serialize(registry_->Collect());
  QOL_OS::FileReplacement file(path, QOL_OS::FileReplacement::kAsPublicFileUnsynced);
  if (file.stream()) fwrite(text.data(), 1, text.size(), file.stream());
  if (file.commit()) return true;
  fprintf(stderr, "write %s failed, maybe path doesn't exist.\n", path.c_str());
  return false;
}

uint32_t Comm_Prom_Registry::serialize(std::string* text, int32_t limit) const {
  const auto families = registry_->Collect();
  std::ostringstream out;
  TextSerializer().Serialize(out, families, limit);
  *text = std::move(out).str();
  return metric_count(families);
}

uint32_t Comm_Prom_Registry::metric_count(const std::vector<prometheus::MetricFamily>& families) {
  size_t count = 0;
  for (const auto& family : families) count += family.metric.size();
  return static_cast<uint32_t>(count);
}

bool Comm_Prom_Registry::reset() {
  registry_ = std::make_unique<Registry>(Registry::InsertBehavior::NonStandardAppend);
  return true;
}
