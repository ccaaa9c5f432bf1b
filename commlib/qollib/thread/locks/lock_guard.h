// Guards hold a lock for as long as they live.
//
//   QOL_Read_Guard guard(config_lock);
#pragma once

#include "commlib/qollib/thread/locks/lock_base.h"

template <void (QOL_Lock_Base::*acquire)()>
class QOL_Guard : public QOL_NON_Copyable {
 public:
  explicit QOL_Guard(QOL_Lock_Base& lock) : lock_(lock) { (lock_.*acquire)(); }
  ~QOL_Guard() { lock_.unlock(); }

 private:
  QOL_Lock_Base& lock_;
};

using QOL_Lock_Guard = QOL_Guard<&QOL_Lock_Base::lock>;
using QOL_Read_Guard = QOL_Guard<&QOL_Lock_Base::lock_read>;
using QOL_Write_Guard = QOL_Guard<&QOL_Lock_Base::lock_write>;
