// The files that ksbc makes of a checked .ksb file.
#pragma once

#include <string>

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

std::string write_header(const File& file);  // the structures, for code that uses the records
std::string write_tables(const File& file);  // their tables and steps, compiled once
std::string write_tests(const File& file);   // the tests that every record must pass

}  // namespace ksbc
