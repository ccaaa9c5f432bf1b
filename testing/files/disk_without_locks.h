// DiskWithoutLocks: while it lives, this process can lock no file, as on a network disk whose lock
// service doesn't run.
#pragma once

#include "commlib/qollib/non_copyable.h"

class DiskWithoutLocks : public QOL_NON_Copyable {
 public:
  DiskWithoutLocks();
  ~DiskWithoutLocks();
};
