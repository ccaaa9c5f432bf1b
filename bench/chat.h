// Chat lines, and a vocabulary to judge them by. Both are the same in every run.
//
// Each line has 60 characters. Three lines in four are Chinese, the others in Latin letters. One
// line in 50 holds a dirty word.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

struct Chat {
  explicit Chat(size_t word_count);

  std::vector<std::string> lines;
  std::string worst_text;  // the text that takes the check longest
  std::vector<std::string> words;
  std::string vocabulary;  // the words as the text of a vocabulary file
};
