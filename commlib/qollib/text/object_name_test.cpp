/*
 * Checks the form of both names, the cut in a small buffer, and that four threads at once get no
 * name twice.
 */
#include "commlib/qollib/text/object_name.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <set>
#include <string>
#include <thread>
#include <vector>

namespace {

const std::string kProcess = std::to_string(getpid());

TEST(ObjectName, NamesThePointer) {
  char name[64];
  const void* pointer = reinterpret_cast<void*>(0xbeef);
  EXPECT_EQ(QOL_LIB::pointer_object_name(pointer, name, sizeof(name)), kProcess + ".0xbeef");
  EXPECT_EQ(QOL_LIB::pointer_object_name(pointer, name, 3), kProcess.substr(0, 2));
}

TEST(ObjectName, GivesEachCallItsOwn) {
  constexpr size_t kNames = 1000;
  std::vector<std::string> names(4 * kNames);
  std::vector<std::thread> threads;
  for (size_t thread = 0; thread < 4; ++thread) {
    // Each thread writes to its own 1000 elements, and the vector no longer grows, so no lock is
    // needed. The index is captured by value because the loop goes on changing it.
    threads.emplace_back([&names, thread] {
      char name[64];
      for (size_t i = 0; i < kNames; ++i) {
        names[thread * kNames + i] = QOL_LIB::unique_object_name("MUTEX", name, sizeof(name));
      }
    });
  }
  for (std::thread& thread : threads) thread.join();
  // A set drops duplicates, so equal sizes mean 4000 different names.
  EXPECT_EQ(std::set<std::string>(names.begin(), names.end()).size(), names.size());
  EXPECT_EQ(names[0].rfind("MUTEX." + kProcess + ".", 0), 0u);
}

}  // namespace
