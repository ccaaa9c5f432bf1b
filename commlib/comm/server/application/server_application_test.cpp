#include "commlib/comm/server/application/server_application.h"

#include <gtest/gtest.h>

namespace {

TEST(ServerApplication, IsKnownByItsProgramsName) {
  const struct {
    const char* program;
    uint16_t service_type;
    const char* name;
    const char* kind;
    bool uses_bus;
  } kCases[] = {
      {"mainsvr.EXE", 20006, "mainsvr", "brakmainsvr", true},
      {"mainsvr", 20005, "mainsvr", "appframework", true},
      {"DAZEVARsvr.exe", 1, "DAZEVARsvr", "dazevar", false},
      {"exe", 1, "exe", "appframework", true},
  };
  EXPECT_EQ(Comm_Svrd_Appliction::instance(), nullptr);
  for (const auto& c : kCases) {
    const Comm_Svrd_Appliction application(c.program, {c.service_type, 1});
    EXPECT_EQ(Comm_Svrd_Appliction::instance(), &application);
    EXPECT_EQ(application.get_app_name(), c.name);
    EXPECT_STREQ(application.get_app_kind_name(), c.kind);
    EXPECT_EQ(application.uses_bus(), c.uses_bus);
  }
  EXPECT_EQ(Comm_Svrd_Appliction::instance(), nullptr);
}

}  // namespace
