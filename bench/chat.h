// Chat lines and a vocabulary to judge them by, the same ones in every run.
//
// Lines have 60 characters, three in four Chinese and the rest in Latin letters; one
// in 50 holds a dirty word.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

struct Chat {
  explicit Chat(size_t word_count);

  std::vector<std::string> lines;
  std::string worst_text;  // to search in
  std::vector<std::string> words;
  std::string vocabulary;  // the words as a file
};
