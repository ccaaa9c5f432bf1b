# kyt_own_files(RESULT PATTERN)
#
# Sets RESULT to the files of this folder and of its rooms, which are the folders below it. A folder
# with a CMakeLists.txt of its own is not a room, and neither is testing/.
function(kyt_own_files result pattern)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} ${pattern})
  file(GLOB_RECURSE others RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CMakeLists.txt)
  list(REMOVE_ITEM others CMakeLists.txt)
  list(TRANSFORM others REPLACE "CMakeLists\\.txt$" "")
  foreach(other IN LISTS others)
    list(FILTER files EXCLUDE REGEX "^${other}")
  endforeach()
  list(FILTER files EXCLUDE REGEX "(^|/)testing/")
  list(TRANSFORM files PREPEND ${CMAKE_CURRENT_SOURCE_DIR}/)
  set(${result} ${files} PARENT_SCOPE)
endfunction()

# kyt_test(NAME [SLOW] FILE...)
#
# Makes a test program, and tells ctest of each test in it. Those of SLOW programs begin before most
# others: at the end, one slow test would keep a single core busy while the others idle.
function(kyt_test name)
  cmake_parse_arguments(PARSE_ARGV 1 arg SLOW "" "")
  if(arg_SLOW)
    set(first PROPERTIES COST 1)
  endif()
  add_executable(${name} ${arg_UNPARSED_ARGUMENTS})
  target_link_libraries(${name} PRIVATE GTest::gtest_main)
  target_compile_options(${name} PRIVATE ${test_options})
  target_precompile_headers(${name} REUSE_FROM test_headers)
  add_dependencies(${name} ksb_headers)
  gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST TEST_FILTER -EveryRecord* ${first})
endfunction()

# kyt_module(NAME [DEPENDS library...] [TESTS_DEPEND library...])
#
# Makes the library NAME of the *.cpp files of this folder and its rooms, and the test program
# NAME_test of the *_test.cpp files. The *.ksb files become records, each tested. A *_fuzz.cpp file
# is a program for `./run fuzz`, built when KYT_FUZZ is on. A new file or room needs no line anywhere.
function(kyt_module name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "DEPENDS;TESTS_DEPEND")
  kyt_own_files(sources *.cpp)
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  set(fuzzers ${sources})
  list(FILTER fuzzers INCLUDE REGEX "_fuzz\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "_(test|fuzz)\\.cpp$")

  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC ${arg_DEPENDS} Threads::Threads)
  add_dependencies(${name} ksb_headers)

  kyt_own_files(records *.ksb)
  if(records)
    ksb_compile(${name} ${records})
    target_link_libraries(${name} PUBLIC ksb)
    list(APPEND tests ${ksb_tests})
    set(record_testing ksb_testing)
  endif()

  if(KYT_FUZZ)
    foreach(file IN LISTS fuzzers)
      cmake_path(GET file STEM program)
      add_executable(${program} ${file})
      target_link_libraries(${program} PRIVATE ${name} testing)
      target_link_options(${program} PRIVATE -fsanitize=fuzzer)
      set_target_properties(${program} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/fuzzers)
      add_dependencies(fuzzers ${program})
    endforeach()
  endif()

  # The thread sanitiser has nothing to find in a folder of records: no test there starts a thread.
  if(NOT KYT_EVERYTHING OR (records AND KYT_SANITIZE STREQUAL thread))
    return()
  endif()
  if(tests)
    kyt_test(${name}_test ${tests})
    target_link_libraries(${name}_test PRIVATE ${name} testing ${arg_TESTS_DEPEND} ${record_testing})
  endif()
  if(records)
    # Each of these tests is quick, but there are many. So they share a process. It takes seconds,
    # and the highest COST makes ctest begin with it.
    add_test(NAME EveryRecord.${name} COMMAND ${name}_test --gtest_brief=1 --gtest_filter=EveryRecord*)
    set_tests_properties(EveryRecord.${name} PROPERTIES COST 2)
  endif()
endfunction()
