// Reading configuration records from XML, by their tables.
#include <cstring>
#include <memory>
#include <new>
#include <span>
#include <utility>

#include "commlib/ksb/runtime/access.h"
#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/runtime/text/text_numbers.h"
#include "commlib/ksb/runtime/text/text_tokens.h"
#include "commlib/ksb/runtime/xml/config_record.h"
#include "commlib/ksb/runtime/xml/file_text.h"
#include "commlib/ksb/runtime/xml/xml_reader.h"

namespace ksb {
namespace {

// Stores the text's first number or, if the text has none, the field's default.
int32_t convert_number(const Field& field, char* text, char* destination) {
  // A count that is missing becomes the bound of its array. Reading the array then lowers the count
  // to the number of elements that there are.
  const uint32_t bound = field.config->counts_up_to;
  return with_type(field.kind, [&](auto number) {
    const auto missing = static_cast<decltype(number)>(bound != 0 ? bound : field.config->number);
    const int32_t result = ksb_str_to_number(&number, text, nullptr, missing, nullptr, nullptr);
    if (result == kOk) store(destination, number);
    return result;
  });
}

int32_t read_number(const Field& field, char* number, KsbXmlReader& reader) {
  char nothing[] = "";
  char* text = reader.get_field_value(field.name);
  return convert_number(field, text ? text : nothing, number);
}

int32_t read_text(const Field& field, char* destination, KsbXmlReader& reader) {
  const char* text = reader.get_field_value(field.name);
  if (!text) text = field.config->text;
  if (std::strlen(text) >= field.size) return kTextTooLong;
  // strncpy() also clears the rest of the array, so that equal texts have equal bytes.
  std::strncpy(destination, text, field.size);
  return kOk;
}

int32_t read_record(const Field& field, char* record, KsbXmlReader& reader) {
  if (reader.enter_element(field.name) != 0) return construct(*field.record, record, 0);
  const int32_t result = read_fields(*field.record, record, reader);
  reader.leave_element(field.name);
  return result;
}

// Reads at most `*count` numbers, which share one element. Sets `*count` to how many there were.
int32_t read_numbers(const Field& field, char* numbers, KsbXmlReader& reader, uint32_t* count) {
  const uint32_t most = std::exchange(*count, 0);
  char* text = reader.get_element_text(field.name);
  if (!text) return kOk;
  return convert_tokens(text, most, count, [&](char* token, size_t index) {
    return convert_number(field, token, numbers + index * field.size);
  });
}

// Reads at most `*count` records, each from an element of its own. Sets `*count` likewise.
int32_t read_records(const Field& field, char* records, KsbXmlReader& reader, uint32_t* count) {
  const uint32_t most = std::exchange(*count, 0);
  for (; *count < most && reader.enter_element(field.name) == 0; ++*count) {
    const int32_t result =
        read_fields(*field.record, records + size_t{*count} * field.size, reader);
    if (result != kOk) return result;
    reader.leave_element(field.name);
  }
  return kOk;
}

int32_t read_array(const Field& field, char* record, KsbXmlReader& reader) {
  uint32_t count = 0;
  int32_t result = load_count(record, field.count, field.capacity, &count);
  if (result != kOk) return result;
  const auto read_elements = field.kind == Kind::record ? read_records : read_numbers;
  result = read_elements(field, record + field.offset, reader, &count);
  if (result == kOk) store_bits(record, field.count, count);
  return result;
}

int32_t read_field(const Field& field, char* record, KsbXmlReader& reader) {
  if (field.shape == Shape::counted) return read_array(field, record, reader);
  char* place = record + field.offset;
  if (field.kind == Kind::record) return read_record(field, place, reader);
  if (field.kind == Kind::text) return read_text(field, place, reader);
  return read_number(field, place, reader);
}

// Reads into a copy, so that a faulty document leaves the record as it was.
int32_t load_whole(const RecordTable& table, void* record, KsbXmlReader& reader) {
  if (reader.status() != kOk) return reader.status();
  const std::unique_ptr<char[]> fresh(new (std::nothrow) char[table.size]);
  if (!fresh) return kOutOfMemory;
  std::memcpy(fresh.get(), record, table.size);
  const int32_t result = load_from_element(table, fresh.get(), reader);
  if (result == kOk) std::memcpy(record, fresh.get(), table.size);
  return result;
}

}  // namespace

int32_t read_fields(const RecordTable& table, void* record, KsbXmlReader& reader) {
  for (const Field& field : std::span(table.fields, table.field_count)) {
    const int32_t result = read_field(field, static_cast<char*>(record), reader);
    if (result != kOk) return result;
  }
  return kOk;
}

int32_t load_from_element(const RecordTable& table, void* record, KsbXmlReader& reader) {
  if (reader.enter_element(table.name) != 0) return kNoElement;
  const int32_t result = read_fields(table, record, reader);
  if (result == kOk) reader.leave_element(table.name);
  return result;
}

int32_t load_from_buffer(const RecordTable& table, void* record, const void* data, size_t length,
                         int32_t mode) {
  if (!data) return kNoBuffer;
  KsbXmlReader reader;
  reader.construct_from_copy(data, length, mode);
  return load_whole(table, record, reader);
}

int32_t load_from_text(const RecordTable& table, void* record, char* text, int32_t mode) {
  if (!text) return kNoBuffer;
  KsbXmlReader reader;
  reader.construct_in_place(text, mode);
  return load_whole(table, record, reader);
}

int32_t load_from_file(const RecordTable& table, void* record, const char* path, int32_t mode) {
  if (!path) return kNoBuffer;
  char* text = nullptr;
  int32_t result = ksb_load_file(&text, path);
  if (result == kOk) result = load_from_text(table, record, text, mode);
  ksb_free_file_text(&text);
  return result;
}

}  // namespace ksb
