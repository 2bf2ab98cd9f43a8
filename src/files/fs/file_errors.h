#pragma once

#include <cstdint>
#include <string>

#include "core/errors.h"
#include "core/file_error_stack.h"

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

/// Describes a Windows error code. The error code is never kNoError.
[[nodiscard]] VFileError DescribeSystemError(uint32_t system_error, std::wstring path);

}  // namespace oldpack
