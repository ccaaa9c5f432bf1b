# How tests start the runtimes of Java, Go and JavaScript, none of which is built with a sanitiser.
#
#   KYT_TEST_HOSTS     whether they can load this build's library at all
#   KYT_HOST_LAUNCHER  the words that stand before a runtime's command line, as a list
#   host_launcher      a library that gives C++ the same words as the text HOST_LAUNCHER
set(KYT_TEST_HOSTS ON)
set(KYT_HOST_LAUNCHER env)

if(KYT_FUZZ OR KYT_SANITIZE MATCHES thread)
  # The thread sanitiser sees nothing of how a runtime orders its threads.
  set(KYT_TEST_HOSTS OFF)
elseif(KYT_SANITIZE MATCHES address)
  # The sanitiser must come first, and find __cxa_throw when it starts. Runtimes free little at
  # their end, and handle faults of their own making.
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
