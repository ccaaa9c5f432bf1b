#include "commlib/ksb/compiler/references.h"

#include <algorithm>
#include <sstream>

namespace ksbc {
namespace {

// Returns the field of that name, which must be one of the first `end` fields: unpacking has to
// know a number before it reaches the field that depends on it.
const Field& find(const std::vector<Field>& fields, size_t end, const std::string& name,
                  const Place& place) {
  std::vector<std::string> names;
  for (size_t i = 0; i < fields.size(); ++i) {
    if (fields[i].name == name) {
      if (i < end) return fields[i];
      throw Fault(place, quoted(name) + " must stand before the field that depends on it");
    }
    if (i < end) names.push_back(fields[i].name);
  }
  throw Fault(
      place, "there is no field " + quoted(name) + " before this one." + did_you_mean(name, names));
}

// Follows the path, such as "head_.cmd_", to a number. The path begins at one of the owner's fields
// before `index`. Every version that has the field at `index` must have the number, too.
void refer(const Declaration& owner, size_t index, Reference& reference, const Place& place) {
  const std::vector<Field>* fields = &owner.members;
  const uint32_t since = index < owner.members.size() ? owner.members[index].since : 1;
  size_t end = index;
  reference.offset = 0;
  std::istringstream path(reference.path);
  for (std::string name; std::getline(path, name, '.');) {
    if (!fields) throw Fault(place, quoted(reference.field->name) + " is no record");
    reference.field = &find(*fields, end, name, place);
    reference.offset += reference.field->offset;
    if (reference.field->since > since) {
      throw Fault(place, quoted(name) + " came with version " +
                             std::to_string(reference.field->since) +
                             ", too late for what depends on it");
    }
    const bool is_record =
        reference.field->kind == Kind::record && reference.field->shape == Shape::single;
    fields = is_record ? &reference.field->record->members : nullptr;
    end = SIZE_MAX;
  }
  if (!reference.field->is_number() || reference.field->shape != Shape::single) {
    throw Fault(place, quoted(reference.path) + " is no number");
  }
}

// The engine reads a count without its sign, so an i8 of -1 looks like 255. If the array had room
// for 255 elements, the engine wouldn't notice that the count is negative.
void check_reach(const Field& field) {
  const Kind kind = field.count.field->kind;
  if (!is_signed(kind) || field.capacity.value >> (8 * width(kind) - 1) == 0) return;
  throw Fault(field.place, quoted(field.count.path) + " is signed and can't count to " +
                               std::to_string(field.capacity.value));
}

// Returns the first field between two offsets in memory whose width on the wire varies, or null.
const Field* varying(const std::vector<Field>& members, uint32_t base, uint32_t from, uint32_t to) {
  for (const Field& member : members) {
    const uint64_t begin = base + member.offset;
    if (begin + member.bytes() <= from || begin >= to || has_fixed_width(member)) continue;
    if (member.kind != Kind::record || member.shape != Shape::single || member.since > 1) {
      return &member;
    }
    if (const Field* inside = varying(member.record->members, begin, from, to)) return inside;
  }
  return nullptr;
}

// Packing fills in a size once the part that it measures is packed, and finds the size's place by
// its distance from that part. So the distance must always be the same.
void check_distance(const Declaration& owner, size_t index) {
  const Field& field = owner.members[index];
  const Kind kind = field.sized_by.field->kind;
  if (kind != Kind::u16 && kind != Kind::u32) {
    throw Fault(field.place,
                quoted(field.sized_by.path) + " must be a u16 or a u32 to hold a size");
  }
  const uint32_t end = field.sized_by.offset + width(kind);
  if (const Field* between = varying(owner.members, 0, end, field.offset)) {
    throw Fault(field.place, quoted(between->name) + " stands between " +
                                 quoted(field.sized_by.path) +
                                 " and what it measures, and its width varies");
  }
}

}  // namespace

void resolve_references(Declaration& owner, size_t index) {
  Field& field = owner.members[index];
  if (field.count) {
    refer(owner, index, field.count, field.place);
    check_reach(field);
  }
  if (field.selector) refer(owner, index, field.selector, field.place);
  if (field.sized_by) {
    refer(owner, index, field.sized_by, field.place);
    check_distance(owner, index);
  }
}

void resolve_indicators(Declaration& message) {
  for (Reference* reference : {&message.version_in, &message.size_in}) {
    if (!*reference) continue;
    refer(message, SIZE_MAX, *reference, message.place);
    const Kind kind = reference->field->kind;
    if (kind != Kind::u16 && kind != Kind::u32) {
      throw Fault(message.place, quoted(reference->path) + " must be a u16 or a u32");
    }
    if (const Field* before = varying(message.members, 0, 0, reference->offset)) {
      throw Fault(message.place, quoted(before->name) + " stands before " +
                                     quoted(reference->path) + ", and its width varies");
    }
  }
}

bool has_fixed_elements(const Field& field) {
  if (field.is_number()) return true;
  if (field.kind != Kind::record || field.record->what != Declaration::record) return false;
  return std::ranges::all_of(field.record->members, [](const Field& member) {
    return has_fixed_width(member) && !member.sized_by;
  });
}

bool has_fixed_width(const Field& field) {
  const bool is_always_whole = field.shape == Shape::single || field.shape == Shape::fixed;
  return field.since == 1 && is_always_whole && has_fixed_elements(field);
}

}  // namespace ksbc
