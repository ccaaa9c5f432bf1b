// A whole file as one text.
#pragma once

#include <cstdint>

// Reads the file into a new block and ends it with a NUL. The caller must free the block, also
// after kShortFile: then the file had fewer bytes than its size promised.
int32_t ksb_load_file(char** text, const char* path);

// Frees the block, if there is one, and sets the pointer to null.
void ksb_free_file_text(char** text);
