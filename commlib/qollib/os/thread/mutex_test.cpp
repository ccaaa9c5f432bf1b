#include "commlib/qollib/os/thread/mutex.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include "commlib/qollib/os/thread/condition.h"
#include "commlib/qollib/os/time/clock.h"
#include "commlib/qollib/os/time/time_conversion.h"

namespace {

using namespace QOL_OS;

TEST(Mutex, TellsWhatItsTypeCannotDo) {
  const timespec now = time_value_to_timespec(gettimeofday());
  Mutex light;
  pthread_mutex_initex(&light, false, true, false);
  EXPECT_EQ(pthread_mutex_timedlock(&light, now), 129);

  Condition for_timed;
  pthread_cond_initex(&for_timed, true);
  pthread_mutex_lock(&light);
  EXPECT_EQ(pthread_cond_wait(&for_timed, &light), 22);
  pthread_mutex_unlock(&light);
  pthread_cond_destroy(&for_timed);
  pthread_mutex_destroy(&light);
}

class SharedMutex : public testing::Test {
 protected:
  SharedMutex() { EXPECT_EQ(pthread_mutex_initex(&mutex_, true, true, true, name_), 0); }
  ~SharedMutex() override {
    pthread_mutex_destroy(&mutex_);
    shm_unlink(("/" + name_).c_str());
  }

  // Another process opens the mutex by its name, and dies without unlocking it.
  int try_elsewhere() {
    const pid_t child = fork();
    if (child == 0) {
      Mutex same;
      pthread_mutex_initex(&same, true, true, true, name_);
      _exit(pthread_mutex_trylock(&same));
    }
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
  }

  const std::string name_ = "qollib_mutex_test." + std::to_string(getpid());
  Mutex mutex_;
};

TEST_F(SharedMutex, KeepsOtherProcessesOutUntilTheLastUnlock) {
  ASSERT_EQ(pthread_mutex_lock(&mutex_), 0);
  ASSERT_EQ(pthread_mutex_lock(&mutex_), 0);
  pthread_mutex_unlock(&mutex_);
  EXPECT_EQ(try_elsewhere(), 16);
  pthread_mutex_unlock(&mutex_);
  EXPECT_EQ(try_elsewhere(), 0);
  EXPECT_EQ(pthread_mutex_trylock(&mutex_), 0) << "free again after its holder's death";
  pthread_mutex_unlock(&mutex_);
}

TEST_F(SharedMutex, GivesUpAtTheDeadline) {
  Mutex same;
  pthread_mutex_initex(&same, true, true, true, name_);
  pthread_mutex_lock(&same);
  const QOL_Time_Value deadline = gettimeofday() + QOL_Time_Value(0, 20000);
  EXPECT_EQ(pthread_mutex_timedlock(&mutex_, time_value_to_timespec(deadline)), 10060);
  pthread_mutex_unlock(&same);
  EXPECT_EQ(pthread_mutex_timedlock(&mutex_, time_value_to_timespec(deadline)), 0);
  pthread_mutex_unlock(&mutex_);
  pthread_mutex_destroy(&same);
}

}  // namespace
