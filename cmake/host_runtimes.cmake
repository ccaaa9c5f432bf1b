# How tests start the runtimes of Java, Go and JavaScript. None of these is built with a sanitiser,
# but the library that they load may be.
#
#   KYT_TEST_HOSTS     whether the runtimes can load this build's library at all
#   KYT_HOST_LAUNCHER  the words that stand before a runtime's command line, as a list
#   host_launcher      a library that gives C++ tests the same words, as the text HOST_LAUNCHER
set(KYT_TEST_HOSTS ON)
set(KYT_HOST_LAUNCHER env)

if(KYT_FUZZ OR KYT_SANITIZE MATCHES thread)
  # Clang, which builds the fuzzers, links its sanitisers only into programs. So no runtime could
  # load the library. The thread sanitiser doesn't see the locks of a runtime, and would report
  # races that are none.
  set(KYT_TEST_HOSTS OFF)
elseif(KYT_SANITIZE MATCHES address)
  # The sanitiser must be the first library of the process, and must find the __cxa_throw of stdc++
  # when it starts. At their end, runtimes leave memory to the system: detect_leaks would report it.
  # Java causes memory faults on purpose and handles them: handle_segv would end the process instead.
  foreach(library asan stdc++)
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-file-name=lib${library}.so
                    OUTPUT_VARIABLE path_of_${library} OUTPUT_STRIP_TRAILING_WHITESPACE)
  endforeach()
  list(APPEND KYT_HOST_LAUNCHER LD_PRELOAD=${path_of_asan}:${path_of_stdc++}
                                ASAN_OPTIONS=detect_leaks=0:handle_segv=0)
endif()

list(JOIN KYT_HOST_LAUNCHER " " launcher_text)
add_library(host_launcher INTERFACE)
target_compile_definitions(host_launcher INTERFACE HOST_LAUNCHER="${launcher_text}")
