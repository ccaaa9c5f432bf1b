/*
 * Writes the C++ source with the tables that the engine reads for each declaration of a file.
 * write() goes through the declarations twice: write_parts() puts the arrays of fields, cases and
 * steps into an unnamed namespace, then write_table() defines the RecordTable that points to them.
 * The arrays pass through write_list(), which notes their lengths in lengths_; write_table()
 * depends on these, so the order of the two passes matters. The steps themselves come from
 * plan_wire() and plan_construct().
 */
#include <algorithm>
#include <map>
#include <sstream>

#include "commlib/ksb/compiler/steps.h"
#include "commlib/ksb/compiler/writers.h"

namespace ksbc {
namespace {

// Puts a backslash before quotes and backslashes, so that the C++ literal stands for the same
// text: say "hi" becomes "say \"hi\"".
std::string in_quotes(const std::string& text) {
  std::string quoted = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') quoted += '\\';
    quoted += c;
  }
  return quoted + '"';
}

// The kind's value is the index, so the names must stand in the order of the enum. A kind added
// there needs its name at the same position here. The same holds for the shapes and steps below.
const char* name_of(Kind kind) {
  static const char* const names[] = {"u8",  "u16", "u32",  "u64",    "i8",    "i16",
                                      "i32", "i64", "text", "record", "one_of"};
  return names[static_cast<size_t>(kind)];
}

const char* name_of(Shape shape) {
  static const char* const names[] = {"single", "fixed", "counted", "optional"};
  return names[static_cast<size_t>(shape)];
}

const char* name_of(ksb::Step step) {
  static const char* const names[] = {
      "run",   "text",    "bytes", "rows",       "each",     "record",      "choose",    "since",
      "sized", "message", "clear", "set_number", "set_text", "empty_texts", "build_each"};
  return names[static_cast<size_t>(step)];
}

// A u16 at offset 4 gives "{4, ksb::Kind::u16}". The reference must be resolved by now, because
// its field is read for the kind.
std::string number_at(const Reference& reference) {
  if (!reference) return "{}";
  return "{" + std::to_string(reference.offset) + ", ksb::Kind::" + name_of(reference.field->kind) +
         "}";
}

class TableWriter {
 public:
  explicit TableWriter(const File& file) : file_(file) {}

  std::string write() {
    out_ << "// Made by ksbc from " << file_.path << ".\n"
         << "#include \"" << file_.path << ".h\"\n\n"
         << "#include \"commlib/ksb/runtime/program.h\"\n\n"
         << "namespace {\n";
    for (const auto& declared : file_.declarations) write_parts(*declared);
    out_ << "\n}  // namespace\n\n";
    for (const auto& declared : file_.declarations) write_table(*declared);
    return out_.str();
  }

 private:
  void write_parts(const Declaration& declared) {
    out_ << '\n';
    // Comes before the fields, whose entries take the address of elements of this array. A config
    // gets no wire steps, so its table says nullptr and 0 for them.
    if (declared.what == Declaration::config) write_config(declared);
    write_fields(declared);
    if (declared.what == Declaration::union_) write_cases(declared);
    if (declared.what != Declaration::config) write_steps(declared, "wire", plan_wire(declared));
    write_steps(declared, "construct", plan_construct(declared));
  }

  // C++ has no arrays without elements, so an empty list is left out.
  template <class List, class Write>
  void write_list(const char* type, const std::string& name, const List& list, Write write) {
    // write_table() asks for this length to choose between the array's name and nullptr.
    lengths_[name] = list.size();
    if (list.empty()) return;
    out_ << "constexpr " << type << ' ' << name << "[] = {\n";
    for (const auto& element : list) {
      out_ << "    {";
      write(element);
      out_ << "},\n";
    }
    out_ << "};\n";
  }

  void write_fields(const Declaration& declared) {
    size_t index = 0;
    write_list("ksb::Field", declared.name + "_fields", declared.members, [&](const Field& field) {
      const bool is_byte = field.kind == Kind::u8 || field.kind == Kind::i8;
      // Without a format of its own, a byte prints as hex and anything else doesn't.
      out_ << in_quotes(field.name) << ", ksb::Kind::" << name_of(field.kind)
           << ", ksb::Shape::" << name_of(field.shape) << ", "
           << (field.prints_hex.value_or(is_byte) ? "true" : "false") << ", " << field.offset
           << ", " << field.size << ", " << field.capacity.value << ", " << number_at(field.count)
           << ", " << number_at(field.selector) << ", " << table_of(field.record) << ", ";
      // Both lists run through the members in the same order, so the entry at `index` describes
      // this very field.
      if (declared.what == Declaration::config) {
        out_ << '&' << declared.name << "_config[" << index++ << ']';
      } else {
        out_ << "nullptr";
      }
    });
  }

