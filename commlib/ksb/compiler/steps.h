// Turns the fields of a record into the steps that the engine runs (see runtime/program.h).
#pragma once

#include <string>
#include <vector>

#include "commlib/ksb/compiler/declaration.h"
#include "commlib/ksb/runtime/program.h"

namespace ksbc {

struct PlannedStep {
  ksb::Op op;
  const Declaration* record = nullptr;  // what op.record will point to
  size_t first_stretch = 0;             // where op.stretches will point to
  std::string text;                     // what op.text will point to
};

struct Plan {
  std::vector<PlannedStep> steps;
  std::vector<ksb::Stretch> stretches;
};

// The plans of a union have exactly one step for each member.
Plan plan_wire(const Declaration& declared);
Plan plan_construct(const Declaration& declared);

}  // namespace ksbc
