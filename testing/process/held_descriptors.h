// HeldDescriptors: the process already holds this many descriptors, as game servers do.
// Sockets opened after it get higher numbers.
#pragma once

#include <vector>

class HeldDescriptors {
 public:
  explicit HeldDescriptors(int count);
  ~HeldDescriptors();

 private:
  std::vector<int> descriptors_;
};
