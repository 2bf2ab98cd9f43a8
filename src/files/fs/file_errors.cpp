/*
 * Turns a Windows error code into the framework's error record, which holds the path, the system's
 * own message text, the raw code and the VError that fits it.
 */
#include "files/fs/file_errors.h"

#include "abi/win32.h"

namespace oldpack {
namespace {

VError ToErrorCode(DWORD system_error) {
    switch (system_error) {
        case ERROR_PATH_NOT_FOUND: return kErrorFileNotFound;
        case ERROR_HANDLE_EOF: return kErrorEndOfStream;
        case ERROR_HANDLE_DISK_FULL: return kErrorDiskFull;
        default: return kErrorSystemFailure;
    }
}

std::wstring GetSystemMessage(DWORD system_error) {
    constexpr DWORD kFlags =
        FORMAT_MESSAGE_ALLOCATE_BUFFER | FORMAT_MESSAGE_FROM_SYSTEM | FORMAT_MESSAGE_IGNORE_INSERTS;
    wchar_t* text = nullptr;
    const DWORD length =
        ::FormatMessageW(kFlags, nullptr, system_error, MAKELANGID(LANG_NEUTRAL, SUBLANG_DEFAULT),
                         reinterpret_cast<wchar_t*>(&text), 0, nullptr);
    // When the call fails it returns 0 and leaves text null, so the message comes out empty, and
    // LocalFree accepts the null.
    std::wstring message(text, text + length);
    ::LocalFree(text);
    return message;
}

}  // namespace

VFileError DescribeSystemError(uint32_t system_error, std::wstring path) {
    return {std::move(path), GetSystemMessage(system_error), system_error, ToErrorCode(system_error)};
}

}  // namespace oldpack
