# kyt_module(NAME [FOLDERS folder...] [DEPENDS library...])
#
# Makes the library NAME of this folder's *.cpp files, and the test program
# NAME_test of its *_test.cpp files. FOLDERS names subfolders that belong to it.
# Its *.ksb files become records, each tested. A *_fuzz.cpp file is a program for `./run fuzz`,
# built when KYT_FUZZ is on. A new file needs no line anywhere.
function(kyt_module name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "FOLDERS;DEPENDS")
  set(patterns *.cpp)
  set(record_patterns *.ksb)
  foreach(folder IN LISTS arg_FOLDERS)
    list(APPEND patterns ${folder}/*.cpp)
    list(APPEND record_patterns ${folder}/*.ksb)
  endforeach()
  file(GLOB sources CONFIGURE_DEPENDS ${patterns})
  set(tests ${sources})
  list(FILTER tests INCLUDE REGEX "_test\\.cpp$")
  set(fuzzers ${sources})
  list(FILTER fuzzers INCLUDE REGEX "_fuzz\\.cpp$")
  list(FILTER sources EXCLUDE REGEX "_(test|fuzz)\\.cpp$")

  add_library(${name} STATIC ${sources})
  target_link_libraries(${name} PUBLIC ${arg_DEPENDS} Threads::Threads)
  add_dependencies(${name} ksb_headers)

  file(GLOB records CONFIGURE_DEPENDS ${record_patterns})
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
      add_dependencies(fuzzers ${program})
    endforeach()
  endif()

  if(tests)
    add_executable(${name}_test ${tests})
    target_link_libraries(${name}_test PRIVATE ${name} testing ${record_testing} GTest::gtest_main)
    gtest_discover_tests(${name}_test DISCOVERY_MODE PRE_TEST TEST_FILTER -EveryRecord*)
  endif()
  if(records)
    # These are many and quick: they share a process.
    add_test(NAME EveryRecord.${name} COMMAND ${name}_test --gtest_brief=1 --gtest_filter=EveryRecord*)
  endif()
endfunction()
