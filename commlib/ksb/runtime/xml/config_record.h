// The operations of every record of a configuration file. ksbc derives each from
// ConfigRecord<itself>; the work is done by one engine over the record's table.
//
//   auto config = std::make_unique<Config>();
//   config->construct();
//   int32_t result = config->load_from_file("kyt_sdk_conf.xml");
//
// `mode` is one of the two forms in xml_form.h. Settings files use elements, because only this form
// has the comments that explain the settings. The last argument of each operation is a version. It
// has no effect: a configuration record has only one version.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>

#include "commlib/ksb/runtime/record.h"
#include "commlib/ksb/runtime/xml/xml_form.h"

class KsbXmlReader;
class KsbXmlWriter;

namespace ksb {

// The engine. `record` points to the record that the table describes.
int32_t read_fields(const RecordTable& table, void* record, KsbXmlReader& reader);
int32_t write_attributes(const RecordTable& table, const void* record, KsbXmlWriter& writer);
int32_t write_elements(const RecordTable& table, const void* record, KsbXmlWriter& writer);

int32_t load_from_element(const RecordTable& table, void* record, KsbXmlReader& reader);
int32_t load_from_buffer(const RecordTable& table, void* record, const void* data, size_t length,
                         int32_t mode);
int32_t load_from_text(const RecordTable& table, void* record, char* text, int32_t mode);
int32_t load_from_file(const RecordTable& table, void* record, const char* path, int32_t mode);

int32_t save_to_element(const RecordTable& table, const void* record, KsbXmlWriter& writer);
int32_t save_to_buffer(const RecordTable& table, const void* record, void* buffer, size_t size,
                       size_t* length, int32_t mode);
int32_t save_to_stream(const RecordTable& table, const void* record, std::FILE* stream,
                       int32_t mode);
int32_t save_to_file(const RecordTable& table, const void* record, const char* path, int32_t mode);

template <class R>
struct ConfigRecord {
  // Sets the defaults, also in the array elements that no count covers yet.
  int32_t construct() { return ksb::construct(R::ksb_table, this, 0); }

  // Load the record from the first outermost element that has the record's name. A field that the
  // XML leaves out gets its default, but the count of an array gets the number of elements that
  // there are. If anything is wrong, the record stays as it was. load_from_text() changes the text.
  int32_t load_from_buffer(const void* data, size_t length, int32_t mode = kXmlElements,
                           uint32_t = 0) {
    return ksb::load_from_buffer(R::ksb_table, this, data, length, mode);
  }
  int32_t load_from_text(char* text, int32_t mode = kXmlElements, uint32_t = 0) {
    return ksb::load_from_text(R::ksb_table, this, text, mode);
  }
  int32_t load_from_file(const char* path, int32_t mode = kXmlElements, uint32_t = 0) {
    return ksb::load_from_file(R::ksb_table, this, path, mode);
  }

  // Write the XML declaration and the record. `length` may be null. An old file is replaced only
  // when the new one is complete.
  int32_t save_to_buffer(void* buffer, size_t size, size_t* length, int32_t mode = kXmlElements,
                         uint32_t = 0) const {
    return ksb::save_to_buffer(R::ksb_table, this, buffer, size, length, mode);
  }
  int32_t save_to_stream(std::FILE* stream, int32_t mode = kXmlElements, uint32_t = 0) const {
    return ksb::save_to_stream(R::ksb_table, this, stream, mode);
  }
  int32_t save_to_file(const char* path, int32_t mode = kXmlElements, uint32_t = 0) const {
    return ksb::save_to_file(R::ksb_table, this, path, mode);
  }

  // Load and save the record as a part of a larger document. Loading takes the next element that
  // has the record's name. If a field is wrong, the fields before it keep their new values.
  int32_t load_from_element(KsbXmlReader& reader, uint32_t = 0) {
    return ksb::load_from_element(R::ksb_table, this, reader);
  }
  int32_t save_to_element(KsbXmlWriter& writer, uint32_t = 0) const {
    return ksb::save_to_element(R::ksb_table, this, writer);
  }

  // Read and write only the fields, in an element that the caller has entered or begun.
  int32_t read_fields(KsbXmlReader& reader, uint32_t = 0) {
    return ksb::read_fields(R::ksb_table, this, reader);
  }
  int32_t write_attributes(KsbXmlWriter& writer, uint32_t = 0) const {
    return ksb::write_attributes(R::ksb_table, this, writer);
  }
  int32_t write_elements(KsbXmlWriter& writer, uint32_t = 0) const {
    return ksb::write_elements(R::ksb_table, this, writer);
  }
};

}  // namespace ksb
