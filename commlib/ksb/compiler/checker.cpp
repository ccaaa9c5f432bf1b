/*
 * Checks the parsed declarations and fills in what depends on other declarations: sizes, offsets,
 * versions and the links from fields to their types. The check goes depth first, so a type is
 * complete before the record that holds it is laid out. A broken rule is thrown as a `Fault` and
 * caught around the single check, so one run can collect many faults. At the end the declarations
 * are put into the order in which their checks were completed, and the shared field lists are set
 * apart.
 */
#include "commlib/ksb/compiler/checker.h"

#include <algorithm>
#include <string_view>

#include "commlib/ksb/compiler/references.h"
#include "commlib/ksb/compiler/scope.h"

namespace ksbc {
namespace {

// The words that a record or a field can't be called, each between two blanks: the keywords of C++,
// and the operations that every record has (see runtime/record.h).
constexpr std::string_view kTaken =
    " alignas alignof and and_eq asm auto bitand bitor bool break case catch char char8_t "
    "char16_t char32_t class compl concept const consteval constexpr constinit const_cast "
    "continue co_await co_return co_yield decltype default delete do double dynamic_cast else "
    "enum explicit export extern false float for friend goto if inline int long mutable "
    "namespace new noexcept not not_eq nullptr operator or or_eq private protected public "
    "register reinterpret_cast requires return short signed sizeof static static_assert "
    "static_cast struct switch template this thread_local throw true try typedef typeid typename "
    "union unsigned using virtual void volatile wchar_t while xor xor_eq "
    "construct pack pack_to_buffer unpack unpack_from_buffer visualize visualize_to_buffer "
    "to_string ksb_table ";

// The blanks on both sides make it match whole words only: "in" is not taken, though "int" is.
bool is_taken(const std::string& name) { return kTaken.find(" " + name + " ") != kTaken.npos; }

// The code relies on the order of `Kind`: the kinds before u64 are taken as unsigned. With 8 bits
// the range is 0 to 255 there, and -128 to 127 for the signed kinds. The 64-bit kinds are answered
// without a bound, as int64_t can't hold one for them.
bool fits(int64_t value, Kind kind) {
  const uint32_t bits = 8 * width(kind);
  if (kind == Kind::u64) return true;  // `value` holds the bits of the u64
  if (kind < Kind::u64) return value >= 0 && value < (int64_t{1} << bits);
  return bits == 64 || (value >= -(int64_t{1} << (bits - 1)) && value < (int64_t{1} << (bits - 1)));
}

class Checker {
 public:
  Checker(File& file, std::vector<std::string>& faults) : scope_(file, faults), faults_(faults) {}

  // Checks a declaration once, after those that it depends on. Except for a declaration that holds
  // itself, its faults are reported here and not thrown, so `open_` is popped again in each case.
  void check(Declaration& declared) {
    if (declared.order) return;
    // If A holds B and B holds A, A is still open when B asks for it. The throw comes before
    // anything is pushed, and the report() around B's field catches it.
    if (std::find(open_.begin(), open_.end(), &declared) != open_.end()) {
      throw Fault(declared.place, quoted(declared.name) + " holds itself");
    }
    open_.push_back(&declared);
    if (is_taken(declared.name)) {
      report([&] {
        throw Fault(declared.place, quoted(declared.name) + " can't be a record's name in C++");
      });
    }
    // This must come first: names, offsets and the size are worked out from the final list of
    // members.
    spread_out(declared);
    for (size_t i = 0; i < declared.members.size(); ++i) {
      report([&] { check_member(declared, i); });
    }
    if (declared.members.empty()) {
      report([&] { throw Fault(declared.place, quoted(declared.name) + " has no fields"); });
    }
    if (declared.what == Declaration::union_) report([&] { check_cases(declared); });
    report([&] { resolve_indicators(declared); });
    // The size is summed up in a wider type, but offsets and the sizes of fields are cut to 32
    // bits on the way, so they mean nothing once this fault is reported.
    if (declared.size > UINT32_MAX) {
      faults_.push_back(Fault(declared.place, quoted(declared.name) + " is too large").what());
    }
    open_.pop_back();
    // The numbers begin at 1, since 0 means not checked yet. If A holds B, B gets 1 and A gets 2.
    declared.order = ++checked_;
  }

