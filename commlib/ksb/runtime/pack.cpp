#include <cstring>

#include "commlib/ksb/runtime/access.h"
#include "commlib/ksb/runtime/buffers.h"
#include "commlib/ksb/runtime/record.h"
#include "commlib/ksb/runtime/stretches.h"

namespace ksb {
namespace {

class Packer {
 public:
  explicit Packer(KsbWriteBuf& out) : out_(out) {}

  // Runs the steps from `op` to `stop` over the record.
  int32_t run(const Op* op, const Op* stop, char* record, uint32_t version) {
    for (; op != stop; ++op) {
      int32_t result = kOk;
      switch (op->step) {
        case Step::run:
          result = pack_run(*op, record);
          break;
        case Step::text:
          result = pack_text(record + op->offset, op->size);
          break;
        case Step::bytes:
          result = pack_bytes(*op, record);
          break;
        case Step::rows:
          result = pack_rows(*op, record);
          break;
        case Step::each:
          result = pack_each(*op, record, version);
          break;
        case Step::record:
          result = pack_record(*op->record, record + op->offset, version);
          break;
        case Step::choose: {
          const uint64_t selector = load_bits(record, {op->by, op->kind});
          result = pack_case(*op->record, selector, record + op->offset, version);
          break;
        }
        case Step::since:
          if (version < op->version) op += op->count;
          break;
        case Step::sized:
          result = pack_sized(op, record, version);
          op += op->count;
          break;
        case Step::message:
          return pack_message(op, stop, record, version);
        default:
          break;
      }
      if (result) return result;
    }
    return kOk;
  }

  int32_t pack_record(const RecordTable& table, char* record, uint32_t version) {
    return run(table.wire, table.wire + table.wire_steps, record, version);
  }

  int32_t pack_case(const RecordTable& one_of, uint64_t selector, char* member, uint32_t version) {
    const Case* found = find_case(one_of, selector);
    if (!found) return kOk;
    const Op* step = one_of.wire + found->field;
    return run(step, step + 1, member, version);
  }

 private:
  uint8_t* end() const { return out_.data + out_.position; }

  static const uint8_t* part(const Op& op, const char* record) {
    return reinterpret_cast<const uint8_t*>(record) + op.offset;
  }

  int32_t pack_run(const Op& op, const char* record) {
    // If the run doesn't fit, pack what fits: a failure leaves the same bytes as if each number
    // were packed by itself.
    if (out_.room() < op.size) return pack_runs(op, record, 1);
    copy_run(end(), part(op, record), op.stretches, op.count);
    out_.position += op.size;
    return kOk;
  }

  int32_t pack_runs(const Op& op, const char* record, size_t count) {
    const size_t bytes = copy_runs(end(), part(op, record), out_.room(), op, count);
    out_.position += bytes;
    return bytes == count * op.size ? kOk : kOutputFull;
  }

  // Packs the length, which counts the NUL, and then the text with its NUL.
  int32_t pack_text(char* text, uint32_t capacity) {
    text[capacity - 1] = '\0';
    const auto length = static_cast<uint32_t>(std::strlen(text) + 1);
    if (out_.room() < sizeof length) return kOutputFull;
    store_big_endian(end(), length);
    out_.position += sizeof length;
    return out_.write_bytes(text, length);
  }

  int32_t pack_bytes(const Op& op, const char* record) {
    uint32_t count = 0;
    const int32_t result = load_count(record, op, &count);
    return result ? result : out_.write_bytes(record + op.offset, count);
  }

  int32_t pack_rows(const Op& op, const char* record) {
    uint32_t count = 0;
    const int32_t result = load_count(record, op, &count);
    return result ? result : pack_runs(op, record, count);
  }

  int32_t pack_each(const Op& op, char* record, uint32_t version) {
    uint32_t count = 0;
    int32_t result = load_count(record, op, &count);
    char* element = record + op.offset;
    for (uint32_t i = 0; i < count && !result; ++i, element += op.size) {
      result = op.record ? pack_record(*op.record, element, version) : pack_text(element, op.size);
    }
    return result;
  }

  // If the length doesn't fit into its field, packing fails as if the buffer were full. A length
  // that was cut to the field's width would tell the peer a wrong end.
  int32_t write_length(size_t place, uint32_t width, size_t length) {
    if (width == 2 && length > UINT16_MAX) return kOutputFull;
    write_at(place, width, static_cast<uint32_t>(length));
    return kOk;
  }

  void write_at(size_t place, uint32_t width, uint32_t value) {
    if (width == 2) {
      store_big_endian(out_.data + place, static_cast<uint16_t>(value));
    } else if (width == 4) {
      store_big_endian(out_.data + place, value);
    }
  }

  int32_t pack_sized(const Op* op, char* record, uint32_t version) {
    const size_t start = out_.position;
    if (int32_t result = run(op + 1, op + 1 + op->count, record, version)) return result;
    return write_length(start - op->size, op->kind == Kind::u16 ? 2 : 4, out_.position - start);
  }

  int32_t pack_message(const Op* op, const Op* stop, char* record, uint32_t version) {
    if (version > op->version) version = op->version;
    const size_t start = out_.position;
    if (int32_t result = run(op + 1, stop, record, version)) return result;
    write_at(start + op->offset, op->size, version);
    return write_length(start + op->by, op->bound, out_.position - start);
  }

  KsbWriteBuf& out_;
};

}  // namespace

int32_t pack(const RecordTable& table, void* record, uint64_t selector, KsbWriteBuf& out,
             uint32_t version) {
  if (!record) return kNullPointer;
  version = effective_version(table, version);
  char* bytes = static_cast<char*>(record);
  if (table.cases) return Packer(out).pack_case(table, selector, bytes, version);
  return Packer(out).pack_record(table, bytes, version);
}

int32_t pack_to_buffer(const RecordTable& table, void* record, uint64_t selector, void* buffer,
                       size_t size, size_t* used, uint32_t version) {
  if (!buffer) return kNoBuffer;
  KsbWriteBuf out(buffer, size);
  const int32_t result = pack(table, record, selector, out, version);
  if (used) *used = out.position;
  return result;
}

}  // namespace ksb
