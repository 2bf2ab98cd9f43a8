#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/errors.h"

namespace oldpack {

/// One failure of a system call.
struct VFileError {
    std::wstring path;
    /// The system's text for `system_error`.
    std::wstring message;
    uint32_t system_error = 0;
    VError error_code = kNoError;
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
