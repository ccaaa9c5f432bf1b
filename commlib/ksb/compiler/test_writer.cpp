/*
 * Builds the source text of a C++ test for one parsed file. Each declaration that is not a union
 * adds a pointer to its table, and the made code passes this array to test_every_record() to
 * initialise a constant. With no such declaration, the result is one comment line.
 */
#include <sstream>

#include "commlib/ksb/compiler/writers.h"

namespace ksbc {

std::string write_tests(const File& file) {
  std::ostringstream records;
  for (const auto& declared : file.declarations) {
    if (declared->what == Declaration::union_) continue;
    records << "    &" << declared->name << "::ksb_table,\n";
  }
  // A file may declare only what others use: constants or shared fields.
  if (records.str().empty()) return "// " + file.path + " declares no record to test.\n";

  std::ostringstream out;
  out << "// Made by ksbc from " << file.path << ".\n"
      << "#include \"" << file.path << ".h\"\n\n"
      << "#include \"commlib/ksb/testing/every_record.h\"\n\n"
      << "namespace {\n\n"
      << "const ksb::RecordTable* const kRecords[] = {\n"
      << records.str() << "};\n\n"
      << "[[maybe_unused]] const bool kTested =\n"
      << "    ksb::test_every_record(\"" << file.path << "\", kRecords);\n\n"
      << "}  // namespace\n";
  return out.str();
}

}  // namespace ksbc
