/*
 * Keeps metric families in one list per kind, with one mutex for all lists. Add() decides under
 * that lock whether a name is new, merged, refused or appended, and Collect() holds it while it
 * gathers the metrics of each family. The serializer works on such a collected result and needs no
 * lock.
 */
#include "commlib/comm/server/metrics/registry.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace comm::metrics {
namespace {

bool has_name(const auto& families, const std::string& name) {
  return std::ranges::any_of(families, [&](const auto& one) { return one->GetName() == name; });
}

}  // namespace

template <typename T>
Family<T>& Registry::Add(const FamilyDescription& description) {
  const std::string& name = description.name;
  const std::lock_guard guard(mutex_);
  auto& own_kind = std::get<Families<T>>(families_);
  const auto in_any = [&](const auto&... kinds) { return (has_name(kinds, name) || ...); };

  if (!has_name(own_kind, name)) {
    // The family's own kind doesn't have the name, so a match here comes from another kind.
    if (std::apply(in_any, families_)) {
      throw std::invalid_argument("Family name already exists with different type");
    }
  } else if (behavior_ != InsertBehavior::NonStandardAppend) {
    for (const auto& family : own_kind) {
      if (behavior_ == InsertBehavior::Merge && family->GetName() == name &&
          family->GetConstantLabels() == description.constant_labels) {
        return *family;
      }
    }
    throw std::invalid_argument("Family name already exists");
  }
  // The list holds pointers, so references that were returned earlier stay valid when it grows.
  return *own_kind.emplace_back(std::make_unique<Family<T>>(description));
}

// The body of Add() is not in the header, so each kind that callers use must be instantiated here.
template Family<prometheus::Counter>& Registry::Add(const FamilyDescription&);
template Family<prometheus::Gauge>& Registry::Add(const FamilyDescription&);
template Family<prometheus::Histogram>& Registry::Add(const FamilyDescription&);
template Family<prometheus::Summary>& Registry::Add(const FamilyDescription&);

std::vector<prometheus::MetricFamily> Registry::Collect() const {
  std::vector<prometheus::MetricFamily> all;
  const auto collect = [&](const auto& kind) {
    for (const auto& family : kind) std::ranges::move(family->Collect(), std::back_inserter(all));
  };
  const std::lock_guard guard(mutex_);
  std::apply([&](const auto&... kinds) { (collect(kinds), ...); }, families_);
  return all;
}

void TextSerializer::Serialize(std::ostream& out,
                               const std::vector<prometheus::MetricFamily>& families,
                               int32_t limit) const {
  int64_t written = 0;
  for (const auto& family : families) {
    Serialize(out, {family});
    written += std::ssize(family.metric);
    // Checked only after a family is written, so limit 0 still lets one through. With two metrics
    // each, limit 5 stops at 6.
    if (written >= limit) break;
  }
}

}  // namespace comm::metrics
