#include "commlib/ksb/runtime/xml/xml_reader.h"

#include <cstring>
#include <new>
#include <string_view>

#include "commlib/ksb/runtime/result.h"

namespace {

// A null name fits every element and attribute.
bool has_name(const rapidxml::xml_base<char>& item, const char* name) {
  return !name || std::string_view(item.name(), item.name_size()) == name;
}

// Only blanks are cut off. Numbers may also have line ends and tabs around them, which their
// converters skip. A text keeps these.
char* trim(char* text) {
  text += std::strspn(text, " ");
  size_t length = std::strlen(text);
  if (length == 0) return nullptr;
  if (text[length - 1] == ' ') {
    while (text[length - 1] == ' ') --length;
    text[length] = '\0';
  }
  return text;
}

// The parser takes the plain text in an element for its value, but not a CDATA section. People use
// such a section for a password full of special characters.
char* text_of(const rapidxml::xml_node<char>& element) {
  const auto* first = element.first_node();
  const bool is_literal = first && first->type() == rapidxml::node_cdata;
  return is_literal ? first->value() : element.value();
}

// The parser calls itself for each nested element, so a file of nothing but start tags would
// overflow the stack. It asks for memory every few dozen elements: then allocate() looks how many
// bytes of the stack the parser has used.
constexpr uintptr_t kMostStack = 16 << 10;
thread_local uintptr_t parse_begin = 0;

uintptr_t stack_top() { return reinterpret_cast<uintptr_t>(__builtin_frame_address(0)); }

void* allocate(size_t size) {
  if (parse_begin - stack_top() > kMostStack) {
    throw rapidxml::parse_error("nested too deep", nullptr);
  }
  return new char[size];
}

void release(void* memory) { delete[] static_cast<char*>(memory); }

}  // namespace

int32_t KsbXmlReader::construct_in_place(char* text, int32_t mode) {
  mode_ = mode;
  current_ = &document_;
  last_matched_ = nullptr;
  try {
    document_.set_allocator(allocate, release);
    parse_begin = stack_top();
    document_.parse<rapidxml::parse_default>(text);
    status_ = 0;
  } catch (const rapidxml::parse_error&) {
    status_ = ksb::kNotXml;
  } catch (const std::bad_alloc&) {
    status_ = ksb::kOutOfMemory;
  }
  return status_;
}

int32_t KsbXmlReader::construct_from_copy(const void* data, size_t length, int32_t mode) {
  own_text_.reset(new (std::nothrow) char[length + 1]);
  if (!own_text_) return status_ = ksb::kOutOfMemory;
  std::memcpy(own_text_.get(), data, length);
  own_text_[length] = '\0';
  return construct_in_place(own_text_.get(), mode);
}

int32_t KsbXmlReader::enter_element(const char* name) {
  const bool again = last_matched_ && name && has_name(*last_matched_, name);
  Node* node = again ? last_matched_->next_sibling() : current_->first_node();
  while (node && !(node->type() == rapidxml::node_element && has_name(*node, name))) {
    node = node->next_sibling();
  }
  if (!node) return 1;
  current_ = node;
  last_matched_ = nullptr;
  return 0;
}

void KsbXmlReader::leave_element(const char*) {
  last_matched_ = current_;
  current_ = current_->parent();
}

char* KsbXmlReader::get_field_value(const char* name) {
  return mode_ == ksb::kXmlAttributes ? get_attribute_value(name) : get_element_text(name);
}

char* KsbXmlReader::get_element_text(const char* name) {
  if (enter_element(name) != 0) return nullptr;
  char* text = text_of(*current_);
  leave_element(name);
  return trim(text);
}

char* KsbXmlReader::get_attribute_value(const char* name) {
  for (auto* attribute = current_->first_attribute(); attribute;
       attribute = attribute->next_attribute()) {
    if (has_name(*attribute, name)) return trim(attribute->value());
  }
  return nullptr;
}
