#pragma once

#include "abi/win32.h"

// After windows.h.
#include <imm.h>

namespace oldpack {

/// The context of a window's input method, for a scope.
class InputContext {
public:
    /// `window` may be null.
    explicit InputContext(HWND window)
        : window_(window), context_(window ? ::ImmGetContext(window) : nullptr) {}
    InputContext(const InputContext&) = delete;
    InputContext& operator=(const InputContext&) = delete;
    ~InputContext() {
        if (context_) ::ImmReleaseContext(window_, context_);
    }

    /// Null when the window has none.
    [[nodiscard]] HIMC Get() const { return context_; }
    [[nodiscard]] bool IsOpen() const { return context_ && ::ImmGetOpenStatus(context_); }

private:
    HWND window_;
    HIMC context_;
};

}  // namespace oldpack
