// Comm_Prom_Registry: a server's metrics, and their export as Prometheus text.
//
//   auto* answers = registry.build_counter_family("answers_total", "Frames answered", {}, {"cmd"});
//   answers->Add({registry.label_text(command)}).Increment();
//   registry.write_to_file("/prom/metrics/server.prom");
//
// Any thread may use a registry, but reset() needs it alone. Failures are written to the standard
// error stream.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "commlib/comm/server/metrics/registry.h"

class Comm_Prom_Registry {
 public:
  template <typename T>
  using Family = comm::metrics::Family<T>;
  using Labels = comm::metrics::Labels;
  using Texts = comm::metrics::Texts;

  Comm_Prom_Registry() { reset(); }

  // Makes a new family, which belongs to the registry. There may be several families of one name,
  // but only of the same kind. Returns null if a family of another kind has the name.
  template <typename T>
  Family<T>* build_family(const std::string& name, const std::string& help,
                          const Labels& constant_labels, const Texts& label_names) {
    try {
      return &registry_->Add<T>({name, help, constant_labels, label_names});
    } catch (const std::exception&) {
      tell_build_failed(T::metric_type, name);
      return nullptr;
    }
  }
  auto* build_counter_family(const std::string& name, const std::string& help,
                             const Labels& constant_labels, const Texts& label_names) {
    return build_family<prometheus::Counter>(name, help, constant_labels, label_names);
  }
  auto* build_gauge_family(const std::string& name, const std::string& help,
                           const Labels& constant_labels, const Texts& label_names) {
    return build_family<prometheus::Gauge>(name, help, constant_labels, label_names);
  }
  auto* build_histogram_family(const std::string& name, const std::string& help,
                               const Labels& constant_labels, const Texts& label_names) {
    return build_family<prometheus::Histogram>(name, help, constant_labels, label_names);
  }

  // A directory finds families by their names. It belongs to the caller, and has no lock.
  template <typename T>
  using Directory = std::unordered_map<std::string, Family<T>*>;
  template <typename T>
  static void add_family(Directory<T>& directory, const std::string& name, Family<T>* family) {
    directory[name] = family;
  }
  template <typename T>
  static Family<T>* find_family(const Directory<T>& directory, const std::string& name) {
    const auto found = directory.find(name);
    return found == directory.end() ? nullptr : found->second;
  }

  // Returns the number as an unsigned decimal text.
  static std::string label_text(int32_t number) {
    return std::to_string(static_cast<uint32_t>(number));
  }

  // Writes all metrics into a new file, which other users may read, and puts that in the place of
  // the old one. Returns false if that failed; then the old file stays.
  bool write_to_file(const std::string& path) const;

  // Writes whole families, at least one, until `limit` metrics are written. Returns the number of
  // all metrics in the registry.
  uint32_t serialize(std::string* text, int32_t limit) const;
  static uint32_t metric_count(const std::vector<prometheus::MetricFamily>& families);

  // Deletes all families, so nobody may use one any more. Always returns true.
  bool reset();

 private:
  static void tell_build_failed(prometheus::MetricType kind, const std::string& name);

  std::unique_ptr<comm::metrics::Registry> registry_;
};
