// A record's bytes, packed in the obvious way: one field after the other, each by its own rule.
//
// The engine is fast because it runs steps that ksbc has made of the fields (runtime/program.h).
// This looks only at the fields, so the two agree only if both are right.
#pragma once

#include <cstdint>
#include <vector>

#include "commlib/ksb/runtime/table.h"

namespace ksb {

// Lengths and versions go out as they stand in the record: right for one that has been unpacked.
std::vector<uint8_t> plain_bytes(const RecordTable& table, const char* record);

}  // namespace ksb
