#pragma once

// Owners for what Win32 hands to the file classes.

#include <memory>

#include "abi/win32.h"
#include "core/kernel_handle.h"
// After Win32 itself.
#include <ole2.h>

namespace oldpack {

/// Takes over the answer of CreateFileW; nothing for a failure.
inline VKernelHandle AdoptFileHandle(HANDLE handle) {
    return VKernelHandle(handle == INVALID_HANDLE_VALUE ? nullptr : handle);
}

struct VComReleaser {
    void operator()(IUnknown* object) const { object->Release(); }
};
template <class Interface>
using VComPtr = std::unique_ptr<Interface, VComReleaser>;

struct VShellFreer {
    void operator()(void* block) const { ::CoTaskMemFree(block); }
};
/// Owns a block of the shell's allocator, such as an item list.
template <class T>
using VShellPtr = std::unique_ptr<T, VShellFreer>;

/// Keeps OLE, and with it COM, started on this thread for a scope.
class StOleScope {
public:
    StOleScope() : started_(SUCCEEDED(::OleInitialize(nullptr))) {}
    ~StOleScope() {
        if (started_) ::OleUninitialize();
    }
    StOleScope(const StOleScope&) = delete;
    StOleScope& operator=(const StOleScope&) = delete;

private:
    bool started_;
};

/// The most characters that a path can have.
inline constexpr DWORD kLongestPath = 0x8000;

}  // namespace oldpack
