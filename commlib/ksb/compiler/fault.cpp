#include "commlib/ksb/compiler/fault.h"

#include <algorithm>
#include <numeric>

namespace ksbc {
namespace {

// How many letters must be changed, added or dropped to turn one name into the other.
size_t distance(const std::string& a, const std::string& b) {
  std::vector<size_t> row(b.size() + 1);
  std::iota(row.begin(), row.end(), 0);
  for (size_t i = 1; i <= a.size(); ++i) {
    size_t diagonal = row[0];
    row[0] = i;
    for (size_t j = 1; j <= b.size(); ++j) {
      const size_t changed = diagonal + (a[i - 1] != b[j - 1]);
      diagonal = row[j];
      row[j] = std::min({row[j] + 1, row[j - 1] + 1, changed});
    }
  }
  return row.back();
}

}  // namespace

std::string did_you_mean(const std::string& written, const std::vector<std::string>& names) {
  // A close name differs in at most two letters, or a third of them if that is more. It never
  // differs in all letters.
  const size_t most_steps = std::min(std::max<size_t>(2, written.size() / 3), written.size() - 1);
  const std::string* best = nullptr;
  size_t closest = most_steps + 1;
  for (const std::string& name : names) {
    const size_t steps = distance(written, name);
    if (steps < closest) {
      closest = steps;
      best = &name;
    }
  }
  return best ? " Did you mean " + quoted(*best) + "?" : "";
}

}  // namespace ksbc
