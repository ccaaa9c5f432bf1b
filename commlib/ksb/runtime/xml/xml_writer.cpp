/*
 * Builds XML text piece by piece and sends it either to a stream or into a fixed block, whichever
 * was set up first. All output ends in write_raw() or output_vprintf(), which refuse to go on once
 * the shared status holds a failure. The begin and end calls must be paired, as they keep the
 * nesting level for the indentation. They also track whether a start tag still waits for its end,
 * which the next child or the end of the element then supplies.
 */
#include "commlib/ksb/runtime/xml/xml_writer.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "commlib/ksb/runtime/result.h"
#include "commlib/ksb/runtime/text/text_address.h"

// A null block gets size 0, so that write_raw() finds no room in it.
void KsbXmlWriter::construct_to_memory(char* block, size_t size, int32_t mode) {
  out_.text = block;
  out_.size = block ? size : 0;
  mode_ = mode;
}

// From here on, a `file_` that is not null sends all output to the stream.
void KsbXmlWriter::construct_to_file(std::FILE* stream, int32_t mode) {
  file_ = stream;
  mode_ = mode;
}

int32_t KsbXmlWriter::write_raw(const void* data, size_t length) {
  if (status_ != 0) return status_;
  if (!data) return status_ = ksb::kNullPointer;
  if (file_) {
    const bool written = std::fwrite(data, 1, length, file_) == length && !std::ferror(file_);
    return status_ = written ? ksb::kOk : ksb::kWriteFailed;
  }
  // The length never exceeds the size here, so the subtraction cannot wrap, as a sum with a huge
  // `length` could. Data that does not fit is left out whole.
  if (out_.size - out_.length < length) return status_ = ksb::kOutputFull;
  std::memcpy(out_.text + out_.length, data, length);
  out_.length += length;
  return ksb::kOk;
}

int32_t KsbXmlWriter::output_vprintf(const char* format, va_list arguments) {
  if (status_ != 0) return status_;
  if (!file_) return status_ = out_.vprintf(format, arguments);
  const bool written = std::vfprintf(file_, format, arguments) >= 0 && !std::ferror(file_);
  return status_ = written ? ksb::kOk : ksb::kWriteFailed;
}

int32_t KsbXmlWriter::output_printf(const char* format, ...) {
  va_list arguments;
  va_start(arguments, format);
  const int32_t result = output_vprintf(format, arguments);
  va_end(arguments);
  return result;
}

// One tab a level, 32 at most.
const char* KsbXmlWriter::indent() const {
  static constexpr char kTabs[] =
      "\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t\t";
  constexpr int kMost = sizeof(kTabs) - 1;
  static_assert(kMost == 32);
  // Points into the tail of the tabs: level 3 starts at index 29 and leaves three. Deeper levels
  // than 32 get all of them.
  return kTabs + kMost - std::clamp(level_, 0, kMost);
}

// Returns what must stand before the next element or comment: the end of the enclosing start tag if
// that is still open, else `otherwise`.
const char* KsbXmlWriter::close_start_tag(const char* otherwise) {
  return std::exchange(tag_open_, false) ? ">\n" : otherwise;
}

// With attributes, the tag is left open but `tag_open_` stays false and the level unchanged: no
// child may follow, and end_struct() closes the tag itself.
int32_t KsbXmlWriter::begin_struct(const char* name) {
  const char* before = close_start_tag("");
  if (mode_ == ksb::kXmlAttributes) return output_printf("%s%s<%s", before, indent(), name);
  const int32_t result = output_printf("%s%s<%s>\n", before, indent(), name);
  ++level_;
  return result;
}

int32_t KsbXmlWriter::end_struct(const char* name) {
  if (mode_ == ksb::kXmlAttributes) return output_printf("/>\n");
  // The level drops before indent() is called, so the end tag lines up with its start tag.
  --level_;
  return output_printf("%s</%s>\n", indent(), name);
}

int32_t KsbXmlWriter::begin_member(const char* name) {
  const int32_t result = output_printf("%s%s<%s", close_start_tag("\n"), indent(), name);
  // Raised after the output, since the element's own tag belongs to the outer level. It changes
  // even after a failure, which keeps the pairs balanced.
  ++level_;
  tag_open_ = true;
  return result;
}

int32_t KsbXmlWriter::end_member(const char* name) {
  --level_;
  // A tag that is still open here has had no child, so the element shrinks to <m/>.
  if (std::exchange(tag_open_, false)) return output_printf("/>\n");
  return output_printf("%s</%s>\n", indent(), name);
}

// Leaves the level and `tag_open_` alone, because the values and the end tag follow on the same
// line.
int32_t KsbXmlWriter::begin_value(const char* name) {
  return output_printf("%s%s<%s> ", close_start_tag("\n"), indent(), name);
}

int32_t KsbXmlWriter::end_value(const char* name) { return output_printf("</%s>\n", name); }

// No line end follows the comment. The next comment, value or member brings one along.
int32_t KsbXmlWriter::write_comment(const char* format, ...) {
  output_printf("%s%s<!-- ", close_start_tag("\n"), indent());
  va_list arguments;
  va_start(arguments, format);
  output_vprintf(format, arguments);
  va_end(arguments);
  return output_printf(" -->");
}

int32_t KsbXmlWriter::write_escaped_text(std::string_view text, bool trailing_blank) {
  constexpr std::string_view kSpecial = "<>&'\"";
  // In the same order as kSpecial, because the position of a character there selects its entity.
  static constexpr const char* kEntities[] = {"&lt;", "&gt;", "&amp;", "&apos;", "&quot;"};
  // For "a<b", the first round writes "a" and "&lt;" and leaves "b" for the output after the loop.
  for (size_t next; (next = text.find_first_of(kSpecial)) != text.npos;) {
    write_raw(text.data(), next);
    output_printf("%s", kEntities[kSpecial.find(text[next])]);
    text.remove_prefix(next + 1);
  }
  // The view need not end with a NUL, so the precision limits what is printed.
  return output_printf("%.*s%s", static_cast<int>(text.size()), text.data(),
                       trailing_blank ? " " : "");
}

// `Value` is deduced from the converter alone; type_identity_t keeps the argument out of it, which
// is then converted to that type.
template <typename Value>
int32_t KsbXmlWriter::write_as_text(int32_t (*to_text)(char*, size_t, Value),
                                    std::type_identity_t<Value> value, bool trailing_blank) {
  char text[64];  // more than any date, time or address takes
  to_text(text, sizeof(text), value);
  return output_printf("%s%s", text, trailing_blank ? " " : "");
}

int32_t KsbXmlWriter::write_date(const KsbDate& value, bool trailing_blank) {
  return write_as_text(ksb_date_to_text, value, trailing_blank);
}
int32_t KsbXmlWriter::write_time(const KsbTime& value, bool trailing_blank) {
  return write_as_text(ksb_time_to_text, value, trailing_blank);
}
int32_t KsbXmlWriter::write_datetime(const KsbDateTime& value, bool trailing_blank) {
  return write_as_text(ksb_datetime_to_text, value, trailing_blank);
}
int32_t KsbXmlWriter::write_ip(uint32_t address, bool trailing_blank) {
  return write_as_text(ksb_ip_to_text, address, trailing_blank);
}