  void write_config(const Declaration& declared) {
    write_list("ksb::ConfigField", declared.name + "_config", declared.members,
               [&](const Field& field) {
                 // Without a default the number is 0 and the text empty. The flag written before
                 // them tells this apart from a default of 0.
                 const ksbc::Default initial = field.initial.value_or(Default{});
                 const bool is_array = field.shape == Shape::counted;
                 out_ << (field.note ? in_quotes(*field.note) : "nullptr") << ", "
                      << (field.initial ? "true" : "false") << ", " << initial.number << ", "
                      << (field.kind == Kind::text ? in_quotes(initial.text) : "nullptr") << ", "
                      << (is_array ? in_quotes(field.capacity.written) : "nullptr") << ", "
                      << (is_array ? in_quotes(field.count.path) : "nullptr") << ", "
                      << bound_counted_by(declared, field);
               });
  }

  // Returns the bound of the first array that `count` counts, or 0 if there is none. With `items_:
  // u8[cnt_ <= 16]`, the entry of cnt_ gets 16.
  static uint64_t bound_counted_by(const Declaration& declared, const Field& count) {
    for (const Field& field : declared.members) {
      if (field.count && field.count.path == count.name) return field.capacity.value;
    }
    return 0;
  }

  // Sorts the cases by their first selector but keeps the members in place, so each case carries
  // its member's index. If 5 is declared before 2, the list reads {2u, 2u, 1}, {5u, 5u, 0}. The
  // index is the distance between pointers, which is why `cases` holds pointers into the members
  // and not copies.
  void write_cases(const Declaration& declared) {
    std::vector<const Field*> cases;
    for (const Field& member : declared.members) cases.push_back(&member);
    std::sort(cases.begin(), cases.end(),
              [](const Field* a, const Field* b) { return a->first < b->first; });
    write_list("ksb::Case", declared.name + "_cases", cases, [&](const Field* member) {
      out_ << member->first << "u, " << member->last << "u, " << member - declared.members.data();
    });
  }

  void write_steps(const Declaration& declared, const char* purpose, const Plan& plan) {
    const std::string name = declared.name + "_" + purpose;
    // The stretches go first, because the steps below point into them.
    write_list(
        "ksb::Stretch", name + "_stretches", plan.stretches,
        [&](const ksb::Stretch& stretch) { out_ << stretch.width << ", " << stretch.bytes; });
    write_list("ksb::Op", name, plan.steps, [&](const PlannedStep& step) {
      const ksb::Op& op = step.op;
      // The plus before the version makes an int of it, since a stream would write a byte-sized
      // integer as a character.
      out_ << "ksb::Step::" << name_of(op.step) << ", ksb::Kind::" << name_of(op.kind) << ", "
           << (op.counted ? "true" : "false") << ", " << +op.version << ", " << op.count << ", "
           << op.offset << ", " << op.size << ", " << op.bound << ", " << op.by << ", ";
      // The last value has one member for each use, and the step decides which one is set. A plan
      // keeps its stretches in one list, so a run or rows step points to its own first one, such
      // as "+ 3".
      if (op.step == ksb::Step::run || op.step == ksb::Step::rows) {
        out_ << "{.stretches = " << name << "_stretches + " << step.first_stretch << '}';
      } else if (op.step == ksb::Step::set_text) {
        out_ << "{.text = " << in_quotes(step.text) << '}';
      } else if (op.step == ksb::Step::set_number) {
        out_ << "{.value = " << op.value << "u}";
      } else {
        out_ << "{.record = " << table_of(step.record) << '}';
      }
    });
  }

  // Only the address is taken, so the table may be defined further down or in the source of an
  // imported file.
  static std::string table_of(const Declaration* record) {
    return record ? "&" + record->name + "::ksb_table" : "nullptr";
  }

  void write_table(const Declaration& declared) {
    const auto list = [&](const char* purpose) {
      const std::string name = declared.name + "_" + purpose;
      const size_t length = lengths_[name];
      return (length ? name : "nullptr") + ", " + std::to_string(length);
    };
    // With constinit the table is complete before any code runs, so tables in different sources
    // can point to each other in whatever order they are linked.
    out_ << "constinit const ksb::RecordTable " << declared.name << "::ksb_table = {\n    "
         << in_quotes(declared.name) << ", " << declared.size << "u, " << declared.version << ",\n"
         << "    " << list("fields") << ",\n"
         << "    " << list("cases") << ",\n"
         << "    " << list("wire") << ",\n"
         << "    " << list("construct") << "};\n";
  }

  // Held by reference, so the file must outlive the writer.
  const File& file_;
  std::ostringstream out_;
  std::map<std::string, size_t> lengths_;  // of the lists written, by name
};

}  // namespace

// Offsets, sizes and bounds are written as they stand in the file's declarations, so these must be
// filled in before the call.
std::string write_tables(const File& file) { return TableWriter(file).write(); }

}  // namespace ksbc
