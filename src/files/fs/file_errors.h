#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/errors.h"

namespace oldpack {

// Errors of files, folders and file streams, beside those of streams in core/errors.h.
inline constexpr VError kErrorSystemFailure = -1;
inline constexpr VError kErrorFileNotOpen = kErrorStreamNotOpen;
inline constexpr VError kErrorFileAlreadyOpen = kErrorStreamAlreadyOpen;
inline constexpr VError kErrorDiskFull = kErrorStreamCannotGrow;
inline constexpr VError kErrorFileNotFound = 208;
inline constexpr VError kErrorFolderNotCreated = 209;
inline constexpr VError kErrorNotDeleted = 210;
inline constexpr VError kErrorNoAccess = 211;
inline constexpr VError kErrorCloseFailed = 212;
inline constexpr VError kErrorNotOpenForWriting = 213;
inline constexpr VError kErrorFileNotConfirmed = 215;
inline constexpr VError kErrorFolderNotEmpty = 216;
inline constexpr VError kErrorFileExists = 217;
inline constexpr VError kErrorBadFileName = 219;

/// One failure of a system call.
struct VFileError {
    std::wstring path;
    /// The system's text for `system_error`.
    std::wstring message;
    uint32_t system_error = 0;
    VError error_code = kNoError;

    /// Describes a Windows error code. The error code is never kNoError.
    static VFileError FromSystemError(uint32_t system_error, std::wstring path);
};

/// Failures in the order in which they happened.
class VFileErrorStack {
public:
    void Push(VFileError error) { errors_.push_back(std::move(error)); }
    void Clear() { errors_.clear(); }

    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(errors_.size()); }
    /// Counts from 1; null outside the stack.
    [[nodiscard]] const VFileError* GetError(int32_t index) const {
        return index >= 1 && index <= GetCount() ? &errors_[index - 1] : nullptr;
    }

private:
    std::vector<VFileError> errors_;
};

}  // namespace oldpack
