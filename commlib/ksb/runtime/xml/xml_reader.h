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
// It hands out pointers into the text, good as long as the reader is. The reader holds the first
// 4 KB of its document itself, and fits on a small stack.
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
  // Both return the reader's status: 0, or why there is no document.
  int32_t construct_in_place(char* text, int32_t mode);  // changes the text, which must outlive it
  int32_t construct_from_copy(const void* data, size_t length, int32_t mode);
  int32_t status() const { return status_; }

  // Goes into the next child element of that name: after a leave_element() of the same name the one
  // behind it, else the first. Returns 1 when there is none, and stays where it was. A null name
  // stands for any.
  int32_t enter_element(const char* name);

  // Back to the parent; the name is there for the reader of the code.
  void leave_element(const char* name);

  // The text of a number or text field, without the blanks around it. Null when it is missing or
  // blank.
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
