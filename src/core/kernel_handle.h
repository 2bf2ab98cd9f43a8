/*
 * Closes a Win32 handle when the unique_ptr that owns it lets go.
 */
#pragma once

#include <memory>

#include "abi/win32.h"

namespace oldpack {

struct VKernelHandleCloser {
    void operator()(HANDLE handle) const { ::CloseHandle(handle); }
};
using VKernelHandle = std::unique_ptr<void, VKernelHandleCloser>;

}  // namespace oldpack
