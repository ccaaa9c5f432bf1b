# What keeps a build short.

# One cache for all checkouts: the paths in its keys are relative to the checkout.
find_program(CCACHE ccache)
if(CCACHE)
  set(launcher env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
               CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
  set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
endif()

if(NOT KYT_EVERYTHING)
  return()
endif()

# The code under test is built as it ships. The tests themselves aren't optimised: that would take
# longer than they run.
set(test_options $<$<NOT:$<CONFIG:Debug>>:-O0 -g1>)
if(KYT_SANITIZE MATCHES undefined)
  # The checks that are switched off here would test dozens of pointers in each EXPECT that isn't
  # optimised, and their tables would slow down each start of a test program.
  list(APPEND test_options -fno-sanitize=null,alignment,vptr,pointer-overflow,nonnull-attribute)
endif()

# The headers that most tests include are compiled once, for this empty program.
file(CONFIGURE OUTPUT no_tests.cpp CONTENT "")
add_executable(test_headers ${PROJECT_BINARY_DIR}/no_tests.cpp)
target_link_libraries(test_headers PRIVATE GTest::gtest_main)
target_compile_options(test_headers PRIVATE ${test_options})
target_precompile_headers(test_headers PRIVATE
  <gtest/gtest.h> <chrono> <filesystem> <fstream> <functional> <mutex> <span> <thread>)
