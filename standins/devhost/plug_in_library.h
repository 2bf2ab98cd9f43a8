#pragma once

#include <memory>
#include <string>
#include <type_traits>

#include "abi/entry_point.h"
#include "abi/mac_layer/resources.h"
#include "abi/win32.h"

namespace devhost {

/// A plug-in as the host knows it: two functions and a resource file.
struct PlugInLibrary {
    /// Loads a DLL, whose resource file has the same name with ".rsr". Throws std::runtime_error.
    [[nodiscard]] static PlugInLibrary Load(const std::wstring& dll_path);

    PlugInEntry entry = nullptr;
    mac::ResSwapProc swap_resource = nullptr;
    std::wstring resource_path;
    /// Keeps the DLL loaded; null for a plug-in that is linked into the program.
    std::shared_ptr<std::remove_pointer_t<HMODULE>> module = nullptr;
};

/// The folder of the running program, with its closing backslash.
[[nodiscard]] std::wstring ProgramFolder();

}  // namespace devhost
