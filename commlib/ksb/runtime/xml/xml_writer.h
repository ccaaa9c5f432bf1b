// KsbXmlWriter writes XML, one element or comment a line, into a stream or a block of memory.
//
//   KsbXmlWriter writer;
//   writer.construct_to_file(stream, ksb::kXmlElements);
//   writer.begin_member("route_cfg");
//   writer.write_comment("%s", "port_: where it listens");
//   writer.begin_value("port_");
//   writer.output_printf("%d ", 8001);
//   writer.end_value("port_");
//   writer.end_member("route_cfg");
//
// Every operation returns the writer's status: 0, or the result of the first output that failed.
// After a failure nothing more is written, so it is enough to check the status once, at the end.
#pragma once

#include <cstdarg>
#include <cstdint>
#include <cstdio>
#include <string_view>
#include <type_traits>

#include "commlib/ksb/runtime/text/print_buffer.h"
#include "commlib/ksb/runtime/text/text_dates.h"
#include "commlib/ksb/runtime/xml/xml_form.h"

class KsbXmlWriter {
 public:
  // Call one of these first, and only once.
  void construct_to_memory(char* block, size_t size, int32_t mode);
  void construct_to_file(std::FILE* stream, int32_t mode);

  int32_t mode() const { return mode_; }
  int32_t status() const { return status_; }
  size_t length() const { return out_.length; }  // written into the block so far, without the NUL

  int32_t write_raw(const void* data, size_t length);
  int32_t output_printf(const char* format, ...) __attribute__((format(printf, 2, 3)));
  int32_t output_vprintf(const char* format, va_list arguments);

  // The element of a record that holds only numbers and texts. If they are attributes, the start
  // tag stays open for them until end_struct().
  int32_t begin_struct(const char* name);
  int32_t end_struct(const char* name);

  // Any other element. It is for elements and comments, not for text: its start tag stays open
  // until the first of them begins.
  int32_t begin_member(const char* name);
  int32_t end_member(const char* name);

  // The element of one value, or of a row of values, such as "<ports_> 8001 8002 </ports_>". The
  // caller writes the blank behind each value, too: see `trailing_blank` below.
  int32_t begin_value(const char* name);
  int32_t end_value(const char* name);

  int32_t write_comment(const char* format, ...) __attribute__((format(printf, 2, 3)));

  // Write a value. `trailing_blank` adds a blank behind it, as begin_value() wants it.
  int32_t write_escaped_text(std::string_view text, bool trailing_blank);
  int32_t write_date(const KsbDate& value, bool trailing_blank);
  int32_t write_time(const KsbTime& value, bool trailing_blank);
  int32_t write_datetime(const KsbDateTime& value, bool trailing_blank);
  int32_t write_ip(uint32_t address, bool trailing_blank);

 private:
  const char* indent() const;
  const char* close_start_tag(const char* otherwise);
  template <typename Value>
  int32_t write_as_text(int32_t (*to_text)(char*, size_t, Value), std::type_identity_t<Value> value,
                        bool trailing_blank);

  std::FILE* file_ = nullptr;  // null when writing into memory
  KsbPrintBuf out_;
  int32_t mode_ = 0;
  int32_t status_ = 0;
  bool tag_open_ = false;  // a start tag still lacks its ">"
  int32_t level_ = 0;
};
