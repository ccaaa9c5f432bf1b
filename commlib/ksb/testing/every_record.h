// The rules that every declared record must keep, tested with random content from its table.
//
// You don't need to call this: ksbc writes a test file for each .ksb file, and the module's test
// program runs it.
#pragma once

#include <span>

#include "commlib/ksb/runtime/table.h"

namespace ksb {

// Adds the tests for the records of one file. Returns true, so that a global variable can call it
// before main().
bool test_every_record(const char* file, std::span<const RecordTable* const> records);

}  // namespace ksb