 private:
  // Runs one check and turns its fault into a text, so that the next check still runs.
  template <class Check>
  void report(Check check) {
    try {
      check();
    } catch (const Fault& fault) {
      // Shared fields are checked again in each record that has them. Each fault is reported once.
      if (std::find(faults_.begin(), faults_.end(), fault.what()) == faults_.end()) {
        faults_.push_back(fault.what());
      }
    }
  }

  // Puts the shared fields where "extends" and "..." name them.
  void spread_out(Declaration& declared) {
    std::vector<Field> members;
    for (Field& member : declared.members) {
      if (!member.is_spread) {
        members.push_back(std::move(member));
        continue;
      }
      report([&] {
        Declaration& shared = scope_.type(member.type_name, member.place);
        if (shared.what == Declaration::union_) {
          throw Fault(member.place, quoted(shared.name) + " is a union and has no fields to share");
        }
        // The shared declaration is checked first so that its own spreads are already replaced by
        // fields. The fields are then copied, not moved, because other records may share them too,
        // and each copy gets its own offset in its new owner.
        check(shared);
        members.insert(members.end(), shared.members.begin(), shared.members.end());
      });
    }
    declared.members = std::move(members);
  }

  void check_member(Declaration& owner, size_t index) {
    Field& field = owner.members[index];
    check_name(owner, index);
    check_type(owner, field);
    if (field.since < 1 || field.since > UINT8_MAX) {
      throw Fault(field.place, "a version must be from 1 to 255");
    }
    const bool in_union = owner.what == Declaration::union_;
    // The members of a union all begin at 0 and the largest sets the size, while those of a record
    // follow each other without gaps. Fields of 4 and 12 bytes make a union of 12 bytes, or a
    // record of 16 with offsets 0 and 4.
    field.offset = in_union ? 0 : static_cast<uint32_t>(owner.size);
    owner.size = in_union ? std::max(owner.size, field.bytes()) : owner.size + field.bytes();
    // A record's version is the highest that any of its fields, or a record within them, asks for.
    owner.version = std::max(owner.version, field.since);
    if (field.record) owner.version = std::max(owner.version, field.record->version);

    resolve_references(owner, index);
    // A union needs a selector and nothing else may have one, so the two sides must agree.
    if ((field.kind == Kind::one_of) != !!field.selector) {
      throw Fault(field.place, field.selector
                                   ? quoted(field.type_name) + " is no union: nothing to select"
                                   : quoted(field.name) + " is a union and needs 'selected by'");
    }
    if (in_union && (field.shape == Shape::counted || field.shape == Shape::optional ||
                     field.selector || field.sized_by || field.since > 1)) {
      throw Fault(field.place, quoted(field.name) +
                                   " depends on another field; put it into a record of its own");
    }
    if (field.initial) check_default(owner, field);
    if (field.note && owner.what != Declaration::config) {
      throw Fault(field.place, "only the fields of a config have a note");
    }
  }

  void check_name(const Declaration& owner, size_t index) {
    const Field& field = owner.members[index];
    if (is_taken(field.name) || field.name == owner.name) {
      throw Fault(field.place, quoted(field.name) + " can't be a field's name in C++");
    }
    // Looking only at earlier members reports a duplicate at the later of the two. Spread fields
    // are in the list by now, so a clash with them is found as well.
    for (size_t i = 0; i < index; ++i) {
      if (owner.members[i].name == field.name) {
        throw Fault(field.place,
                    quoted(owner.name) + " has a field " + quoted(field.name) + " already");
      }
    }
  }

  void check_type(const Declaration& owner, Field& field) {
    // This comes before the capacity is resolved, so that a field's name used as a bare count gets
    // the advice to write a bound.
    for (const Field& other : owner.members) {
      if (field.shape == Shape::fixed && field.capacity.written == other.name) {
        throw Fault(field.place, "a count needs a bound: write '[" + other.name + " <= 16]', say");
      }
    }
    scope_.resolve(field.capacity, field.place);
    if (field.is_number()) {
      field.size = width(field.kind);
    } else if (field.kind == Kind::text) {
      scope_.resolve(field.text_size, field.place);
      field.size = static_cast<uint32_t>(field.text_size.value);
    } else {
      Declaration& type = scope_.type(field.type_name, field.place);
      if (type.what == Declaration::fields) {
        throw Fault(field.place,
                    quoted(type.name) + " are fields to share; write '..." + type.name + "'");
      }
      // The size of the type is complete only after its own check, so it must not be read before
      // this call.
      check(type);
      field.record = &type;
      field.kind = type.what == Declaration::union_ ? Kind::one_of : Kind::record;
      field.size = static_cast<uint32_t>(type.size);
    }
    // The kind and the record must be set by now, as the rules for configs look at both.
    check_config(owner, field);
    if (field.shape == Shape::optional && field.kind != Kind::record) {
      throw Fault(field.place, "only a record can have an 'if'");
    }
    if (field.kind == Kind::one_of && field.shape != Shape::single) {
      throw Fault(field.place, "there can't be an array of unions; put the union into a record");
    }
    if (field.prints_hex && !field.is_number()) {
      throw Fault(field.place, "'print' is for numbers");
    }
  }

