// RapidJSON's types, with another allocator. RapidJSON's own allocator returns null when memory is
// short, and its containers then write to that address. These types throw std::bad_alloc instead.
//
//   JsonBuffer text;
//   JsonWriter writer(text);
#pragma once

// RapidJSON measures the room of an empty stack from a null pointer, which clang's sanitiser minds.
#ifdef __clang__
#pragma clang attribute push(__attribute__((no_sanitize("pointer-overflow"))), apply_to = function)
#endif
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>
#ifdef __clang__
#pragma clang attribute pop
#endif

#include <new>

namespace kyt_sdk_impl {

class JsonAllocator : public rapidjson::CrtAllocator {
 public:
  void* Malloc(size_t size) { return Realloc(nullptr, 0, size); }

  void* Realloc(void* old_block, size_t old_size, size_t size) {
    void* const block = CrtAllocator::Realloc(old_block, old_size, size);
    if (!block && size > 0) throw std::bad_alloc();
    return block;
  }
};

using JsonBuffer = rapidjson::GenericStringBuffer<rapidjson::UTF8<>, JsonAllocator>;
using JsonWriter =
    rapidjson::Writer<JsonBuffer, rapidjson::UTF8<>, rapidjson::UTF8<>, JsonAllocator>;

}  // namespace kyt_sdk_impl
