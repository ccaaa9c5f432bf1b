#include <algorithm>

#include "commlib/ksb/compiler/steps.h"

namespace ksbc {
namespace {

using ksb::Op;
using ksb::Step;

class ConstructPlanner {
 public:
  Plan plan(const Declaration& declared) {
    if (declared.what == Declaration::union_) {
      for (const Field& member : declared.members) add_case(member);
    } else {
      add_fields(declared, 0);
      // Clearing goes first, because a default may lie within a range that is cleared.
      std::stable_partition(plan_.steps.begin(), plan_.steps.end(),
                            [](const PlannedStep& step) { return step.op.step == Step::clear; });
    }
    return std::move(plan_);
  }

 private:
  void clear(uint32_t offset, uint64_t bytes) {
    if (clears_ != SIZE_MAX) {
      Op& last = plan_.steps[clears_].op;
      if (last.offset + last.size == offset) {
        last.size += static_cast<uint32_t>(bytes);
        return;
      }
    }
    clears_ = plan_.steps.size();
    plan_.steps.push_back(
        {{.step = Step::clear, .offset = offset, .size = static_cast<uint32_t>(bytes)}});
  }

  void add_fields(const Declaration& declared, uint32_t base) {
    const bool is_config = declared.what == Declaration::config;
    for (const Field& field : declared.members) add_field(field, base, is_config);
  }

  void add_field(const Field& field, uint32_t base, bool is_config) {
    const uint32_t offset = base + field.offset;
    if (field.is_number()) {
      // A counted array is empty at first, and nobody reads its elements. But a configuration is
      // cleared whole, so that equal settings have equal bytes.
      if (field.shape != Shape::counted || is_config) clear(offset, field.bytes());
      if (field.initial && field.initial->number) set_number(field, offset);
    } else if (field.kind == Kind::text) {
      add_text(field, offset, is_config);
    } else if (field.kind == Kind::one_of) {
      add_selected(field, offset);
    } else if (field.shape == Shape::single || field.shape == Shape::optional) {
      add_fields(*field.record, offset);
    } else {
      add_records(field, offset);
    }
  }

  void set_number(const Field& field, uint32_t offset) {
    PlannedStep step{{.step = Step::set_number, .offset = offset, .size = field.size}};
    step.op.value = static_cast<uint64_t>(field.initial->number);
    plan_.steps.push_back(step);
  }

  void set_text(const Field& field, uint32_t offset) {
    PlannedStep step{{.step = Step::set_text, .offset = offset, .size = field.size}};
    step.text = field.initial->text;
    plan_.steps.push_back(step);
  }

  void add_text(const Field& field, uint32_t offset, bool is_config) {
    if (is_config) {
      clear(offset, field.bytes());
    } else if (field.shape == Shape::single) {
      clear(offset, 1);
    } else {
      plan_.steps.push_back({{.step = Step::empty_texts,
                              .offset = offset,
                              .size = field.size,
                              .bound = static_cast<uint32_t>(field.capacity.value)}});
    }
    if (field.initial && !field.initial->text.empty()) set_text(field, offset);
  }

  // Adds an array of records. If its records only have to be cleared, one step clears all of them.
  void add_records(const Field& field, uint32_t offset) {
    const Plan element = plan_construct(*field.record);
    const bool is_cleared_whole = element.steps.size() == 1 &&
                                  element.steps[0].op.step == Step::clear &&
                                  element.steps[0].op.size == field.size;
    if (is_cleared_whole) return clear(offset, field.bytes());
    plan_.steps.push_back({{.step = Step::build_each,
                            .offset = offset,
                            .size = field.size,
                            .bound = static_cast<uint32_t>(field.capacity.value)},
                           field.record});
  }

  // Adds the member that the selector's default names.
  void add_selected(const Field& field, uint32_t offset) {
    const Default initial = field.selector.field->initial.value_or(Default{});
    const auto selector = static_cast<uint64_t>(initial.number);
    for (const Field& member : field.record->members) {
      if (selector < member.first || selector > member.last) continue;
      add_field(member, offset, false);
    }
  }

  // Adds exactly one step, whatever the member is: the engine finds it by the member's index.
  void add_case(const Field& member) {
    clears_ = SIZE_MAX;
    if (member.record) {
      const Step step = member.shape == Shape::single ? Step::record : Step::build_each;
      plan_.steps.push_back({{.step = step,
                              .size = member.size,
                              .bound = static_cast<uint32_t>(member.capacity.value)},
                             member.record});
    } else if (member.initial) {
      member.is_number() ? set_number(member, 0) : set_text(member, 0);
    } else {
      clear(0, member.bytes());
    }
  }

  Plan plan_;
  size_t clears_ = SIZE_MAX;  // the index of the last step that clears; SIZE_MAX if there is none
};

}  // namespace

Plan plan_construct(const Declaration& declared) { return ConstructPlanner().plan(declared); }

}  // namespace ksbc
