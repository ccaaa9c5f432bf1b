# Compiles record declarations. kyt_module() does this for the *.ksb files of its folder; the
# header of a/b.ksb is included as "a/b.ksb.h" from anywhere.

# All generated headers. A target whose code may include one of them depends on this target.
add_custom_target(ksb_headers)

# ksb_compile(TARGET FILE...)
#
# Adds the records to the library TARGET, and their tests to the variable ksb_tests.
function(ksb_compile target)
  set(headers)
  set(tests)
  foreach(file IN LISTS ARGN)
    cmake_path(RELATIVE_PATH file BASE_DIRECTORY ${PROJECT_SOURCE_DIR} OUTPUT_VARIABLE path)
    set(made ${PROJECT_BINARY_DIR}/${path})
    add_custom_command(
      OUTPUT ${made}.h ${made}.cpp ${made}_test.cpp
      COMMAND ksbc ${PROJECT_SOURCE_DIR} ${PROJECT_BINARY_DIR} ${path}
      DEPENDS ksbc ${file}
      DEPFILE ${made}.d
      COMMENT "Compiling records of ${path}"
      VERBATIM)
    target_sources(${target} PRIVATE ${made}.h ${made}.cpp)
    list(APPEND headers ${made}.h)
    list(APPEND tests ${made}_test.cpp)
    # These tests include so little that they compile faster without the precompiled headers.
    set_property(SOURCE ${made}_test.cpp PROPERTY SKIP_PRECOMPILE_HEADERS ON)
  endforeach()
  add_custom_target(${target}_headers DEPENDS ${headers})
  add_dependencies(ksb_headers ${target}_headers)
  set(ksb_tests ${tests} PARENT_SCOPE)
endfunction()
