// The two forms that a record has in XML; the operations call them modes.
#pragma once

#include <cstdint>

namespace ksb {

enum XmlForm : int32_t {
  kXmlElements = 0,    // numbers and texts are child elements; every mode but 1 means this form
  kXmlAttributes = 1,  // numbers and texts are attributes of the record's element
};

}  // namespace ksb
