// For the layout tests: a record's size, and where a member lies.
#pragma once

#include <cstddef>

#define SIZE(record, size) static_assert(sizeof(record) == (size), #record " has changed")
#define AT(record, member, offset) \
  static_assert(offsetof(record, member) == (offset), #record "::" #member " has moved")
