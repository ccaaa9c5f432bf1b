// The backend of the demo, as far as it judges what players write. "noob" is a dirty word to it,
// and it says nothing about gold.
#pragma once

#include "testing/backend/stand_in_backend.h"

void judge_texts(StandInBackend& backend, void (*say)(const std::string& text));
