# Targets are made from folders: every source file below a folder belongs to its target.

set(TESSERA_PRECOMPILED_HEADERS
    <abi/win32.h> <algorithm> <array> <cmath> <cstdint> <cstring> <deque> <functional> <limits> <map> <memory>
    <optional> <set> <span> <string> <string_view> <unordered_map> <unordered_set> <utility> <variant> <vector>)

# A library of all the sources below `folder` but its main.cpp and the sub-folder after EXCEPT.
function(tessera_library name kind folder)
    cmake_parse_arguments(PARSE_ARGV 3 arg "" EXCEPT "")
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(REMOVE_ITEM sources ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/main.cpp)
    if(arg_EXCEPT)
        list(FILTER sources EXCLUDE REGEX "/${folder}/${arg_EXCEPT}/")
    endif()
    add_library(${name} ${kind} ${sources})
    target_precompile_headers(${name} PRIVATE ${TESSERA_PRECOMPILED_HEADERS})
endfunction()

# A program made of the main.cpp of `folder`, and of the rest as the library `<name>_library`.
function(tessera_program name folder)
    tessera_library(${name}_library STATIC ${folder})
    add_executable(${name} ${folder}/main.cpp)
    target_link_libraries(${name} PRIVATE ${name}_library)
    target_link_options(${name} PRIVATE LINKER:--stack,1048576)
endfunction()

# Compiles the .rsrc files below `folder`, and the images they name, into the resource file `output`.
# The first run under Wine prepares the prefix, which takes a while and says so at once on the terminal.
function(tessera_resource_file name output folder)
    file(GLOB_RECURSE sources RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS ${folder}/*.rsrc)
    file(GLOB_RECURSE inputs CONFIGURE_DEPENDS ${folder}/*)
    add_custom_command(
        OUTPUT ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${output}
        COMMAND resource_compiler ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${output} ${sources}
        DEPENDS resource_compiler ${inputs}
        WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}
        COMMENT "Compiling ${output}"
        USES_TERMINAL)
    add_custom_target(${name} ALL DEPENDS ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${output})
endfunction()

# Puts the Windows resources of `source` into every program that links `library`.
function(tessera_windows_resources library source)
    set(object ${CMAKE_CURRENT_BINARY_DIR}/${library}_resources.obj)
    add_custom_command(
        OUTPUT ${object}
        COMMAND ${CMAKE_RC_COMPILER} -O coff ${CMAKE_CURRENT_SOURCE_DIR}/${source} ${object}
        DEPENDS ${source})
    add_custom_target(${library}_resources DEPENDS ${object})
    add_dependencies(${library} ${library}_resources)
    target_link_libraries(${library} INTERFACE ${object})
endfunction()

# Keeps a copy of the files that match `pattern` in `folder`, beside the programs.
function(tessera_copy_files pattern folder)
    file(GLOB files CONFIGURE_DEPENDS ${pattern})
    foreach(file IN LISTS files)
        cmake_path(GET file FILENAME name)
        configure_file(${file} ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${folder}/${name} COPYONLY)
    endforeach()
endfunction()
