// Makes zip archives, also ones that no well-meaning tool would.
//
//   const std::string archive = zip({{"words/", ""}, {"words/a.txt", "text"}});
#pragma once

#include <string>
#include <vector>

struct ZipEntry {
  enum Oddity { kNone, kWrongCrc, kShorterThanItSays, kLink };

  std::string name;
  std::string content;
  Oddity oddity = kNone;
};

std::string zip(const std::vector<ZipEntry>& entries);
