// Well-known hashes of short texts, in 64 bits.
#pragma once

#include <cstddef>
#include <cstdint>

namespace QOL_LIB {

uint64_t djb_hash(const void* data, size_t length);
uint64_t bkdr_hash(const void* data, size_t length);
uint64_t js_hash(const void* data, size_t length);
uint64_t ap_hash(const void* data, size_t length);

}  // namespace QOL_LIB
