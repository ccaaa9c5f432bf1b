# kyt_proto(NAME ROOT folder)
#
# Makes the library NAME of this folder's *.proto files. Both the imports in these files and the
# #include of a generated header name a file by its path below ROOT.
function(kyt_proto name)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" "ROOT" "")
  file(GLOB files CONFIGURE_DEPENDS *.proto)
  set(made_root ${PROJECT_BINARY_DIR}/proto)
  set(made)
  foreach(file IN LISTS files)
    cmake_path(RELATIVE_PATH file BASE_DIRECTORY ${arg_ROOT} OUTPUT_VARIABLE path)
    cmake_path(REPLACE_EXTENSION path LAST_ONLY pb OUTPUT_VARIABLE stem)
    set(outputs ${made_root}/${stem}.h ${made_root}/${stem}.cc)
    add_custom_command(
      OUTPUT ${outputs}
      COMMAND ${CMAKE_COMMAND} -E make_directory ${made_root}
      COMMAND protobuf::protoc -I ${arg_ROOT} --cpp_out ${made_root} ${path}
      DEPENDS ${files}
      COMMENT "Compiling messages of ${path}"
      VERBATIM)
    list(APPEND made ${outputs})
  endforeach()
  add_library(${name} STATIC ${made})
  target_include_directories(${name} SYSTEM PUBLIC ${made_root})
  # Without NDEBUG, the messages would complain on the game's standard error about each text that
  # isn't UTF-8.
  target_compile_definitions(${name} PRIVATE NDEBUG)
  target_link_libraries(${name} PUBLIC protobuf::libprotobuf)
endfunction()
