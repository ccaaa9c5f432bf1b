// The two forms that a record has in XML; the operations call them modes.
#pragma once

#include <cstdint>

namespace ksb {

enum XmlForm : int32_t {
  kXmlElements = 0,    // numbers and texts are child elements; so they are for any unknown mode
  kXmlAttributes = 1,  // they are attributes of the record's element
};

}  // namespace ksb
