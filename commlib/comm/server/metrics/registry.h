// Registry owns families of metrics, and collects them all for an export.
//
//   auto& answers = MetricFamilyBuilder<prometheus::Counter>()
//                       .name("answers_total")
//                       .label_names({"cmd"})
//                       .register_family(registry);
//
// Any thread may use a registry. A family lives as long as its registry.
#pragma once

#include <prometheus/counter.h>
#include <prometheus/gauge.h>
#include <prometheus/histogram.h>
#include <prometheus/summary.h>
#include <prometheus/text_serializer.h>

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <mutex>
#include <tuple>
#include <vector>

#include "commlib/comm/server/metrics/family.h"

namespace comm::metrics {

class Registry : public prometheus::Collectable {
 public:
  // What Add() does if a family of the same kind already has the name.
  enum class InsertBehavior {
    Merge,  // returns that family if the constant labels are equal, and otherwise throws
    Throw,
    NonStandardAppend,  // makes a second family; not every reader accepts two of one name
  };

  explicit Registry(InsertBehavior behavior) : behavior_(behavior) {}

  // Throws std::invalid_argument if the name is refused. A name that a family of another kind has
  // is always refused.
  template <typename T>
  Family<T>& Add(const FamilyDescription& description);

  // Returns the counters, then the gauges, histograms and summaries, each in the order of their
  // making.
  std::vector<prometheus::MetricFamily> Collect() const override;

 private:
  template <typename T>
  using Families = std::vector<std::unique_ptr<Family<T>>>;

  const InsertBehavior behavior_;
  mutable std::mutex mutex_;
  std::tuple<Families<prometheus::Counter>, Families<prometheus::Gauge>,
             Families<prometheus::Histogram>, Families<prometheus::Summary>>
      families_;
};

template <typename T>
class MetricFamilyBuilder {
 public:
  MetricFamilyBuilder& name(std::string text) { return set(description_.name, text); }
  MetricFamilyBuilder& help(std::string text) { return set(description_.help, text); }
  MetricFamilyBuilder& labels(Labels labels) { return set(description_.constant_labels, labels); }
  MetricFamilyBuilder& label_names(Texts names) { return set(description_.label_names, names); }

  Family<T>& register_family(Registry& registry) const { return registry.Add<T>(description_); }

 private:
  MetricFamilyBuilder& set(auto& field, auto& value) {
    field = std::move(value);
    return *this;
  }

  FamilyDescription description_;
};

// Writes families as Prometheus text.
class TextSerializer : public prometheus::TextSerializer {
 public:
  using prometheus::TextSerializer::Serialize;

  // Writes whole families, at least one, until `limit` metrics are written.
  void Serialize(std::ostream& out, const std::vector<prometheus::MetricFamily>& families,
                 int32_t limit) const;
};

}  // namespace comm::metrics
