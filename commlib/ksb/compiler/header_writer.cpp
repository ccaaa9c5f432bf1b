/*
 * Writes the C++ header for a checked file: the includes, the constants, then a packed structure
 * for each declaration. It relies on what the checker worked out: sizes, resolved selectors, and
 * an order in which each record stands behind those it holds, since C++ needs a member's type to
 * be complete. Each structure is followed by an assertion that its size in C++ is the one the
 * checker computed.
 */
#include <sstream>

#include "commlib/ksb/compiler/writers.h"

namespace ksbc {
namespace {

// The kind's value is the index, so the names must keep the order of the kinds. Only a kind below
// Kind::text has a name here; callers must ask is_number() first or know that the field is a
// number.
const char* number_type(Kind kind) {
  static const char* const names[] = {"uint8_t", "uint16_t", "uint32_t", "uint64_t",
                                      "int8_t",  "int16_t",  "int32_t",  "int64_t"};
  return names[static_cast<size_t>(kind)];
}

void write_member(std::ostream& out, const char* indent, const Field& field) {
  out << indent;
  if (field.kind == Kind::text) {
    out << "char";
  } else if (field.is_number()) {
    out << number_type(field.kind);
  } else {
    out << field.type_name;
  }
  out << ' ' << field.name;
  const bool is_array = field.shape == Shape::fixed || field.shape == Shape::counted;
  if (is_array) out << '[' << field.capacity.value << ']';
  // The size of the text comes last, so that each element of an array is a whole text: capacity 4
  // and size 32 give `char x_[4][32]`.
  if (field.kind == Kind::text) out << '[' << field.size << ']';
  out << ";\n";
}

// Writes the function that sets a selector and constructs the member that it names. If callers had
// to do both, they could forget the second, and send what an earlier member left there.
void write_select(std::ostream& out, const Field& field) {
  // Drops the underscores at the end: `body_` gives `select_body`.
  const std::string name = field.name.substr(0, field.name.find_last_not_of('_') + 1);
  out << "\n  // Sets " << field.selector.path << " and constructs the member that it names.\n"
      << "  " << field.type_name << "& select_" << name << "("
      << number_type(field.selector.field->kind) << " selector) {\n"
      << "    " << field.selector.path << " = selector;\n"
      << "    " << field.name << ".construct(selector);\n"
      << "    return " << field.name << ";\n"
      << "  }\n";
}

void write_structure(std::ostream& out, const Declaration& declared) {
  const bool is_union = declared.what == Declaration::union_;
  const char* base = is_union                               ? "Union"
                     : declared.what == Declaration::config ? "ConfigRecord"
                                                            : "Record";
  out << "\nstruct __attribute__((packed)) " << declared.name << " : ksb::" << base << "<"
      << declared.name << "> {\n";
  // The inner union has no name, so its members are reached as if they were the structure's own.
  // It needs the packed attribute too, as that of the outer structure doesn't extend to it.
  if (is_union) out << "  union __attribute__((packed)) {\n";
  for (const Field& field : declared.members) write_member(out, is_union ? "    " : "  ", field);
  if (is_union) out << "  };\n";
  for (const Field& field : declared.members) {
    if (field.selector) write_select(out, field);
  }
  out << "\n  static const ksb::RecordTable ksb_table;\n"
      << "};\n"
      << "static_assert(sizeof(" << declared.name << ") == " << declared.size << ");\n";
}

}  // namespace

std::string write_header(const File& file) {
  // A single config is enough to choose the config header. It is then the only runtime header
  // included, so it must also provide the bases of records and unions in the same file.
  bool has_config = false;
  for (const auto& declared : file.declarations)
    has_config |= declared->what == Declaration::config;

  std::ostringstream out;
  out << "// Made by ksbc from " << file.path << ".\n"
      << "#pragma once\n\n"
      << "#include \"commlib/ksb/runtime/" << (has_config ? "xml/config_record.h" : "record.h")
      << "\"\n";
  for (const auto& import : file.imports) out << "#include \"" << import->path << ".h\"\n";
  if (!file.constants.empty()) out << '\n';
  for (const Constant& constant : file.constants) {
    out << "inline constexpr uint64_t " << constant.name << " = " << constant.value << ";\n";
  }
  for (const auto& declared : file.declarations) write_structure(out, *declared);
  return out.str();
}

}  // namespace ksbc
