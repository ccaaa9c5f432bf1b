// HeldDescriptors: as long as it exists, the process holds `count` more open descriptors, as busy
// game servers do. Sockets that are opened then get higher numbers, also above 1024.
#pragma once

#include <vector>

class HeldDescriptors {
 public:
  explicit HeldDescriptors(int count);
  ~HeldDescriptors();

 private:
  std::vector<int> descriptors_;
};
