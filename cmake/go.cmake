# kyt_go_program(NAME SOURCE)
#
# Makes the program NAME, in this folder of the build tree, of one Go file that calls the library.
function(kyt_go_program name source)
  find_program(GO go REQUIRED)
  file(GLOB headers ${PROJECT_SOURCE_DIR}/include/kyt_sdk/*.h)
  set(program ${CMAKE_CURRENT_BINARY_DIR}/${name})
  set(library_folder ${PROJECT_BINARY_DIR}/derivuz/kyt_sdk/library)
  add_custom_command(OUTPUT ${program} DEPENDS ${source} ${headers} VERBATIM
    # Go doesn't notice that a header outside of its own files has changed: with its cache it would
    # keep the old program.
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${program} ${program}.cache
    COMMAND ${CMAKE_COMMAND} -E env GOCACHE=${program}.cache CGO_ENABLED=1
            CPATH=${PROJECT_SOURCE_DIR}/include LIBRARY_PATH=${library_folder}
            ${GO} build -ldflags "-r ${library_folder}" -o ${program}
            ${CMAKE_CURRENT_SOURCE_DIR}/${source})
  add_custom_target(build_${name} ALL DEPENDS ${program})
  add_dependencies(build_${name} kyt_sdk)
endfunction()
