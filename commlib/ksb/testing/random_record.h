// Fills records with random content that is legal: counts within their bounds, texts that end,
// selectors that mostly name a member.
#pragma once

#include <cstdint>
#include <random>
#include <span>

#include "commlib/ksb/runtime/table.h"

namespace ksb {

class RandomRecord {
 public:
  explicit RandomRecord(uint32_t seed) : random_(seed), seed_(seed) {}

  void fill(const RecordTable& table, char* record);

 private:
  uint32_t up_to(uint32_t most) { return static_cast<uint32_t>(random_() % (uint64_t{most} + 1)); }
  void fill_element(const Field& field, char* element);
  void fill_xml_text(const Field& field, char* element);
  uint32_t choose_count(std::span<const Field> fields, const Field& field, char* record);
  void choose_member(const Field& field, char* record);

  std::mt19937 random_;
  uint32_t seed_;
};

// The highest value that the number can hold.
uint64_t highest(Kind kind);

}  // namespace ksb
