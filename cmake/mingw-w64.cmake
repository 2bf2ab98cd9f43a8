# Cross-compiles for 64-bit Windows, and runs what it builds under Wine.
set(CMAKE_SYSTEM_NAME Windows)
set(CMAKE_SYSTEM_PROCESSOR x86_64)
set(CMAKE_CXX_COMPILER x86_64-w64-mingw32-g++-posix)

cmake_path(GET CMAKE_CURRENT_LIST_DIR PARENT_PATH project_root)
set(CMAKE_CROSSCOMPILING_EMULATOR ${project_root}/scripts/with-wine wine64)
