// The operations that every record has. ksbc derives each record from Record<itself>, each union
// from Union<itself>. These bases have no members, so their `this` is also the record's address.
// The work is done by one engine over the record's table.
//
// A version of 0, or above the record's current one, means the current one. `used` may be null.
#pragma once

#include <cstddef>
#include <cstdint>

#include "commlib/ksb/runtime/table.h"

// To use one of these buffers, include buffers.h or text/print_buffer.h.
struct KsbWriteBuf;
struct KsbReadBuf;
struct KsbPrintBuf;

namespace ksb {

// The engine. `record` points to the record that the table describes; if it is null, the result is
// kNullPointer. Only unions use `selector`.
int32_t construct(const RecordTable& table, void* record, uint64_t selector);
int32_t pack(const RecordTable& table, void* record, uint64_t selector, KsbWriteBuf& out,
             uint32_t version);
int32_t unpack(const RecordTable& table, void* record, uint64_t selector, KsbReadBuf& in,
               uint32_t version);
int32_t visualize(const RecordTable& table, const void* record, uint64_t selector, KsbPrintBuf& out,
                  int32_t level, char separator);

// These do the same with plain memory of the caller in place of a buffer.
int32_t pack_to_buffer(const RecordTable& table, void* record, uint64_t selector, void* buffer,
                       size_t size, size_t* used, uint32_t version);
int32_t unpack_from_buffer(const RecordTable& table, void* record, uint64_t selector,
                           const void* buffer, size_t size, size_t* used, uint32_t version);
int32_t visualize_to_buffer(const RecordTable& table, const void* record, uint64_t selector,
                            char* text, size_t size, size_t* used, int32_t level, char separator);

// These print like visualize(), and return the text.
const char* to_string(const RecordTable& table, const void* record, KsbPrintBuf& out, int32_t level,
                      char separator);
const char* to_string(const RecordTable& table, const void* record, char* text, size_t size,
                      size_t* used, int32_t level, char separator);

template <class R>
struct Record {
  // Sets the defaults. Counted arrays of numbers, the bytes behind a text's end and the unselected
  // members of a union keep their old content: clearing them could take longer than sending the
  // record.
  int32_t construct() { return ksb::construct(R::ksb_table, this, 0); }

  // Packing changes the record: the last byte of each text's array becomes a NUL.
  int32_t pack(KsbWriteBuf& out, uint32_t version = 0) {
    return ksb::pack(R::ksb_table, this, 0, out, version);
  }
  int32_t pack_to_buffer(void* buffer, size_t size, size_t* used, uint32_t version = 0) {
    return ksb::pack_to_buffer(R::ksb_table, this, 0, buffer, size, used, version);
  }
  // After a failed unpacking, the record holds what was read before the failure.
  int32_t unpack(KsbReadBuf& in, uint32_t version = 0) {
    return ksb::unpack(R::ksb_table, this, 0, in, version);
  }
  int32_t unpack_from_buffer(const void* buffer, size_t size, size_t* used, uint32_t version = 0) {
    return ksb::unpack_from_buffer(R::ksb_table, this, 0, buffer, size, used, version);
  }

  // Prints a line for each field, indented by four blanks for each level; a negative level indents
  // nothing. After a failure, the text holds what was printed so far, and ends with a NUL.
  int32_t visualize(KsbPrintBuf& out, int32_t level = 0, char separator = '\n') const {
    return ksb::visualize(R::ksb_table, this, 0, out, level, separator);
  }
  int32_t visualize_to_buffer(char* text, size_t size, size_t* used, int32_t level = 0,
                              char separator = '\n') const {
    return ksb::visualize_to_buffer(R::ksb_table, this, 0, text, size, used, level, separator);
  }

  // Returns the same text for a log line. It is never null and always ends with a NUL; if it
  // doesn't fit, it is cut.
  const char* to_string(KsbPrintBuf& out, int32_t level = 0, char separator = '\n') const {
    return ksb::to_string(R::ksb_table, this, out, level, separator);
  }
  const char* to_string(char* text, size_t size, size_t* used = nullptr, int32_t level = 0,
                        char separator = '\n') const {
    return ksb::to_string(R::ksb_table, this, text, size, used, level, separator);
  }
};

// A union doesn't know which of its members is in use, so an operation on a member is told the
// selector.
template <class U>
struct Union {
  // Constructs the member that the selector names, and only that.
  int32_t construct(uint64_t selector) { return ksb::construct(U::ksb_table, this, selector); }

  // Clears the whole union, which is as large as its largest member.
  int32_t construct() {
    __builtin_memset(static_cast<void*>(static_cast<U*>(this)), 0, sizeof(U));
    return 0;
  }

  int32_t pack(uint64_t selector, KsbWriteBuf& out, uint32_t version = 0) {
    return ksb::pack(U::ksb_table, this, selector, out, version);
  }
  int32_t pack_to_buffer(uint64_t selector, void* buffer, size_t size, size_t* used,
                         uint32_t version = 0) {
    return ksb::pack_to_buffer(U::ksb_table, this, selector, buffer, size, used, version);
  }
  int32_t unpack(uint64_t selector, KsbReadBuf& in, uint32_t version = 0) {
    return ksb::unpack(U::ksb_table, this, selector, in, version);
  }
  int32_t unpack_from_buffer(uint64_t selector, const void* buffer, size_t size, size_t* used,
                             uint32_t version = 0) {
    return ksb::unpack_from_buffer(U::ksb_table, this, selector, buffer, size, used, version);
  }
  int32_t visualize(uint64_t selector, KsbPrintBuf& out, int32_t level = 0,
                    char separator = '\n') const {
    return ksb::visualize(U::ksb_table, this, selector, out, level, separator);
  }
  int32_t visualize_to_buffer(uint64_t selector, char* text, size_t size, size_t* used,
                              int32_t level = 0, char separator = '\n') const {
    return ksb::visualize_to_buffer(U::ksb_table, this, selector, text, size, used, level,
                                    separator);
  }
};

}  // namespace ksb
