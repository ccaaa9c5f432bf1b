// MD5 digests: they tell whether a configuration file is the one that the backend has.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace QOL_LIB {

constexpr size_t kMd5Bytes = 16;

// Writes the digest of the data and returns it.
uint8_t* md5(const void* data, size_t length, uint8_t digest[kMd5Bytes]);

// Writes the digest of a whole file. Returns 0. If the file can't be read, or the thread is
// interrupted (interruption.h), returns -1 and leaves `digest` as it is.
int32_t md5_file(std::string_view path, uint8_t digest[kMd5Bytes]);

}  // namespace QOL_LIB
