#pragma once

#include "abi/win32.h"

namespace oldpack {

/// An optional library of Windows, loaded from the system folder and nowhere else.
class SystemLibrary {
public:
    explicit SystemLibrary(const wchar_t* file_name)
        : module_(::LoadLibraryExW(file_name, nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32)) {}
    SystemLibrary(const SystemLibrary&) = delete;
    SystemLibrary& operator=(const SystemLibrary&) = delete;
    ~SystemLibrary() {
        if (module_) ::FreeLibrary(module_);
    }

    bool IsLoaded() const { return module_ != nullptr; }

    /// Null when the library or the entry is missing.
    template <class Function>
    Function* Find(const char* name) const {
        return module_ ? reinterpret_cast<Function*>(reinterpret_cast<void*>(::GetProcAddress(module_, name)))
                       : nullptr;
    }

private:
    HMODULE module_;
};

}  // namespace oldpack
