// A record's bytes, packed in the obvious way: one field after the other, each by its own rule.
//
// The engine is fast because it runs steps that ksbc has made of the fields (runtime/program.h).
// plain_bytes() looks at the fields themselves, so a test can compare the fast way with the obvious
// one.
#pragma once

#include <cstdint>
#include <vector>

#include "commlib/ksb/runtime/table.h"

namespace ksb {

// Takes lengths and versions from the record as they are, and doesn't work them out. So the record
// must have been unpacked: only then are they right.
std::vector<uint8_t> plain_bytes(const RecordTable& table, const char* record);

}  // namespace ksb
