// Makes zip archives, also damaged and hostile ones, which no ordinary tool makes.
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
