# How everything is compiled and linked.
option(TESSERA_TESTS "Build the tests" OFF)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_CXX_USE_RESPONSE_FILE_FOR_INCLUDES OFF)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_SHARED_LIBRARY_PREFIX "")

set(CMAKE_CXX_FLAGS_OPTIMISED "-O2 -DNDEBUG -flto=thin")
set(CMAKE_CXX_FLAGS_CHECKED "-O0 -gdwarf-4 -g1 -D_GLIBCXX_ASSERTIONS -fstack-protector-strong \
-fsanitize=undefined -fno-sanitize=alignment -fsanitize-trap=all")
set(CMAKE_CXX_FLAGS_ADDRESSES "-O1 -gdwarf-4 -g1 -D_GLIBCXX_ASSERTIONS")

add_compile_definitions(UNICODE _UNICODE NOMINMAX _WIN32_WINNT=0x0601)
# The C++ library has std::type_info's operator==, and lld does not accept clang's own copies beside it.
add_compile_definitions(__GXX_TYPEINFO_EQUALITY_INLINE=0)
# MacLayer.dll exports C names for functions that return C++ records.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -Wno-return-type-c-linkage)
include_directories(src standins tools)

link_libraries(comctl32 imm32 usp10 version ssp pthread)

# Wine can map a file whose sections start at whole pages, and would otherwise copy it.
add_link_options(LINKER:--file-alignment=4096)
# So that a link optimises again only what a change concerns.
add_link_options(LINKER:--thinlto-cache-dir=${CMAKE_BINARY_DIR}/lto)

# Thin archives name their objects instead of copying them. GNU ar would read each object whole to find its symbols.
set(CMAKE_CXX_ARCHIVE_CREATE "lld-link-16 /lib /llvmlibthin /out:<TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")

# ccache shares results between checkouts if their precompiled headers are the same, byte for byte: without times, and
# with paths that start at the root. clang would take a .pch for the header that it is made of.
set(CMAKE_PCH_EXTENSION .precompiled)
set(CMAKE_CXX_COMPILE_OPTIONS_CREATE_PCH -Xclang -fno-pch-timestamp -Xclang -relocatable-pch
    -isysroot ${CMAKE_SOURCE_DIR} -x c++-header -include <PCH_HEADER>)
# A failing test names its file from the root: else it might be that of another checkout, as the cache shares objects.
set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -isysroot ${CMAKE_SOURCE_DIR} -fmacro-prefix-map=${CMAKE_SOURCE_DIR}/=
    -include-pch <PCH_FILE>)

# A precompiled header names its build folder, so that another one cannot use it: each has a namespace of its own.
# Without the inode cache, each call would read the whole precompiled header, which takes longer than compiling.
find_program(CCACHE ccache)
if(CCACHE)
    file(RELATIVE_PATH build_folder ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR})
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_NAMESPACE=${build_folder}
        CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1
        CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${CCACHE})
endif()
