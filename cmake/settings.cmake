# How everything is compiled and linked.
option(TESSERA_TESTS "Build the tests" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_CXX_USE_RESPONSE_FILE_FOR_INCLUDES OFF)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_SHARED_LIBRARY_PREFIX "")

# When it optimises, g++ 12 sees an overrun in every std::wstring that is made from L"".
set(CMAKE_CXX_FLAGS_OPTIMISED "-O2 -DNDEBUG -Wno-array-bounds -Wno-stringop-overread")
set(CMAKE_CXX_FLAGS_CHECKED "-O0 -gdwarf-4 -g1 -D_GLIBCXX_ASSERTIONS -fstack-protector-strong \
-fsanitize=undefined -fno-sanitize=alignment -fsanitize-undefined-trap-on-error")
set(CMAKE_CXX_FLAGS_ADDRESSES "-O1 -gdwarf-4 -g1 -D_GLIBCXX_ASSERTIONS")

add_compile_definitions(UNICODE _UNICODE NOMINMAX _WIN32_WINNT=0x0601)
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -Wa,-mbig-obj -pipe)
include_directories(src standins tools)

link_libraries(comctl32 imm32 usp10 version ssp pthread)

# lld links several times faster than GNU ld, but this g++ ignores -fuse-ld=lld: clang drives it instead.
execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-libgcc-file-name OUTPUT_VARIABLE libgcc)
cmake_path(GET libgcc PARENT_PATH gcc_libraries)
# Wine can map a file whose sections start at whole pages, and would otherwise copy it.
set(link "clang++ --target=x86_64-w64-windows-gnu -fuse-ld=lld -Wl,--file-alignment=4096 -static -L${gcc_libraries} \
<LINK_FLAGS> -o <TARGET>")
set(CMAKE_CXX_LINK_EXECUTABLE "${link} <OBJECTS> <LINK_LIBRARIES>")
set(CMAKE_CXX_CREATE_SHARED_LIBRARY "${link} -shared -Wl,--out-implib,<TARGET_IMPLIB> <OBJECTS> <LINK_LIBRARIES>")

# Thin archives name their objects instead of copying them. GNU ar would read each object whole to find its symbols.
set(CMAKE_CXX_ARCHIVE_CREATE "lld-link /lib /llvmlibthin /out:<TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")

# With these settings ccache copes with precompiled headers, and checkouts share its results. Without the inode
# cache, each call would read the whole precompiled header, which takes longer than compiling.
find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
        CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()
