// Writing configuration records as XML, by their tables.
#include <algorithm>
#include <cinttypes>
#include <cstring>
#include <new>
#include <span>
#include <type_traits>

#include "commlib/ksb/runtime/access.h"
#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/runtime/xml/config_record.h"
#include "commlib/ksb/runtime/xml/xml_writer.h"
#include "commlib/qollib/os/file/file_replacement.h"

namespace ksb {
namespace {

using WriteFields = int32_t (*)(const RecordTable& table, const void* record, KsbXmlWriter& writer);

// A single number or text: it can be an attribute.
bool is_value(const Field& field) {
  return field.shape == Shape::single && field.kind != Kind::record;
}

void write_number(Kind kind, const char* place, KsbXmlWriter& writer) {
  // Only the type of `zero` matters: it selects the instance of the lambda that fits the kind.
  with_type(kind, [&](auto zero) {
    using Number = decltype(zero);
    const auto number = load<Number>(place);
    // A u8 is written in hexadecimal with two digits: 10 becomes 0x0a.
    if constexpr (std::is_same_v<Number, uint8_t>) {
      writer.output_printf("0x%02x", number);
    } else if constexpr (std::is_unsigned_v<Number>) {
      // Widened to 64 bits, numbers of every size share one format. The braces would refuse a type
      // that does not fit.
      writer.output_printf("%" PRIu64, uint64_t{number});
    } else {
      writer.output_printf("%" PRId64, int64_t{number});
    }
  });
}

void write_value(const Field& field, const char* place, KsbXmlWriter& writer, bool trailing_blank) {
  if (field.kind == Kind::text) {
    // A text may fill its whole array without a NUL, so the search for its end stops at the size
    // of the field.
    writer.write_escaped_text({place, strnlen(place, field.size)}, trailing_blank);
  } else {
    write_number(field.kind, place, writer);
    if (trailing_blank) writer.write_raw(" ", 1);
  }
}

void write_default(const Field& field, KsbXmlWriter& writer) {
  if (field.kind == Kind::text) {
    writer.write_comment("%s's default value: %s", field.name, field.config->text);
  } else if (field.kind == Kind::u64) {
    // With the signed format, a default of 2^63 or more would come out negative.
    writer.write_comment("%s's default value: %" PRIu64, field.name, field.config->number);
  } else {
    writer.write_comment("%s's default value: %" PRId64, field.name, field.config->number);
  }
}

// Called before the field's element is begun, so that the comments stand above it. Only
// write_elements() does this; the attribute form has no comments.
void write_comments(const Field& field, KsbXmlWriter& writer) {
  const ConfigField& config = *field.config;
  if (config.note) writer.write_comment("%s: %s", field.name, config.note);
  if (field.shape == Shape::counted) {
    writer.write_comment("%s is an array of %s elements", field.name, config.bound);
    writer.write_comment("'%s' decides how many elements of '%s' are used", config.count_name,
                         field.name);
  }
  if (config.tells_default) write_default(field, writer);
}

// A single field counts as one element, so write_field() can treat it like an array. For a counted
// field, a result other than kOk makes the callers stop before they write anything of that field.
int32_t count_elements(const Field& field, const char* record, uint32_t* count) {
  *count = 1;
  return field.shape == Shape::counted ? load_count(record, field.count, field.capacity, count)
                                       : kOk;
}

// Writes each record into an element of its own, or all numbers into one element.
int32_t write_field(const Field& field, const char* record, uint32_t count, KsbXmlWriter& writer,
                    WriteFields write_fields) {
  // The elements lie field.size bytes apart. With a count of 0, both pointers are equal: an array
  // of records then writes nothing, an array of numbers an element without values.
  const char* element = record + field.offset;
  const char* end = element + size_t{count} * field.size;
  if (field.kind == Kind::record) {
    for (; element != end; element += field.size) {
      writer.begin_member(field.name);
      // `write_fields` is the function that called this one, so nested records keep the form of
      // the outer one. After a failure the element stays without its end tag, and the whole output
      // is incomplete.
      if (const int32_t result = write_fields(*field.record, element, writer)) return result;
      writer.end_member(field.name);
    }
  } else {
    writer.begin_value(field.name);
    for (; element != end; element += field.size) write_value(field, element, writer, true);
    writer.end_value(field.name);
  }
  // The results of the outputs above need no check of their own, because the writer keeps its
  // first failure.
  return writer.status();
}

// Every settings file names the encoding GBK. No text is converted to it: the notes stay in UTF-8,
// and the reader ignores the encoding.
int32_t save_document(const RecordTable& table, const void* record, KsbXmlWriter& writer) {
  writer.output_printf("<?xml version=\"1.0\" encoding=\"GBK\" standalone=\"yes\" ?>\n");
  return save_to_element(table, record, writer);
}

}  // namespace

// Goes through the table twice, since attributes must be written while the start tag is still
// open, and the first child element closes it. The caller must have just begun the element. For a
// record cfg with port_ 80 and an array ids_ holding 1, the first pass gives <cfg port_="80" and
// the second closes the tag and adds <ids_> 1 </ids_>.
int32_t write_attributes(const RecordTable& table, const void* record, KsbXmlWriter& writer) {
  const std::span fields(table.fields, table.field_count);
  const char* start = static_cast<const char*>(record);
  for (const Field& field : fields) {
    if (!is_value(field)) continue;
    writer.output_printf(" %s=\"", field.name);
    // No blank goes behind the value, as the quote follows at once. Quotes within a text are
    // escaped and cannot end the attribute early.
    write_value(field, start + field.offset, writer, false);
    writer.output_printf("\"");
  }
  for (const Field& field : fields) {
    if (is_value(field)) continue;
    uint32_t count = 0;
    if (const int32_t result = count_elements(field, start, &count)) return result;
    // In this form, an empty array of u8 has no element. Empty arrays of other numbers have one.
    if (count == 0 && field.kind == Kind::u8) continue;
    const int32_t result = write_field(field, start, count, writer, write_attributes);
    if (result != kOk) return result;
  }
  return writer.status();
}

// Writes every field as an element, in the order of the table. The count is loaded before the
// comments, so a bad count leaves no comments without their element.
int32_t write_elements(const RecordTable& table, const void* record, KsbXmlWriter& writer) {
  const char* start = static_cast<const char*>(record);
  for (const Field& field : std::span(table.fields, table.field_count)) {
    uint32_t count = 0;
    if (const int32_t result = count_elements(field, start, &count)) return result;
    write_comments(field, writer);
    const int32_t result = write_field(field, start, count, writer, write_elements);
    if (result != kOk) return result;
  }
  return writer.status();
}

int32_t save_to_element(const RecordTable& table, const void* record, KsbXmlWriter& writer) {
  const std::span fields(table.fields, table.field_count);
  // Only a flat record may use begin_struct(): in attribute mode its tag ends with "/>", which
  // leaves no place for child elements. A table without fields counts as flat.
  const bool is_flat = std::all_of(fields.begin(), fields.end(), is_value);
  is_flat ? writer.begin_struct(table.name) : writer.begin_member(table.name);
  const auto write_fields = writer.mode() == kXmlAttributes ? write_attributes : write_elements;
  if (const int32_t result = write_fields(table, record, writer)) return result;
  return is_flat ? writer.end_struct(table.name) : writer.end_member(table.name);
}

// `length` may be null. It is set only on success and does not include a NUL; after a failure the
// buffer may hold the beginning of the document.
int32_t save_to_buffer(const RecordTable& table, const void* record, void* buffer, size_t size,
                       size_t* length, int32_t mode) {
  if (!buffer) return kNoBuffer;
  KsbXmlWriter writer;
  writer.construct_to_memory(static_cast<char*>(buffer), size, mode);
  const int32_t result = save_document(table, record, writer);
  if (result == kOk && length) *length = writer.length();
  return result;
}

// The stream stays with the caller: it is neither closed nor flushed here.
int32_t save_to_stream(const RecordTable& table, const void* record, std::FILE* stream,
                       int32_t mode) {
  if (!stream) return kNoBuffer;
  KsbXmlWriter writer;
  writer.construct_to_file(stream, mode);
  return save_document(table, record, writer);
}

int32_t save_to_file(const RecordTable& table, const void* record, const char* path,
                     int32_t mode) try {
  if (!path) return kNoBuffer;
  QOL_OS::FileReplacement file(path);
  if (!file.stream()) return kCannotWrite;
  // An early return skips commit(), so only a complete document gets that far.
  if (const int32_t result = save_to_stream(table, record, file.stream(), mode)) return result;
  return file.commit() ? kOk : kWriteFailed;
} catch (const std::bad_alloc&) {  // even a path takes memory
  return kOutOfMemory;
}

}  // namespace ksb
