// KsbXmlReader walks a parsed XML document, element by element, for the record that reads it.
//
//   KsbXmlReader reader;
//   if (int32_t result = reader.construct_in_place(text, ksb::kXmlElements)) return result;
//   reader.enter_element("RouteConfig");
//   while (reader.enter_element("route_") == 0) {  // each element of that name, in their order
//     const char* port = reader.get_field_value("port_");
//     reader.leave_element("route_");
//   }
//
// The reader returns pointers into the text, which are good as long as the reader lives. The first
// 4 KB that the parser needs lie in the reader itself, which still fits on a small stack.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#define RAPIDXML_STATIC_POOL_SIZE 4096
#define RAPIDXML_DYNAMIC_POOL_SIZE 4096
#include <rapidxml/rapidxml.hpp>

#include "commlib/ksb/runtime/xml/xml_form.h"

class KsbXmlReader {
 public:
  // Parse a document and return the reader's status: 0, or why there is no document.
  // construct_in_place() changes the text, which must outlive the reader.
  int32_t construct_in_place(char* text, int32_t mode);
  int32_t construct_from_copy(const void* data, size_t length, int32_t mode);
  int32_t status() const { return status_; }

  // Enters a child element of that name. If the child that was left last has the same name, the
  // search begins behind that child, otherwise at the first one. After get_element_text(), the
  // child whose text it has read is the last one that was left. A null name means the first child
  // element, whatever its name. Returns 0, or 1 if there is no such element.
  int32_t enter_element(const char* name);

  // Goes back to the parent element. The name has no effect; it only makes the code easier to
  // follow.
  void leave_element(const char* name);

  // These return a text without the blanks around it, or null if it is missing or blank. A field is
  // a child element or an attribute: xml_form.h explains the modes.
  char* get_field_value(const char* name);
  char* get_element_text(const char* name);
  char* get_attribute_value(const char* name);

 private:
  using Node = rapidxml::xml_node<char>;

  std::unique_ptr<char[]> own_text_;
  int32_t mode_ = 0;
  int32_t status_ = 0;
  rapidxml::xml_document<char> document_;
  Node* current_ = &document_;
  Node* last_matched_ = nullptr;
};
