// UnitRoom is room for a 16-bit number for each unit of a text: on the stack for a chat line, on
// the heap for a longer text. It isn't cleared.
//
//   UnitRoom<char16_t> room;
//   char16_t* const seen = room.make(text.size());
#pragma once

#include <cstddef>
#include <memory>

namespace kyt_sdk_impl {

template <class Unit>
class UnitRoom {
 public:
  static constexpr size_t kOnStack = 2048;

  Unit* make(size_t size) {
    if (size <= kOnStack) return short_;
    long_ = std::make_unique_for_overwrite<Unit[]>(size);
    return long_.get();
  }

 private:
  Unit short_[kOnStack];
  std::unique_ptr<Unit[]> long_;
};

}  // namespace kyt_sdk_impl
