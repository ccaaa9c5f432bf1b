// Fields that depend on other fields: counts, selectors, sizes, and a message's version.
#pragma once

#include "commlib/ksb/compiler/declaration.h"

namespace ksbc {

// Each throws a Fault when the reference can't work.

// Finds the counts, selectors and sizes that the owner's field at `index` names.
void resolve_references(Declaration& owner, size_t index);

// Finds the version and the size that a message names.
void resolve_indicators(Declaration& message);

// Whether each of the field's elements takes the same bytes on the wire as in memory, with no
// size among them that has to be filled in and checked.
bool has_fixed_elements(const Field& field);

// Whether the field takes the same bytes on the wire as in memory, at any version: then what
// follows it stands at a known distance.
bool has_fixed_width(const Field& field);

}  // namespace ksbc
