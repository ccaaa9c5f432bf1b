/*
 * Loads the C library's maths module to check symbols and unloading, then provokes failures to
 * check the error texts.
 */
#include "commlib/qollib/os/dynamic_module.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

namespace {

TEST(DynamicModule, IsLoadedSearchedAndUnloaded) {
  void* module = QOL_OS::dlopen("libm.so.6");
  ASSERT_NE(module, nullptr) << QOL_OS::dlerror();
  const auto cosine = reinterpret_cast<double (*)(double)>(QOL_OS::dlsym(module, "cos"));
  ASSERT_NE(cosine, nullptr);
  EXPECT_EQ(cosine(0), 1);
  EXPECT_EQ(QOL_OS::dlsym(module, "no_such_symbol"), nullptr);
  EXPECT_EQ(QOL_OS::dlclose(module), 0);
  EXPECT_EQ(QOL_OS::dlclose(nullptr), -1);
}

TEST(DynamicModule, KeepsAnErrorTextPerThread) {
  EXPECT_EQ(QOL_OS::dlopen("/no/first.so"), nullptr);
  // This thread fails later than the outer one. If they shared one text, second would have
  // replaced first by the time of the last check.
  std::thread([] {
    EXPECT_EQ(QOL_OS::dlopen("/no/second.so"), nullptr);
    EXPECT_NE(std::string(QOL_OS::dlerror()).find("second"), std::string::npos);
  }).join();
  EXPECT_NE(std::string(QOL_OS::dlerror()).find("first"), std::string::npos);
}

}  // namespace
