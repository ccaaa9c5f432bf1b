#include <cstring>

#include "commlib/ksb/runtime/access.h"
#include "commlib/ksb/runtime/program.h"
#include "commlib/ksb/runtime/record.h"

namespace ksb {
namespace {

void run(const Op* op, const Op* stop, char* record);

void build(const RecordTable& table, char* record) {
  run(table.construct, table.construct + table.construct_steps, record);
}

void set_number(char* number, uint32_t width, uint64_t value) {
  switch (width) {
    case 1:
      return store(number, static_cast<uint8_t>(value));
    case 2:
      return store(number, static_cast<uint16_t>(value));
    case 4:
      return store(number, static_cast<uint32_t>(value));
    default:
      return store(number, value);
  }
}

void run(const Op* op, const Op* stop, char* record) {
  for (; op != stop; ++op) {
    char* part = record + op->offset;
    switch (op->step) {
      case Step::clear:
        if (op->size == 1) {  // the first byte of a text, mostly: it needs no call of memset()
          *part = 0;
        } else {
          std::memset(part, 0, op->size);
        }
        break;
      case Step::set_number:
        set_number(part, op->size, op->value);
        break;
      case Step::set_text:
        std::strcpy(part, op->text);  // ksbc has checked that it fits
        break;
      case Step::empty_texts:
        for (uint32_t i = 0; i < op->bound; ++i) part[size_t{i} * op->size] = '\0';
        break;
      case Step::record:
        build(*op->record, part);
        break;
      case Step::build_each:
        for (uint32_t i = 0; i < op->bound; ++i) build(*op->record, part + size_t{i} * op->size);
        break;
      default:
        break;
    }
  }
}

}  // namespace

int32_t construct(const RecordTable& table, void* record, uint64_t selector) {
  if (!record) return kNullPointer;
  if (!table.cases) {
    build(table, static_cast<char*>(record));
  } else if (const Case* found = find_case(table, selector)) {
    const Op* step = table.construct + found->field;
    run(step, step + 1, static_cast<char*>(record));
  }
  return kOk;
}

}  // namespace ksb