  void check_config(const Declaration& owner, const Field& field) {
    const bool in_config = owner.what == Declaration::config;
    const bool holds_config = field.record && field.record->what == Declaration::config;
    // Lists of shared fields are exempt here, since the same list is checked again as part of the
    // record that takes it in, where it is known whether that is a config.
    if (field.record && owner.what != Declaration::fields && in_config != holds_config) {
      throw Fault(field.place,
                  in_config ? "a config can't hold " + quoted(field.type_name) + ", which is none"
                            : quoted(field.type_name) + " is a config: it can't go on the wire");
    }
    if (in_config &&
        (field.shape == Shape::fixed || field.shape == Shape::optional || field.sized_by ||
         field.since > 1 || (field.kind == Kind::text && field.shape != Shape::single))) {
      throw Fault(
          field.place,
          "a config holds numbers, texts, configs and counted arrays of numbers or configs");
    }
  }

  void check_default(const Declaration& owner, const Field& field) {
    const Default& initial = *field.initial;
    if (field.record || initial.is_text != (field.kind == Kind::text)) {
      throw Fault(field.place, "this is no default for " + quoted(field.name));
    }
    if (field.shape != Shape::single &&
        (owner.what != Declaration::config || initial.is_text || initial.number != 0)) {
      throw Fault(field.place, "an array has no default but 0, and that only in a config");
    }
    // A text must be shorter than its field: a size of 16 takes at most 15 characters.
    if (initial.is_text ? initial.text.size() >= field.size : !fits(initial.number, field.kind)) {
      throw Fault(field.place, "the default doesn't fit into " + quoted(field.name));
    }
  }

  void check_cases(Declaration& one_of) {
    std::vector<Field>& members = one_of.members;
    // Pointers are sorted instead of the members, which keep their declared order. After sorting
    // by `first`, comparing neighbours finds any overlap: 1 to 5 followed by 5 to 8 is refused,
    // because 5 is already named.
    std::vector<const Field*> sorted;
    for (const Field& member : members) sorted.push_back(&member);
    std::sort(sorted.begin(), sorted.end(),
              [](const Field* a, const Field* b) { return a->first < b->first; });
    for (size_t i = 0; i < sorted.size(); ++i) {
      if (sorted[i]->last < sorted[i]->first) {
        throw Fault(sorted[i]->place, "this range ends before it begins");
      }
      if (i && sorted[i]->first <= sorted[i - 1]->last) {
        throw Fault(sorted[i]->place, "selector " + std::to_string(sorted[i]->first) + " names " +
                                          quoted(sorted[i - 1]->name) + " already");
      }
    }
  }

  const Scope scope_;
  // The declarations whose check has begun but not ended, from the outermost inwards.
  std::vector<const Declaration*> open_;
  size_t checked_ = 0;
  std::vector<std::string>& faults_;
};

}  // namespace

void check(File& file, std::vector<std::string>& faults) {
  Checker checker(file, faults);
  for (const auto& declared : file.declarations) {
    try {
      checker.check(*declared);
    } catch (const Fault& fault) {
      faults.push_back(fault.what());
    }
  }
  auto& all = file.declarations;
  // Sorting by `order` puts a type before the records that hold it. The elements are pointers, so
  // the declarations stay where they are and `field.record` remains valid.
  std::sort(all.begin(), all.end(),
            [](const auto& a, const auto& b) { return a->order < b->order; });
  // The stable partition keeps that order in both parts. The shared lists are then moved out, and
  // the erase removes the empty places that they leave.
  const auto shared = std::stable_partition(all.begin(), all.end(), [](const auto& declared) {
    return declared->what != Declaration::fields;
  });
  std::move(shared, all.end(), std::back_inserter(file.shared_fields));
  all.erase(shared, all.end());
}

}  // namespace ksbc
