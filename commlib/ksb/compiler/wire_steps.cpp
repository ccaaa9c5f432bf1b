#include "commlib/ksb/compiler/references.h"
#include "commlib/ksb/compiler/steps.h"

namespace ksbc {
namespace {

using ksb::Op;
using ksb::Step;
using ksb::Stretch;

bool is_byte(const Field& field) { return field.kind == Kind::u8 || field.kind == Kind::i8; }

// Adds a field of fixed width to the stretches. `first` is the index where the stretches of this
// run begin. Numbers join the run's last stretch if it has their width.
void cut(const Field& field, size_t first, std::vector<Stretch>& stretches) {
  if (is_byte(field) && field.shape == Shape::fixed) {
    stretches.push_back({0, static_cast<uint32_t>(field.bytes())});
  } else if (field.is_number()) {
    const bool joins = stretches.size() > first && stretches.back().width == field.size;
    if (!joins) stretches.push_back({field.size, 0});
    stretches.back().bytes += static_cast<uint32_t>(field.bytes());
  } else {
    for (uint64_t i = 0; i < field.capacity.value; ++i) {
      for (const Field& member : field.record->members) cut(member, first, stretches);
    }
  }
}

class WirePlanner {
 public:
  Plan plan(const Declaration& declared) {
    if (declared.what == Declaration::union_) {
      for (const Field& member : declared.members) add_case(member);
      return std::move(plan_);
    }
    if (declared.version_in || declared.size_in) add_message(declared);
    add_fields(declared, 0);
    return std::move(plan_);
  }

 private:
  void add(Op op, const Declaration* record = nullptr) {
    open_run_ = false;
    plan_.steps.push_back({op, record});
  }

  // Adds exactly one step, whatever the member is: the engine finds it by the member's index.
  void add_case(const Field& member) {
    open_run_ = false;
    if (member.kind == Kind::record && member.shape == Shape::single && !has_fixed_width(member)) {
      add({.step = Step::record}, member.record);
    } else {
      add_field(member, 0);
    }
  }

  void add_message(const Declaration& message) {
    Op op{.step = Step::message, .version = static_cast<uint8_t>(message.version)};
    if (message.version_in) {
      op.offset = message.version_in.offset;
      op.size = message.version_in.field->size;
      checked_version_ = message.version_in.offset;
    }
    op.bound = message.size_in ? message.size_in.field->size : 0;
    op.by = message.size_in.offset;
    add(op);
  }

  void add_fields(const Declaration& declared, uint32_t base) {
    for (const Field& field : declared.members) {
      if (field.since > 1) {
        const size_t since = plan_.steps.size();
        add({.step = Step::since,
             .version = static_cast<uint8_t>(field.since),
             .offset = base + field.offset,
             .size = static_cast<uint32_t>(field.bytes())});
        add_measured(field, base);
        plan_.steps[since].op.count = static_cast<uint16_t>(plan_.steps.size() - since - 1);
        open_run_ = false;
      } else {
        add_measured(field, base);
      }
    }
  }

  void add_measured(const Field& field, uint32_t base) {
    if (!field.sized_by) return add_field(field, base);
    const size_t sized = plan_.steps.size();
    add({.step = Step::sized,
         .kind = field.sized_by.field->kind,
         .size = field.offset - field.sized_by.offset,
         .by = base + field.sized_by.offset});
    add_field(field, base);
    plan_.steps[sized].op.count = static_cast<uint16_t>(plan_.steps.size() - sized - 1);
    open_run_ = false;
  }

  void add_field(const Field& field, uint32_t base) {
    const uint32_t offset = base + field.offset;
    Op op{.step = Step::each, .offset = offset, .size = field.size};
    op.bound = static_cast<uint32_t>(field.capacity.value);
    if (field.count) {
      op.kind = field.count.field->kind;
      op.counted = true;
      op.by = base + field.count.offset;
    }
    const bool is_fixed = has_fixed_elements(field);
    if (is_fixed && (field.shape == Shape::single || field.shape == Shape::fixed)) {
      add_fixed(field, op);
    } else if (field.kind == Kind::one_of) {
      op.step = Step::choose;
      op.kind = field.selector.field->kind;
      op.by = base + field.selector.offset;
      add(op, field.record);
    } else if (field.shape == Shape::counted && is_byte(field)) {
      op.step = Step::bytes;
      add(op);
    } else if (field.shape != Shape::single) {
      is_fixed ? add_rows(field, op) : add(op, field.record);
    } else if (field.kind == Kind::text) {
      op.step = Step::text;
      add(op);
    } else if (keeps_its_check(field, offset)) {
      op.step = Step::record;
      add(op, field.record);
    } else {
      add_fields(*field.record, offset);
    }
  }

  // A message inside a record fills in and checks its own version and size, unless the message
  // around it has its version there.
  bool keeps_its_check(const Field& field, uint32_t offset) const {
    const bool is_checked = checked_version_ >= offset && checked_version_ < offset + field.size;
    return field.record->what == Declaration::message && !is_checked;
  }

  void add_fixed(const Field& field, Op op) {
    // A run lists each of its stretches, so an array of records would list those of a record again
    // and again. As rows, it lists them once.
    if (field.shape == Shape::fixed && field.record) return add_rows(field, op);
    if (open_run_) {
      Op& run = plan_.steps.back().op;
      cut(field, plan_.steps.back().first_stretch, plan_.stretches);
      run.size += static_cast<uint32_t>(field.bytes());
    } else {
      op.step = Step::run;
      op.size = static_cast<uint32_t>(field.bytes());
      op.bound = 1;
      plan_.steps.push_back({op, nullptr, plan_.stretches.size()});
      cut(field, plan_.stretches.size(), plan_.stretches);
      open_run_ = true;
    }
    count_stretches();
  }

  void add_rows(const Field& field, Op op) {
    op.step = Step::rows;
    add(op);
    plan_.steps.back().first_stretch = plan_.stretches.size();
    Field element = field;
    element.shape = Shape::single;
    element.capacity.value = 1;
    cut(element, plan_.stretches.size(), plan_.stretches);
    count_stretches();
  }

  void count_stretches() {
    PlannedStep& step = plan_.steps.back();
    step.op.count = static_cast<uint16_t>(plan_.stretches.size() - step.first_stretch);
  }

  Plan plan_;
  uint32_t checked_version_ = UINT32_MAX;  // the offset of the message's version in memory, if any
  bool open_run_ = false;  // the last step is a run that neighbouring numbers may join
};

}  // namespace

Plan plan_wire(const Declaration& declared) { return WirePlanner().plan(declared); }

}  // namespace ksbc
