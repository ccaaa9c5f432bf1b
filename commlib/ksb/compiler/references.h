// Fields that depend on other fields: counts, selectors, sizes, and a message's version.
#pragma once

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

// These two throw a Fault if a reference can't work.

// Finds the counts, selectors and sizes that the owner's field at `index` names.
void resolve_references(Declaration& owner, size_t index);

// Finds the version and the size that a message names.
void resolve_indicators(Declaration& message);

// Whether each element of the field takes as many bytes on the wire as in memory, and holds no size
// that has to be filled in and checked.
bool has_fixed_elements(const Field& field);

// Whether the field takes as many bytes on the wire as in memory, at every version. What follows it
// then stands at a known distance.
bool has_fixed_width(const Field& field);

}  // namespace ksbc
