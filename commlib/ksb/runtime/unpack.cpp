#include <cstring>

#include "commlib/ksb/runtime/access.h"
#include "commlib/ksb/runtime/buffers.h"
#include "commlib/ksb/runtime/record.h"
#include "commlib/ksb/runtime/stretches.h"

namespace ksb {
namespace {

class Unpacker {
 public:
  explicit Unpacker(KsbReadBuf& in) : in_(in) {}

  // Runs the steps from `op` to `stop` over the record.
  int32_t run(const Op* op, const Op* stop, char* record, uint32_t version) {
    for (; op != stop; ++op) {
      int32_t result = kOk;
      switch (op->step) {
        case Step::run:
          result = unpack_run(*op, record);
          break;
        case Step::text:
          result = unpack_text(record + op->offset, op->size);
          break;
        case Step::bytes:
          result = unpack_bytes(*op, record);
          break;
        case Step::rows:
          result = unpack_rows(*op, record);
          break;
        case Step::each:
          result = unpack_each(*op, record, version);
          break;
        case Step::record:
          result = unpack_record(*op->record, record + op->offset, version);
          break;
        case Step::choose: {
          const uint64_t selector = load_bits(record, {op->by, op->kind});
          result = unpack_case(*op->record, selector, record + op->offset, version);
          break;
        }
        case Step::since:
          if (version < op->version) {
            std::memset(record + op->offset, 0, op->size);
            op += op->count;
          }
          break;
        case Step::sized:
          // The input must have as many bytes as the size says. A size that is too small does no
          // harm: the part's own fields tell where the part ends.
          if (load_bits(record, {op->by, op->kind}) > in_.rest()) result = kInputShort;
          break;
        case Step::message:
          result = check_message(*op, &version);
          break;
        default:
          break;
      }
      if (result) return result;
    }
    return kOk;
  }

  int32_t unpack_record(const RecordTable& table, char* record, uint32_t version) {
    return run(table.wire, table.wire + table.wire_steps, record, version);
  }

  int32_t unpack_case(const RecordTable& one_of, uint64_t selector, char* member,
                      uint32_t version) {
    const Case* found = find_case(one_of, selector);
    if (!found) return kOk;
    const Op* step = one_of.wire + found->field;
    return run(step, step + 1, member, version);
  }

 private:
  const uint8_t* next() const { return in_.data + in_.position; }

  static uint8_t* part(const Op& op, char* record) {
    return reinterpret_cast<uint8_t*>(record) + op.offset;
  }

  int32_t unpack_run(const Op& op, char* record) {
    // If the input is too short, unpack what is there: a failure leaves the same record as if each
    // number were unpacked by itself.
    if (in_.rest() < op.size) return unpack_runs(op, record, 1);
    copy_run(part(op, record), next(), op.stretches, op.count);
    in_.position += op.size;
    return kOk;
  }

  int32_t unpack_runs(const Op& op, char* record, size_t count) {
    const size_t bytes = copy_runs(part(op, record), next(), in_.rest(), op, count);
    in_.position += bytes;
    return bytes == count * op.size ? kOk : kInputShort;
  }

  int32_t unpack_text(char* text, uint32_t capacity) {
    if (in_.rest() < sizeof(uint32_t)) return kInputShort;
    const auto length = load_big_endian<uint32_t>(next());
    in_.position += sizeof length;
    if (length > in_.rest()) return kInputShort;
    if (length > capacity) return kTextTooLong;
    if (length == 0) return kTextEmpty;
    std::memcpy(text, next(), length);
    in_.position += length;
    const bool is_whole = std::memchr(text, '\0', length) == text + length - 1;
    text[length - 1] = '\0';  // also after a failure, so that nobody reads past the text
    return is_whole ? kOk : kTextUnterminated;
  }

  int32_t unpack_bytes(const Op& op, char* record) {
    uint32_t count = 0;
    const int32_t result = load_count(record, op, &count);
    return result ? result : in_.read_bytes(record + op.offset, count);
  }

  int32_t unpack_rows(const Op& op, char* record) {
    uint32_t count = 0;
    const int32_t result = load_count(record, op, &count);
    return result ? result : unpack_runs(op, record, count);
  }

  int32_t unpack_each(const Op& op, char* record, uint32_t version) {
    uint32_t count = 0;
    int32_t result = load_count(record, op, &count);
    char* element = record + op.offset;
    for (uint32_t i = 0; i < count && !result; ++i, element += op.size) {
      result =
          op.record ? unpack_record(*op.record, element, version) : unpack_text(element, op.size);
    }
    return result;
  }

  uint32_t read_at(uint32_t place, uint32_t width) const {
    return width == 2 ? load_big_endian<uint16_t>(next() + place)
                      : load_big_endian<uint32_t>(next() + place);
  }

  // Checks a message's size and version before any of its fields is read, and sets `version`.
  int32_t check_message(const Op& op, uint32_t* version) const {
    if (op.size && in_.rest() < op.offset + op.size) return kInputShort;
    if (op.bound && in_.rest() < op.by + op.bound) return kInputShort;
    if (op.bound && in_.rest() < read_at(op.by, op.bound)) return kInputShort;
    if (!op.size) return kOk;
    *version = read_at(op.offset, op.size);
    return *version == 0 || *version > op.version ? kVersionUnsupported : kOk;
  }

  KsbReadBuf& in_;
};

}  // namespace

int32_t unpack(const RecordTable& table, void* record, uint64_t selector, KsbReadBuf& in,
               uint32_t version) {
  if (!record) return kNullPointer;
  version = effective_version(table, version);
  char* bytes = static_cast<char*>(record);
  if (table.cases) return Unpacker(in).unpack_case(table, selector, bytes, version);
  return Unpacker(in).unpack_record(table, bytes, version);
}

int32_t unpack_from_buffer(const RecordTable& table, void* record, uint64_t selector,
                           const void* buffer, size_t size, size_t* used, uint32_t version) {
  if (!buffer) return kNoBuffer;
  KsbReadBuf in(buffer, size);
  const int32_t result = unpack(table, record, selector, in, version);
  if (used) *used = in.position;
  return result;
}

}  // namespace ksb
