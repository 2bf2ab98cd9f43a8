# Cross-compiles for 64-bit Windows, with clang and MinGW-w64's libraries, and runs what it builds under Wine.
set(CMAKE_SYSTEM_NAME Windows)
set(CMAKE_SYSTEM_PROCESSOR x86_64)
set(CMAKE_CXX_COMPILER clang++-16)
set(CMAKE_CXX_COMPILER_TARGET x86_64-w64-windows-gnu)
set(CMAKE_RC_COMPILER x86_64-w64-mingw32-windres)

# clang does not find Debian's C++ library by itself.
set(gcc_folder /usr/lib/gcc/x86_64-w64-mingw32/12-posix)
set(CMAKE_CXX_STANDARD_INCLUDE_DIRECTORIES ${gcc_folder}/include/c++ ${gcc_folder}/include/c++/x86_64-w64-mingw32)
set(link_flags "-fuse-ld=lld-16 -static -L${gcc_folder}")
set(CMAKE_EXE_LINKER_FLAGS_INIT ${link_flags})
set(CMAKE_SHARED_LINKER_FLAGS_INIT ${link_flags})

cmake_path(GET CMAKE_CURRENT_LIST_DIR PARENT_PATH project_root)
set(CMAKE_CROSSCOMPILING_EMULATOR ${project_root}/scripts/with-wine wine64)
