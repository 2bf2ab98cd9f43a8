#pragma once

#include <vector>

#include "abi/win32.h"

namespace oldpack {

/// Keeps every other window of the program from input while a modal dialog of the system is open. The host's
/// own loop stands still meanwhile, and keys typed into another sheet would reach the window that has the
/// keyboard afterwards.
class StModalScope {
public:
    /// The dialog itself disables and enables its owner.
    explicit StModalScope(HWND owner);
    StModalScope(const StModalScope&) = delete;
    StModalScope& operator=(const StModalScope&) = delete;
    ~StModalScope();

private:
    HWND active_;
    std::vector<HWND> disabled_;
};

}  // namespace oldpack
