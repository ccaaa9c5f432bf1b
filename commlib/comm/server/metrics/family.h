// Family<T>: the metrics of one name, told apart by the values of their labels. T is one of
// prometheus-cpp's Counter, Gauge, Histogram and Summary. Unlike that library's own family, this
// one knows the names of its labels, so a caller gives only the values.
//
//   answers.Add({"10003", "ok"}).Increment();
//
// Any thread may use a family. A reference to a metric stays valid until the metric is removed.
#pragma once

#include <prometheus/collectable.h>
#include <prometheus/metric_family.h>

#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

namespace comm::metrics {

using Labels = std::map<std::string, std::string>;
using Texts = std::vector<std::string>;

// The texts are not checked. The help is exported as it is, so it must be one line.
struct FamilyDescription {
  std::string name;
  std::string help;
  Labels constant_labels;
  Texts label_names;
};

template <typename T>
class Family : public prometheus::Collectable {
 public:
  explicit Family(FamilyDescription description) : description_(std::move(description)) {}

  const std::string& GetName() const { return description_.name; }
  Labels GetConstantLabels() const { return description_.constant_labels; }

  // Returns the metric with these values of its labels, in the order of the label names. If there
  // is none yet, `metric` is added. Give exactly one value for each label: otherwise two metrics of
  // the family may be exported with the same labels.
  T& Add(const Texts& values, std::unique_ptr<T> metric) {
    return find_or_make(values, [&] { return std::move(metric); });
  }

  // The same, but a new metric is constructed from `arguments`, such as the bounds of a histogram.
  // If the metric exists, nothing is allocated.
  template <typename... Arguments>
  T& Add(const Texts& values, const Arguments&... arguments) {
    return find_or_make(values, [&] { return std::make_unique<T>(arguments...); });
  }

  void Remove(const T* metric) {
    const std::lock_guard guard(mutex_);
    std::erase_if(metrics_, [&](const auto& entry) { return entry.second.get() == metric; });
  }

  // Returns one element, even if the family has no metric yet.
  std::vector<prometheus::MetricFamily> Collect() const override {
    prometheus::MetricFamily family{description_.name, description_.help, T::metric_type, {}};
    const std::lock_guard guard(mutex_);
    for (const auto& [values, metric] : metrics_) {
      auto& labels = family.metric.emplace_back(metric->Collect()).label;
      for (const auto& [name, value] : description_.constant_labels)
        labels.push_back({name, value});
      for (size_t i = 0; i < description_.label_names.size(); ++i) {
        labels.push_back({description_.label_names[i], i < values.size() ? values[i] : ""});
      }
    }
    return {std::move(family)};
  }

 private:
  template <typename Make>
  T& find_or_make(const Texts& values, Make make) {
    const std::lock_guard guard(mutex_);
    auto found = metrics_.find(values);
    if (found == metrics_.end()) found = metrics_.emplace(values, make()).first;
    return *found->second;
  }

  const FamilyDescription description_;
  mutable std::mutex mutex_;
  std::map<Texts, std::unique_ptr<T>> metrics_;
};

}  // namespace comm::metrics
