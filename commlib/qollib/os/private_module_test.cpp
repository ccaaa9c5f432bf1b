#include "commlib/qollib/os/private_module.h"

#include <gtest/gtest.h>
#include <signal.h>

#include "testing/files/folder_files.h"

namespace {

TEST(PrivateModule, FailsWhenItIsLargerThanAFileMayBe) {
  const FullDisk disk(10);   // no file may grow beyond 10 bytes
  signal(SIGXFSZ, SIG_DFL);  // as in most games: the signal would end the process
  QOL_OS::PrivateModule module;
  std::string reason;
  EXPECT_FALSE(module.load("/proc/self/exe", &reason));
  EXPECT_EQ(reason, "File too large");
}

}  // namespace
