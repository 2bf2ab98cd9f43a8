/*
 * Loads a plug-in DLL, finds its two exports by name and derives the path of its resource file;
 * each of the two lookups throws when it fails.
 */
#include "devhost/plug_in_library.h"

#include <stdexcept>

#include "devhost/encoding.h"

namespace devhost {
namespace {

template <typename Function>
Function Export(HMODULE module, const char* name) {
    const FARPROC address = ::GetProcAddress(module, name);
    if (!address) throw std::runtime_error(std::string("the plug-in does not export ") + name);
    return reinterpret_cast<Function>(reinterpret_cast<void (*)()>(address));
}

}  // namespace

PlugInLibrary PlugInLibrary::Load(const std::wstring& dll_path) {
    const HMODULE module = ::LoadLibraryW(dll_path.c_str());
    if (!module) throw std::runtime_error("cannot load " + Encode(dll_path, Encoding::kUtf8));

    PlugInLibrary library;
    // Owned from here on, so a throw from Export below unloads the DLL again.
    library.module.reset(module, ::FreeLibrary);
    library.entry = Export<PlugInEntry>(module, kPlugInEntryName);
    library.swap_resource = Export<mac::ResSwapProc>(module, "SwapRsrcProc");
    // "C:\a\Tool.dll" gives "C:\a\Tool.rsr".
    library.resource_path = dll_path.substr(0, dll_path.rfind(L'.')) + L".rsr";
    return library;
}

std::wstring ProgramFolder() {
    constexpr DWORD kLongestPath = 32768;
    std::wstring path(kLongestPath, L'\0');
    // The call answers the length it wrote, and the resize cuts the padding off.
    path.resize(::GetModuleFileNameW(nullptr, path.data(), kLongestPath));
    return path.substr(0, path.rfind(L'\\') + 1);
}

}  // namespace devhost
