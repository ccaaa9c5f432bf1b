/*
 * Checks that the spin lock is recursive for its owner and closed to other threads.
 */
#include "commlib/qollib/os/thread/spin_lock.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

TEST(SpinLock, ItsOwnerMayTakeItAgainAndOthersMayNot) {
  QOL_OS::SpinLock lock;
  ASSERT_EQ(QOL_OS::pthread_spin_init(&lock, /*shared=*/false), 0);
  EXPECT_EQ(QOL_OS::pthread_spin_lock(&lock), 0);
  EXPECT_EQ(QOL_OS::pthread_spin_trylock(&lock), 0);
  EXPECT_EQ(QOL_OS::pthread_spin_unlock(&lock), 0);
  // One of two locks is still held. Only another thread can show that, as the owner would succeed.
  std::thread([&] { EXPECT_NE(QOL_OS::pthread_spin_trylock(&lock), 0); }).join();
  EXPECT_EQ(QOL_OS::pthread_spin_unlock(&lock), 0);
  EXPECT_EQ(QOL_OS::pthread_spin_destroy(&lock), 0);
}

}  // namespace
